import { type DetalleVenta, normalizarFormaPago, sigueAbierta } from '#business/document/DocumentoVenta'
import { lineasConVendedor, sinVender } from '#business/document/lineaVendida'
import { esEnEspera, sinMarcaEspera } from '#business/document/marcaEspera'
import { leerPieCotizacion } from '#business/document/PieCotizacion'
import { baseGravada } from '#business/document/totales'
import { instantaneaNueva, leerInstantanea } from './InstantaneaVenta'
import { PestanaVenta } from './PestanaVenta'

/** "continuar": an open quote; "credito": other lines for a credit sale; "articulos": the same lines once more. */
export type ModoDocumento = 'continuar' | 'credito' | 'articulos'

/** What was quoted or put aside, with all that the till showed of it. */
function pestanaGuardada(documento: DetalleVenta): PestanaVenta | undefined {
  const venta = documento.mostrador && leerInstantanea(documento.mostrador)
  if (!venta) return undefined
  const lineas = documento.items.map(sinVender)
  const pestana = new PestanaVenta({ ...venta, uuid: documento.idUuid, lineas })
  pestana.fijarDocumento(documento)
  return pestana
}

/** A stored document as an open one of the till. */
export function pestanaDe(documento: DetalleVenta, modo: ModoDocumento): PestanaVenta {
  const guardada = modo === 'continuar' && pestanaGuardada(documento)
  if (guardada) return guardada
  const otra = modo === 'articulos'
  const enEspera = esEnEspera(documento.descripcion)
  const nueva = instantaneaNueva()
  const pestana = new PestanaVenta({
    ...nueva,
    // Saved under its own identity, it is still one document.
    uuid: otra ? nueva.uuid : documento.idUuid,
    tipo: modo === 'continuar' && !enEspera ? 'COTIZACION' : 'VENTA',
    nombreCliente: documento.nombreCliente,
    idCliente: documento.idCliente ?? 0,
    descripcionDocumento: sinMarcaEspera(documento.descripcion),
    formaPago: normalizarFormaPago(documento.formaPago) === 'CREDITO' ? 'CREDITO' : 'CONTADO',
    deCotizacion: otra && sigueAbierta(documento) ? documento.idUuid : '',
    lineas: modo === 'credito' ? lineasConVendedor(documento) : documento.items.map(sinVender),
  })
  if (otra) return pestana
  pestana.fijarDescuento(String(documento.descuentoMonto))
  pestana.aplicarIvaUnion(documento.ivaMonto, documento.ivaPorcentaje, baseGravada(documento.items))
  if (!enEspera) pestana.pie.fijarPie(leerPieCotizacion(documento.notas))
  pestana.fijarDocumento(documento, modo === 'credito')
  return pestana
}
