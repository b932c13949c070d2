/*
 * Draws the pages that test a ticket printer: one page with a ruler, accents and a QR, and a set
 * of strips, one for each printer family. Both take the paper width from the settings and lay
 * themselves out with the pieces of the paper module. They only return PDFs; turning these into a
 * print job is up to the caller.
 */
import { formatoRollo, temaTicket } from '#business/paper/base'
import { tamanoQueCabe } from '#business/paper/medidas'
import { paginaUnica } from '#business/paper/motor'
import { centrado, codigoQr, espacio, regla } from '#business/paper/piezas'
import { divisor } from '#business/paper/rollo'
import type { Ajustes } from '#data/settings/ajustes'
import { fechaIso, formatearFechaHora } from '#ui/text/formato'
import { caracteresPorLinea, FAMILIAS, perfilTexto } from './impresora'

/**
 * Printed on a line of its own, so that a letter that comes out wrong is easy to find.
 */
const ACENTOS = 'Acentos: áéíóú ÁÉÍÓÚ ñ Ñ ü ¿? ¡! $ %'

/** Shows whether width, accents and darkness are right. */
export function paginaPrueba(p: Ajustes, destino: string): Promise<Uint8Array> {
  const rollo = formatoRollo(p.impresoraAnchoMm)
  const caracteres = caracteresPorLinea(p)
  // A ruler with one digit for each character of the line: 1 to 9, then 0, and again from 1. With
  // 32 characters it ends in 9012, so the last digit that is seen on paper tells how many fit.
  const escala = Array.from({ length: caracteres }, (_, i) => (i + 1) % 10).join('')
  const ahora = new Date()
  return paginaUnica(
    rollo,
    [
      centrado('PRUEBA DE IMPRESORA', 12, true),
      centrado(destino, 9),
      centrado(`Papel ${p.impresoraAnchoMm} mm · ${caracteres} caracteres`, 9),
      centrado(`Perfil ${perfilTexto(p).etiqueta}`, 8),
      espacio(6),
      centrado(escala, tamanoQueCabe([escala], rollo.contenido, 9), true),
      divisor(1, 4.5),
      centrado(ACENTOS, tamanoQueCabe([ACENTOS], rollo.contenido, 9)),
      espacio(6),
      {
        qr: `Tiendora prueba ${p.impresoraAnchoMm} mm`,
        eccLevel: 'L',
        fit: rollo.contenido * 0.45,
        alignment: 'center',
      },
      espacio(6),
      centrado(`${fechaIso(ahora)} ${formatearFechaHora(ahora).slice(-5)}`, 8),
    ],
    temaTicket(),
  )
}

/** One strip for each family of printers, to see which one comes out darkest. */
export function tirasPrueba(p: Ajustes) {
  const rollo = formatoRollo(p.impresoraAnchoMm)
  // The strips are made side by side, but Promise.all keeps the order of FAMILIAS, so the printed
  // number i + 1 agrees with the place in the list. Each strip is a PDF of its own and carries its
  // family, for whoever has to treat each one differently.
  return Promise.all(
    FAMILIAS.map(async ({ valor, etiqueta }, i) => ({
      familia: valor,
      pdf: await paginaUnica(
        rollo,
        [
          { text: `${i + 1}. ${etiqueta}`, fontSize: 11, bold: true },
          espacio(3),
          {
            columnGap: 4,
            columns: [
              {
                width: '*',
                stack: [
                  { text: 'Total $1,234.56  áéíóú ñ Ñ', fontSize: 9 },
                  {
                    text: '||1.1|A1B2C3D4-E5F6-7890|2026-10-09T01:38:00|SAT970701NN3|abc123+/=XYZ789|',
                    fontSize: 6.5,
                  },
                ],
              },
              { width: 'auto', ...codigoQr(etiqueta, rollo.contenido * 0.22) },
            ],
          },
          espacio(4),
          regla(1),
        ],
        temaTicket(),
      ),
    })),
  )
}
