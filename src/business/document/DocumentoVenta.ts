import { uuidONulo } from '#data/database/ids'
import { MATRIZ } from '#data/database/matriz'
import {
  esObjeto,
  leerCantidad,
  leerEnteroFlexible,
  leerFechaFlexible,
  leerIdEntero,
  leerLista,
  leerObjeto,
  leerObjetos,
  leerPositivoDecimal,
  leerTexto,
  redondear2,
  textoONulo,
} from '#data/database/valores'
import { type AbonoVenta, leerAbonoVenta, METODO_SALDO_FAVOR } from './AbonoVenta'
import { type CambioDocumento, leerCambios } from './CambioDocumento'
import { anticipoDe, type EncargoVenta, leerEncargo } from './EncargoVenta'
import type { PartePago } from './FormaPagoElegida'
import { type LineaDocumento, leerLineaDocumento, lineaAJson } from './LineaDocumento'
import { leerRenglonVendido, type RenglonVendido } from './RenglonVendido'

/** A sale or quote as lists show it: without its lines and payments, which are read when somebody opens it. */
export interface ResumenVenta {
  /** The number for life, see `asignarNumero('venta', idUuid)`. */
  readonly idVenta: number
  /** The identity here and in the cloud, and the key of its row. */
  readonly idUuid: string
  readonly folio: string
  /** "VENTA", "COTIZACION", or "CINTA": lines of a customer's tape that are invoiced together, and no sale. */
  readonly tipoDocumento: string
  /** "ABIERTA" (an open quote), "CERRADA" or "CANCELADA". */
  readonly estadoDocumento: string
  /** "CONTADO", "CREDITO", "TARJETA", "TRANSFERENCIA" or "MIXTO". */
  readonly formaPago: string
  /** "PENDIENTE", "PAGADO" or "CANCELADO". */
  readonly estadoCobro: string
  readonly idCliente?: number
  /** In lists as the invoice names them. */
  readonly nombreCliente: string
  readonly nombreClienteVenta: string
  readonly descripcion: string
  readonly total: number
  /** How much of it was sold on credit, where that isn't all. */
  readonly montoCredito?: number
  /** Which of its versions this is, once a credit sale was given other lines. */
  readonly edicion?: string
  /** What is still owed, payments made here included. */
  readonly saldoPendiente: number
  readonly fechaDocumento?: Date
  /** Of a credit sale: the day on which it has to be paid. */
  readonly vence?: Date
  /** "PENDIENTE", "TIMBRADA", "CANCELADA", "ERROR" or empty. */
  readonly estadoFactura: string
  readonly uuidCfdi: string
  readonly serieFactura: string
  readonly folioCfdi?: number
  readonly formaPagoSat: string
  readonly terminacionTarjeta: string
  readonly folioPago: string
  readonly tipoCobro: string
  /** What was paid in each way, where one wasn't enough ("MIXTO"). */
  readonly partes?: readonly PartePago[]
  /** The charge by terminal or link that paid it. */
  readonly idPagoTerminal?: number
  /** The sale that a quote became. */
  readonly idVentaGenerada?: number
  readonly folioVentaGenerada: string
  /** The quote whose articles were sold with this one. */
  readonly deCotizacion?: string
  /** The record that ended with it, or that a quote will end. */
  readonly encargo?: EncargoVenta
  /** The document that this one was joined into. */
  readonly idVentaUnion?: number
  readonly folioUnion: string
  /** Of one that others were joined into: the sales (UUID) that it stands for. */
  readonly unionDe?: readonly string[]
  /**
   * Of a credit sale that got other lines on another day: what it had sold until then. Without a `dia` these are lines of the
   * sales that it stands for, which count with those.
   */
  readonly yaVendido?: readonly RenglonVendido[]
  /** What was changed later, the oldest first. */
  readonly cambios?: readonly CambioDocumento[]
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
  /** Where it was made; missing: in the first branch. */
  readonly idSucursal?: string
  /** Made or changed here, and the cloud hasn't taken it yet. */
  readonly pendienteSubir: boolean
  /** This device keeps the document itself, not only what the cloud told of it. */
  readonly guardadaAqui: boolean
}

/** A sale or quote. */
export interface DocumentoVenta extends ResumenVenta {
  readonly subtotal: number
  readonly ivaPorcentaje: number
  readonly ivaMonto: number
  readonly descuentoMonto: number
  /** "PUE" or "PPD". */
  readonly metodoPagoSat: string
  /** What a charge by terminal or link cost the shop. */
  readonly comisionTerminal?: number
  readonly items: readonly LineaDocumento[]
  readonly abonos: readonly AbonoVenta[]
}

/** A sale in full, for views and prints: also its notes, in which a quote keeps its footer. */
export interface DetalleVenta extends DocumentoVenta {
  readonly notas: string
  /** The cash that the customer gave, and what he got back of it; only the till that charged it knows. */
  readonly recibido?: number
  readonly cambio?: number
  /** How much of a sale without VAT its invoice names as if VAT had been in the price; told where reports add it up. */
  readonly parteConIva?: number
  /** Of a quote: all else that the till showed with it, so that it goes on as it was. */
  readonly mostrador?: Readonly<Record<string, unknown>>
}

type Json = Record<string, unknown>
const positivo = (valor: unknown) => {
  const numero = leerEnteroFlexible(valor)
  return numero !== undefined && numero > 0 ? numero : undefined
}

function leerPartes(valor: unknown): Pick<ResumenVenta, 'partes'> {
  const partes = leerObjetos(valor).map(parte => ({
    formaPagoSat: leerTexto(parte.formaPagoSat),
    tipoCobro: leerTexto(parte.tipoCobro),
    monto: leerCantidad(parte.monto),
  }))
  return partes.length ? { partes } : {}
}

/** Few sales have any of these. */
function leerHistoria({
  unionDe,
  yaVendido,
  cambios,
  vence,
}: Json): Pick<ResumenVenta, 'unionDe' | 'yaVendido' | 'cambios' | 'vence'> {
  const [unidas, cambiado] = [leerLista(unionDe).map(leerTexto), leerCambios(cambios)]
  const vendido = leerObjetos(yaVendido).map(leerRenglonVendido)
  const dia = leerFechaFlexible(vence)
  return {
    ...(dia && { vence: dia }),
    ...(unidas.length && { unionDe: unidas }),
    ...(vendido.length && { yaVendido: vendido }),
    ...(cambiado.length && { cambios: cambiado }),
  }
}

/** Most sales have none. */
function leerCobroTerminal({ idPagoTerminal }: Json): Pick<ResumenVenta, 'idPagoTerminal'> {
  const id = positivo(idPagoTerminal)
  return id ? { idPagoTerminal: id } : {}
}

function leerSucursal({ idSucursal, id_sucursal }: Json): Pick<ResumenVenta, 'idSucursal'> {
  const uuid = uuidONulo(idSucursal ?? id_sucursal)
  return uuid && uuid !== MATRIZ ? { idSucursal: uuid } : {}
}

export function leerCabeceraVenta(json: Json): ResumenVenta {
  return {
    idVenta: leerIdEntero(json.idVenta),
    idUuid: uuidONulo(json.idUuid ?? json.id_uuid) ?? leerTexto(json.idUuid ?? json.id_uuid),
    folio: leerTexto(json.folio),
    tipoDocumento: leerTexto(json.tipoDocumento),
    estadoDocumento: leerTexto(json.estadoDocumento),
    formaPago: leerTexto(json.formaPago ?? 'CONTADO'),
    estadoCobro: leerTexto(json.estadoCobro ?? 'PENDIENTE'),
    idCliente: positivo(json.idCliente),
    nombreCliente: leerTexto(json.nombreCliente),
    nombreClienteVenta: leerTexto(json.nombreClienteVenta ?? json.nombreCliente),
    descripcion: leerTexto(json.descripcion),
    total: leerCantidad(json.total),
    montoCredito: leerPositivoDecimal(json.montoCredito),
    edicion: textoONulo(json.edicion),
    saldoPendiente: leerCantidad(json.saldoPendiente),
    fechaDocumento: leerFechaFlexible(json.fechaDocumento),
    estadoFactura: leerTexto(json.estadoFactura),
    uuidCfdi: leerTexto(json.uuidCfdi),
    serieFactura: leerTexto(json.serieFactura),
    folioCfdi: positivo(json.folioCfdi),
    formaPagoSat: leerTexto(json.formaPagoSat),
    terminacionTarjeta: leerTexto(json.terminacionTarjeta),
    folioPago: leerTexto(json.folioPago),
    tipoCobro: leerTexto(json.tipoCobro),
    ...leerPartes(json.partes),
    ...leerCobroTerminal(json),
    idVentaGenerada: positivo(json.idVentaGenerada),
    folioVentaGenerada: leerTexto(json.folioVentaGenerada),
    ...(typeof json.deCotizacion === 'string' && { deCotizacion: json.deCotizacion }),
    ...leerEncargo(json.encargo ?? leerObjeto(json.mostrador).encargo),
    idVentaUnion: positivo(json.idVentaUnion),
    folioUnion: leerTexto(json.folioUnion),
    ...leerHistoria(json),
    // The sellers of this device alone have numbers below zero.
    idUsuarioCreador: leerEnteroFlexible(json.idUsuarioCreador) || undefined,
    usuarioCreador: leerTexto(json.usuarioCreador),
    nombreUsuarioCreador: leerTexto(json.nombreUsuarioCreador),
    idUsuarioCierre: leerEnteroFlexible(json.idUsuarioCierre) || undefined,
    usuarioCierre: leerTexto(json.usuarioCierre),
    nombreUsuarioCierre: leerTexto(json.nombreUsuarioCierre),
    origenCanal: leerTexto(json.origenCanal ?? json.origen_canal),
    ramaVersion: leerTexto(json.ramaVersion ?? json.rama_version),
    origenEquipoId: leerTexto(json.origenEquipoId ?? json.origen_equipo_id),
    origenNombre: leerTexto(json.origenNombre ?? json.origen_nombre),
    ...leerSucursal(json),
    pendienteSubir: json.pendienteSubir === true,
    guardadaAqui: false,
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
  ...(positivo(json.idPagoTerminal) && { comisionTerminal: leerCantidad(json.comisionTerminal) }),
  notas: leerTexto(json.notas),
  ...(leerCantidad(json.recibido) > 0 && {
    recibido: leerCantidad(json.recibido),
    cambio: leerCantidad(json.cambio),
  }),
  ...(esObjeto(json.mostrador) && { mostrador: json.mostrador }),
  items: leerObjetos(json.items).map(leerLineaDocumento),
  abonos: leerObjetos(json.abonos).map(leerAbonoVenta),
})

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

/** One word for each payment form, however it was written. Cash is "CONTADO". */
export function normalizarFormaPago(texto: string): string {
  const formas: Record<string, string> = {
    credito: 'CREDITO',
    crédito: 'CREDITO',
    tarjeta: 'TARJETA',
    transferencia: 'TRANSFERENCIA',
    mixto: 'MIXTO',
    saldo_favor: METODO_SALDO_FAVOR,
  }
  return formas[texto.trim().toLowerCase()] ?? 'CONTADO'
}

/** To whom it was sold, whomever its invoice names. */
export const nombreComprador = ({ nombreClienteVenta, nombreCliente }: ResumenVenta): string =>
  nombreClienteVenta.trim() || nombreCliente.trim() || 'Público general'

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
