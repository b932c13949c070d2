import { uuidONulo } from '#data/database/ids'
import {
  leerCantidad,
  leerEnteroFlexible,
  leerFechaFlexible,
  leerIdEntero,
  leerPositivoDecimal,
  leerTexto,
  redondear2,
  textoONulo,
} from '#data/database/valores'
import { type AbonoVenta, leerAbonoVenta } from './AbonoVenta'
import { type LineaDocumento, leerLineaDocumento, lineaAJson, objetosDe } from './LineaDocumento'

/** What a sale or quote is, without its lines and payments. */
export interface CabeceraVenta {
  /** The number for life, see `asignarNumero('venta', idUuid)`. */
  readonly idVenta: number
  /** The identity here and in the cloud, and the key of its row. */
  readonly idUuid: string
  readonly folio: string
  /** "VENTA" or "COTIZACION"; lists may also hold "CINTA". */
  readonly tipoDocumento: string
  /** "ABIERTA" (an open quote), "CERRADA" or "CANCELADA". */
  readonly estadoDocumento: string
  /** "CONTADO", "CREDITO", "TARJETA", "TRANSFERENCIA" or "MIXTO". */
  readonly formaPago: string
  /** "PENDIENTE", "PAGADO" or "CANCELADO". */
  readonly estadoCobro: string
  readonly idCliente?: number
  readonly nombreCliente: string
  readonly descripcion: string
  readonly total: number
  /** How much of it was sold on credit, where that isn't all. */
  readonly montoCredito?: number
  /** What is still owed, payments made here included. */
  readonly saldoPendiente: number
  readonly fechaDocumento?: Date
  /** "PENDIENTE", "TIMBRADA", "CANCELADA", "ERROR" or empty. */
  readonly estadoFactura: string
  readonly uuidCfdi: string
  readonly serieFactura: string
  readonly folioCfdi?: number
  readonly formaPagoSat: string
  readonly terminacionTarjeta: string
  readonly folioPago: string
  readonly tipoCobro: string
  /** The sale that a quote became. */
  readonly idVentaGenerada?: number
  readonly folioVentaGenerada: string
  /** The document that this one was joined into. */
  readonly idVentaUnion?: number
  readonly folioUnion: string
  readonly idUsuarioCreador?: number
  readonly usuarioCreador: string
  readonly nombreUsuarioCreador: string
  readonly idUsuarioCierre?: number
  readonly usuarioCierre: string
  readonly nombreUsuarioCierre: string
  /** Kind of station that made it: "servidor_local", "estacion_lan", "movil_local", "pc_nube", "movil_nube". */
  readonly origenCanal: string
  readonly ramaVersion: string
  readonly origenEquipoId: string
  readonly origenNombre: string
  /** Made or changed here, and the cloud hasn't taken it yet. */
  readonly pendienteSubir: boolean
}

/** A sale or quote. */
export interface DocumentoVenta extends CabeceraVenta {
  readonly subtotal: number
  readonly ivaPorcentaje: number
  readonly ivaMonto: number
  readonly descuentoMonto: number
  /** "PUE" or "PPD". */
  readonly metodoPagoSat: string
  readonly items: readonly LineaDocumento[]
  readonly abonos: readonly AbonoVenta[]
}

/** A sale in full, for views and prints: also its notes, in which a quote keeps its footer. */
export interface DetalleVenta extends DocumentoVenta {
  readonly notas: string
}

type Json = Record<string, unknown>
const positivo = (valor: unknown) => {
  const numero = leerEnteroFlexible(valor)
  return numero !== undefined && numero > 0 ? numero : undefined
}

export function leerCabeceraVenta(json: Json): CabeceraVenta {
  const texto = (clave: string) => leerTexto(json[clave])
  return {
    idVenta: leerIdEntero(json.idVenta),
    idUuid: uuidONulo(json.idUuid ?? json.id_uuid) ?? leerTexto(json.idUuid ?? json.id_uuid),
    folio: texto('folio'),
    tipoDocumento: texto('tipoDocumento'),
    estadoDocumento: texto('estadoDocumento'),
    formaPago: leerTexto(json.formaPago ?? 'CONTADO'),
    estadoCobro: leerTexto(json.estadoCobro ?? 'PENDIENTE'),
    idCliente: positivo(json.idCliente),
    nombreCliente: texto('nombreCliente'),
    descripcion: texto('descripcion'),
    total: leerCantidad(json.total),
    montoCredito: leerPositivoDecimal(json.montoCredito),
    saldoPendiente: leerCantidad(json.saldoPendiente),
    fechaDocumento: leerFechaFlexible(json.fechaDocumento),
    estadoFactura: texto('estadoFactura'),
    uuidCfdi: texto('uuidCfdi'),
    serieFactura: texto('serieFactura'),
    folioCfdi: positivo(json.folioCfdi),
    formaPagoSat: texto('formaPagoSat'),
    terminacionTarjeta: texto('terminacionTarjeta'),
    folioPago: texto('folioPago'),
    tipoCobro: texto('tipoCobro'),
    idVentaGenerada: positivo(json.idVentaGenerada),
    folioVentaGenerada: texto('folioVentaGenerada'),
    idVentaUnion: positivo(json.idVentaUnion),
    folioUnion: texto('folioUnion'),
    idUsuarioCreador: positivo(json.idUsuarioCreador),
    usuarioCreador: texto('usuarioCreador'),
    nombreUsuarioCreador: texto('nombreUsuarioCreador'),
    idUsuarioCierre: positivo(json.idUsuarioCierre),
    usuarioCierre: texto('usuarioCierre'),
    nombreUsuarioCierre: texto('nombreUsuarioCierre'),
    origenCanal: leerTexto(json.origenCanal ?? json.origen_canal),
    ramaVersion: leerTexto(json.ramaVersion ?? json.rama_version),
    origenEquipoId: leerTexto(json.origenEquipoId ?? json.origen_equipo_id),
    origenNombre: leerTexto(json.origenNombre ?? json.origen_nombre),
    pendienteSubir: json.pendienteSubir === true,
  }
}

/** From the cloud's body, or from `documentoAJson`. Odd values never fail. */
export const leerDocumentoVenta = (json: Json): DetalleVenta => ({
  ...leerCabeceraVenta(json),
  subtotal: leerCantidad(json.subtotal),
  ivaPorcentaje: leerCantidad(json.ivaPorcentaje),
  ivaMonto: leerCantidad(json.ivaMonto),
  descuentoMonto: leerCantidad(json.descuentoMonto),
  metodoPagoSat: leerTexto(json.metodoPagoSat),
  notas: leerTexto(json.notas),
  items: objetosDe(json.items).map(leerLineaDocumento),
  abonos: objetosDe(json.abonos).map(leerAbonoVenta),
})

/** What this device keeps of a document: everything but its payments, which have rows of their own. */
export function documentoAJson(documento: DetalleVenta): Json {
  const { abonos, pendienteSubir, fechaDocumento, items, ...resto } = documento
  return {
    ...Object.fromEntries(Object.entries(resto).filter(([, valor]) => valor !== '')),
    fechaDocumento: fechaDocumento?.toISOString(),
    items: items.map(lineaAJson),
  }
}

/** One word for each payment form, however it was written. Cash is "CONTADO". */
export function normalizarFormaPago(texto: string): string {
  const formas: Record<string, string> = {
    credito: 'CREDITO',
    crédito: 'CREDITO',
    tarjeta: 'TARJETA',
    transferencia: 'TRANSFERENCIA',
    mixto: 'MIXTO',
  }
  return formas[texto.trim().toLowerCase()] ?? 'CONTADO'
}

export const esVenta = (d: CabeceraVenta) => d.tipoDocumento.trim().toUpperCase() === 'VENTA'
export const esCredito = (d: CabeceraVenta) => d.formaPago.trim().toUpperCase() === 'CREDITO'
export const estaCancelada = (d: CabeceraVenta) => d.estadoDocumento.trim().toUpperCase() === 'CANCELADA'

export const estaTimbrada = (d: CabeceraVenta) =>
  d.estadoFactura.toUpperCase() === 'TIMBRADA' && d.uuidCfdi.trim() !== ''

/** Series and number of the invoice: "A-120"; empty without a number. */
export function folioCfdiTexto({ serieFactura, folioCfdi }: CabeceraVenta): string {
  const serie = textoONulo(serieFactura)
  if (!folioCfdi || folioCfdi < 1) return ''
  return serie ? `${serie}-${folioCfdi}` : String(folioCfdi)
}

/** Balance and collection state follow from what was paid. */
export function conPagos<T extends CabeceraVenta>(documento: T, pagado: number): T {
  const fiado = documento.montoCredito ?? (esCredito(documento) ? documento.total : 0)
  const debe = esVenta(documento) && !estaCancelada(documento)
  const saldoPendiente = debe ? Math.max(0, redondear2(fiado - pagado)) : 0
  const pendiente = saldoPendiente > 0.009 || !esVenta(documento)
  const estadoCobro = estaCancelada(documento) ? 'CANCELADO' : pendiente ? 'PENDIENTE' : 'PAGADO'
  const igual = documento.saldoPendiente === saldoPendiente && documento.estadoCobro === estadoCobro
  return igual ? documento : { ...documento, saldoPendiente, estadoCobro }
}
