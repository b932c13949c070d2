/** What other features may ask of the printers. Nothing here holds up whoever calls: jobs wait in a queue. */

import { when } from 'mobx'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { nombresDePapel } from '#business/paper/base'
import { guardarPdfDocumento, mostrarPdfDocumento } from '#features/documents/puertas'
import { abrirRuta } from '#nav/routes/navegador'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import { avisarHecho, mostrarAviso, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { confirmar, elegirOpcion } from '#ui/dialogs/dialogos'
import { motivoImpresora } from './avisarImpresora'
import { colaImpresion, type TextosTrabajo, type TrabajoImpresion } from './ColaImpresion'
import { enlaceTickets } from './EnlaceImpresora'
import { type Bloque, pulsoCajon } from './escpos'
import { esSistemaDirecto, faltaImpresora } from './impresora'
import { alcanzaImpresoras, hayBluetoothLe } from './puertosImpresora'

/** Where tickets go, in words. */
export function describirDestino(): string {
  const p = buscar('PreferenciasApp')
  if (faltaImpresora(p)) return 'Aún sin impresora'
  if (p.impresoraTipo === 'RED') return `Red ${p.impresoraIp}:${p.impresoraPuerto}`
  if (p.impresoraTipo === 'BLUETOOTH') return `Bluetooth ${p.impresoraNombre || p.impresoraDireccion}`
  return p.impresoraSistemaTicketNombre || 'Diálogo del sistema'
}

/** On a sheet or on the roll; nothing where he went back. */
export const elegirSalidaImpresion = (titulo: string) =>
  elegirOpcion<'hoja' | 'ticket'>(titulo, [
    {
      valor: 'hoja',
      etiqueta: 'Hoja (carta)',
      detalle: 'Diálogo de impresión del sistema',
      icono: 'description_outlined',
    },
    {
      valor: 'ticket',
      etiqueta: `Ticket ${buscar('PreferenciasApp').impresoraAnchoMm === 80 ? 80 : 58} mm`,
      detalle: describirDestino(),
      icono: 'receipt_long_outlined',
    },
  ])

function destinoTickets() {
  const enlace = enlaceTickets(buscar('PreferenciasApp'))
  return enlace && { enlace, destino: describirDestino() }
}

/** Sends a job to the ticket printer; nothing where the system prints pages for us. Fails in words when there is none. */
export async function encolarTicket(
  titulo: string,
  bloques: () => readonly Bloque[] | Promise<readonly Bloque[]>,
  textos?: TextosTrabajo,
): Promise<TrabajoImpresion | undefined> {
  const destino = destinoTickets()
  return (
    destino &&
    colaImpresion().encolar({
      titulo,
      textos,
      bloques: await bloques(),
      ...destino,
      destinoActual: destinoTickets,
    })
  )
}

/** Somebody has chosen where tickets go. */
export const hayImpresoraTickets = (): boolean => !faltaImpresora(buscar('PreferenciasApp'))

/** And it takes letters: one that the system drives only gets pages. */
export const imprimeLetras = (): boolean => {
  const p = buscar('PreferenciasApp')
  return hayImpresoraTickets() && (p.impresoraTipo !== 'SISTEMA' || esSistemaDirecto(p))
}

interface OpcionesSistema {
  /** The user waits for it: he may be asked for one more press. */
  pedido?: boolean
}

/**
 * On the named printer of the system at once; without a name the user picks one in the system's own dialog. False where he went
 * back.
 */
export async function imprimirPdfSistema(
  pdf: Uint8Array,
  titulo: string,
  impresora = '',
  { pedido = true }: OpcionesSistema = {},
): Promise<boolean> {
  const imprimir = () => plataforma().sistema.imprimirPdf(pdf, { titulo, impresora: impresora || undefined })
  let { impreso, motivo, faltaToque } = await imprimir()
  if (faltaToque && pedido) {
    if (!(await confirmar('Imprimir', 'El documento está listo.', { confirmar: 'Imprimir' }))) return false
    ;({ impreso, motivo } = await imprimir())
  }
  if (!impreso && motivo) throw new Error(motivo)
  return impreso
}

/** A ticket has come out: only that shows that the printer which somebody chose is there, and answers. */
function alSalirTicket() {
  buscarOpcional('ControladorRecorridos')?.notificar('impresora_configurada')
  buscarOpcional('PrimerosPasos')?.marcar('impresora')
}

/** Sends a page of the roll's width to the ticket printer. Fails in words when there is none to send it to. */
export async function imprimirPdfComoTicket(
  pdf: Uint8Array,
  titulo: string,
  opciones?: OpcionesSistema,
): Promise<void> {
  const p = buscar('PreferenciasApp')
  const trabajo = await encolarTicket(titulo, async () =>
    (await import('./ticketDesdePdf')).ticketDesdePdf(pdf, p),
  )
  if (trabajo) void when(() => !trabajo.activo).then(() => trabajo.estado === 'terminado' && alSalirTicket())
  else if (await imprimirPdfSistema(pdf, titulo, p.impresoraSistemaTicketNombre, opciones)) alSalirTicket()
}

/** Prints a sale in the printer's own letters. Fails in words when nothing takes them. */
export async function imprimirTicketTexto(venta: DetalleVenta): Promise<void> {
  const p = buscar('PreferenciasApp')
  const trabajo = await encolarTicket(`ticket ${venta.folio}`, async () => {
    const [{ ticketTexto }, { logoTicket }] = await Promise.all([
      import('./ticketTexto'),
      import('./ticketDesdePdf'),
      nombresDePapel(),
    ])
    return [...(await logoTicket(p)), ...ticketTexto(venta, p)]
  })
  if (!trabajo) throw new Error('Para este ticket elige una impresora térmica en Impresoras.')
  // It may stand in another room: whoever hears nothing of it would print a second one.
  void when(() => !trabajo.activo).then(() => {
    if (trabajo.estado !== 'terminado') return
    alSalirTicket()
    avisarHecho('Ticket enviado a impresora', 'Impresión')
  })
}

export const PULSO_ENVIADO = 'Pulso enviado al cajón.'

/** Opens the cash drawer where the shop wants that, or in any case. Ends before the printer has done it. */
export async function abrirCajon({ forzar = false } = {}): Promise<TrabajoImpresion | undefined> {
  const p = buscar('PreferenciasApp')
  if (!forzar && !p.impresoraAbrirCajon) return undefined
  const trabajo = await encolarTicket('apertura del cajón', () => [pulsoCajon], {
    falla: 'No se pudo abrir el cajón',
    hecho: PULSO_ENVIADO,
  })
  if (!trabajo) throw new Error('Para abrir el cajón elige una impresora térmica de tickets en Impresoras.')
  return trabajo
}

/** Which printers there can be; none on a phone whose browser knows no Bluetooth. */
function alAlcance(): string | undefined {
  if (alcanzaImpresoras()) return 'De red, Bluetooth o instalada en este equipo'
  return hayBluetoothLe() ? 'Por Bluetooth' : undefined
}

async function opcionesSinImpresora(venta: DetalleVenta) {
  const detalle = alAlcance()
  const elegir = { valor: 'elegir', etiqueta: 'Elegir impresora', detalle, icono: 'print_outlined' }
  const eleccion = await elegirOpcion('Este equipo aún no tiene impresora', [
    ...(detalle ? [elegir] : []),
    { valor: 'ver', etiqueta: 'Ver el ticket', detalle: venta.folio, icono: 'receipt_long_outlined' },
    { valor: 'guardar', etiqueta: 'Guardar el ticket en PDF', icono: 'save_alt_rounded' },
    {
      valor: 'apagar',
      etiqueta: 'No imprimir tickets',
      detalle: 'Se vuelve a encender en Impresoras',
      icono: 'print_disabled_outlined',
    },
  ])
  if (eleccion === 'elegir') await abrirRuta('/modulo-impresoras-bluetooth')
  if (eleccion === 'ver') await mostrarPdfDocumento(venta)
  if (eleccion === 'guardar') await guardarPdfDocumento(venta)
  if (eleccion === 'apagar') await buscar('PreferenciasApp').cambiar({ deshabilitarImpresion: true })
}

const YA_DICHO = 'impresion.sinImpresora'

/** Said once on each device, and never again: a shop without a printer sells as well as any other. */
function avisarSinImpresora(venta: DetalleVenta) {
  const { preferencias } = plataforma()
  if (preferencias.leer(YA_DICHO) === true) return
  void preferencias.guardar(YA_DICHO, true)
  mostrarBannerAviso({
    titulo: 'Ticket sin imprimir',
    mensaje: `Venta ${venta.folio} guardada.`,
    tono: 'info',
    segundos: 12,
    // What the customer gets back is read first.
    espera: true,
    accion: { etiqueta: 'Opciones', alPresionar: () => void opcionesSinImpresora(venta) },
  })
}

/**
 * Never fails: what went wrong is a notice, and the sale is saved. After a sale it never asks, either; whoever asked for the
 * ticket himself (`pedido`) chooses what to do without a printer.
 */
export async function imprimirTicketVenta(venta: DetalleVenta, { pedido = false } = {}): Promise<void> {
  try {
    if (!hayImpresoraTickets()) return await (pedido ? opcionesSinImpresora : avisarSinImpresora)(venta)
    const { pdfTicketVenta } = await import('#features/documents/pdfTicketVenta')
    await imprimirPdfComoTicket(await pdfTicketVenta(venta), `ticket ${venta.folio}`, { pedido })
  } catch (error) {
    const motivo = motivoImpresora(error)
    buscarOpcional('ConsolaSistema')?.logError({ fuente: 'Impresión', mensaje: motivo, traza: error })
    const guardada = pedido ? 'El ticket' : `La venta ${venta.folio} se guardó, pero su ticket`
    mostrarAviso('Impresión', `${guardada} no se imprimió: ${motivo}`, {
      segundos: 10,
      accion: { etiqueta: 'Ver ticket', alPresionar: () => void mostrarPdfDocumento(venta) },
    })
  }
}
