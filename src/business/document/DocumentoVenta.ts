import { redondear2, textoONulo } from '#data/database/valores'
import { conCampos, type DeCampos } from '#data/records/campo'
import { PUBLICO_GENERAL } from '../customer/publicoGeneral'
import { DETALLE, DOCUMENTO, RESUMEN } from './camposVenta'
import { anticipoDe } from './EncargoVenta'
import { lineaAJson } from './LineaDocumento'

/** A sale or quote as lists show it: without its lines and payments, which are read when somebody opens it. */
export interface ResumenVenta extends DeCampos<typeof RESUMEN> {}

/** A sale or quote. */
export interface DocumentoVenta extends ResumenVenta, DeCampos<typeof DOCUMENTO> {}

/** A sale in full, for views and prints. */
export interface DetalleVenta extends DocumentoVenta, DeCampos<typeof DETALLE> {
  /** How much of a sale without VAT its invoice names as if VAT had been in the price; told where reports add it up. */
  readonly parteConIva?: number
}

/** From the JSON of `documentoAJson`. Odd values never fail. */
export const { leer: leerCabeceraVenta } = conCampos<ResumenVenta>(RESUMEN)
export const { leer: leerDocumentoVenta } = conCampos<DetalleVenta>({ ...RESUMEN, ...DOCUMENTO, ...DETALLE })

type Json = Record<string, unknown>

/** What this device keeps of a document: everything but its payments, which have rows of their own. */
export function documentoAJson(documento: DetalleVenta): Json {
  const { abonos, pendienteSubir, guardadaAqui, fechaDocumento, items, nombreClienteVenta, ...resto } =
    documento
  const otroNombre = nombreClienteVenta !== documento.nombreCliente && { nombreClienteVenta }
  return {
    ...Object.fromEntries(Object.entries({ ...resto, ...otroNombre }).filter(([, valor]) => valor !== '')),
    fechaDocumento: fechaDocumento?.toISOString(),
    items: items.map(lineaAJson),
  }
}

type Comprador = Pick<ResumenVenta, 'nombreClienteVenta' | 'nombreCliente'>

/** To whom it was sold, whomever its invoice names; empty where nobody was named. */
export const compradorDe = ({ nombreClienteVenta, nombreCliente }: Comprador): string =>
  nombreClienteVenta.trim() || nombreCliente.trim()

export const nombreComprador = (venta: Comprador): string => compradorDe(venta) || 'Público general'
/** The same on paper, where names are in capitals. */
export const compradorEnPapel = (venta: Comprador): string => compradorDe(venta) || PUBLICO_GENERAL

export const esVenta = (d: ResumenVenta) => d.tipoDocumento.trim().toUpperCase() === 'VENTA'
export const esDeCinta = (d: ResumenVenta) => d.tipoDocumento.trim().toUpperCase() === 'CINTA'
/** "Venta V-12", for whoever invoices it. */
export const nombrarVenta = (d: ResumenVenta) => `${esDeCinta(d) ? 'Cinta' : 'Venta'} ${d.folio}`
export const esCredito = (d: ResumenVenta) => d.formaPago.trim().toUpperCase() === 'CREDITO'
export const estaCancelada = (d: ResumenVenta) => d.estadoDocumento.trim().toUpperCase() === 'CANCELADA'

/**
 * Whether it counts among what was sold on its day. Notes that are joined were sold before: the new one sells nothing, and
 * takes nothing back, until it gets other lines.
 */
export const cuentaComoVendida = (d: ResumenVenta) =>
  esVenta(d) && (!d.unionDe || d.yaVendido !== undefined) && (!estaCancelada(d) || d.folioUnion.trim() !== '')

export const estaTimbrada = (d: ResumenVenta) =>
  d.estadoFactura.toUpperCase() === 'TIMBRADA' && d.uuidCfdi.trim() !== ''

/** Series and number of the invoice: "A-120"; empty without a number. */
export function folioCfdiTexto({ serieFactura, folioCfdi }: ResumenVenta): string {
  const serie = textoONulo(serieFactura)
  if (!folioCfdi || folioCfdi < 1) return ''
  return serie ? `${serie}-${folioCfdi}` : String(folioCfdi)
}

/** Something of it is still owed; less than a cent is nothing. */
export const seDebe = (d: Pick<ResumenVenta, 'saldoPendiente'>) => d.saldoPendiente > 0.009

/** Whether it was sold on credit, in full or in part. */
export const seFio = (d: ResumenVenta) => d.montoCredito !== undefined || esCredito(d)

/** Whether its invoice is paid later (PPD): a document of a tape has no balance of its own, what it says is owed there. */
export const sePagaDespues = (d: ResumenVenta) => seFio(d) && (seDebe(d) || esDeCinta(d))

/** Whose sale it is for reports, where its lines don't say: of some only the login is known. */
export const vendedorDe = (d: Pick<ResumenVenta, 'nombreUsuarioCreador' | 'usuarioCreador'>): string =>
  d.nombreUsuarioCreador.trim() || d.usuarioCreador.trim()

/** How much of a sale was not paid when it was made. */
export const fiado = (d: ResumenVenta): number =>
  d.montoCredito ?? (esCredito(d) ? redondear2(d.total - anticipoDe(d)) : 0)

/** Balance and collection state follow from what was paid since. */
export function conPagos<T extends ResumenVenta>(documento: T, pagado: number): T {
  const debe = esVenta(documento) && !estaCancelada(documento)
  const saldoPendiente = debe ? Math.max(0, redondear2(fiado(documento) - pagado)) : 0
  const pendiente = seDebe({ saldoPendiente }) || !esVenta(documento)
  const estadoCobro = estaCancelada(documento) ? 'CANCELADO' : pendiente ? 'PENDIENTE' : 'PAGADO'
  const igual = documento.saldoPendiente === saldoPendiente && documento.estadoCobro === estadoCobro
  return igual ? documento : { ...documento, saldoPendiente, estadoCobro }
}

/** Whether a quote can still become a sale. */
export const sigueAbierta = ({
  tipoDocumento,
  estadoDocumento,
  idVentaGenerada,
  folioVentaGenerada,
}: ResumenVenta): boolean =>
  tipoDocumento === 'COTIZACION' && estadoDocumento === 'ABIERTA' && !idVentaGenerada && !folioVentaGenerada
