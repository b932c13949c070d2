import { datosEmpresaDocumento } from '#business/paper/base'
import { CARTA, documento } from '#business/paper/motor'
import { caja, espacio, regla, tablaPdf } from '#business/paper/piezas'
import { cantidadPesada, fechaCorta } from '#ui/text/formato'

export interface RemisionTaller {
  readonly folio: string
  readonly taller: string
  readonly observaciones: string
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

const firma = (quien: string) => ({
  stack: [regla(0.8), { text: quien, fontSize: 9, alignment: 'center' as const, margin: 4 }],
})

/** What goes to a workshop: every part, and no price that its customer could see. */
export function pdfRemisionTaller(remision: RemisionTaller): Promise<Uint8Array> {
  const { nombre, tieneNombre } = datosEmpresaDocumento()
  const { folio, taller, observaciones, unidad, placa, vin, piezas } = remision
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
            { text: tieneNombre ? nombre : 'REFACCIONARIA', fontSize: 14, bold: true },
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
      { margen: [8, 6, 8, 6], borde: { grosor: 0.8, color: 'black' } },
    ),
    espacio(10),
    tablaPdf(
      [
        ['Cant.', 0.7, 'right'],
        ['Unidad', 0.8],
        ['No. Parte', 1.6],
        ['Marca', 1.3],
        ['Descripción técnica', 4],
      ],
      piezas.map(pieza => [
        cantidadPesada(pieza.cantidad),
        pieza.unidad || 'PZA',
        pieza.numeroParte,
        pieza.marca,
        pieza.descripcion,
      ]),
    ),
    espacio(10),
    ...(observaciones ? [{ text: `Observaciones: ${observaciones}`, fontSize: 10 }] : []),
    espacio(50),
    {
      unbreakable: true,
      columnGap: 40,
      columns: [firma('Entregó (Reparto / Mostrador)'), firma('Recibió conforme en taller')],
    },
  ]
  return documento(
    { ...CARTA, margenes: [28, 28, 28, 28] },
    { cuerpo },
    { titulo: `Remisión ${folio}`, autor: nombre },
  )
}
