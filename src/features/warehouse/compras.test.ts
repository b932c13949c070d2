/*
 * Walks two tills of one business through seeded random purchases, returns, transfers, counts,
 * merges and payments against a cloud server started for the run, and after each step compares the
 * app's figures with a plain notebook. An action works through the app's own controllers and
 * services, then pushes a `Hecho` that can repeat its effect on a `Cuaderno`. `leer` rebuilds the
 * notebook from the facts the open till knows, so `cifras` and `escritas` must agree even while
 * the tills are out of step. The registry is shared, so one till is open at a time and `abierta`
 * says which.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { Azar } from '#bench/Azar'
import type { Articulo } from '#business/article/Articulo'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { nuevoUuid, uuidDeNombre } from '#data/database/ids'
import { MATRIZ } from '#data/database/matriz'
import { redondear2 } from '#data/database/valores'
import { existenciasPorSucursal } from '#data/ledger/existencias'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { entrarDePrueba } from '#data/sync/pruebas'
import { ServicioSincronizacion } from '#data/sync/ServicioSincronizacion'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { ListaClientes } from '#features/customers/ListaClientes'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { ListaVentas } from '#features/sales/ListaVentas'
import { pagarProveedor } from '#features/suppliers/debt/deudas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { pedirPedido } from '#features/suppliers/orders/permisoPedido'
import { ingresoDePedido } from '#features/suppliers/orders/puertas'
import { ServicioPedidosProveedor } from '#features/suppliers/orders/ServicioPedidosProveedor'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { navegador } from '#nav/routes/navegador'
import type { PlataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { receptores } from '../../app/receptores'
import { aplicarEdicionRapida } from './aplicarEdicionRapida'
import type { Conteo } from './counts/Conteo'
import { obtenerConteos } from './counts/ListaConteos'
import { ControladorIngreso } from './receipts/ControladorIngreso'
import { obtenerIngresos } from './receipts/ServicioIngresos'
import { registrarAjusteStock } from './registrarAjusteStock'
import { ControladorNuevaDevolucion } from './returns/ControladorNuevaDevolucion'
import { obtenerDevoluciones } from './returns/ServicioDevoluciones'
import { ControladorTraspaso } from './transfers/ControladorTraspaso'
import { corregirLlegada, leerTraspasos } from './transfers/traspasosHechos'

/** `PASOS=2000 SEMILLA=7` tries months. */
const PASOS = Number(process.env.PASOS ?? 40)
/**
 * Feeds `azar`, which makes the choices of the walk; the diary of a failed run is read together
 * with this number and PASOS.
 */
const SEMILLA = Number(process.env.SEMILLA ?? 1)
/**
 * Cast to `never`, it fits whatever permission type a call asks for. Being truthy, it also serves
 * in `traspasar` as the mark that missing pieces were lost.
 */
const permiso = {} as never

let servidor: ServidorNube
beforeAll(async () => {
  servidor = new ServidorNube()
  await servidor.escuchar()
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
})
afterAll(async () => {
  vaciarRegistro()
  await servidor.cerrar()
})

/**
 * A failed sync is looked up in `ultimoError`; without that check it would show up later as
 * figures that differ, far from its cause.
 */
const sincronizar = async () => {
  const servicio = buscar('ServicioSincronizacion')
  await servicio.sincronizar({ forzar: true })
  expect(servicio.ultimoError).toBeUndefined()
}

/**
 * A slot stays undefined until its till is opened for the first time, which is how `otraCaja`
 * recognises a new one.
 */
const cajas: (PlataformaDePrueba | undefined)[] = [undefined, undefined]
let abierta = 0

/** One of the tills of the business, as it was left. */
async function abrirCaja(cual: number) {
  // The folder of an earlier visit is handed back to `entrarDePrueba`, so a till returns with its
  // own data; on the first visit it is undefined.
  const { carpeta } = cajas[cual] ?? {}
  // Pages and registered services go before the platform under them is closed. The stack is copied
  // so that removing pages can't disturb the list being passed.
  navegador.retirar([...navegador.pila])
  vaciarRegistro()
  await cajas[abierta]?.cerrar()
  abierta = cual
  cajas[cual] = (await entrarDePrueba(servidor.url, undefined, carpeta)).plataforma
  registrar('PreferenciasApp', new PreferenciasApp())
  // Sizes and lots are switched on before the lists are registered, because the walk buys PLAYERA
  // by size and CREMA by lot.
  await registrar('ServicioModulos', new ServicioModulos()).guardar({ variantes: true, lotes: true })
  registrar('ListaClientes', new ListaClientes())
  registrar('ListaVentas', new ListaVentas())
  registrar('ListaProveedores', new ListaProveedores())
  registrar('ServicioPedidosProveedor', new ServicioPedidosProveedor())
  registrar('ServicioCaja', new ServicioCaja())
  registrar('ListaArticulos', new ListaArticulos())
  registrar('ListaSucursales', new ListaSucursales())
  registrar('ServicioSincronizacion', new ServicioSincronizacion(receptores))
  // A new till must fetch the catalogue first. One that is reopened does not sync here: `sabe`
  // counts on it still knowing just what it knew when it was left.
  if (!carpeta) await sincronizar()
  const { ingresos, lineas: recibidas } = obtenerIngresos()
  const listas = [
    ...[buscar('ListaArticulos'), buscar('ListaSucursales'), buscar('ListaProveedores')],
    ...[buscar('ServicioPedidosProveedor'), ingresos, recibidas, obtenerDevoluciones().lineas],
    ...[obtenerListaVariantes(), obtenerLotes(), obtenerSeries(), obtenerConteos()],
  ]
  // The actions look things up with `porUuid` and use the result at once, so the lists have to be
  // loaded before a till is used.
  await Promise.all(listas.map(({ carga }) => carga))
}

/**
 * `articulo` and `talla` hold the names used in the notebook, not uuids; the map `uuids`
 * translates them for the app. `costo` is per piece.
 */
interface Pieza {
  articulo: string
  talla?: string
  piezas: number
  costo: number
  series?: string[]
}
/** Goods that came from a supplier, or went back to him. */
interface Papel {
  id: string
  sucursal: string
  proveedor: string
  /**
   * What the paper adds to the debt, or for a return takes off it; 0 when the goods were not
   * bought on credit.
   */
  debe: number
  lineas: readonly Pieza[]
  pedido?: string
}

/** What a careful shopkeeper writes into his notebook. */
class Cuaderno {
  /** By branch, and product or size. */
  private readonly hay = new Map<string, number>()
  /** Where each number lies. */
  readonly series = new Map<string, string>()
  private readonly deben = new Map<string, number>()
  readonly recibidos = new Map<string, Papel>()
  readonly devueltos = new Map<string, Papel>()
  /** What was ordered, and how much is still to come. */
  readonly pedidos = new Map<string, { articulo: string; faltan: number }>()

  /** Which counts have corrected a product or size of a branch. */
  readonly conteos = new Map<string, readonly string[]>()

  /** Products that were joined to others. */
  private readonly unidos = new Map<string, string>()

  /**
   * What was never written down counts as 0, and a figure may fall below 0 once two tills have
   * each taken out the same pieces before syncing.
   */
  en(sucursal: string, que: string): number {
    return this.hay.get(`${sucursal} ${que}`) ?? 0
  }
  /**
   * Moves the pieces of the joined product in every branch: 3 of ARROZ 2 and 5 of ARROZ in one
   * branch become 8 of ARROZ. The key is cut at its first space and the rest put together again,
   * since names such as ARROZ 2 contain a space themselves; a branch id must not.
   */
  unir(sobra: string, queda: string) {
    this.unidos.set(sobra, queda)
    for (const [clave, piezas] of this.hay) {
      const [sucursal = '', ...que] = clave.split(' ')
      if (que.join(' ') !== sobra) continue
      this.hay.delete(clave)
      this.hay.set(`${sucursal} ${queda}`, this.en(sucursal, queda) + piezas)
    }
  }
  debe(proveedor: string): number {
    return this.deben.get(proveedor) ?? 0
  }
  /**
   * Rounded after every entry, so cents don't drift over a long walk. The result may be negative
   * when more was returned than was owed.
   */
  deber(proveedor: string, monto: number) {
    this.deben.set(proveedor, redondear2(this.debe(proveedor) + monto))
  }
  /**
   * A piece with a size counts twice, under its product and under its size: 3 PLAYERA in M add 3
   * to PLAYERA and 3 to M.
   */
  mover(sucursal: string, lineas: readonly Pieza[], signo: 1 | -1) {
    for (const { articulo: dicho, talla, piezas, series = [] } of lineas) {
      // Papers keep the name they were written with. Cancelling a receipt of ARROZ 2 after the
      // merge must therefore take its pieces out of ARROZ.
      const articulo = this.unidos.get(dicho) ?? dicho
      for (const que of talla ? [articulo, talla] : [articulo])
        this.hay.set(`${sucursal} ${que}`, this.en(sucursal, que) + signo * piezas)
      // Coming in places a number in the branch and going out forgets it, so a transfer has to be
      // written with the origin first; the other way round its numbers would vanish.
      for (const serie of series)
        if (signo > 0) this.series.set(serie, sucursal)
        else this.series.delete(serie)
    }
  }
  /** Goods for money: `signo` -1 takes it back. */
  recibir({ sucursal, proveedor, debe, lineas, pedido }: Papel, signo: 1 | -1) {
    this.mover(sucursal, lineas, signo)
    this.deber(proveedor, signo * debe)
    // An order of 7 with a receipt of 3 still lacks 4, and cancelling that receipt brings it back
    // to 7. Receipts without an order skip this.
    const pedida = pedido && this.pedidos.get(pedido)
    if (pedida) for (const { piezas } of lineas) pedida.faltan -= signo * piezas
  }
}

interface Hecho {
  /** The same thing done at both tills counts once. */
  clave: string
  caja: number
  /**
   * Runs again on a fresh notebook at each `leer`, so it may use just the notebook it is given and
   * values fixed when the thing happened, never the present branch or till.
   */
  anotar(cuaderno: Cuaderno): void
}

/**
 * Each one exercises a different path: plain goods, goods at rate 0, sizes, lots and serial
 * numbers. No name may begin with another one, because `tasa` finds the class of a double by its
 * prefix.
 */
const CLASES: readonly (Partial<Articulo> & { nombre: string })[] = [
  { nombre: 'CLAVO' },
  { nombre: 'ARROZ', tasaIva: '0' },
  { nombre: 'PLAYERA', codigoBarras: '750000000001' },
  { nombre: 'CREMA', perecedero: true, tasaIva: '0' },
  { nombre: 'TALADRO', controlaSerie: true },
]
const TALLAS = ['M', 'G']

test('weeks of buying at two tills come to what the notebook says', async () => {
  const azar = new Azar(SEMILLA)
  const diario: string[] = []
  // Kept in the order things happened across both tills, which is also the order in which `leer`
  // replays those that a till knows.
  const hechos: Hecho[] = []
  /** Which of them each till knows, and which the cloud. */
  const sabe = [new Set<Hecho>(), new Set<Hecho>()]
  const enNube = new Set<Hecho>()
  let cuaderno = new Cuaderno()
  // Starts from nothing each time because a sync can bring facts that belong between older ones.
  // `vistos` lets the first fact of a key through and drops its twin from the other till.
  const leer = () => {
    cuaderno = new Cuaderno()
    const vistos = new Set<string>()
    for (const hecho of hechos) {
      if (!sabe[abierta]!.has(hecho) || vistos.has(hecho.clave)) continue
      vistos.add(hecho.clave)
      hecho.anotar(cuaderno)
    }
  }
  // At first the till that is open is the one that knows the fact; `sincronizar` passes it on
  // through `enNube`.
  const anotar = (clave: string, hacer: Hecho['anotar']) => {
    const hecho = { clave, caja: abierta, anotar: hacer }
    hechos.push(hecho)
    sabe[abierta]!.add(hecho)
  }

  await abrirCaja(0)
  const uuids = new Map<string, string>()
  for (const clase of CLASES) {
    const nuevo = await obtenerServicioArticulos().crearArticuloLocal({ precioCompra: 10, ...clase })
    uuids.set(clase.nombre, nuevo.idUuid)
  }
  for (const talla of TALLAS) {
    const variantes = obtenerListaVariantes()
    // Each size has its own barcode, since `llegaPedido` scans sizes rather than choosing them.
    const nueva = { idProducto: uuids.get('PLAYERA')!, talla, codigoBarras: `75000000000${talla}` }
    uuids.set(talla, (await variantes.guardar(variantes.nuevo(nueva))).idUuid)
  }
  const proveedores: string[] = []
  for (const nombre of ['NORTE', 'SUR']) {
    const lista = buscar('ListaProveedores')
    proveedores.push((await lista.guardar(lista.nuevo({ nombre }))).idUuid)
  }
  const lugares = buscar('ListaSucursales')
  const norte = await lugares.guardar(lugares.nuevo({ nombre: 'Norte', activa: true }))
  const sucursales = [MATRIZ, norte.idUuid]
  // Products, sizes, suppliers and the second branch are never written as facts, so they must
  // reach the cloud before the other till opens.
  await sincronizar()
  // The branch each till stands in, remembered here because reopening a till registers its
  // preferences anew.
  const donde = [MATRIZ, MATRIZ]
  const aqui = () => donde[abierta]!
  /** What each till has counted and not closed yet. */
  const porCerrar: ((Pick<Hecho, 'clave' | 'anotar'> & { conteo: Conteo }) | undefined)[] = []
  // One counter for both tills; together with the till's prefix it gives numbers such as 0-1, 0-2
  // and 1-3 that never repeat.
  let numero = 0

  const articulo = (nombre: string): Articulo => buscar('ListaArticulos').porUuid(uuids.get(nombre)!)!
  const variante = (talla?: string) =>
    talla ? obtenerListaVariantes().porUuid(uuids.get(talla)!) : undefined
  /** Products that somebody registered a second time, and joins to the first one some day. */
  const dobles: { nombre: string; de: (typeof CLASES)[number] }[] = []
  // A double registered at the other till can't be bought or merged here until its product has
  // arrived in this till's list.
  const doblesDeAqui = () =>
    dobles.filter(({ nombre }) => buscar('ListaArticulos').porUuid(uuids.get(nombre)!) !== undefined)
  const clases = () => [...CLASES, ...doblesDeAqui().map(({ nombre, de }) => ({ ...de, nombre }))]
  // A double such as ARROZ 2 has the rate of ARROZ. Whatever names no rate of its own counts as
  // 0.16.
  const tasa = (nombre: string) =>
    CLASES.find(uno => nombre.startsWith(uno.nombre))?.tasaIva === '0' ? 0 : 0.16
  /** Those that came at this till: nobody sells one drill twice. */
  const propias = (series: readonly string[]) => series.filter(serie => serie.startsWith(`${abierta}-`))

  /** Some pieces of what lies in a branch. */
  const tomar = (sucursal: string): Pieza[] =>
    clases().flatMap(({ nombre, controlaSerie }) => {
      const talla = nombre === 'PLAYERA' ? azar.uno(TALLAS) : undefined
      const suyas = propias([...cuaderno.series].flatMap(([s, lugar]) => (lugar === sucursal ? s : [])))
      // Product and size must both cover the amount: with 7 PLAYERA but 2 in M, at most 2 of M can
      // be taken. For drills the till's own numbers are the limit too; 99 just means no such
      // limit.
      const hay = Math.min(
        cuaderno.en(sucursal, nombre),
        cuaderno.en(sucursal, talla ?? nombre),
        controlaSerie ? suyas.length : 99,
      )
      // Stock at or below 0 has to stop here, because the draw that follows needs an upper end of
      // at least 1.
      if (hay <= 0 || azar.siguiente() < 0.5) return []
      const piezas = azar.entero(1, hay)
      const series = controlaSerie ? suyas.slice(0, piezas) : undefined
      return { articulo: nombre, talla, piezas, costo: azar.entero(1, 9), series }
    })
  // Draws again when nothing came, so a receipt has at least one line. With five products each
  // left out half the time, that is about one draw in 32.
  const llegan = (): Pieza[] => {
    const lineas = clases().flatMap(({ nombre, controlaSerie }) => {
      if (azar.siguiente() < 0.5) return []
      const piezas = azar.entero(1, 6)
      const talla = nombre === 'PLAYERA' ? azar.uno(TALLAS) : undefined
      const series = controlaSerie
        ? Array.from({ length: piezas }, () => `${abierta}-${++numero}`)
        : undefined
      return { articulo: nombre, talla, piezas, costo: azar.entero(1, 9), series }
    })
    return lineas.length ? lineas : llegan()
  }
  // Shows the whole diary with a failure, so the steps that led to it can be followed.
  const sinFalla = ({ falla }: { falla?: unknown }) => expect(falla, diario.join('\n')).toBeUndefined()

  const guardarIngreso = async (c: ControladorIngreso, lineas: readonly Pieza[]) => {
    const { conIva } = c
    const { idUuid: id } = (await c.f.guardar())!
    sinFalla(c.f)
    const { proveedor, aCredito, vinculo } = c.f.datos
    // Tax is added when the prices were typed without it: 3 CLAVO at 5 owe 17.40, or 15 if the
    // price included tax; ARROZ owes 15 either way. The sum is rounded once at the end, not line
    // by line.
    const total = lineas.reduce(
      (suma, linea) => suma + linea.piezas * linea.costo * (conIva ? 1 : 1 + tasa(linea.articulo)),
      0,
    )
    const debe = aCredito ? redondear2(total) : 0
    // The branch is fixed now, because the till may have moved by the time the fact is replayed.
    const papel = { id, sucursal: aqui(), proveedor, debe, lineas, pedido: vinculo?.idPedido }
    anotar(id, de => {
      de.recibir(papel, 1)
      de.recibidos.set(id, papel)
    })
  }
  const cancelarIngreso = async (papel: Papel) => {
    const ingreso = obtenerIngresos().ingresos.porUuid(papel.id)!
    // Pressed twice, it is still one.
    const cancelar = () => obtenerIngresos().cancelarIngreso(ingreso, permiso)
    await cancelar()
    await expect(cancelar()).rejects.toThrow('ya se había cancelado')
    // The key comes from the receipt, so cancelling it at both tills before they sync is undone
    // once, not twice.
    anotar(`cancelar ${papel.id}`, de => {
      de.recibir(papel, -1)
      de.recibidos.delete(papel.id)
    })
  }
  /** Those whose numbers are all where they came to. */
  const cancelable = () =>
    azar.uno(
      [...cuaderno.recibidos.values()].filter(({ lineas, sucursal }) =>
        lineas.every(({ series = [] }) =>
          series.every(serie => propias([serie]).length && cuaderno.series.get(serie) === sucursal),
        ),
      ),
    )

  const acciones = {
    async recibir() {
      const c = new ControladorIngreso()
      c.elegirProveedor(azar.uno(proveedores))
      c.f.cambiar('aCredito', azar.siguiente() < 0.7)
      c.cambiarConIva(azar.siguiente() < 0.5)
      const lineas = llegan()
      for (const { articulo: nombre, talla, piezas, costo, series } of lineas) {
        c.renglones.agregar(articulo(nombre), piezas, { precio: String(costo), variante: variante(talla) })
        // Serial numbers go onto the line just added, which is taken to be the last one.
        if (series) c.renglones.cambiar(c.renglones.todos.at(-1)!, { series })
      }
      await guardarIngreso(c, lineas)
    },
    async cancelarIngreso() {
      const papel = cancelable()
      if (papel) await cancelarIngreso(papel)
    },
    /** One piece more had come. */
    async capturarDeNuevo() {
      const papel = cancelable()
      // Receipts that belong to an order are left out of this action.
      if (!papel || papel.pedido) return
      await cancelarIngreso(papel)
      const c = new ControladorIngreso()
      await c.repetir(papel.id)
      // Relies on `repetir` giving the lines in their old order. The first line gains a piece, so
      // 4 ARROZ and 2 CLAVO become 5 and 2; if it carries serial numbers nothing is added, as the
      // extra piece would need one. The new receipt lands where the till stands now, which may be
      // another branch.
      const lineas = papel.lineas.map((linea, i) => {
        const renglon = c.renglones.todos[i]!
        if (linea.series) c.renglones.cambiar(renglon, { series: linea.series })
        if (i || linea.series) return linea
        c.renglones.cambiar(renglon, { cantidad: linea.piezas + 1 })
        return { ...linea, piezas: linea.piezas + 1 }
      })
      await guardarIngreso(c, lineas)
    },
    async devolver() {
      const [sucursal, lineas] = [aqui(), tomar(aqui())]
      if (!lineas.length) return
      const c = new ControladorNuevaDevolucion()
      const proveedor = azar.uno(proveedores)
      c.f.cambiar('proveedor', proveedor)
      // The credit is taken off the debt, which is why the paper is written with `debe` and sign
      // -1.
      c.recibir('descontarDeuda', true)
      for (const { articulo: nombre, talla, piezas, costo, series = [] } of lineas) {
        c.renglones.agregar(articulo(nombre), piezas, { variante: variante(talla) })
        // Takes the first lot with something left; products without lots give undefined.
        const lote = obtenerLotes().quedan(articulo(nombre))[0]?.idUuid
        c.renglones.cambiar(c.renglones.todos.at(-1)!, { series, lote, acreditado: costo })
      }
      const { idUuid: id } = (await c.f.guardar())!
      sinFalla(c.f)
      // No tax is added here, unlike in a receipt: the credited amount per piece is what counts,
      // so 3 pieces at 4 lower the debt by 12.
      const debe = lineas.reduce((suma, { piezas, costo }) => suma + piezas * costo, 0)
      const papel = { id, sucursal, proveedor, debe, lineas }
      anotar(id, de => {
        de.recibir(papel, -1)
        de.devueltos.set(id, papel)
      })
    },
    async cancelarDevolucion() {
      // A return with drills from the other till is passed over, so that each till handles just
      // the numbers it received itself.
      const papel = azar.uno(
        [...cuaderno.devueltos.values()].filter(({ lineas }) =>
          lineas.every(({ series = [] }) => propias(series).length === series.length),
        ),
      )
      if (!papel) return
      await obtenerDevoluciones().cancelar({ idUuid: papel.id }, permiso)
      anotar(`cancelar ${papel.id}`, de => {
        de.recibir(papel, 1)
        de.devueltos.delete(papel.id)
      })
    },
    async traspasar() {
      // The direction is drawn freely; the origin need not be the branch where the till stands.
      const [origen, destino] = azar.siguiente() < 0.5 ? sucursales : sucursales.toReversed()
      const lineas = tomar(origen!)
      if (!lineas.length) return
      const c = new ControladorTraspaso()
      await c.empezar({ origen: origen!, destino: destino! })
      c.f.cambiar(
        'lineas',
        lineas.map(({ articulo: nombre, talla, piezas, series }) => ({
          clave: nuevoUuid(),
          articulo: uuids.get(nombre),
          variante: variante(talla)?.idUuid,
          cantidad: piezas,
          series,
        })),
      )
      await c.f.guardar()
      sinFalla(c.f)
      c.alCerrar()
      // A fresh uuid as key means that no other fact can be taken for the same one.
      anotar(nuevoUuid(), de => {
        de.mover(origen!, lineas, -1)
        de.mover(destino!, lineas, 1)
      })
      if (azar.siguiente() < 0.6) return
      // One of them never arrived.
      const [hecho] = await leerTraspasos()
      // The first transfer read is taken to be the one just made. Its line is matched back by
      // product, which is enough because `tomar` gives a product one line at most.
      const linea = hecho!.lineas[0]!
      const suya = lineas.find(uno => uuids.get(uno.articulo) === linea.articulo)!
      const perdidas = azar.siguiente() < 0.5 ? permiso : undefined
      // Of 4 sent, 3 are declared as arrived. The missing one leaves the destination either way;
      // if it is not lost it is back at the origin, along with its serial number.
      const falta = [{ ...suya, piezas: 1, series: suya.series?.slice(0, 1) }]
      await corregirLlegada(hecho!, linea, linea.cantidad - 1, { perdidas, series: falta[0]!.series })
      anotar(nuevoUuid(), de => {
        de.mover(destino!, falta, -1)
        if (!perdidas) de.mover(origen!, falta, 1)
      })
    },
    async registrarOtraVez() {
      // Just products without sizes or serial numbers get doubles, so a merge has only pieces, and
      // lots for CREMA, to bring together.
      const de = azar.uno(CLASES.filter(({ nombre }) => ['CLAVO', 'ARROZ', 'CREMA'].includes(nombre)))
      // Doubles are never removed from the list, so the numbers go on from 2 and a name is not
      // used again, whichever product it belongs to.
      const nombre = `${de.nombre} ${dobles.length + 2}`
      const nuevo = await obtenerServicioArticulos().crearArticuloLocal({ precioCompra: 10, ...de, nombre })
      uuids.set(nombre, nuevo.idUuid)
      dobles.push({ nombre, de })
    },
    async unir() {
      const doble = azar.uno(doblesDeAqui())
      if (!doble) return
      const [queda, sobra] = [articulo(doble.de.nombre), articulo(doble.nombre)]
      await obtenerServicioArticulos().unirArticulos([{ queda, sobra, datos: queda }])
      // Both tills may join the same double before they sync; with this key the merge counts once.
      anotar(`unir ${doble.nombre}`, de => de.unir(doble.nombre, doble.de.nombre))
    },
    async merma() {
      // With nothing to take, the adjustment gets an empty list and the fact moves nothing; both
      // sides must stay as they were.
      const [sucursal, lineas] = [aqui(), tomar(aqui())]
      await registrarAjusteStock(
        lineas.map(({ articulo: nombre, talla, piezas, series }) => ({
          articulo: articulo(nombre),
          variante: variante(talla)?.idUuid,
          delta: -piezas,
          series,
        })),
        'MERMA',
      )
      anotar(nuevoUuid(), de => de.mover(sucursal, lineas, -1))
    },
    /** Counted at the shelf; the count is closed at once, or after whatever happens meanwhile. */
    async contar() {
      // A till has at most one open count, and a second one waits until `cerrarConteo` has run.
      if (porCerrar[abierta]) return
      const conteo = await obtenerConteos().crear('', '')
      const [sucursal, que] = [aqui(), azar.uno(['CLAVO', 'ARROZ', 'M'])]
      // Who doesn't know of another one's correction finds the same gap.
      const conocidos = cuaderno.conteos.get(`${sucursal} ${que}`) ?? []
      // Built from the branch, the product and the corrections known here. Two tills with the same
      // knowledge get the same key and their counts merge into one; the sorting keeps the order of
      // arrival from changing it.
      const clave = uuidDeNombre(`${sucursal} ${que} ${conocidos.toSorted().join()}`)
      // The gap follows from the number of known corrections, 1, 2, 3 and then 1 again, instead of
      // being drawn: tills that share a key must also find the same gap.
      const [hay, delta] = [cuaderno.en(sucursal, que), 1 + (conocidos.length % 3)]
      const talla = TALLAS.includes(que) ? que : undefined
      const linea = (await obtenerConteos().leerLineas(conteo)).find(una => una.idUuid === uuids.get(que))!
      await obtenerConteos().contar(conteo, linea, hay + delta, { contados: 1, conDiferencia: 1 })
      const pieza = { articulo: talla ? 'PLAYERA' : que, talla, piezas: delta, costo: 0 }
      porCerrar[abierta] = {
        conteo,
        clave,
        // Writes the difference, not the counted total, so goods that move between counting and
        // closing keep their effect. If 5 were expected and 6 counted, closing adds 1 even when 2
        // have left since.
        anotar: de => {
          de.mover(sucursal, [pieza], 1)
          de.conteos.set(`${sucursal} ${que}`, [...(de.conteos.get(`${sucursal} ${que}`) ?? []), clave])
        },
      }
      if (azar.siguiente() < 0.5) await acciones.cerrarConteo()
    },
    async cerrarConteo() {
      const contado = porCerrar[abierta]
      if (!contado) return
      porCerrar[abierta] = undefined
      // Pressed twice, it is still one.
      for (let vez = 0; vez < 2; vez++) await obtenerConteos().cerrar(contado.conteo)
      // Noted on closing, not on counting, because an open count has not changed any stock yet.
      anotar(contado.clave, contado.anotar)
    },
    async ingresoRapido() {
      const [nombre, sucursal, costo] = [azar.uno(['CLAVO', 'ARROZ']), aqui(), azar.entero(1, 9)]
      const [recibidas, correccion] = [azar.entero(0, 5), azar.entero(0, 2)]
      await aplicarEdicionRapida({
        idUuid: nuevoUuid(),
        articulo: articulo(nombre),
        recibidas,
        correccion,
        costo,
        idProveedor: azar.uno(proveedores),
        deCaja: false,
      })
      // Received and corrected pieces both raise the stock: 3 and 2 give 5. It uses `mover` and
      // not `recibir`, as the supplier's debt must stay the same.
      const pieza = { articulo: nombre, piezas: recibidas + correccion, costo }
      anotar(nuevoUuid(), de => de.mover(sucursal, [pieza], 1))
    },
    async pagar() {
      const uuid = azar.uno(proveedores)
      const debe = cuaderno.debe(uuid)
      // Below 1 the range for a part payment would be empty. With 17.40 owed, either all of it is
      // paid or a whole amount from 1 to 17.
      if (debe < 1) return
      const monto = azar.siguiente() < 0.5 ? debe : azar.entero(1, Math.floor(debe))
      await pagarProveedor(buscar('ListaProveedores').porUuid(uuid)!, { monto, fuente: 'BANCO' }, permiso)
      anotar(nuevoUuid(), de => de.deber(uuid, -monto))
    },
    async pedir() {
      const [pedido, faltan] = [azar.uno(['PLAYERA', 'CLAVO']), azar.entero(2, 9)]
      // PLAYERA is ordered without a size; the sizes are known when the goods arrive.
      const entradas = [{ articulo: articulo(pedido), cantidad: faltan }]
      const { idUuid } = await buscar('ServicioPedidosProveedor').crear(
        '',
        entradas,
        (await pedirPedido(''))!,
      )
      anotar(idUuid, de => de.pedidos.set(idUuid, { articulo: pedido, faltan }))
    },
    /** Counted with the scanner: some of it, in whatever sizes. */
    async llegaPedido() {
      const [id, pedido] = azar.uno([...cuaderno.pedidos].filter(([, { faltan }]) => faltan > 0)) ?? []
      if (!id || !pedido) return
      const c = new ControladorIngreso()
      c.aplicar((await ingresoDePedido(id))!)
      c.elegirProveedor(azar.uno(proveedores))
      c.f.cambiar('aCredito', true)
      // The receipt made from an order has to propose exactly what is still to come, after earlier
      // part deliveries and cancellations.
      expect(c.renglones.piezas, diario.join('\n')).toBe(pedido.faltan)
      const lineas = new Map<string | undefined, Pieza>()
      // Anything from one piece to all of them arrives. The notebook takes just what is counted
      // here, so the proposed amount must not be added to it.
      for (let quedan = azar.entero(1, pedido.faltan); quedan > 0; quedan--) {
        const talla = pedido.articulo === 'PLAYERA' ? azar.uno(TALLAS) : undefined
        if (talla) await c.renglones.escanear(variante(talla)!.codigoBarras)
        else c.renglones.agregar(articulo(pedido.articulo), 1)
        const { piezas = 0 } = lineas.get(talla) ?? {}
        lineas.set(talla, { articulo: pedido.articulo, talla, piezas: piezas + 1, costo: 3 })
      }
      // The price has to match the `costo` of 3 in the notebook's lines, or the debts would
      // differ.
      for (const linea of c.renglones.todos) c.renglones.cambiar(linea, { precio: '3' })
      await guardarIngreso(c, [...lineas.values()])
    },
    async mudarse() {
      donde[abierta] = azar.uno(sucursales)
      // The app's branch must follow `donde`, since `cifras` compares the stock shown for the
      // present branch.
      await buscar('PreferenciasApp').cambiar({ sucursalOperativa: aqui() })
    },
    async sincronizar() {
      await sincronizar()
      // This till's facts go up first, then all that the cloud holds comes down, the other till's
      // included. The other till learns of them at its own next sync.
      for (const hecho of sabe[abierta]!) enNube.add(hecho)
      for (const hecho of enNube) sabe[abierta]!.add(hecho)
    },
    async otraCaja() {
      // Asked before `abrirCaja` fills the slot, after which both tills would look old.
      const nueva = !cajas[1 - abierta]
      await abrirCaja(1 - abierta)
      await buscar('PreferenciasApp').cambiar({ sucursalOperativa: aqui() })
      // A new one has all of it at once.
      if (nueva) for (const hecho of enNube) sabe[abierta]!.add(hecho)
    },
  }

  // Includes doubles this till has not heard of or has already merged; both sides must show 0 for
  // those.
  const nombres = () => [...CLASES, ...dobles].map(({ nombre }) => nombre)
  async function cifras() {
    const todos = [...uuids.values()]
    // Read twice from the ledger, by product and by size, because a piece of PLAYERA has to appear
    // in both.
    const [deArticulo, deTalla] = [
      await existenciasPorSucursal(todos),
      await existenciasPorSucursal(todos, 'variante'),
    ]
    const enLotes = async (sucursal: string) => {
      const crema = uuids.get('CREMA')!
      const quedan = (await obtenerLotes().partesEn([{ articulo: crema }], sucursal))(crema)
      return quedan.reduce((suma, { cantidad }) => suma + cantidad, 0)
    }
    return {
      hay: sucursales.map(sucursal => [
        ...nombres().map(nombre => `${nombre} ${deArticulo(uuids.get(nombre)!, sucursal)}`),
        ...TALLAS.map(talla => `${talla} ${deTalla(uuids.get(talla)!, sucursal)}`),
      ]),
      lotes: await Promise.all(sucursales.map(enLotes)),
      aqui: CLASES.map(({ nombre }) => articulo(nombre).stock),
      series: obtenerSeries()
        .enAlmacen(articulo('TALADRO'))
        .map(({ serie, idSucursal }) => `${serie} en ${sucursales.indexOf(idSucursal || MATRIZ)}`)
        .sort(),
      deben: proveedores.map(uuid => buscar('ListaProveedores').porUuid(uuid)?.deuda),
      faltan: [...cuaderno.pedidos.keys()].map(idUuid =>
        buscar('ServicioPedidosProveedor')
          .lineasDe({ idUuid })
          .reduce((suma, { cantidad, recibida }) => suma + cantidad - recibida, 0),
      ),
    }
  }
  // Same shape and order as `cifras`, so the two can be compared whole. Lots stop at 0: with CREMA
  // at -2 the stock says -2 but its lots hold nothing.
  const escritas = () => ({
    hay: sucursales.map(sucursal =>
      [...nombres(), ...TALLAS].map(que => `${que} ${cuaderno.en(sucursal, que)}`),
    ),
    lotes: sucursales.map(sucursal => Math.max(0, cuaderno.en(sucursal, 'CREMA'))),
    aqui: CLASES.map(({ nombre }) => cuaderno.en(aqui(), nombre)),
    series: [...cuaderno.series]
      .map(([serie, sucursal]) => `${serie} en ${sucursales.indexOf(sucursal)}`)
      .sort(),
    deben: proveedores.map(uuid => cuaderno.debe(uuid)),
    faltan: [...cuaderno.pedidos.values()].map(({ faltan }) => faltan),
  })

  // These two run on fixed steps and are taken out of the draw. Receiving is in it three times, so
  // there are goods for the other actions to use.
  const { otraCaja: _, sincronizar: __, ...usuales } = acciones
  const posibles = [...Object.keys(usuales), 'recibir', 'recibir'] as (keyof typeof acciones)[]
  for (let paso = 1; paso <= PASOS; paso++) {
    // Steps 5, 15, 25 sync and steps 10, 20, 30 change tills, so a till is left with work the
    // cloud has not seen: what till 0 does in steps 6 to 9 goes up at step 25.
    const fijas = { 0: 'otraCaja', 5: 'sincronizar' } as const
    const cual = fijas[(paso % 10) as 0] ?? azar.uno(posibles)
    diario.push(`${paso}. ${cual} (caja ${abierta})`)
    await acciones[cual]()
    leer()
    // Lists may catch up a moment after a write, so the figures are read again until they agree. A
    // real difference fails after 30 seconds with the last 25 steps.
    await vi.waitFor(async () => expect(await cifras(), diario.slice(-25).join('\n')).toEqual(escritas()), {
      timeout: 30_000,
      interval: 20,
    })
  }
  // Right totals are not enough: the ledger of the till left open must also pass its own check.
  expect(await revisarLibro()).toEqual([])
}, 600_000)
