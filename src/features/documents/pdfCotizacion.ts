/*
 * Lays out a quote as a letter-size PDF: header, customer, table of lines, then conditions beside
 * totals and signature, and bank details at the end. The footer is settled first, from the notes
 * of the quote or else from the shop's preferences, and both the conditions and the bank details
 * are drawn from that one result. Pictures and logo are awaited before the body is built, since
 * the pieces take them ready. Helpers return empty lists for what doesn't apply, so nothing leaves
 * a heading or a gap behind.
 */
import { comoSeLee } from '#business/document/comoSeLee'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import {
  type DatosBancariosPie,
  leerPieCotizacion,
  type PieCotizacion,
  tienePie,
} from '#business/document/PieCotizacion'
import { faltaIva, fechaDocumento } from '#business/document/textosDocumento'
import { vendeMetros } from '#business/document/vendeMetros'
import { datosEmpresaDocumento, logoNegocioPdf } from '#business/paper/base'
import {
  bloqueParte,
  encabezadoDocumento,
  franjaEncabezadoPagina,
  franjaPiePagina,
  textoFranja,
} from '#business/paper/encabezado'
import { bloqueFirmaAutorizada } from '#business/paper/firma'
import { ANCHO_UTIL, documento, HOJA_CARTA, type Pieza } from '#business/paper/motor'
import {
  bloqueTotales,
  type FilaTotal,
  filasDesglose,
  imagenesDePartidas,
  tablaPartidas,
} from '#business/paper/partidas'
import { colores, espacio, PIZARRA, seccionPdf, textoPdf } from '#business/paper/piezas'
import { pieDeFabrica } from '#data/settings/ajustes'
import { buscarOpcional } from '#registry'
import { formatearDinero } from '#ui/text/formato'
import { fotosDePartidas } from './fotosDePartidas'

/** A ticket on hold has no footer yet: printed for who wants to think it over, it has the one that a quote would get. */
function pieDe({ notas, items }: DetalleVenta): PieCotizacion {
  // Notes that carry a footer are final: later changes in the preferences don't alter them.
  // Without preferences there is nothing to fill in, so what was read is returned too.
  const pie = leerPieCotizacion(notas)
  const preferencias = buscarOpcional('PreferenciasApp')
  if (tienePie(notas) || !preferencias) return pie
  // Only the invoice text, the lines and the warning come from the preferences; the rest, such as
  // notes, bank details and incluirPie, stays as read.
  const { pieFactura: factura, pieAdvertencia, pieLineasAzules: lineas } = preferencias
  // The factory warning is printed only if at least one item passes vendeMetros. One that the shop
  // has reworded no longer equals it, and is printed whatever is sold.
  const esDeCable = pieAdvertencia === pieDeFabrica.advertencia
  return { ...pie, factura, lineas, advertencia: esDeCable && !items.some(vendeMetros) ? '' : pieAdvertencia }
}

/** What the offer rests on, and what the customer should know. */
function condiciones(cotizacion: DetalleVenta, pie: PieCotizacion): Pieza[] {
  // Each entry of partes is one group, possibly empty. The notice about IVA and the notes don't
  // depend on incluirPie; the other groups do.
  const { principal, acento } = colores()
  const destacado = (texto: string, color: string) => textoPdf(texto, { tamano: 8, negrita: true, color })
  const partes: Pieza[][] = [
    faltaIva(cotizacion)
      ? [textoPdf('PRECIOS SIN IVA', { tamano: 8.5, negrita: true, color: principal })]
      : [],
    pie.incluirPie && pie.factura ? [destacado(pie.factura, principal)] : [],
    pie.incluirPie && pie.advertencia ? [destacado(pie.advertencia, acento)] : [],
    pie.incluirPie
      ? pie.lineas.map(
          (linea): Pieza => ({ stack: [textoPdf(linea, { tamano: 8 })], margin: [0, 0, 0, 1.5] }),
        )
      : [],
    pie.notas ? [textoPdf(`NOTAS: ${pie.notas}`, { tamano: 8 })] : [],
  ]
  // Empty groups go before the gaps are set, so space falls only between groups that print: of
  // three with the second empty, the result is first, gap, third.
  return partes.filter(parte => parte.length).flatMap((parte, i) => (i ? [espacio(4), ...parte] : parte))
}

/**
 * The fields print in the order in which the object lists them, and blank ones are skipped. With
 * none filled in, the heading and the space above it go as well.
 */
function datosTransferencia({ tipo, banco, titular, clabe, cuenta, rfc }: DatosBancariosPie): Pieza[] {
  const { principal } = colores()
  const campos = Object.entries({ Banco: banco, Titular: titular, CLABE: clabe, Cuenta: cuenta, RFC: rfc })
  const llenos = campos.filter(([, valor]) => valor)
  if (llenos.length === 0) return []
  return [
    espacio(8),
    seccionPdf('DATOS PARA TRANSFERENCIA', [
      textoPdf(tipo === 'fiscal' ? 'Cuenta fiscal' : 'Cuenta normal', {
        tamano: 8,
        negrita: true,
        color: principal,
      }),
      espacio(3),
      ...llenos.map(
        ([etiqueta, valor]): Pieza => ({
          margin: [0, 0, 0, 1.5],
          fontSize: 8,
          text: [
            { text: `${etiqueta}: `, bold: true, color: principal },
            { text: valor, color: PIZARRA },
          ],
        }),
      ),
    ]),
  ]
}

/**
 * The highlighted total closes the list; the rows before it are whatever filasDesglose gives for
 * the quote.
 */
function totales(cotizacion: DetalleVenta): FilaTotal[] {
  return [
    ...filasDesglose(cotizacion),
    { etiqueta: 'TOTAL', valor: formatearDinero(cotizacion.total), destacada: true },
  ]
}

/** A quote as the letter that the customer takes along. */
export async function generarPdfCotizacion(
  guardada: DetalleVenta,
  { conImagenes = false } = {},
): Promise<Uint8Array> {
  const cotizacion = comoSeLee(guardada)
  // The loads run side by side, and one that rejects makes the whole quote fail. Photos are
  // fetched only on request; otherwise the table gets undefined for them.
  const [logo, imagenes, fotos] = await Promise.all([
    logoNegocioPdf(),
    imagenesDePartidas(cotizacion.items),
    conImagenes ? fotosDePartidas(cotizacion.items) : undefined,
  ])
  const empresa = datosEmpresaDocumento()
  // May be undefined. The signer's name falls back to the company's, also when it is set but
  // empty, and an empty signature image is passed as undefined.
  const firma = buscarOpcional('PreferenciasApp')
  const pie = pieDe(cotizacion)
  // Worked out ahead because an empty result must drop the 'CONDICIONES' box too. Its column keeps
  // its 60% even so, which holds the totals at the right.
  const enCondiciones = condiciones(cotizacion, pie)
  const { folio } = cotizacion
  const franja = textoFranja(empresa, `Cotización ${folio}`)
  const cuerpo: Pieza[] = [
    encabezadoDocumento({
      empresa,
      logo,
      folio,
      titulo: 'COTIZACION',
      campos: [
        { etiqueta: 'Fecha', valor: fechaDocumento(cotizacion.fechaDocumento) },
        { etiqueta: 'Estado', valor: cotizacion.estadoDocumento },
      ],
    }),
    espacio(12),
    bloqueParte({
      titulo: 'CLIENTE',
      nombre: cotizacion.nombreCliente.trim() || 'PUBLICO GENERAL',
      lineas: [],
      acento: true,
    }),
    espacio(10),
    tablaPartidas(cotizacion, { fotos, imagenes, ancho: ANCHO_UTIL }),
    espacio(10),
    {
      unbreakable: true,
      columnGap: 10,
      columns: [
        {
          width: '60%',
          stack: enCondiciones.length ? [seccionPdf('CONDICIONES', enCondiciones, { acento: true })] : [],
        },
        {
          width: '*',
          stack: [
            bloqueTotales(totales(cotizacion)),
            espacio(4),
            bloqueFirmaAutorizada({
              etiqueta: 'Autorizado',
              nombre: firma?.firmaNombre || empresa.nombre,
              detalle: firma?.firmaCedula,
              firma: firma?.firmaImagen || undefined,
              alDerecha: true,
            }),
          ],
        },
      ],
    },
    ...(pie.incluirPie && pie.datosBancarios?.incluir ? datosTransferencia(pie.datosBancarios) : []),
  ]
  // The strip is built once and used at both head and foot, so the folio reads the same in both
  // places.
  return documento(
    HOJA_CARTA,
    { encabezado: franjaEncabezadoPagina(franja), pie: franjaPiePagina(franja), cuerpo },
    { titulo: `Cotización ${folio}`, autor: empresa.nombre },
  )
}
