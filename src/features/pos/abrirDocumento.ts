import {
  type DetalleVenta,
  estaCancelada,
  esVenta,
  normalizarFormaPago,
  type ResumenVenta,
  sigueAbierta,
} from '#business/document/DocumentoVenta'
import { lineasConVendedor, sinVender } from '#business/document/lineaVendida'
import { esEnEspera, sinMarcaEspera } from '#business/document/marcaEspera'
import { leerPieCotizacion } from '#business/document/PieCotizacion'
import { baseGravada } from '#business/document/totales'
import { creditoEditable } from '#features/sales/changes/puertas'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { avisoError, mostrarAviso } from '#ui/dialogs/avisos'
import type { ControladorVenta } from './ControladorVenta'
import { instantaneaNueva, leerInstantanea } from './InstantaneaVenta'
import { PestanaVenta } from './PestanaVenta'
import { obtenerControladorVenta } from './puertas'

/** "continuar": an open quote; "credito": other lines for a credit sale; "articulos": the same lines once more. */
type ModoDocumento = 'continuar' | 'credito' | 'articulos'

/** Why a document can't be taken to the till, in words. */
export function fallaAlRetomar(documento: ResumenVenta, modo: ModoDocumento): string | undefined {
  if (modo === 'articulos') return undefined
  if (modo === 'credito')
    return creditoEditable(documento) ? undefined : 'Solo notas a crédito con saldo y sin facturar'
  if (esVenta(documento)) return 'Solo se retoman cotizaciones'
  if (estaCancelada(documento)) return 'La cotizacion esta cancelada'
  return sigueAbierta(documento) ? undefined : `Ya se vendió: ${documento.folioVentaGenerada}`
}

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

/** Takes a stored document to the counter. One that is open there already comes on screen. */
export async function ponerDocumento(
  caja: ControladorVenta,
  documento: DetalleVenta,
  modo: ModoDocumento,
): Promise<void> {
  await caja.abierta
  const abierta = caja.pestanas.findIndex(({ uuid }) => uuid === documento.idUuid)
  if (abierta >= 0 && modo !== 'articulos') return caja.cambiarPestana(abierta)
  caja.ponerPestana(pestanaDe(documento, modo))
}

/** Opens the till with a sale or quote of the history. */
export async function abrirDocumentoEnVenta(resumen: ResumenVenta, modo: ModoDocumento): Promise<void> {
  const falla = fallaAlRetomar(resumen, modo)
  if (falla) return mostrarAviso('Ventas', falla)
  const documento = await buscar('ServicioVentas').cargarVentaLocal(resumen.idUuid)
  if (!documento) return avisoError(`La venta ${resumen.folio} no está en este equipo.`, { titulo: 'Ventas' })
  const caja = obtenerControladorVenta()
  if (caja.cobro.ocupado) return mostrarAviso('Ventas', 'Termina primero la venta que se está cobrando.')
  await ponerDocumento(caja, documento, modo)
  void abrirRuta('/crear-venta')
  if (modo === 'articulos')
    mostrarAviso(
      'Ventas',
      `Artículos retomados desde ${documento.tipoDocumento.toLowerCase()} ${documento.folio}`,
    )
}
