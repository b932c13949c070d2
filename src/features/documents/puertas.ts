/** What other features may ask for on paper. */

import { when } from 'mobx'
import { createElement } from 'react'
import type { AbonoVenta } from '#business/document/AbonoVenta'
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { type DetalleVenta, esCredito } from '#business/document/DocumentoVenta'
import {
  esCotizacion,
  limpiarNombreArchivo,
  nombreArchivoDocumento,
} from '#business/document/textosDocumento'
import { nombresDePapel } from '#business/paper/base'
import { type OpcionesReporteLista, reporteDeLista } from '#business/paper/reporteDeLista'
import { mensajeDeError } from '#data/cloud/errores'
import { abrirWhatsApp } from '#features/notifications/puertas'
import { navegador } from '#nav/routes/navegador'
import { plataforma } from '#platform/Plataforma'
import type { ArchivoElegido } from '#platform/Sistema'
import { buscar, buscarOpcional } from '#registry'
import { avisoError, mostrarBannerAviso } from '#ui/dialogs/avisos'
import {
  confirmar,
  ejecutarConProgreso,
  elegirOpcion,
  mostrarModalPantallaCompleta,
} from '#ui/dialogs/dialogos'
import { compartirArchivos } from '#ui/files/compartirArchivos'
import { entregarArchivo, guardarArchivo } from '#ui/files/entregarArchivo'
import type { AccionEncabezado } from '#ui/pages/accionesEncabezado'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { partirReporte } from './partirReporte'
import type { RemisionTaller } from './pdfRemisionTaller'

export type { RemisionTaller }

const TIPO = 'application/pdf'
/** Its pages, one under the other. */
export const PaginasPdf = vistaPerezosa(async () => (await import('./PaginasPdf')).PaginasPdf)

/** What a user started ends in a document, or in words. */
async function conAviso(mensaje: string, accion: () => Promise<unknown>): Promise<void> {
  try {
    await accion()
  } catch (error) {
    await avisoError(mensaje, { titulo: 'PDF', error })
  }
}

/** The quote as a letter, any other document as a ticket; with product pictures where the shop wants them. */
export async function pdfDeDocumento(documento: DetalleVenta): Promise<Uint8Array> {
  const conImagenes = buscar('PreferenciasApp').pdfConImagenesProductos
  const generar = esCotizacion(documento)
    ? (await import('./pdfCotizacion')).generarPdfCotizacion
    : (await import('./pdfTicketVenta')).pdfTicketVenta
  if (!conImagenes) return generar(documento)
  return generar(documento, { conImagenes }).catch(() => generar(documento))
}

async function jpegPrimeraPagina(pdf: Uint8Array): Promise<Uint8Array | undefined> {
  try {
    const { dibujarPaginas } = await import('#business/paper/lector')
    const [pagina] = await dibujarPaginas(pdf, { ancho: 1200, paginas: 1 })
    if (!pagina) return undefined
    const lienzo = new OffscreenCanvas(pagina.ancho, pagina.alto)
    lienzo
      .getContext('2d')!
      .putImageData(new ImageData(pagina.rgba as Uint8ClampedArray<ArrayBuffer>, pagina.ancho), 0, 0)
    const jpeg = await lienzo.convertToBlob({ type: 'image/jpeg', quality: 0.85 })
    return new Uint8Array(await jpeg.arrayBuffer())
  } catch {
    return undefined
  }
}

/**
 * With a picture of its first page, since chats show only those. Where nothing can be shared the user saves the file, and
 * attaches it himself in the chat with that number.
 */
export async function compartirPdfConPrevio(
  bytes: Uint8Array,
  nombre: string,
  telefono = '',
  texto?: string,
): Promise<void> {
  const { sistema } = plataforma()
  const previo = await ejecutarConProgreso('Preparando documento…', () => jpegPrimeraPagina(bytes))
  const archivos: ArchivoElegido[] = [{ nombre, tipo: TIPO, bytes }]
  if (previo)
    archivos.unshift({
      nombre: `previo_${nombre.replace(/\.pdf$/i, '')}.jpg`,
      tipo: 'image/jpeg',
      bytes: previo,
    })
  if (await compartirArchivos({ titulo: nombre, texto, archivos }, 'El documento está listo.')) return
  if (!(await sistema.guardarArchivo(nombre, bytes, TIPO))) return
  // Told before the chat covers it; and a browser opens that only for somebody who has just pressed a button.
  const abrir = await confirmar('Enviar por WhatsApp', `Se guardó ${nombre}. Adjúntalo en el chat.`, {
    confirmar: 'Abrir el chat',
    cancelar: 'Ahora no',
  })
  if (abrir) await abrirWhatsApp(telefono, texto)
}

/** A document, or the customer or supplier himself. */
type DeQuien = Pick<DetalleVenta, 'idCliente' | 'telefono'>

/** Of whom a document is for; empty where nobody knows. */
export async function telefonoDe({ idCliente, telefono }: DeQuien): Promise<string> {
  if (telefono) return telefono
  const clientes = idCliente ? buscarOpcional('ListaClientes') : undefined
  await clientes?.carga
  return clientes?.porNumero(idCliente!)?.telefonoCliente ?? ''
}

const guardarPdf = (nombre: string, bytes: Uint8Array) =>
  guardarArchivo({ nombre, bytes, tipo: TIPO }, 'PDF guardado')

interface OpcionesVisor {
  /** A page of the roll's width, for the ticket printer. */
  esTicket?: boolean
  /** The same on a page of the roll's width, where the user may want it from the ticket printer. */
  enTicket?: () => Promise<Uint8Array>
  /** Whose document it is: his is the chat that it is shared in. */
  de?: DeQuien
}

/** Shows a PDF over the page, to print, save or share it from there. Ends when it is closed. */
export async function abrirPdfEnVisor(
  bytes: Uint8Array,
  nombre: string,
  { esTicket = false, enTicket, de }: OpcionesVisor = {},
): Promise<void> {
  const mandar = async () => {
    const impresoras = await import('#features/printing/puertas')
    const usual = esTicket ? 'ticket' : 'hoja'
    const elegir = () => (enTicket ? impresoras.elegirSalidaImpresion('Imprimir') : usual)
    const salida = impresoras.hayImpresoraTickets() ? await elegir() : 'hoja'
    if (salida === 'hoja') await impresoras.imprimirPdfSistema(bytes, nombre)
    if (salida === 'ticket')
      await impresoras.imprimirPdfComoTicket(enTicket ? await enTicket() : bytes, nombre)
  }
  const alImprimir = () =>
    mandar().catch(error =>
      avisoError(`No se pudo imprimir: ${mensajeDeError(error, 'la impresora no respondió')}`, { error }),
    )
  await mostrarModalPantallaCompleta<void>(nombre, () => createElement(PaginasPdf, { bytes, alImprimir }), {
    icono: 'picture_as_pdf_outlined',
    acciones: () => [
      {
        icono: 'save_alt_rounded',
        etiqueta: 'Guardar',
        estilo: 'principal',
        alPresionar: () => conAviso('No se pudo guardar el PDF.', () => guardarPdf(nombre, bytes)),
      },
      {
        icono: 'print_outlined',
        etiqueta: 'Imprimir',
        alPresionar: alImprimir,
      },
      {
        icono: 'share_outlined',
        etiqueta: 'Compartir',
        alPresionar: () =>
          conAviso('No se pudo compartir el PDF.', async () =>
            compartirPdfConPrevio(bytes, nombre, de && (await telefonoDe(de))),
          ),
      },
    ],
  })
}

/** Pictures may be long in coming: whoever stops waiting for them gets nothing, and goes on at once. */
export const generar = <T>(mensaje: string, hacer: () => Promise<T>): Promise<T | undefined> =>
  ejecutarConProgreso(
    mensaje,
    progreso => Promise.race([hacer(), when(() => progreso.cancelado).then(() => undefined)]),
    { cancelable: true, soloALaVista: true },
  )

const generarDocumento = (documento: DetalleVenta) =>
  generar('Generando PDF…', () => pdfDeDocumento(documento))

const SIN_PDF = 'No se pudo generar/abrir el PDF'

/** Opens the ticket or the quote. */
export const mostrarPdfDocumento = (documento: DetalleVenta): Promise<void> =>
  conAviso(SIN_PDF, async () => {
    const bytes = await generarDocumento(documento)
    if (bytes)
      await abrirPdfEnVisor(bytes, nombreArchivoDocumento(documento), {
        esTicket: !esCotizacion(documento),
        de: documento,
      })
  })

export const guardarPdfDocumento = (documento: DetalleVenta): Promise<void> =>
  conAviso(SIN_PDF, async () => {
    const bytes = await generarDocumento(documento)
    if (bytes) await guardarPdf(nombreArchivoDocumento(documento), bytes)
  })

/** A sale on a sheet, to see, print or share. */
export const mostrarCartaVenta = (venta: DetalleVenta): Promise<void> =>
  conAviso('No se pudo generar el PDF carta', async () => {
    const bytes = await generar('Generando carta…', async () =>
      (await import('./pdfCartaVenta')).pdfCartaVenta(venta),
    )
    if (!bytes) return
    const folio = limpiarNombreArchivo(venta.folio, venta.idVenta)
    await abrirPdfEnVisor(bytes, `${esCredito(venta) ? 'compra_credito' : 'venta'}_${folio}.pdf`, {
      de: venta,
    })
  })

/** Prints a sale on a sheet, by the system's own dialog. */
export const imprimirCartaVenta = (venta: DetalleVenta): Promise<void> =>
  conAviso('No se pudo imprimir', async () => {
    const bytes = await generar('Generando hoja…', async () =>
      (await import('./pdfCartaVenta')).pdfCartaVenta(venta),
    )
    if (!bytes) return
    const { imprimirPdfSistema } = await import('#features/printing/puertas')
    await imprimirPdfSistema(bytes, `venta_${limpiarNombreArchivo(venta.folio, venta.idVenta)}`)
  })

/** Parts for a workshop, without a price; `de`, see `OpcionesVisor`. */
export const imprimirRemisionTaller = ({
  de,
  ...remision
}: RemisionTaller & Pick<OpcionesVisor, 'de'>): Promise<void> =>
  conAviso('No se pudo generar la remisión sin precios', async () => {
    const bytes = await generar('Generando remisión…', async () =>
      (await import('./pdfRemisionTaller')).pdfRemisionTaller(remision),
    )
    if (!bytes) return
    await abrirPdfEnVisor(bytes, `remision_taller_${limpiarNombreArchivo(remision.folio, 0)}.pdf`, { de })
  })

/** The receipt of a payment, to see or to send. */
export const entregarComprobanteAbono = (
  venta: DetalleVenta,
  abono: AbonoVenta,
  forma: 'abrir' | 'compartir' = 'abrir',
): Promise<void> =>
  conAviso('No se pudo generar el comprobante', async () => {
    const { nombreComprobante, pdfComprobanteAbono } = await import('./pdfComprobanteAbono')
    const bytes = await generar('Generando comprobante…', () => pdfComprobanteAbono(venta, abono))
    if (!bytes) return
    const nombre = nombreComprobante(venta, abono)
    if (forma === 'compartir') await compartirPdfConPrevio(bytes, nombre, await telefonoDe(venta))
    else await abrirPdfEnVisor(bytes, nombre, { esTicket: true, de: venta })
  })

/** Hands the ticket or the quote to a chat that the user picks. */
export const compartirDocumento = (documento: DetalleVenta): Promise<void> =>
  conAviso('No se pudo enviar el documento', async () => {
    const bytes = await generar('Preparando envío por WhatsApp…', () => pdfDeDocumento(documento))
    if (bytes)
      await compartirPdfConPrevio(bytes, nombreArchivoDocumento(documento), await telefonoDe(documento))
  })

/** Whoever prints thousands of rows may want only some of them. */
async function elegirParte(reporte: DocumentoReporte): Promise<DocumentoReporte | undefined> {
  const partes = partirReporte(reporte)
  if (partes.length === 1) return reporte
  return elegirOpcion('¿Qué parte?', [
    { valor: reporte, etiqueta: 'Todo', detalle: 'En un solo documento; tarda más' },
    ...partes.map(({ de, reporte }, i) => ({ valor: reporte, etiqueta: `Parte ${i + 1}`, detalle: de })),
  ])
}

export const generarPdfYAbrir = (pedido: DocumentoReporte): Promise<void> =>
  conAviso('No se pudo generar el PDF', async () => {
    const reporte = await elegirParte(pedido)
    if (!reporte) return
    const { pagina } = navegador
    const { pdfAparte } = await import('./pdfAparte')
    const bytes = await ejecutarConProgreso('Generando PDF…', progreso => pdfAparte(reporte, progreso), {
      cancelable: true,
    })
    if (!bytes) return
    const nombre = `${reporte.nombreArchivo}.pdf`
    const abrir = () => abrirPdfEnVisor(bytes, nombre)
    if (navegador.pagina === pagina) return abrir()
    // Somebody who is selling by now isn't to be interrupted.
    mostrarBannerAviso({
      titulo: 'PDF listo',
      mensaje: nombre,
      tono: 'exito',
      segundos: 60,
      insiste: true,
      accion: { etiqueta: 'Ver', alPresionar: abrir },
    })
  })

export type FormaReporte = 'pdf' | 'xlsx' | 'csv'

/** Hands a report over as a spreadsheet. */
export async function archivarReporte(reporte: DocumentoReporte, forma: 'xlsx' | 'csv'): Promise<void> {
  try {
    const { archivoReporte } = await import('./exportarReporte')
    await entregarArchivo(archivoReporte(reporte, forma), `${forma === 'csv' ? 'CSV' : 'Excel'} guardado`)
  } catch (error) {
    await avisoError(`No se pudo exportar: ${mensajeDeError(error, 'inténtalo otra vez')}`, { error })
  }
}

/**
 * The way out of any page, for its header: what is on screen as PDF, Excel or CSV. `hacer` is asked when the user has
 * chosen; where it answers nothing, nothing happens. `habilitado`: there is something to take along.
 */
export const accionesReporte = (
  hacer: (forma: FormaReporte) => DocumentoReporte | undefined | Promise<DocumentoReporte | undefined>,
  habilitado = true,
): AccionEncabezado[] => [
  {
    icono: 'ios_share',
    etiqueta: 'Exportar',
    habilitado,
    alPresionar: async () => {
      const forma = await elegirOpcion<FormaReporte>('Exportar', [
        {
          valor: 'pdf',
          etiqueta: 'PDF',
          icono: 'picture_as_pdf_outlined',
          detalle: 'Para ver, imprimir o compartir',
        },
        {
          valor: 'xlsx',
          etiqueta: 'Excel',
          icono: 'table_chart_outlined',
          detalle: 'Para ordenar, filtrar y sumar',
        },
        { valor: 'csv', etiqueta: 'CSV', icono: 'description_outlined', detalle: 'Para otros programas' },
      ])
      if (forma) await nombresDePapel()
      const reporte = forma && (await hacer(forma))
      if (reporte) await (forma === 'pdf' ? generarPdfYAbrir(reporte) : archivarReporte(reporte, forma))
    },
  },
]

/** The same for the records that a list shows at that moment, by columns. */
export const exportarLista = <T extends object>(
  lista: { readonly visibles: readonly T[]; readonly sinNada: boolean },
  opciones: OpcionesReporteLista<T>,
): AccionEncabezado[] => accionesReporte(() => reporteDeLista(lista.visibles, opciones), !lista.sinNada)
