import type { Articulo } from '#business/article/Articulo'
import { nombreConVariante } from '#business/article/VarianteProducto'
import { seBajanPrecios } from '#business/consent/bajarPrecio'
import { facultadActual, puedeSinAutorizacion } from '#business/consent/facultades'
import { pedirPermiso, type SolicitudPermiso } from '#business/consent/pedirPermiso'
import { articuloDeLinea } from '#business/document/articuloDeLinea'
import type { ComponenteKit, LineaDocumento } from '#business/document/LineaDocumento'
import { textoVisibleLinea } from '#business/document/textosDocumento'
import { calcularTotales, IVA_GENERAL } from '#business/document/totales'
import { apartadasDe, cargarApartadas, conApartadas, sumarApartadas } from '#business/goods/apartadas'
import { redondear2, redondear6 } from '#data/database/valores'
import { obtenerListaPrecargas } from '#features/catalogue/ListaPrecargas'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { tienePermiso } from '#nav/access/permisos'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar, confirmarSiNo } from '#ui/dialogs/dialogos'
import { formatearDinero } from '#ui/text/formato'
import { textoDescuento } from './acuerdos'
import { conEntradas, revisarExistencias } from './existencias'
import { darPrecios } from './lines/darPrecios'
import type { LineaAbierta } from './lines/lineas'
import { loPusoElNegocio } from './lines/loPusoElNegocio'
import { conSuIva, precioDeLinea } from './lines/precioDeLinea'
import type { PestanaVenta } from './PestanaVenta'
import { avisarFaltante } from './preguntas'

/** Whether he may sell at all. Where not, he knows why. */
export function permiteVender(): boolean {
  const puede = tienePermiso('pag.ventas.crear')
  if (!puede) mostrarAviso('Permiso requerido', 'No tienes permiso para vender.')
  return puede
}

const bajoDe = (precio: number, minimo: number) => minimo > 0 && minimo > precio + 0.009

interface Consentimiento extends SolicitudPermiso {
  /** How much is given away by it: more than that is another question. */
  monto?: number
}

/** `que` stays agreed for this document, however often it is charged, and stands in its record. */
async function consentir(
  venta: PestanaVenta,
  que: string,
  clave: string,
  { monto, ...solicitud }: Consentimiento,
) {
  const vale = (acordado = 0) => monto === undefined || monto <= acordado + 0.009
  if (venta.autorizaciones.some(hecha => hecha.que === que && vale(hecha.monto))) return true
  const permiso = await pedirPermiso(clave, solicitud)
  if (permiso) venta.anotarPermiso(que, permiso, monto)
  return permiso !== undefined
}

/** From what to what a price goes, as the seller sees it: whoever agrees on the phone knows what is on the shelf. */
function rebaja({ precioUnitario, tasaIva }: LineaDocumento, desde: number, venta: PestanaVenta) {
  const conIva = buscar('PreferenciasApp').tecleaPreciosConIva
  return [desde, precioUnitario].map(precio =>
    formatearDinero(conIva ? venta.conIva(precio, tasaIva) : precio),
  )
}

/** Below the established price somebody must agree, if the shop allows it at all. */
async function permiteBajoLista(linea: LineaDocumento, lista: number, venta: PestanaVenta) {
  const { precioUnitario } = linea
  if (!bajoDe(precioUnitario, lista) || puedeSinAutorizacion()) return true
  const lineas = [
    `Bajar precio de ${textoVisibleLinea(linea)}`,
    `Lista ${rebaja(linea, lista, venta).join(' → ')}`,
  ]
  if (!seBajanPrecios(lineas)) return false
  return consentir(venta, lineas.join('. '), 'acc.ventas.precio_bajo_catalogo', { lineas })
}

async function permiteBajoCosto(linea: LineaDocumento, costo: number, venta: PestanaVenta) {
  const { precioUnitario } = linea
  if (!bajoDe(precioUnitario, costo) || puedeSinAutorizacion()) return true
  const lineas = [`Vender ${textoVisibleLinea(linea)} bajo costo`]
  // Only whoever may ask reads the cost: the one who agrees needs it.
  if ((await facultadActual('cambioCosto')).puede)
    lineas.push(`Costo ${rebaja(linea, costo, venta).join(' → PU ')}`)
  return consentir(venta, lineas.join('. '), 'acc.inventario.cambio_costo', { lineas })
}

/**
 * Whether a line may be sold at its price. What the shop itself has set needs nobody: wholesale, whole packages, templates, offers,
 * the customer's level. Where one of these has fallen below its cost since, somebody must know. Free lines are sold for what was typed.
 */
export async function permitePrecio(linea: LineaAbierta, venta: PestanaVenta): Promise<boolean> {
  const hoy = precioDeLinea(linea, venta)
  if (!hoy) return true
  const { precioUnitario: establecido, idPromocion } = hoy.deLinea
  if (linea.precioFijo) await obtenerListaPrecargas().carga
  const tecleado = linea.precioFijo && !loPusoElNegocio(linea, venta)
  if (tecleado && !(await permiteBajoLista(linea, establecido, venta))) return false
  // Whoever made an offer below cost knew it.
  const seSabe = linea.idPromocion || (idPromocion && establecido < hoy.costo)
  return Boolean(seSabe) || permiteBajoCosto(linea, hoy.costo, venta)
}

/** What a price typed below the established one takes off what the customer would pay. */
export function perdidaDeLinea(linea: LineaAbierta, venta: PestanaVenta): number {
  const lista = linea.precioFijo && precioDeLinea(linea, venta)?.deLinea.precioUnitario
  if (!lista || !bajoDe(linea.precioUnitario, lista) || loPusoElNegocio(linea, venta)) return 0
  return redondear2(linea.cantidad * venta.conIva(lista - linea.precioUnitario, linea.tasaIva))
}

/** So many of it, or more, were sold for that on a credit sale that is changed, or promised for it. */
function yaSeAcordo(linea: LineaAbierta, venta: PestanaVenta): boolean {
  const { notaCredito, documento, encargo, acuerdo, lineas } = venta
  const acordadas = notaCredito ? documento?.items : (encargo?.acordado ?? acuerdo?.lineas)
  const cuantas = (todas: readonly LineaDocumento[] = []) =>
    todas.reduce(
      (suma, otra) =>
        otra.idArticulo === linea.idArticulo &&
        otra.idVariante === linea.idVariante &&
        !bajoDe(linea.precioUnitario, otra.precioUnitario)
          ? suma + otra.cantidad
          : suma,
      0,
    )
  return acordadas !== undefined && cuantas(lineas) <= cuantas(acordadas)
}

/** Those that would bear VAT by themselves, with it. */
const sinSuIva = (venta: PestanaVenta): LineaAbierta[] =>
  venta.lineas
    .filter(({ tasaIva }) => tasaIva === 0)
    .map(linea => conSuIva(linea, venta))
    .filter(({ tasaIva }) => tasaIva !== 0)

/** Without its VAT the customer pays less: that is a lower price, and asks like one. What was sold or promised so stays so. */
async function permiteSinIva(venta: PestanaVenta): Promise<boolean> {
  const { aplicaIva, notaCredito, documento, acuerdo } = venta
  if (puedeSinAutorizacion()) return true
  const lineas = aplicaIva ? sinSuIva(venta) : venta.lineas
  const yaSinIva = notaCredito ? aplicaIva || documento?.ivaMonto === 0 : acuerdo?.sinIva
  const nuevas = yaSinIva ? lineas.filter(linea => !yaSeAcordo(linea, venta)) : lineas
  const { iva } = calcularTotales(nuevas, { aplicaIva: true, tasaIva: IVA_GENERAL })
  if (iva < 0.01) return true
  const dicho = ['Cobrar sin IVA', `El cliente paga ${formatearDinero(iva)} menos`]
  if (!seBajanPrecios(dicho)) return false
  return consentir(venta, 'Cobrada sin IVA', 'acc.ventas.precio_bajo_catalogo', {
    lineas: dicho,
    monto: iva,
  })
}

export async function verificarPrecios(venta: PestanaVenta): Promise<boolean> {
  if (!(await darPrecios(venta)) || !(await permiteSinIva(venta))) return false
  for (const linea of venta.lineas)
    if (!yaSeAcordo(linea, venta) && !(await permitePrecio(linea, venta))) return false
  return true
}

type PiezaQueSale = Omit<ComponenteKit, 'sku'>

interface Salida {
  /** UUID of the product. */
  readonly de: string
  readonly variante?: string
  readonly nombre: string
  readonly cantidad: number
  readonly stock: number
  readonly esServicio: boolean
}

/** Of each size what is left of it, with the pieces whose size nobody knows: others may be on the shelf while this one is sold out. */
async function salidasDeTallas(piezas: readonly PiezaQueSale[]): Promise<Salida[]> {
  const pedidas = new Map<string, { pieza: PiezaQueSale; cantidad: number }>()
  for (const pieza of piezas)
    if (pieza.idVariante) {
      const { cantidad = 0 } = pedidas.get(pieza.idVariante) ?? {}
      pedidas.set(pieza.idVariante, { pieza, cantidad: cantidad + pieza.cantidad })
    }
  if (!pedidas.size) return []
  const lista = obtenerListaVariantes()
  await lista.carga
  return [...pedidas].flatMap(([uuid, { pieza, cantidad }]) => {
    const articulo = articuloDeLinea(pieza)
    const variante = lista.porUuid(uuid)
    // Where there is nothing at all the product itself says so.
    if (!articulo || !variante || articulo.stock <= 0) return []
    const deTallas = lista.deArticulo(articulo.idUuid).reduce((suma, { stock }) => suma + stock, 0)
    const stock = redondear6(variante.stock + Math.max(0, articulo.stock - deTallas))
    const nombre = nombreConVariante(pieza.nombre, variante)
    return { de: articulo.idUuid, variante: uuid, nombre, cantidad, stock, esServicio: articulo.esServicio }
  })
}

/** A kit takes its parts off the shelf. */
const piezasDe = (lineas: readonly LineaDocumento[]) =>
  lineas.flatMap<PiezaQueSale>(
    linea => linea.componentesKit ?? { ...linea, nombre: textoVisibleLinea(linea) },
  )

/** What was on a credit sale before it was changed has left the shelf already. */
export function verificarExistencias({
  lineas,
  encargo,
  notaCredito,
  documento,
}: PestanaVenta): Promise<boolean> {
  const yaSalieron = notaCredito && documento ? piezasDe(documento.items) : []
  return verificarSalidas(
    [...piezasDe(lineas), ...yaSalieron.map(pieza => ({ ...pieza, cantidad: -pieza.cantidad }))],
    encargo?.id,
  )
}

interface OtraPromesa {
  /** UUID of the record whose own goods these are. */
  readonly encargo?: string
  readonly titulo?: string
  readonly si?: string
  /** Nobody was asked yet about what isn't on the shelf at all. */
  readonly aunqueFalte?: boolean
}

/** The last ones may lie there for somebody who has paid a part of them. */
async function permiteApartadas(
  salidas: readonly Salida[],
  { encargo, titulo = '¿Vender lo apartado?', si = 'Vender', aunqueFalte = false }: OtraPromesa,
): Promise<boolean> {
  await cargarApartadas()
  const prometidas = new Map<string, string>()
  for (const { de, variante, nombre, cantidad, stock, esServicio } of salidas) {
    // Of a service there is enough for all.
    if (esServicio) continue
    const apartadas = apartadasDe(de, { variante, menos: encargo })
    const falta = cantidad > stock && !aunqueFalte
    if (!apartadas.length || falta || cantidad <= stock - sumarApartadas(apartadas)) continue
    const para = [...new Set(apartadas.map(apartada => apartada.para))].join(' y ')
    prometidas.set(de, `${nombre}: hay ${conApartadas(stock, apartadas)} para ${para}.`)
  }
  if (prometidas.size === 0) return true
  return confirmarSiNo(titulo, [...prometidas.values()].join('\n'), { si, no: 'Regresar', inesperada: true })
}

/** Each product once, and each of its sizes. */
async function salidasDe(piezas: readonly PiezaQueSale[], cuenta = (_: Articulo) => true): Promise<Salida[]> {
  const pedidas = new Map<number, number>()
  for (const { idArticulo = 0, cantidad } of piezas)
    pedidas.set(idArticulo, (pedidas.get(idArticulo) ?? 0) + cantidad)
  const enteras = piezas.flatMap((pieza): Salida | never[] => {
    const articulo = articuloDeLinea(pieza)
    if (!articulo || !cuenta(articulo)) return []
    const { idUuid: de, stock, esServicio, idArticulo } = articulo
    return { de, nombre: pieza.nombre, cantidad: pedidas.get(idArticulo)!, stock, esServicio }
  })
  return [...enteras, ...(await salidasDeTallas(piezas))].filter(({ cantidad }) => cantidad > 0)
}

interface PiezaPrometida extends Pick<PiezaQueSale, 'nombre' | 'cantidad'> {
  /** UUIDs of the product and its size. */
  readonly articulo: string
  readonly variante?: string
}

/** Goods that are promised, or given out, elsewhere than at the till: whether they may be, though they lie there for somebody. */
export async function permitePrometidas(
  prometidas: readonly PiezaPrometida[],
  como: OtraPromesa = {},
): Promise<boolean> {
  const piezas = prometidas.map(({ articulo, variante: idVariante, ...pieza }) => ({
    ...pieza,
    idVariante,
    idArticulo: buscar('ListaArticulos').porUuid(articulo)?.idArticulo,
  }))
  return permiteApartadas(await salidasDe(piezas), como)
}

/**
 * Refuses what isn't on the shelf; where the shop sells below zero it only asks, as before the last ones go that lie there for a
 * customer. `encargo` is the record (UUID) whose own goods these are.
 */
export async function verificarSalidas(piezas: readonly PiezaQueSale[], encargo?: string): Promise<boolean> {
  const { permitirStockNegativo } = buscar('PreferenciasApp')
  const enCero = piezas
    .map(articuloDeLinea)
    .flatMap(articulo => (articulo && articulo.stock <= 0 ? articulo.idUuid : []))
  const contados = permitirStockNegativo ? await conEntradas(enCero) : new Set(enCero)
  const salidas = await salidasDe(piezas, ({ stock, idUuid }) => stock > 0 || contados.has(idUuid))
  const { permitido, advertencia, mensaje = '' } = revisarExistencias(salidas, permitirStockNegativo)
  if (!permitido) avisarFaltante(mensaje)
  const sigue =
    advertencia &&
    (await confirmar(
      'Stock insuficiente',
      `${mensaje}\n\nLa política permite vender en negativo. ¿Continuar?`,
      { confirmar: 'Continuar' },
    ))
  return permitido && (!advertencia || sigue) && permiteApartadas(salidas, { encargo })
}

/** Another size of it is the same goods. */
const mercanciaDe = ({ idArticulo, nombreArticulo }: LineaDocumento) => idArticulo ?? nombreArticulo

/** What was agreed on may be taken off the goods that it was for; of fewer of them it is no more than their part of it. */
function descuentoDeAcuerdo({ acuerdo, lineas }: PestanaVenta): number {
  if (!acuerdo) return 0
  const hay = new Map<number | string, number>()
  for (const linea of lineas) hay.set(mercanciaDe(linea), (hay.get(mercanciaDe(linea)) ?? 0) + linea.cantidad)
  const siguen = acuerdo.lineas.map(linea => {
    const quedan = hay.get(mercanciaDe(linea)) ?? 0
    const cantidad = Math.min(linea.cantidad, quedan)
    hay.set(mercanciaDe(linea), redondear6(quedan - cantidad))
    return { ...linea, cantidad }
  })
  const [quedan, eran] = [siguen, acuerdo.lineas].map(
    suyas => calcularTotales(suyas, { aplicaIva: true, tasaIva: IVA_GENERAL }).total,
  )
  return eran! > quedan! ? redondear2((acuerdo.descuento * quedan!) / eran!) : acuerdo.descuento
}

export async function autorizarDescuento(venta: PestanaVenta): Promise<boolean> {
  const { descuento, documento, notaCredito, comprador, totales } = venta
  // What was taken off a credit sale when it was made is no gift of whoever changes it now.
  const acordado = notaCredito ? documento?.descuentoMonto : descuentoDeAcuerdo(venta)
  if (descuento <= (acordado ?? 0)) return true
  const que = textoDescuento(descuento, totales.total)
  return consentir(venta, que, 'acc.ventas.descuento', {
    titulo: 'Descuento · autorización',
    lineas: [
      `Aplicar descuento ${formatearDinero(descuento)}`,
      `Doc ${documento?.folio || 'nuevo'} · ${comprador.nombreDocumento}`,
    ],
  })
}

export async function autorizarCreditoExcedido(venta: PestanaVenta): Promise<boolean> {
  const { comprador, totales, sobreCredito } = venta
  const lineas = [
    `Cliente: ${comprador.nombre.trim() || 'Cliente'}`,
    `Total venta: ${formatearDinero(totales.total)}`,
    `Crédito disponible: ${formatearDinero(comprador.creditoDisponible)}`,
    `Lo rebasa por: ${formatearDinero(sobreCredito)}`,
  ]
  const permitido = await consentir(venta, lineas.join('. '), 'acc.ventas.credito_especial', {
    lineas,
    mensaje:
      'El taller/cliente supera su crédito disponible o tiene saldo vencido. Requiere autorización del encargado o dueño.',
  })
  if (!permitido) mostrarAviso('Crédito', 'Venta detenida: supera el crédito disponible y no fue autorizada.')
  return permitido
}
