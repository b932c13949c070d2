/*
 * Draws the delivery note that goes with parts to a workshop, as a letter-size PDF without prices.
 * The caller hands over plain values; only the shop's name and today's date are added here. Blank
 * optional texts are left out or replaced while the body is put together, and the table and the
 * signature blocks come from small helpers. The input type has no field for an amount, so no price
 * can reach the sheet through it.
 */
import { datosEmpresaDocumento } from '#business/paper/base'
import { CARTA, documento, type Pieza } from '#business/paper/motor'
import { anchosPorPeso, caja, espacio, regla, rejilla } from '#business/paper/piezas'
import { cantidadPesada, fechaCorta } from '#ui/text/formato'

/**
 * Nothing is optional by type, but an empty string is accepted: observations, unit, plate and VIN
 * then simply don't print.
 */
export interface RemisionTaller {
  readonly folio: string
  readonly taller: string
  readonly observaciones: string
  /**
   * Printed in one row with plate and VIN. The field of the same name inside piezas belongs to a
   * single line, and shows 'PZA' when empty.
   */
  readonly unidad: string
  readonly placa: string
  readonly vin: string
  readonly piezas: readonly {
    readonly cantidad: number
    readonly unidad: string
    readonly numeroParte: string
    readonly marca: string
    readonly descripcion: string
  }[]
}

/**
 * The rule is drawn above the name, so the space to sign in has to come from what stands before
 * the block, here espacio(50).
 */
const firma = (quien: string) => ({
  stack: [regla(0.8), { text: quien, fontSize: 9, alignment: 'center' as const, margin: 4 }],
})

/**
 * Heading and relative width of each column. The weights add up to 8.8, so the description has 4 /
 * 8.8, about 45%. Cells are matched by position: a column moved here must be moved in tablaPiezas
 * as well.
 */
const COLUMNAS = [
  ['Cant.', 0.8],
  ['Unidad', 0.9],
  ['No. Parte', 1.8],
  ['Marca', 1.3],
  ['Descripción técnica', 4],
] as const

/** In black: it is read beside the open bonnet, and mostly printed or copied without colours. */
const tablaPiezas = (piezas: RemisionTaller['piezas']): Pieza => ({
  table: {
    headerRows: 1,
    dontBreakRows: true,
    widths: anchosPorPeso(COLUMNAS.map(([, peso]) => peso)),
    body: [
      COLUMNAS.map(([text]) => ({ text, fontSize: 10, bold: true, alignment: 'center' as const })),
      ...piezas.map(({ cantidad, unidad, numeroParte, marca, descripcion }) =>
        [cantidadPesada(cantidad), unidad || 'PZA', numeroParte, marca, descripcion].map(text => ({
          text,
          fontSize: 9.5,
        })),
      ),
    ],
  },
  layout: rejilla({
    // Row 0 is the heading, the only one with a background.
    fondo: fila => (fila === 0 ? '#EEEEEE' : null),
    linea: { grosor: 1, color: 'black' },
  }),
})

/** What goes to a workshop: every part, and no price that its customer could see. */
export function pdfRemisionTaller(remision: RemisionTaller): Promise<Uint8Array> {
  const { nombre, tieneNombre } = datosEmpresaDocumento()
  const { folio, taller, observaciones, unidad, placa, vin, piezas } = remision
  // Blanks are filtered out before joining, so a vehicle without a plate shows unit and VIN with
  // one separator between them. With all three blank the row itself is dropped.
  const vehiculo = [
    unidad && `Unidad: ${unidad}`,
    placa && `Placa: ${placa.toUpperCase()}`,
    vin && `VIN: ${vin.toUpperCase()}`,
  ].filter(Boolean)
  const cuerpo = [
    {
      columns: [
        {
          width: '*',
          stack: [
            { text: tieneNombre ? nombre : 'REFACCIONARIA', fontSize: 16, bold: true },
            { text: 'NOTA DE ENTREGA A TALLER (SIN PRECIOS)', fontSize: 10 },
          ],
        },
        {
          width: 'auto',
          alignment: 'right' as const,
          fontSize: 10,
          stack: [{ text: `Folio: ${folio}`, fontSize: 12, bold: true }, `Fecha: ${fechaCorta(new Date())}`],
        },
      ],
    },
    espacio(10),
    caja(
      [
        { text: `Taller / Mecánico: ${taller}`, fontSize: 11, bold: true },
        ...(vehiculo.length ? [{ text: vehiculo.join('   ·   '), fontSize: 10 }] : []),
      ],
      { margen: [10, 10, 10, 10], borde: { grosor: 1, color: '#BDBDBD' } },
    ),
    espacio(10),
    tablaPiezas(piezas),
    espacio(10),
    ...(observaciones ? [{ text: `Observaciones: ${observaciones}`, fontSize: 10 }] : []),
    espacio(50),
    {
      unbreakable: true,
      columnGap: 40,
      columns: [firma('Entregó (Reparto / Mostrador)'), firma('Recibió conforme en taller')],
    },
  ]
  // The margins replace those of CARTA for this sheet. No page head or foot is passed.
  return documento(
    { ...CARTA, margenes: [28, 28, 28, 28] },
    { cuerpo },
    { titulo: `Remisión ${folio}`, autor: nombre },
  )
}
