import { PUBLICO_GENERAL } from '#business/customer/publicoGeneral'
import { leerPaisTelefono } from '#business/customer/telefono'
import { type CambioDocumento, leerCambios } from '#business/document/CambioDocumento'
import { type EncargoVenta, leerEncargo } from '#business/document/EncargoVenta'
import { type LineaDocumento, leerLineaDocumento, lineaAJson } from '#business/document/LineaDocumento'
import { IVA_GENERAL } from '#business/document/totales'
import type { VehiculoVenta } from '#business/document/VehiculoVenta'
import { leerVehiculoVenta, SIN_VEHICULO, vehiculoVentaAJson } from '#business/document/VehiculoVenta'
import { nuevoUuid, uuidONulo } from '#data/database/ids'
import { leerLista, leerObjeto, leerObjetos, leerRealFlexible, leerTexto } from '#data/database/valores'
import type { PaisTelefonoCliente } from '#ui/fields/CampoTelefono'

export type TipoDocumento = 'VENTA' | 'COTIZACION'
export type CondicionPago = 'CONTADO' | 'CREDITO'

/** A record that ends with this document. */
export interface EncargoAbierto extends EncargoVenta {
  /** At what prices its goods were promised. */
  readonly acordado: readonly LineaDocumento[]
  /** What was to be charged when it was opened here, as its area named it: it may have changed there since. */
  readonly pedido: string
}

/** What somebody who needs nobody's consent has quoted: who sells it later needs none either. */
export interface AcuerdoVenta {
  readonly lineas: readonly LineaDocumento[]
  readonly sinIva: boolean
  readonly descuento: number
}

function leerAcuerdo(valor: unknown): AcuerdoVenta | undefined {
  const { lineas, sinIva, descuento } = leerObjeto(valor)
  if (!Array.isArray(lineas)) return undefined
  return {
    lineas: leerObjetos(lineas).map(leerLineaDocumento),
    sinIva: sinIva === true,
    descuento: leerRealFlexible(descuento) ?? 0,
  }
}

/** An open document as it survives a restart. */
export interface InstantaneaVenta {
  /** The identity that the saved document takes: what has been charged once can't be charged again. */
  readonly uuid: string
  readonly tipo: TipoDocumento
  readonly nombreCliente: string
  /** Internal note. */
  readonly descripcionDocumento: string
  readonly idCliente: number
  readonly telefonoCliente: string
  readonly paisTelefonoCliente: PaisTelefonoCliente
  /** As typed. */
  readonly descuentoOpcional: string
  readonly formaPago: CondicionPago
  readonly aplicaIva: boolean
  readonly tasaIva: number
  readonly ivaFijo?: number
  readonly lineas: readonly LineaDocumento[]
  readonly pieFactura: string
  readonly pieAdvertencia: string
  readonly lineasAzules: readonly string[]
  readonly incluirPieCotizacion: boolean
  readonly pieNotas: string
  readonly datosBancarios?: 'normal' | 'fiscal'
  readonly vehiculo: VehiculoVenta
  readonly autorizaciones: readonly CambioDocumento[]
  readonly acuerdo?: AcuerdoVenta
  /** UUID of the open quote whose articles these are. */
  readonly deCotizacion: string
  readonly encargo?: EncargoAbierto
  /** It gives other lines to the credit sale of that identity. */
  readonly notaCredito?: true
  /** Of such a sale, and of a quote that all devices have: which of its versions this is. */
  readonly edicion: string
}

export const instantaneaNueva = (): InstantaneaVenta => ({
  uuid: nuevoUuid(),
  tipo: 'VENTA',
  nombreCliente: PUBLICO_GENERAL,
  descripcionDocumento: '',
  idCliente: 0,
  telefonoCliente: '',
  paisTelefonoCliente: 'mexico',
  descuentoOpcional: '0',
  formaPago: 'CONTADO',
  aplicaIva: true,
  tasaIva: IVA_GENERAL,
  lineas: [],
  pieFactura: '',
  pieAdvertencia: '',
  lineasAzules: [],
  incluirPieCotizacion: false,
  pieNotas: '',
  vehiculo: SIN_VEHICULO,
  autorizaciones: [],
  deCotizacion: '',
  edicion: '',
})

export const instantaneaAJson = (venta: InstantaneaVenta) => ({
  nombreCliente: venta.nombreCliente,
  descripcionDocumento: venta.descripcionDocumento,
  idCliente: venta.idCliente > 0 ? String(venta.idCliente) : '',
  telefonoCliente: venta.telefonoCliente,
  paisTelefonoCliente: venta.paisTelefonoCliente === 'usa' ? 'US' : 'MX',
  descuentoOpcional: venta.descuentoOpcional,
  formaPago: venta.formaPago,
  aplicaIva: venta.aplicaIva,
  lineas: venta.lineas.map(lineaAJson),
  pieFactura: venta.pieFactura,
  pieAdvertencia: venta.pieAdvertencia,
  lineasAzules: venta.lineasAzules,
  incluirPieCotizacion: venta.incluirPieCotizacion,
  unidadTicket: vehiculoVentaAJson(venta.vehiculo),
  uuid: venta.uuid,
  tipo: venta.tipo,
  tasaIva: venta.tasaIva,
  ivaFijo: venta.ivaFijo,
  pieNotas: venta.pieNotas,
  datosBancarios: venta.datosBancarios,
  autorizaciones: venta.autorizaciones,
  ...(venta.acuerdo && { acuerdo: { ...venta.acuerdo, lineas: venta.acuerdo.lineas.map(lineaAJson) } }),
  deCotizacion: venta.deCotizacion,
  notaCredito: venta.notaCredito,
  edicion: venta.edicion || undefined,
  encargo: venta.encargo && { ...venta.encargo, acordado: venta.encargo.acordado.map(lineaAJson) },
})

function leerEncargoAbierto(valor: unknown): Pick<InstantaneaVenta, 'encargo'> {
  const { encargo } = leerEncargo(valor)
  const { acordado: lineas, pedido } = leerObjeto(valor)
  const acordado = leerObjetos(lineas).map(leerLineaDocumento)
  return encargo ? { encargo: { ...encargo, acordado, pedido: leerTexto(pedido) } } : {}
}

const tieneCifras = (valor: unknown) => {
  const { precioUnitario, cantidad } = leerObjeto(valor)
  return [precioUnitario, cantidad].every(cifra => cifra == null || typeof cifra === 'number')
}

/** From a stored draft. Nothing when a line's figures can't be trusted: half a sale is worse than none. */
export function leerInstantanea(valor: unknown): InstantaneaVenta | undefined {
  const json = leerObjeto(valor)
  const lineas = leerObjetos(json.lineas)
  if (!lineas.every(tieneCifras)) return undefined
  const azules = leerLista(json.lineasAzules)
  return {
    uuid: uuidONulo(json.uuid) ?? nuevoUuid(),
    tipo: json.tipo === 'COTIZACION' ? 'COTIZACION' : 'VENTA',
    nombreCliente: leerTexto(json.nombreCliente).trim() || PUBLICO_GENERAL,
    descripcionDocumento: leerTexto(json.descripcionDocumento),
    idCliente: Math.max(Math.trunc(leerRealFlexible(json.idCliente) ?? 0), 0),
    telefonoCliente: leerTexto(json.telefonoCliente),
    paisTelefonoCliente: leerPaisTelefono(json.paisTelefonoCliente),
    descuentoOpcional: leerTexto(json.descuentoOpcional ?? '0'),
    formaPago: leerTexto(json.formaPago).trim().toUpperCase() === 'CREDITO' ? 'CREDITO' : 'CONTADO',
    aplicaIva: json.aplicaIva !== false,
    tasaIva: leerRealFlexible(json.tasaIva) ?? IVA_GENERAL,
    ivaFijo: leerRealFlexible(json.ivaFijo),
    lineas: lineas.map(leerLineaDocumento),
    pieFactura: leerTexto(json.pieFactura),
    pieAdvertencia: leerTexto(json.pieAdvertencia),
    lineasAzules: azules.map(linea => leerTexto(linea).trim()).filter(Boolean),
    incluirPieCotizacion: json.incluirPieCotizacion === true,
    pieNotas: leerTexto(json.pieNotas),
    datosBancarios:
      json.datosBancarios === 'normal' || json.datosBancarios === 'fiscal' ? json.datosBancarios : undefined,
    vehiculo: leerVehiculoVenta(json.unidadTicket),
    autorizaciones: leerCambios(json.autorizaciones),
    acuerdo: leerAcuerdo(json.acuerdo),
    deCotizacion: leerTexto(json.deCotizacion),
    ...(json.notaCredito === true && { notaCredito: true }),
    edicion: leerTexto(json.edicion),
    ...leerEncargoAbierto(json.encargo),
  }
}
