/*
 * Runs one table of typed codes through every place in LUGARES, to see that they all read a code
 * alike. A place is prepared once and gives back a reader, which takes a text, drives the real
 * controller and tells which article came in and, where it can, how much. The shop is opened
 * before the place is prepared, because the readers need `tienda` and the registry. Cases of one
 * place share its controller, so a reader clears away or remembers what it brought in.
 */
import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from 'vitest'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { ControladorPedidoProveedor } from '#features/suppliers/orders/ControladorPedidoProveedor'
import { pedirPedido } from '#features/suppliers/orders/permisoPedido'
import { ServicioPedidosProveedor } from '#features/suppliers/orders/ServicioPedidosProveedor'
import { ControladorAjusteStock } from '#features/warehouse/adjustment/ControladorAjusteStock'
import { ControladorConteo } from '#features/warehouse/counts/ControladorConteo'
import { ListaConteos } from '#features/warehouse/counts/ListaConteos'
import { ControladorIngreso } from '#features/warehouse/receipts/ControladorIngreso'
import { ControladorNuevaDevolucion } from '#features/warehouse/returns/ControladorNuevaDevolucion'
import { ControladorTraspaso } from '#features/warehouse/transfers/ControladorTraspaso'
import { fijarLugares } from '#nav/routes/lugares'
import { navegador } from '#nav/routes/navegador'
import { buscar, registrar } from '#registry'
import { opcionesBuscador } from '#shell/search/comandosPaleta'
import type { Renglon } from '../lines/Renglon'
import type { Renglones } from '../lines/Renglones'
import { obtenerListaArticulos } from '../list/ControladorListaArticulos'
import { escanearArticulo } from '../picker/escanearArticulo'
import { abrirTiendaDeCodigos, FORMAS_DE_ENTRAR, NINGUNO } from './pruebas'

type Entrado = [articulo: string, cantidad?: number]
/** Takes a code, and says what that brought in. */
type Lugar = () => Promise<(texto: string) => Promise<Entrado | undefined>>

let tienda: Awaited<ReturnType<typeof abrirTiendaDeCodigos>>
/**
 * A call that stays pending is raced against these 5 ms; the reader then looks at what has come in
 * so far. The race doesn't cancel the call.
 */
const sinAcabar = () => new Promise(resolver => setTimeout(resolver, 5))

/**
 * `hacer` runs when the place is prepared, not when the table is built: by then the shop is open.
 * Its one controller serves all cases of the place.
 */
const porLineas =
  <R extends Renglon>(hacer: () => { renglones: Renglones<R> }): Lugar =>
  async () => {
    const { renglones } = hacer()
    return async texto => {
      await renglones.escanear(texto)
      const [linea] = renglones.todos
      // The next case reads the first line again, so this one may not stay. The object removed
      // still tells its article and quantity below.
      if (linea) await renglones.quitar(linea)
      const articulo = buscar('ListaArticulos').porUuid(linea?.articulo ?? '')
      return articulo && [articulo.nombre, linea!.cantidad]
    }
  }

const LUGARES: Record<string, Lugar> = {
  'the till': async () => async texto => {
    const { caja } = tienda
    void caja.buscador.escanear(texto)
    await Promise.race([caja.buscador.enCurso, sinAcabar()])
    const [linea] = caja.actual.lineas
    if (linea) caja.lineas.eliminar(linea)
    const articulo = buscar('ListaArticulos').porNumero(linea?.idArticulo ?? 0)
    return articulo && [articulo.nombre, linea!.cantidad]
  },
  'a receipt': porLineas(() => new ControladorIngreso()),
  'a return': porLineas(() => new ControladorNuevaDevolucion()),
  'an adjustment': porLineas(() => new ControladorAjusteStock()),
  'a transfer': porLineas(() => {
    registrar('ListaSucursales', new ListaSucursales())
    return new ControladorTraspaso()
  }),
  'an order': async () => {
    registrar('ListaProveedores', new ListaProveedores())
    const pedidos = registrar('ServicioPedidosProveedor', new ServicioPedidosProveedor())
    const { idUuid } = await pedidos.crear('Surtido', [], (await pedirPedido(''))!)
    // The order has to exist first, as the controller is given its id. The last pair of brackets
    // prepares the place at once and yields its reader.
    return porLineas(() => new ControladorPedidoProveedor(idUuid))()
  },
  'a count': async () => {
    const { idUuid } = await registrar('ListaConteos', new ListaConteos()).crear('', '')
    const conteo = new ControladorConteo(idUuid)
    await vi.waitUntil(() => conteo.cargada)
    conteo.fijarSumaUno(true)
    // Counted lines stay between cases, so the totals of the last look are kept and a scan shows
    // as the difference: 3 before and 5 now means that 2 came in.
    let antes = new Map<string, number>()
    return async texto => {
      await Promise.race([conteo.escanear(texto), sinAcabar()])
      // Each size is a line of its own.
      const ahora = new Map(conteo.todas.map(l => [l.nombreArticulo.split(' · ')[0]!, l.stockContado ?? 0]))
      const [nombre, cantidad] = [...ahora].find(([n, c]) => c !== (antes.get(n) ?? 0)) ?? []
      const entrado: Entrado | undefined = nombre ? [nombre, cantidad! - (antes.get(nombre) ?? 0)] : undefined
      antes = ahora
      return entrado
    }
  },
  'the product list': async () => async texto => {
    await Promise.race([obtenerListaArticulos().enviar(texto), sinAcabar()])
    // This place answers by opening the detail page, which tells the article but no quantity.
    const { nombre, argumentos } = navegador.pagina ?? {}
    const { articulo } = (argumentos ?? {}) as { articulo?: { nombre: string } }
    return nombre === '/detalle-articulo' && articulo ? [articulo.nombre] : undefined
  },
  'kardex and invoice': async () => async texto => {
    let hallado: Entrado | undefined
    const anotar = ({ nombre }: { nombre: string }) => {
      hallado = [nombre]
    }
    await Promise.race([escanearArticulo('…', texto, anotar), sinAcabar()])
    return hallado
  },
  'the search for anything': async () => async texto => {
    const [primero, otro] = opcionesBuscador(texto).comandos
    // A product in second place as well would leave the choice open, so that counts as nothing
    // brought in.
    return primero?.seccion.startsWith('Producto ·') && !otro?.seccion.startsWith('Producto ·')
      ? [primero.titulo]
      : undefined
  },
}

describe.each(Object.entries(LUGARES))('%s', (_lugar, preparar) => {
  let entrar: Awaited<ReturnType<Lugar>>
  beforeAll(async () => {
    fijarLugares([{ ruta: '/detalle-articulo', libre: true }])
    tienda = await abrirTiendaDeCodigos()
    entrar = await preparar()
  })
  // The product list is judged by the current page: one left open by a case would pass for the
  // answer to the next.
  afterEach(() => navegador.retirar([...navegador.pila]))
  afterAll(() => fijarLugares([]))

  it.each(FORMAS_DE_ENTRAR)('takes %s for %s', async (texto, articulo, cantidad) => {
    // Where a place tells no quantity, the expected one stands in, so that only the name is
    // compared.
    const [nombre, cuanto = cantidad] = (await entrar(texto)) ?? []
    expect([nombre, cuanto]).toEqual([articulo, cantidad])
  })

  it.each(NINGUNO)('takes nothing for %s by itself', async texto => {
    expect(await entrar(texto)).toBeUndefined()
  })
})
