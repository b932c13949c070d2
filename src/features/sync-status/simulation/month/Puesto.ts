/*
 * Works one till as a person would: it reaches the device's own lists and services through the
 * registry, and writes what happens into the Libreta it was given, where other tills may write
 * too. abrirPuesto opens the device and waits for its lists, and surtir fills the shop. From then
 * on the helpers choose goods or open matters that the notebook lets this till touch, and renglon
 * and documento turn the chosen pieces into a sale. operarEn has to come before any goods are
 * taken, since shelves are looked up by sucursal, which starts empty.
 */
import type { Azar } from '#bench/Azar'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import {
  conEfectivo,
  EN_EFECTIVO,
  type FormaPagoElegida,
  SIN_PAGO,
} from '#business/document/FormaPagoElegida'
import { type LineaDocumento, leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { obtenerConsignaciones } from '#business/goods/ListaConsignaciones'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { nuevoUuid } from '#data/database/ids'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { obtenerCargosAuto } from '#features/accounts/charges/ListaCargosAuto'
import { obtenerAhorros } from '#features/accounts/savings/ListaAhorros'
import { obtenerCascos } from '#features/autoparts/cores/ListaCascos'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { obtenerListaHojas, obtenerMaterialesHoja } from '#features/crm/ListaHojas'
import { obtenerServicioClientes } from '#features/customers/ServicioClientes'
import { obtenerEncargos } from '#features/modules/counter-orders/ListaEncargos'
import { obtenerNotas } from '#features/modules/dispatch/ListaNotas'
import { obtenerCambios } from '#features/modules/exchanges/ListaCambios'
import { obtenerApartados } from '#features/modules/layaway/ListaApartados'
import { creditoEditable } from '#features/sales/changes/guardarCredito'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { ServicioPedidosProveedor } from '#features/suppliers/orders/ServicioPedidosProveedor'
import { obtenerEnvases } from '#features/warehouse/containers/envases'
import { obtenerIngresos } from '#features/warehouse/receipts/ServicioIngresos'
import { obtenerDevoluciones } from '#features/warehouse/returns/ServicioDevoluciones'
import { buscar, registrar } from '#registry'
import { abrirEquipo } from '../abrirEquipo'
import type { NubeInsegura } from '../NubeInsegura'
import { type Apartado, centavos, type Libreta, type Movida, type Pedido } from './Libreta'
import {
  CLASES,
  CLIENTES,
  type Clase,
  type Cliente,
  CUESTA,
  DEPOSITO,
  PAGA,
  PROVEEDORES,
  type Proveedor,
  TODAS,
} from './surtido'

/**
 * An empty object that passes for a parameter of any type; whatever reads a field of it gets
 * undefined.
 */
export const permiso = {} as never
const CON_TARJETA = { ...EN_EFECTIVO, formaPagoSat: '28', tipoCobro: 'TARJETA_DEBITO' }

const MODULOS = {
  variantes: true,
  lotes: true,
  almacen: true,
  compras: true,
  reportes: true,
  clientes: true,
  nueva_venta: true,
  apartado: true,
  consignacion: true,
  cambios: true,
  series: true,
  kits: true,
  envases_retornables: true,
  ahorros: true,
  cascos_cambio: true,
}

/** One till of the shop that the month is about, and somebody who writes down what he does there. */
export class Puesto {
  /** The branch where it stands. */
  sucursal = ''

  constructor(
    readonly equipo: Awaited<ReturnType<typeof abrirEquipo>>,
    readonly libreta: Libreta,
    readonly azar: Azar,
    /** Which one it is: its drawer in the notebook. */
    readonly caja: number,
  ) {}

  /** One time of so many. */
  cada = (cuantas: number) => this.azar.entero(1, cuantas) === 1

  /**
   * On an empty list it gives undefined without drawing from azar.
   */
  una = <T>(lista: readonly T[]): T | undefined => (lista.length ? this.azar.uno(lista) : undefined)

  /** Some key of the notebook that no other till has changed without telling; from now on it is this one's. */
  mia<T>(de: ReadonlyMap<string, T>, sirve: (una: T, id: string) => boolean = () => true) {
    // An entry serves if nobody has touched its id since the last alDia, or only this till has.
    // Marking the chosen one keeps the other tills from picking it until the notebook is up to
    // date again.
    const elegida = this.una(
      [...de].filter(([id, una]) => sirve(una, id) && this.libreta.sirve(id, this.caja)),
    )
    if (elegida) this.libreta.tocar(elegida[0], this.caja)
    return elegida
  }

  articulo = (clase: Clase) => this.equipo.articulo(clase)
  cliente = (nombre: Cliente) => this.equipo.cliente(nombre)
  proveedor = (nombre: Proveedor) =>
    buscar('ListaProveedores').todos.find(proveedor => proveedor.nombre === nombre)!

  /**
   * A kind that comes in one size only has '' as its talla, and surtir makes no variant for it.
   */
  varianteDe = (clase: Clase, talla: string) =>
    talla
      ? obtenerListaVariantes()
          .deArticulo(this.articulo(clase).idUuid)
          .find(una => una.talla === talla)
      : undefined

  get sucursales(): string[] {
    return buscar('ListaSucursales').activas.map(({ idUuid }) => idUuid)
  }

  /**
   * The field and the preference have to change together: the notebook takes goods from the one,
   * the program from the other. Nothing may be sold before the lists below are loaded again.
   */
  async operarEn(sucursal: string) {
    this.sucursal = sucursal
    await buscar('PreferenciasApp').cambiar({ sucursalOperativa: sucursal })
    // Lists tell of another branch now.
    await Promise.all(
      [buscar('ListaArticulos'), obtenerLotes(), obtenerListaVariantes()].map(lista => lista.carga),
    )
  }

  /** Somebody takes the till, or the phone that it is, to another branch. */
  otroLugar = async () => {
    if (this.cada(2)) await this.operarEn(this.azar.uno(this.sucursales))
  }

  /** What somebody takes off a shelf of this branch, of one batch. */
  tomar(de: readonly Clase[] = TODAS): Movida | undefined {
    // repartir may split the wanted pieces over several batches, and only the first part is kept.
    // Where 4 are wanted and the first batch has 3, the result is 3 pieces. Nothing is written
    // down yet: that is left to whoever uses them, for instance through vender.
    const lleno = this.una(this.libreta.llenos(this.sucursal, de, this.caja))
    if (!lleno) return undefined
    const { clase, talla } = lleno
    const [movida] = this.libreta.repartir(clase, talla, this.sucursal, this.azar.entero(1, 4))
    return movida
  }

  /** The same, out of several batches where one hasn't enough. */
  tomarVarias(): Movida[] | undefined {
    const una = this.una(this.libreta.llenos(this.sucursal, TODAS, this.caja))
    if (!una) return undefined
    // llenos gives only shelves with something on them, so hay is at least 1 here and the range
    // for the draw isn't empty.
    const hay = this.libreta.existencia(una.clase, una.talla, this.sucursal)
    return this.repartir(una.clase, una.talla, this.azar.entero(1, Math.min(hay, 9)))
  }

  /** So many pieces of this branch, as the program takes them; nothing where there aren't as many. */
  repartir(clase: Clase, talla: string, cantidad: number): Movida[] | undefined {
    const { libreta, sucursal } = this
    // A size may stand below 0 after two tills sold its last piece, and then the others can't all
    // be had. With 3 of one size and -1 of another, the kind has 2 in all, so a wish for 3 gets
    // undefined.
    const hay = Math.min(libreta.existencia(clase, talla, sucursal), libreta.existenciaDe(clase, sucursal))
    return libreta.sirve(clase + sucursal, this.caja) && hay >= cantidad
      ? libreta.repartir(clase, talla, sucursal, cantidad)
      : undefined
  }

  /** A customer has them, or, with -1, has them no more. */
  vender(movidas: readonly Movida[], signo: 1 | -1 = 1) {
    // The signs run against each other: what is sold (1) leaves the shelf (-1). To take a sale
    // back, pass the very objects that were sold, since the notebook keeps their cost by object; a
    // copy would be costed as of now, which differs once its batch has turned out to be a
    // producer's.
    this.libreta.mover(movidas, signo === 1 ? -1 : 1, this.caja)
    this.libreta.anotarVenta(movidas, signo)
  }

  /** A deposit is a sale that earns nothing, until it is given back. */
  depositarCascos(cantidad: number) {
    // No shelf changes here, only the sums. The cost of 100 for each is the unit price that
    // renglon writes, so the deposit brings no profit.
    const { libreta } = this
    libreta.vendido = centavos(libreta.vendido + cantidad * PAGA)
    libreta.costo = centavos(libreta.costo + cantidad * 100)
  }

  deber(quien: Cliente, monto: number) {
    const { deben } = this.libreta
    deben[quien] = centavos(deben[quien] + monto)
  }

  /** Cash comes into a drawer, or, below 0, leaves it. */
  efectivo(monto: number, caja = this.caja) {
    const { cajones } = this.libreta
    // Rounding after each step keeps the remainders of decimal sums from piling up over many
    // movements.
    cajones[caja] = centavos(cajones[caja]! + monto)
  }

  renglon(movida: Movida): LineaDocumento {
    const { clase, talla, cantidad, lote: idLote } = movida
    const { idArticulo, nombre } = this.articulo(clase)
    const idVariante = this.varianteDe(clase, talla)?.idUuid
    const linea: LineaDocumento = {
      ...leerLineaDocumento({ nombreArticulo: clase, precioUnitario: 100 }),
      cantidad,
    }
    // Only pieces of a batch carry a cost of their own. For a producer's batch it is his part of
    // what was paid: with 116 paid and a commission of 20, 116 / 1.16 * 0.8 = 80. For the shop's
    // own batches it is CUESTA.
    const costoLote = idLote && this.libreta.costoDe(movida)
    // BROCA is sold as a kit: the article and its variant go into the component, with the quantity
    // of the line, and no batch is named.
    return clase === 'BROCA'
      ? { ...linea, componentesKit: [{ idArticulo, idVariante, nombre, sku: '', cantidad }] }
      : { ...linea, idArticulo, idVariante, idLote, ...(costoLote && { costoLote }) }
  }

  documento(movidas: readonly Movida[], quien: Cliente, aCredito: boolean) {
    const lineas = movidas.map(movida => this.renglon(movida))
    // What the customer paid below the usual price becomes a discount on the whole document: 3
    // pieces at 10 less each give 30. Without it the totals would differ from what the notebook
    // adds up with importe.
    const rebaja = centavos(this.libreta.piezas(movidas) * PAGA - this.libreta.importe(movidas))
    return {
      uuid: nuevoUuid(),
      lineas,
      aCredito,
      descripcion: '',
      notas: '',
      nombreCliente: quien,
      totales: calcularTotales(lineas, { aplicaIva: true, tasaIva: 16 }, rebaja),
      idCliente: this.cliente(quien).idCliente,
    }
  }

  /** Somebody waits for it, who may have paid a part. */
  encargado(uuid: string, tipo: Apartado['tipo'], pedido: Pedido, anticipo = 0) {
    const { libreta, caja } = this
    // The drawer is kept with the advance, so that whoever cancels it later can tell which till
    // took the money.
    libreta.apartados.set(uuid, { ...pedido, tipo, anticipo, caja, estado: 'abierto' })
    libreta.tocar(uuid, caja)
  }

  /**
   * Whatever it returns is already marked as this till's, even if the caller then does nothing
   * with it. It is undefined where nothing of these kinds is open to this till.
   */
  abierto = (...tipos: Apartado['tipo'][]) =>
    this.mia(this.libreta.apartados, ({ estado, tipo }) => estado === 'abierto' && tipos.includes(tipo))

  /** How somebody pays that much, and how much of it in cash. */
  pago(monto: number): { efectivo: number; como: FormaPagoElegida } {
    // Nothing to pay means no form of payment and no draw. Otherwise about half pay in cash, a
    // quarter by card and a quarter with both.
    if (!monto) return { efectivo: 0, como: SIN_PAGO }
    if (this.cada(2)) return { efectivo: monto, como: EN_EFECTIVO }
    if (this.cada(2)) return { efectivo: 0, como: CON_TARJETA }
    // The card gets the rest and not a rounded two thirds, so both parts add up to the amount: 100
    // gives 33.33 in cash and 66.67 by card.
    const efectivo = centavos(monto / 3)
    return { efectivo, como: conEfectivo(CON_TARJETA, efectivo, centavos(monto - efectivo)) }
  }

  /** More than was noted there leaves the drawer: whoever does it says so. */
  async sale(monto: number, haciendo: Promise<unknown>) {
    // The action in haciendo has already begun when it is passed in. Where it waits for the answer
    // to the dialogue, awaiting it before answering would never end. The 0.009 keeps a remainder
    // below one cent from counting as too much.
    if (monto > buscar('ServicioCaja').enCaja(new Date()) + 0.009)
      await this.equipo.responder(['dialogo', true])
    return haciendo
  }

  completa = async (uuid: string): Promise<DetalleVenta> =>
    (await buscar('ServicioVentas').cargarVentaLocal(uuid))!

  /**
   * A sale that this till's list doesn't hold counts as not editable, so callers needn't check for
   * it first.
   */
  esEditable = (uuid: string) => {
    const venta = buscar('ListaVentas').porUuid(uuid)
    return venta !== undefined && creditoEditable(venta)
  }

  /** What a shop is before its first day, written down at one of its tills. */
  async surtir() {
    // Nothing here looks for what is already there, so it is meant to run once for a shop.
    const sucursales = buscar('ListaSucursales')
    await sucursales.guardar(sucursales.nuevo({ nombre: 'Norte', activa: true }))
    for (const nombre of PROVEEDORES) {
      const proveedores = buscar('ListaProveedores')
      await proveedores.guardar(proveedores.nuevo({ nombre }))
    }
    await obtenerEnvases().guardar(obtenerEnvases().nuevo({ nombre: 'Reja', deposito: DEPOSITO }))
    for (const clase of TODAS)
      await obtenerServicioArticulos().crearArticuloLocal({
        nombre: clase,
        precioVenta: 100,
        precioCompra: CUESTA,
        ...CLASES[clase].de,
      })
    for (const nombreCliente of CLIENTES)
      await obtenerServicioClientes().crearClienteLocal({ nombreCliente, creditoCliente: 1e9 })
    // Sizes come after the articles, because each one needs the idUuid of its article, which
    // exists only once that has been created.
    const tallas = obtenerListaVariantes()
    for (const clase of TODAS)
      for (const talla of CLASES[clase].tallas)
        if (talla) await tallas.guardar(tallas.nuevo({ idProducto: this.articulo(clase).idUuid, talla }))
  }
}

export async function abrirPuesto(nube: NubeInsegura, libreta: Libreta, azar: Azar, caja: number) {
  // Tills count from 0 in the notebook and from 1 in their names: caja 0 is 'caja 1'.
  const equipo = await abrirEquipo(nube, { nombre: `caja ${caja + 1}`, modulos: MODULOS })
  // These are set up after the device is open and collected here only for their carga. Services
  // that aren't lists themselves give the lists inside them.
  const listas = [
    registrar('ListaSucursales', new ListaSucursales()),
    registrar('ListaProveedores', new ListaProveedores()),
    registrar('ServicioPedidosProveedor', new ServicioPedidosProveedor()),
    ...[obtenerListaVariantes(), obtenerLotes(), obtenerSeries()],
    ...[
      obtenerApartados(),
      obtenerCambios(),
      obtenerConsignaciones(),
      obtenerEnvases(),
      obtenerCascos(),
      obtenerCargosAuto(),
    ],
    ...[obtenerEncargos(), obtenerNotas(), obtenerListaHojas(), obtenerMaterialesHoja(), obtenerAhorros()],
    ...[obtenerIngresos().ingresos, obtenerIngresos().lineas, obtenerDevoluciones().lineas],
  ]
  // Without this wait the till could be used while some lists are still empty, and look up
  // articles or sizes that aren't there yet.
  await Promise.all(listas.map(({ carga }) => carga))
  // There are no tabs to go to here, so switching to one does nothing, and code that asks for it
  // can run on.
  registrar('EstadoPestanasVentas', { irAPestanaShell: () => {} } as never)
  return new Puesto(equipo, libreta, azar, caja)
}
