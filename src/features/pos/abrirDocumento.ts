/*
 * Brings a stored sale or quote back to the till. `abrirDocumentoEnVenta` asks `fallaAlRetomar`
 * about the summary, then loads the full document from this device and hands it to
 * `ponerDocumento`, which finds or makes the ticket. `ponerDocumento` doesn't ask whether the mode
 * is allowed, so whoever calls it directly has to.
 */
import {
  type DetalleVenta,
  estaCancelada,
  esVenta,
  type ResumenVenta,
  sigueAbierta,
} from '#business/document/DocumentoVenta'
import { creditoEditable } from '#features/sales/changes/puertas'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { avisoError, mostrarAviso } from '#ui/dialogs/avisos'
import type { ControladorVenta } from './ControladorVenta'
import { type ModoDocumento, pestanaDe } from './pestanaDe'
import { obtenerControladorVenta } from './puertas'

/** Why a document can't be taken to the till, in words. */
export function fallaAlRetomar(documento: ResumenVenta, modo: ModoDocumento): string | undefined {
  if (modo === 'articulos')
    return documento.encargo && sigueAbierta(documento)
      ? `Son de ${documento.encargo.titulo}: continúa la nota completa`
      : undefined
  if (modo === 'credito')
    return creditoEditable(documento) ? undefined : 'Solo notas a crédito con saldo y sin facturar'
  if (esVenta(documento)) return 'Solo se retoman cotizaciones'
  if (estaCancelada(documento)) return 'La cotizacion esta cancelada'
  // Sales and cancelled quotes are out by now, so one that isn't open any more is taken as sold,
  // and the folio of its sale is named.
  return sigueAbierta(documento) ? undefined : `Ya se vendió: ${documento.folioVentaGenerada}`
}

/**
 * Takes a stored document to the counter. One that is open there already comes on screen; whoever took all off it wants what is
 * stored.
 */
export async function ponerDocumento(
  caja: ControladorVenta,
  documento: DetalleVenta,
  modo: ModoDocumento,
): Promise<void> {
  await caja.abierta
  const abierta = caja.pestanas.findIndex(({ uuid }) => uuid === documento.idUuid)
  // Articles alone go into a new ticket even if their document is open. In the other modes an
  // index of -1 gives undefined here, which leads to a new ticket too.
  const pestana = modo === 'articulos' ? undefined : caja.pestanas[abierta]
  if (pestana) {
    caja.cambiarPestana(abierta)
    // Lines still on the ticket may hold unsaved changes, so they aren't replaced by the stored
    // ones.
    if (pestana.lineas.length) return
    caja.ponerEnSuLugar(pestana, pestanaDe(documento, modo))
    return caja.buscador.dejar()
  }
  caja.ponerPestana(pestanaDe(documento, modo))
}

/** Opens the till with a sale or quote of the history. */
export async function abrirDocumentoEnVenta(resumen: ResumenVenta, modo: ModoDocumento): Promise<void> {
  const falla = fallaAlRetomar(resumen, modo)
  if (falla) return mostrarAviso('Ventas', falla)
  const documento = await buscar('ServicioVentas').cargarVentaLocal(resumen.idUuid)
  if (!documento)
    return avisoError(`El documento ${resumen.folio} no está en este equipo.`, { titulo: 'Ventas' })
  const caja = obtenerControladorVenta()
  if (!caja.admiteOtra()) return
  await ponerDocumento(caja, documento, modo)
  void abrirRuta('/crear-venta')
  if (modo === 'articulos')
    mostrarAviso(
      'Ventas',
      `Artículos retomados desde ${documento.tipoDocumento.toLowerCase()} ${documento.folio}`,
    )
}
