import { asignarNumero, buscarLocalId, uuidONulo } from '#data/database/ids'
import { MATRIZ } from '#data/database/matriz'
import { isoUtc } from '#data/database/tiempo'
import {
  esObjeto,
  leerBandera,
  leerCantidad,
  leerEnteroFlexible,
  leerFechaFlexible,
  leerIdEntero,
  leerLista,
  leerObjeto,
  leerObjetos,
  leerPositivoDecimal,
  leerRealFlexible,
  leerSinBlancos,
  leerTexto,
  textoONulo,
} from '#data/database/valores'
import type { Campo } from '#data/records/campo'
import { type AbonoVenta, leerAbonoVenta } from './AbonoVenta'
import { type CambioDocumento, leerCambios } from './CambioDocumento'
import { type EncargoVenta, leerEncargo } from './EncargoVenta'
import { formaEnNube, normalizarFormaPago, type PartePago } from './FormaPagoElegida'
import { type LineaDocumento, leerLineaDocumento } from './LineaDocumento'
import { leerRenglonVendido } from './RenglonVendido'

type Json = Record<string, unknown>

/** How a row of the cloud table "ventas" tells of it. */
export interface ColumnaVenta<V> {
  readonly columna: string
  readonly leer: (valor: unknown, fila: Json) => V
  /** Missing: it gets there by another way, as an invoice's number by its invoice. */
  readonly escribir?: (valor: V) => unknown
  /** Another version of the sale clears it where it has none: a former one may have had some. */
  readonly deVersion?: true
}

export type CampoVenta<V> = Campo<V> & { readonly nube: ColumnaVenta<V> | 'soloAqui' }

const campo = <V>(
  leer: Campo<V>['leer'],
  nube: CampoVenta<V>['nube'],
  mas?: Partial<Campo<V>>,
): CampoVenta<V> => ({
  leer,
  nube,
  ...mas,
})
const soloAqui = <V>(leer: Campo<V>['leer'], mas?: Partial<Campo<V>>) => campo(leer, 'soloAqui', mas)
const raro = { raro: true } as const

const igual = (valor: unknown) => valor
const positivo = (valor: unknown) => {
  const numero = leerEnteroFlexible(valor)
  return numero !== undefined && numero > 0 ? numero : undefined
}
const leerPositivo = (valor: unknown) => {
  const cantidad = leerCantidad(valor)
  return cantidad > 0 ? cantidad : undefined
}
const esTipo = (texto: string, tipo: string) => texto.trim().toUpperCase() === tipo
const enUtc = (fecha?: Date) => fecha && isoUtc(fecha)

const texto = (columna: string, escribir: (valor: string) => unknown = igual) =>
  campo(leerTexto, { columna, leer: leerSinBlancos, escribir })
/** By which a payment is found again at the bank; most have none. */
const referencia = (columna: string) =>
  campo(leerTexto, {
    columna,
    leer: leerSinBlancos,
    escribir: valor => valor.trim() || undefined,
    deVersion: true,
  })
/** Only read from a row. */
const deFactura = (columna: string, leer: (valor: unknown, fila: Json) => string = leerSinBlancos) =>
  campo(leerTexto, { columna, leer })
/** Which station made it. */
const origen = (columna: string) =>
  campo(leerTexto, { columna, leer: leerSinBlancos, escribir: igual }, { tambien: [columna] })

const siHay = <T>(lista: readonly T[]): readonly T[] | undefined => (lista.length ? lista : undefined)

const leerPartes = (valor: unknown): readonly PartePago[] | undefined =>
  siHay(
    leerObjetos(valor).map(parte => ({
      formaPagoSat: leerTexto(parte.formaPagoSat),
      tipoCobro: leerTexto(parte.tipoCobro),
      monto: leerCantidad(parte.monto),
    })),
  )

const leerSucursal = (valor: unknown) => {
  const uuid = uuidONulo(valor)
  return uuid === MATRIZ ? undefined : uuid
}
const leerUnidas = (valor: unknown) => siHay(leerLista(valor).map(leerTexto))
const leerVendido = (valor: unknown) => siHay(leerObjetos(valor).map(leerRenglonVendido))
const leerCambiado = (valor: unknown) => siHay<CambioDocumento>(leerCambios(valor))
/** The sellers of this device alone have numbers below zero. */
const usuario = soloAqui(valor => leerEnteroFlexible(valor) || undefined)

/** All that lists know of a sale. */
export const RESUMEN = {
  /** The number for life, see `asignarNumero('venta', idUuid)`. */
  idVenta: soloAqui(leerIdEntero),
  /** The identity here and in the cloud, and the key of its row. */
  idUuid: soloAqui(valor => uuidONulo(valor) ?? leerTexto(valor), { tambien: ['id_uuid'] }),
  folio: texto('folio'),
  /** "VENTA", "COTIZACION", or "CINTA": lines of a customer's tape that are invoiced together, and no sale. */
  tipoDocumento: campo(leerTexto, {
    columna: 'de_cinta',
    leer: valor => (leerBandera(valor) ? 'CINTA' : 'VENTA'),
    escribir: tipo => esTipo(tipo, 'CINTA') || undefined,
  }),
  /** "ABIERTA" (an open quote), "CERRADA" or "CANCELADA". */
  estadoDocumento: campo(leerTexto, {
    columna: 'estado',
    leer: valor => (leerSinBlancos(valor).toLowerCase() === 'cancelada' ? 'CANCELADA' : 'CERRADA'),
    escribir: estado => (esTipo(estado, 'CANCELADA') ? 'cancelada' : 'cerrada'),
  }),
  /** "CONTADO", "CREDITO", "TARJETA", "TRANSFERENCIA" or "MIXTO". */
  formaPago: campo<string>(valor => leerTexto(valor ?? 'CONTADO'), {
    columna: 'forma_pago',
    leer: valor => normalizarFormaPago(leerTexto(valor)),
    escribir: formaEnNube,
  }),
  /** "PENDIENTE", "PAGADO" or "CANCELADO". */
  estadoCobro: soloAqui(valor => leerTexto(valor ?? 'PENDIENTE')),
  idCliente: campo(positivo, {
    columna: 'id_cliente',
    leer: valor => (uuidONulo(valor) ? asignarNumero('cliente', leerSinBlancos(valor)) : undefined),
    escribir: numero => (numero && buscarLocalId('cliente', numero)) || null,
  }),
  /** In lists as the invoice names them. */
  nombreCliente: campo(leerTexto, {
    columna: 'nombre_cliente',
    leer: (valor, fila) => leerSinBlancos(valor) || leerSinBlancos(fila.nombre_cliente_factura),
    escribir: igual,
  }),
  nombreClienteVenta: campo(
    leerTexto,
    { columna: 'nombre_cliente', leer: leerSinBlancos },
    { tambien: ['nombreCliente'] },
  ),
  descripcion: texto('nota'),
  total: campo(leerCantidad, {
    columna: 'total',
    leer: valor => leerRealFlexible(valor) ?? 0,
    escribir: igual,
  }),
  /** How much of it was sold on credit, where that isn't all. */
  montoCredito: campo(leerPositivoDecimal, { columna: 'pago_credito', leer: leerPositivoDecimal }),
  /** Which of its versions this is, once a credit sale was given other lines. */
  edicion: campo(textoONulo, { columna: 'edicion', leer: textoONulo, escribir: igual }),
  /** What is still owed, payments made here included. */
  saldoPendiente: soloAqui(leerCantidad),
  fechaDocumento: campo(leerFechaFlexible, {
    columna: 'fecha_venta',
    leer: leerFechaFlexible,
    escribir: fecha => isoUtc(fecha),
  }),
  /** Of a credit sale: the day on which it has to be paid. */
  vence: campo(
    leerFechaFlexible,
    { columna: 'fecha_vencimiento', leer: leerFechaFlexible, escribir: enUtc, deVersion: true },
    raro,
  ),
  /** "PENDIENTE", "TIMBRADA", "CANCELADA", "ERROR" or empty. */
  estadoFactura: deFactura('estado_factura', valor => leerSinBlancos(valor).toUpperCase()),
  uuidCfdi: deFactura(
    'uuid_fiscal',
    (valor, fila) => leerSinBlancos(valor) || leerSinBlancos(fila.uuid_cfdi),
  ),
  serieFactura: deFactura('serie_factura'),
  folioCfdi: campo(positivo, { columna: 'folio_cfdi', leer: leerPositivoDecimal }),
  formaPagoSat: texto('forma_pago_sat', textoONulo),
  terminacionTarjeta: referencia('terminacion_tarjeta'),
  folioPago: referencia('folio_pago'),
  tipoCobro: soloAqui(leerTexto),
  /** What was paid in each way, where one wasn't enough ("MIXTO"). A row has a column for each, see `COLUMNAS_PAGO`. */
  partes: soloAqui(leerPartes, raro),
  /** The charge by terminal or link that paid it. */
  idPagoTerminal: campo(
    positivo,
    { columna: 'id_pago_terminal', leer: positivo, escribir: igual, deVersion: true },
    raro,
  ),
  /** The sale that a quote became. */
  idVentaGenerada: soloAqui(positivo),
  folioVentaGenerada: soloAqui(leerTexto),
  /** The quote whose articles were sold with this one. */
  deCotizacion: soloAqui(valor => (typeof valor === 'string' ? valor : undefined), raro),
  /** The record that ended with it. */
  encargo: campo<EncargoVenta | undefined>(
    (_, { encargo, mostrador }) => leerEncargo(encargo ?? leerObjeto(mostrador).encargo).encargo,
    { columna: 'encargo', leer: valor => leerEncargo(valor).encargo, escribir: igual },
    { raro: true, tambien: ['mostrador'] },
  ),
  /** The document that this one was joined into. */
  idVentaUnion: soloAqui(positivo),
  folioUnion: campo(leerTexto, { columna: 'folio_union', leer: leerTexto }),
  /** Of one that others were joined into: the sales (UUID) that it stands for. */
  unionDe: campo(leerUnidas, { columna: 'union_de', leer: leerUnidas, escribir: igual }, raro),
  /**
   * Of a credit sale that got other lines on another day: what it had sold until then. Without a `dia` these are lines of the
   * sales that it stands for, which count with those.
   */
  yaVendido: campo(
    leerVendido,
    { columna: 'ya_vendido', leer: leerVendido, escribir: igual, deVersion: true },
    raro,
  ),
  /** What was changed later, the oldest first. */
  cambios: campo(
    leerCambiado,
    { columna: 'cambios', leer: leerCambiado, escribir: igual, deVersion: true },
    raro,
  ),
  idUsuarioCreador: usuario,
  usuarioCreador: campo(leerTexto, { columna: 'usuario', leer: leerTexto, escribir: igual }),
  nombreUsuarioCreador: campo(leerTexto, { columna: 'nombre_usuario', leer: leerTexto, escribir: igual }),
  idUsuarioCierre: usuario,
  usuarioCierre: soloAqui(leerTexto),
  nombreUsuarioCierre: soloAqui(leerTexto),
  /** Kind of station that made it: "servidor_local", "estacion_lan", "movil_local", "pc_nube", "movil_nube". */
  origenCanal: origen('origen_canal'),
  ramaVersion: origen('rama_version'),
  origenEquipoId: origen('origen_equipo_id'),
  origenNombre: origen('origen_nombre'),
  /** Where it was made; missing: in the first branch. */
  idSucursal: campo(
    leerSucursal,
    { columna: 'id_sucursal', leer: leerSucursal, escribir: igual },
    { raro: true, tambien: ['id_sucursal'] },
  ),
  /** Made or changed here, and the cloud hasn't taken it yet. */
  pendienteSubir: soloAqui(valor => valor === true),
  /** This device keeps the document itself, not only what the cloud told of it. */
  guardadaAqui: soloAqui<boolean>(() => false),
}

/** What papers tell, too. Figures of VAT follow from the lines, see `documentoDesdeFilaVentas`. */
export const DOCUMENTO = {
  subtotal: soloAqui(leerCantidad),
  ivaPorcentaje: campo(leerCantidad, { columna: 'tasa_iva', leer: leerCantidad, escribir: igual }),
  ivaMonto: soloAqui(leerCantidad),
  descuentoMonto: campo(leerCantidad, { columna: 'descuento', leer: leerCantidad, escribir: igual }),
  /** "PUE" or "PPD". */
  metodoPagoSat: deFactura('metodo_pago_sat'),
  /** What a charge by terminal or link cost the shop. */
  comisionTerminal: soloAqui(
    (_, { idPagoTerminal, comisionTerminal }) =>
      positivo(idPagoTerminal) ? leerCantidad(comisionTerminal) : undefined,
    { raro: true, tambien: ['idPagoTerminal'] },
  ),
  items: soloAqui((valor): readonly LineaDocumento[] => leerObjetos(valor).map(leerLineaDocumento)),
  abonos: soloAqui((valor): readonly AbonoVenta[] => leerObjetos(valor).map(leerAbonoVenta)),
}

/** What else somebody sees who opens it. */
export const DETALLE = {
  /** A quote keeps its footer in them. */
  notas: texto('notas', textoONulo),
  /** The cash that the customer gave, and what he got back of it; only the till that charged it knows. */
  recibido: soloAqui(leerPositivo, raro),
  cambio: soloAqui((_, { recibido, cambio }) => (leerPositivo(recibido) ? leerCantidad(cambio) : undefined), {
    raro: true,
    tambien: ['recibido'],
  }),
  /** Typed for this document alone, as it is dialled: the customer's record has another one, or he has none. */
  telefono: soloAqui(textoONulo, raro),
  /** Of a quote: all else that the till showed with it, so that it goes on as it was. */
  mostrador: soloAqui<Readonly<Json> | undefined>(valor => (esObjeto(valor) ? valor : undefined), raro),
}
