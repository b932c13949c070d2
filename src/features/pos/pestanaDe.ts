import { separarTelefono } from '#business/customer/telefono'
import { compradorDe, type DetalleVenta, esVenta, sigueAbierta } from '#business/document/DocumentoVenta'
import { normalizarFormaPago } from '#business/document/FormaPagoElegida'
import { lineasConVendedor, sinVender } from '#business/document/lineaVendida'
import { esEnEspera, sinMarcaEspera } from '#business/document/marcaEspera'
import { leerPieCotizacion, tienePie } from '#business/document/PieCotizacion'
import { ivaGuardado } from '#business/document/totales'
import { type InstantaneaVenta, instantaneaNueva, leerInstantanea } from './InstantaneaVenta'
import { PestanaVenta } from './PestanaVenta'

/** "continuar": an open quote; "credito": other lines for a credit sale; "articulos": the same lines once more. */
export type ModoDocumento = 'continuar' | 'credito' | 'articulos'

/** Who buys, how he pays, and what for, as every document tells it. */
const delDocumento = (documento: DetalleVenta) => {
  const { pais, local } = separarTelefono(documento.telefono ?? '')
  return {
    nombreCliente: compradorDe(documento),
    idCliente: documento.idCliente ?? 0,
    telefonoCliente: local,
    paisTelefonoCliente: pais,
    descripcionDocumento: sinMarcaEspera(documento.descripcion),
    formaPago: normalizarFormaPago(documento.formaPago) === 'CREDITO' ? 'CREDITO' : 'CONTADO',
    lineas: documento.items.map(sinVender),
  } as const
}

function pieDe(documento: DetalleVenta) {
  const { notas } = documento
  // The usual footer is for quotes: a sale has none but the one that was written for it.
  if (esVenta(documento) && !tienePie(notas)) return { pieNotas: notas.trim() }
  const {
    incluirPie,
    factura,
    advertencia,
    lineas,
    notas: pieNotas,
    datosBancarios,
  } = leerPieCotizacion(notas)
  return {
    incluirPieCotizacion: incluirPie,
    pieFactura: factura,
    pieAdvertencia: advertencia,
    lineasAzules: lineas,
    pieNotas,
    datosBancarios: datosBancarios?.incluir ? datosBancarios.tipo : undefined,
  }
}

/** A stored document as the till shows it: with all that stood there beside it, where that was kept. */
export function instantaneaDe(documento: DetalleVenta): InstantaneaVenta {
  const { idUuid: uuid, items, descripcion, descuentoMonto } = documento
  const guardada = documento.mostrador && leerInstantanea(documento.mostrador)
  if (guardada) return { ...guardada, uuid, lineas: items.map(sinVender) }
  const enEspera = esEnEspera(descripcion)
  return {
    ...instantaneaNueva(),
    ...delDocumento(documento),
    // Saved under its own identity, it is still one document.
    uuid,
    tipo: enEspera ? 'VENTA' : 'COTIZACION',
    descuentoOpcional: String(descuentoMonto),
    ...ivaGuardado(items, documento),
    ...(!enEspera && pieDe(documento)),
  }
}

/** A stored document as an open one of the till. */
export function pestanaDe(documento: DetalleVenta, modo: ModoDocumento): PestanaVenta {
  if (modo === 'articulos')
    return new PestanaVenta({
      ...instantaneaNueva(),
      ...delDocumento(documento),
      deCotizacion: sigueAbierta(documento) ? documento.idUuid : '',
    })
  const instantanea = instantaneaDe(documento)
  const credito = modo === 'credito'
  const pestana = new PestanaVenta(
    credito ? { ...instantanea, tipo: 'VENTA', lineas: lineasConVendedor(documento) } : instantanea,
  )
  pestana.fijarDocumento(documento, credito)
  return pestana
}
