/*
 * Opens, shares and prints the invoice of a sale. Each way starts from the stored XML, which is
 * fetched, read into a CFDI and then drawn as a sheet or a ticket; sharing the XML alone skips the
 * reading and drawing. Exported functions run inside `conAviso`, so they don't reject for a failed
 * step but show it, and a step that yields nothing ends the action without a message.
 */
import { zipSync } from 'fflate'
import { type DetalleVenta, folioCfdiTexto } from '#business/document/DocumentoVenta'
import { limpiarNombreArchivo } from '#business/document/textosDocumento'
import type { CfdiLeido } from '#business/invoice/CfdiLeido'
import { leerCfdiXml } from '#business/invoice/leerCfdiXml'
import { mensajeDeError } from '#data/cloud/errores'
import { abrirPdfEnVisor, compartirPdfConPrevio, generar, telefonoDe } from '#features/documents/puertas'
import {
  elegirSalidaImpresion,
  hayImpresoraTickets,
  imprimirPdfComoTicket,
  imprimirPdfSistema,
} from '#features/printing/puertas'
import { buscar, buscarOpcional } from '#registry'
import { avisoError } from '#ui/dialogs/avisos'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { entregarArchivo } from '#ui/files/entregarArchivo'
import { obtenerXmlFactura } from '../xmlFactura'
import { serieFolioCfdi } from './textosCfdi'

/** By which its accountant finds it: "A-15". */
const nombreDe = (venta: DetalleVenta) =>
  limpiarNombreArchivo(folioCfdiTexto(venta) || venta.uuidCfdi, venta.idVenta)
const nombrePdf = (venta: DetalleVenta) => `factura_${nombreDe(venta)}.pdf`

/**
 * Compared in upper case, so the spelling of the stored state does not matter.
 */
const estaCancelado = ({ estadoFactura }: DetalleVenta) => estadoFactura.toUpperCase() === 'CANCELADA'

/** For whoever is asked later why a paper says what it says. */
function anotarLeida(cfdi: CfdiLeido) {
  const { timbre, conceptos, total } = cfdi
  // The first eight characters are enough to tell invoices apart in a log; without a stamp just
  // "…" remains.
  const uuid = `${timbre?.uuid.slice(0, 8) ?? ''}…`
  const mensaje = `CFDI folio=${serieFolioCfdi(cfdi)} uuid=${uuid} conceptos=${conceptos.length} total=${total}`
  // Where no console is registered, the note is dropped and the invoice goes on.
  buscarOpcional('ConsolaSistema')?.logAtInfo({ fuente: 'Factura PDF', mensaje })
}

/**
 * Gives the raw XML along with what was read from it, because a ZIP needs the same text that the
 * PDF was drawn from.
 */
async function leer(venta: DetalleVenta) {
  const xml = await obtenerXmlFactura(venta)
  const cfdi = leerCfdiXml(xml)
  anotarLeida(cfdi)
  return { xml, cfdi }
}

async function hoja(venta: DetalleVenta): Promise<{ xml: string; pdf: Uint8Array }> {
  const { xml, cfdi } = await leer(venta)
  // Loaded when the first sheet is drawn, so that opening a sale does not bring in the PDF code.
  const { pdfFactura } = await import('./pdfFactura')
  // The cancellation comes from the sale: the XML was sealed before it and cannot tell.
  return { xml, pdf: await pdfFactura(cfdi, { venta, cancelada: estaCancelado(venta) }) }
}

/** What was asked for is there in the end, or the user reads why not. */
async function conAviso(accion: () => Promise<unknown>): Promise<void> {
  try {
    // Without this await a rejected action would slip past the catch.
    await accion()
  } catch (error) {
    await avisoError(mensajeDeError(error, 'No se pudo generar la factura.'), { titulo: 'Factura', error })
  }
}

/** Its XML may have to come from the cloud first: nothing where the user stops waiting for it. */
const generarHoja = (venta: DetalleVenta) => generar('Generando factura PDF…', () => hoja(venta))

export const abrirFactura = (venta: DetalleVenta): Promise<void> =>
  conAviso(async () => {
    const hecha = await generarHoja(venta)
    if (hecha) await abrirPdfEnVisor(hecha.pdf, nombrePdf(venta), { de: venta })
  })

/** Its PDF for a chat, its XML for an accountant's program, or both in one file. */
export const compartirFactura = (venta: DetalleVenta): Promise<void> =>
  conAviso(async () => {
    const forma = await elegirOpcion(`Factura de ${venta.folio}`, [
      { valor: 'pdf', etiqueta: 'PDF', icono: 'picture_as_pdf_outlined' },
      { valor: 'xml', etiqueta: 'XML', icono: 'code' },
      { valor: 'zip', etiqueta: 'PDF y XML (ZIP)', icono: 'folder_zip_outlined' },
    ])
    if (!forma) return
    const nombre = nombreDe(venta)
    if (forma === 'xml') {
      // Needs no PDF, so it is delivered even where drawing the sheet would fail.
      const xml = await generar('Buscando el XML…', () => obtenerXmlFactura(venta))
      const bytes = xml && new TextEncoder().encode(xml)
      if (bytes)
        await entregarArchivo({ nombre: `${nombre}.xml`, tipo: 'application/xml', bytes }, 'XML guardado')
      return
    }
    const hecha = await generarHoja(venta)
    if (!hecha) return
    const { pdf, xml } = hecha
    // Returned, not just called, so that `conAviso` waits for it and reports its failure.
    if (forma === 'pdf') return compartirPdfConPrevio(pdf, nombrePdf(venta), await telefonoDe(venta))
    // Both entries carry the name of the invoice: A-15.pdf and A-15.xml inside A-15_cfdi.zip. The
    // PDF shared alone is factura_A-15.pdf.
    const bytes = zipSync({ [`${nombre}.pdf`]: pdf, [`${nombre}.xml`]: new TextEncoder().encode(xml) })
    await entregarArchivo({ nombre: `${nombre}_cfdi.zip`, tipo: 'application/zip', bytes }, 'ZIP guardado')
  })

/** On a sheet, or on the roll of the ticket printer where there is one. */
export const imprimirFactura = (venta: DetalleVenta): Promise<void> =>
  conAviso(async () => {
    // Two widths are drawn. A setting other than 80 is taken as 58, the narrower one, which also
    // fits a wider roll.
    const ancho = buscar('PreferenciasApp').impresoraAnchoMm === 80 ? 80 : 58
    // With no ticket printer there is nothing to choose, and the sheet is taken without asking.
    const forma = hayImpresoraTickets()
      ? await elegirSalidaImpresion(`Imprimir factura ${venta.folio}`)
      : 'hoja'
    if (!forma) return
    if (forma === 'hoja') {
      const hecha = await generarHoja(venta)
      return hecha && imprimirPdfSistema(hecha.pdf, `factura_${nombreDe(venta)}`)
    }
    // Reading the XML and drawing the ticket happen under one wait, as with the sheet.
    const pdf = await generar('Generando ticket de factura…', async () => {
      const { pdfTicketFactura } = await import('./pdfTicketFactura')
      return pdfTicketFactura((await leer(venta)).cfdi, { venta, ancho, cancelada: estaCancelado(venta) })
    })
    if (pdf) await imprimirPdfComoTicket(pdf, `factura ${nombreDe(venta)}`)
  })
