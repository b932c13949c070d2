/*
 * Opens a till for tests over a real test database, answers the dialogs it shows, and makes up
 * random ways of keying in a ticket. The shop is written to the database and its ledger first, and
 * the lists and the till that read it are created after. The navigator and the registry are shared
 * state: the till is found through the one, and its dialogs are answered through the other's
 * stack. The random ways come back as steps that have not run yet, so a test decides when each one
 * meets the till.
 */
import '#app/conVentas'
import { vi } from 'vitest'
import type { Azar } from '#bench/Azar'
import { type Articulo, articuloACacheJson, leerArticuloJson } from '#business/article/Articulo'
import { type Cliente, clienteAJson, leerCliente } from '#business/customer/Cliente'
import { SIN_PAGO } from '#business/document/FormaPagoElegida'
import { nuevoUuid } from '#data/database/ids'
import { asentar } from '#data/ledger/asentar'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { ListaClientes } from '#features/customers/ListaClientes'
import { ListaVentas } from '#features/sales/ListaVentas'
import { ServicioVentas } from '#features/sales/ServicioVentas'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { navegador } from '#nav/routes/navegador'
import { registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { ControladorVenta } from './ControladorVenta'

/** For tests: an article that holds what the case is about. */
export const articuloDePrueba = (campos: Partial<Articulo>): Articulo => ({
  ...leerArticuloJson({ idArticulo: 1, nombre: 'Tornillo', precioVenta: 10, stock: 100 }),
  ...campos,
})

interface Tienda {
  carpeta?: string
  rol?: string
  modulos?: Record<string, boolean>
  /**
   * Each one is filled up by articuloDePrueba: a Tornillo at 10, with 100 in stock, unless the
   * case says otherwise.
   */
  articulos?: Partial<Articulo>[]
  clientes?: Partial<Cliente>[]
  /** The till opens before its lists have been read. */
  sinEsperar?: boolean
}

/** A till in a shop of its own, with the real database under it. */
export async function abrirCaja({
  carpeta,
  rol = 'ADMINISTRADOR',
  modulos = {},
  articulos,
  clientes,
  sinEsperar,
}: Tienda = {}) {
  // A dialog that an earlier till left open would still be on top, where responder looks for the
  // next one.
  navegador.retirar([...navegador.pila])
  const abierta = await abrirBaseDePrueba({ carpeta })
  await registrar('PreferenciasApp', new PreferenciasApp()).cambiar({ pieRevisado: true })
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol(rol))
  await registrar('ServicioModulos', new ServicioModulos()).guardar(modulos)
  registrar('ServicioVentas', new ServicioVentas())
  // Everything is stored before the lists below are created, so their first reading finds it. With
  // sinEsperar the rows are there just the same, only nobody has waited for them to be read.
  await guardarEnEquipo(tx => {
    for (const campos of articulos ?? []) {
      const idUuid = nuevoUuid()
      const articulo = articuloDePrueba({ idUuid, ...campos })
      const json = JSON.stringify(articuloACacheJson(articulo))
      tx.guardar('articulo_cache', { localId: idUuid, json, updatedAt: '' })
      // The stock goes into the ledger too, as an entry of its own: 100 where a case names none,
      // which is what later sales are counted down from.
      asentar(tx, [{ id: nuevoUuid(), cuenta: 'articulo', de: articulo.idUuid, cantidad: articulo.stock }])
    }
    for (const campos of clientes ?? []) {
      const idUuid = nuevoUuid()
      const json = JSON.stringify(clienteAJson({ ...leerCliente({}), idUuid, ...campos }))
      tx.guardar('cliente_cache', { localId: idUuid, json, updatedAt: '' })
      asentar(tx, [{ id: nuevoUuid(), cuenta: 'cliente', de: idUuid, cantidad: campos.deudaCliente }])
    }
  })
  const listaArticulos = registrar('ListaArticulos', new ListaArticulos())
  const listaClientes = registrar('ListaClientes', new ListaClientes())
  const ventas = registrar('ListaVentas', new ListaVentas())
  // The till is built on lists that are already filled. A case with sinEsperar must wait for them
  // itself before it asks for an article or a customer by name.
  if (!sinEsperar) await Promise.all([listaArticulos.carga, listaClientes.carga, ventas.carga])
  const caja = registrar('ControladorVenta', new ControladorVenta())
  if (!sinEsperar) await caja.abierta
  return {
    ...abierta,
    caja,
    ventas,
    // Looked up anew on each call, so a test sees the article as the list holds it by then, for
    // instance its stock after a sale. An unknown name gives undefined, whatever the type says.
    articulo: (nombre: string) => listaArticulos.todos.find(articulo => articulo.nombre === nombre)!,
    cliente: (nombre: string) => listaClientes.todos.find(cliente => cliente.nombreCliente === nombre)!,
  }
}

/** Closes the dialogs that open, in this order, each with its answer. */
export async function responder(...respuestas: [nombre: string, respuesta?: unknown][]): Promise<void> {
  // The next dialog is looked for only once the one before has been closed. Run this beside the
  // action that opens them, in one Promise.all: awaited first, the action would wait for an answer
  // that nobody gives.
  for (const [nombre, respuesta] of respuestas) {
    // The condition yields the entry itself, not just true, and waitUntil hands that on. If the
    // dialog never comes on top, it throws after 20 seconds.
    const entrada = await vi.waitUntil(() => navegador.tope?.nombre === nombre && navegador.tope, {
      interval: 1,
      timeout: 20_000,
    })
    navegador.cerrarEntrada(entrada, respuesta)
  }
}

const efectivo = { ...SIN_PAGO, formaPagoSat: '01', tipoCobro: 'EFECTIVO', recibido: 50, cambio: 3.6 }
/** Answers of whoever pays at once, in cash. */
export const alContado = [['forma-de-pago', efectivo]] as [string, unknown][]

/** What the banner says. */
export const ultimoAviso = () => avisos.banner && `${avisos.banner.titulo}: ${avisos.banner.mensaje}`

/** What a customer brings to the counter. */
export interface Pedido {
  readonly articulo: Articulo
  /**
   * What must be on the ticket in the end, whichever way is drawn. It may have a fraction: 2.5
   * "one by one" goes in as 1, 1 and 0.5.
   */
  readonly cantidad: number
  /** Typed by the cashier, without VAT. */
  readonly precio?: number
}
/**
 * Some steps return a promise. Await each before running the next, which may look for a line that
 * it adds.
 */
export type Paso = (caja: ControladorVenta) => unknown

/**
 * A list, because one article can stand on several lines.
 */
const suyas = (caja: ControladorVenta, { idArticulo }: Articulo) =>
  caja.actual.lineas.filter(linea => linea.idArticulo === idArticulo)

/** Keys that end with so many pieces of an article. */
const TECLAS: Record<string, (pedido: Pedido, azar: Azar) => Paso[]> = {
  'at once': ({ articulo, cantidad }) => [caja => caja.agregarArticulo(articulo, cantidad)],
  'one by one': ({ articulo, cantidad }) =>
    Array.from(
      { length: Math.ceil(cantidad) },
      (_, i) => caja => caja.agregarArticulo(articulo, Math.min(1, cantidad - i)),
    ),
  'one, and its quantity typed': ({ articulo, cantidad }, azar) => [
    caja => caja.agregarArticulo(articulo, 1),
    caja => {
      const linea = azar.uno(suyas(caja, articulo))
      const hay = caja.actual.cantidadDe(articulo.idArticulo)
      // Only the chosen line changes, by what the whole still lacks: with 1 there and 3 wanted, 1
      // + 3 - 1 leaves 3.
      caja.lineas.cambiarCantidad(linea, linea.cantidad + cantidad - hay)
    },
  ],
  'too many, and some taken off': ({ articulo, cantidad }, azar) => [
    caja => caja.agregarArticulo(articulo, cantidad + 4),
    ...Array.from(
      { length: 4 },
      (): Paso => caja => {
        // A line with less than one piece can't give a whole one. Four are taken off in all, so 2
        // wanted goes from 6 back to 2.
        const enteras = suyas(caja, articulo).filter(linea => linea.cantidad >= 1)
        caja.lineas.decrementar(azar.uno(enteras))
      },
    ),
  ],
  'taken away once': ({ articulo, cantidad }) => [
    caja => caja.agregarArticulo(articulo, cantidad + 9),
    caja => {
      // The lines are read again after each removal, and the loop ends only when none of this
      // article is left.
      for (let [linea] = suyas(caja, articulo); linea; [linea] = suyas(caja, articulo))
        caja.lineas.eliminar(linea)
    },
    caja => caja.agregarArticulo(articulo, cantidad),
  ],
}

/** Some way to a ticket with all that; `ademas` happens in between. `como` names it. */
export function teclear(pedidos: readonly Pedido[], azar: Azar, ademas: readonly Paso[] = []) {
  const como = pedidos.map(() => azar.uno(Object.keys(TECLAS)))
  const porArticulo = pedidos.map((pedido, i) => {
    const { articulo, precio } = pedido
    const teclas = TECLAS[como[i]!]!(pedido, azar)
    if (precio === undefined) return teclas
    // As soon as there is a line, or in the end.
    const lugar = como[i] === 'taken away once' ? teclas.length : azar.entero(1, teclas.length)
    // The line is chosen when the step runs, as none exists yet. The place is never before the
    // first key; for "taken away once" it is the very end, since a price typed earlier would
    // vanish with its line.
    const alPrecio: Paso = caja => caja.lineas.cambiarPrecio(azar.uno(suyas(caja, articulo)), precio)
    return teclas.toSpliced(lugar, 0, alPrecio)
  })
  // One queue for each order and one for the extras. The extras are copied because shift empties
  // the queues, and the caller's list must stay whole.
  const quedan = [...porArticulo, [...ademas]]
  const pasos: Paso[] = []
  // Steps are always taken from the front of a queue, so the orders mix with one another while
  // each keeps its own sequence. Empty queues are left out of the draw.
  while (quedan.some(suyos => suyos.length > 0))
    pasos.push(azar.uno(quedan.filter(suyos => suyos.length > 0)).shift()!)
  return { como, pasos }
}
