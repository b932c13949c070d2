import { zipSync } from 'fflate'
import { type DetalleVenta, folioCfdiTexto } from '#business/document/DocumentoVenta'
import { limpiarNombreArchivo } from '#business/document/textosDocumento'
import type { CfdiLeido } from '#business/invoice/CfdiLeido'
import { leerCfdiXml } from '#business/invoice/leerCfdiXml'
import { mensajeDeError } from '#data/cloud/errores'
import { abrirPdfEnVisor, compartirPdfConPrevio, telefonoDe } from '#features/documents/puertas'
import { elegirSalidaImpresion, imprimirPdfComoTicket, imprimirPdfSistema } from '#features/printing/puertas'
import { buscar, buscarOpcional } from '#registry'
import { avisoError } from '#ui/dialogs/avisos'
import { ejecutarConProgreso, elegirOpcion } from '#ui/dialogs/dialogos'
import { entregarArchivo } from '#ui/files/entregarArchivo'
import { obtenerXmlFactura } from '../xmlFactura'
import { serieFolioCfdi } from './textosCfdi'

const nombreDe = (venta: DetalleVenta) =>
  `factura_${limpiarNombreArchivo(folioCfdiTexto(venta) || venta.uuidCfdi, venta.idVenta)}`

const estaCancelado = ({ estadoFactura }: DetalleVenta) => estadoFactura.toUpperCase() === 'CANCELADA'

/** For whoever is asked later why a paper says what it says. */
function anotarLeida(cfdi: CfdiLeido) {
  const { timbre, conceptos, total } = cfdi
  const uuid = `${timbre?.uuid.slice(0, 8) ?? ''}…`
  const mensaje = `CFDI folio=${serieFolioCfdi(cfdi)} uuid=${uuid} conceptos=${conceptos.length} total=${total}`
  buscarOpcional('ConsolaSistema')?.logAtInfo({ fuente: 'Factura PDF', mensaje })
}

async function leer(venta: DetalleVenta) {
  const xml = await obtenerXmlFactura(venta)
  const cfdi = leerCfdiXml(xml)
  anotarLeida(cfdi)
  return { xml, cfdi }
}

async function hoja(venta: DetalleVenta): Promise<{ xml: string; pdf: Uint8Array }> {
  const { xml, cfdi } = await leer(venta)
  const { pdfFactura } = await import('./pdfFactura')
  return { xml, pdf: await pdfFactura(cfdi, { venta, cancelada: estaCancelado(venta) }) }
}

/** What was asked for is there in the end, or the user reads why not. */
async function conAviso(accion: () => Promise<unknown>): Promise<void> {
  try {
    await accion()
  } catch (error) {
    await avisoError(mensajeDeError(error, 'No se pudo generar la factura.'), { titulo: 'Factura', error })
  }
}

const generar = (venta: DetalleVenta) => ejecutarConProgreso('Generando factura PDF…', () => hoja(venta))

export const abrirFactura = (venta: DetalleVenta): Promise<void> =>
  conAviso(async () => abrirPdfEnVisor((await generar(venta)).pdf, `${nombreDe(venta)}.pdf`, { de: venta }))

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
      const bytes = new TextEncoder().encode(await obtenerXmlFactura(venta))
      await entregarArchivo({ nombre: `${nombre}.xml`, tipo: 'application/xml', bytes })
      return
    }
    const { pdf, xml } = await generar(venta)
    if (forma === 'pdf') return compartirPdfConPrevio(pdf, `${nombre}.pdf`, await telefonoDe(venta))
    const bytes = zipSync({ [`${nombre}.pdf`]: pdf, [`${nombre}.xml`]: new TextEncoder().encode(xml) })
    await entregarArchivo({ nombre: `${nombre}.zip`, tipo: 'application/zip', bytes })
  })

/** On a sheet, or on the roll of the ticket printer. */
export const imprimirFactura = (venta: DetalleVenta): Promise<void> =>
  conAviso(async () => {
    const ancho = buscar('PreferenciasApp').impresoraAnchoMm === 80 ? 80 : 58
    const forma = await elegirSalidaImpresion(`Imprimir factura ${venta.folio}`)
    if (!forma) return
    if (forma === 'hoja') return imprimirPdfSistema((await generar(venta)).pdf, nombreDe(venta))
    const pdf = await ejecutarConProgreso('Generando ticket de factura…', async () => {
      const { pdfTicketFactura } = await import('./pdfTicketFactura')
      return pdfTicketFactura((await leer(venta)).cfdi, { venta, ancho, cancelada: estaCancelado(venta) })
    })
    await imprimirPdfComoTicket(pdf, `${nombreDe(venta)}_ticket.pdf`)
  })
