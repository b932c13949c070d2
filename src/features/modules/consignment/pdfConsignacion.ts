/*
 * Builds the producer's statement as PDF bytes: his terms and totals first, then a table with a
 * row for each batch. The totals come from cuentaDe, and the lists that give names and costs are
 * awaited before the body is put together. An open consignment also shows what a piece costs
 * today, while a settled one shows when and how it was paid.
 */
import { conCostoDeHoy } from '#business/goods/costoConsignado'
import { type Consignacion, FORMAS, productorDe } from '#business/goods/ListaConsignaciones'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { datosEmpresaDocumento } from '#business/paper/base'
import { documento } from '#business/paper/motor'
import { espacio, renglon, tablaPdf } from '#business/paper/piezas'
import { costoConIva } from '#business/price/precioConIva'
import { redondear2 } from '#data/database/valores'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { buscar } from '#registry'
import { fechaCorta, formatearCantidad, formatearDinero } from '#ui/text/formato'
import { cuentaDe, nombreDeLote } from './cuentaDe'

/**
 * A4 in PDF points, 72 to the inch: 210 by 297 mm. The margin of 56.69 points is 20 mm.
 */
const A4 = { ancho: 595.28, alto: 841.89 }
const MARGEN = 56.69

/** What a producer gets, and for what; once he was paid it says for good what it said then. */
export async function pdfConsignacion(consignacion: Consignacion): Promise<Uint8Array> {
  const { folio, comision, gastos, estado, liquidada, forma } = consignacion
  const { lotes, ...cuenta } = await cuentaDe(consignacion)
  const { nombre, tieneNombre } = datosEmpresaDocumento()
  await Promise.all([
    buscar('ListaArticulos').carga,
    obtenerListaVariantes().carga,
    buscar('ListaProveedores').carga,
  ])
  // A batch that is no longer found is named as one without an article, so the document still
  // comes out.
  const articuloDe = (uuid: string) =>
    nombreDeLote(obtenerLotes().porUuid(uuid) ?? { articulo: '', variante: '' })
  // Later his batch may go on at other terms.
  const abierta = estado === 'abierta'
  // Gives the unit cost with tax at today's terms, or an empty cell when the batch or its article
  // is missing.
  const porPieza = (uuid: string) => {
    const lote = obtenerLotes().porUuid(uuid)
    const articulo = lote && buscar('ListaArticulos').porUuid(lote.articulo)
    return articulo
      ? formatearDinero(costoConIva({ ...articulo, precioCompra: conCostoDeHoy(lote).costoUnitario }))
      : ''
  }
  // The cost column depends on abierta in the headings and in the rows alike; with only one of
  // them changed, the cells would stand under the wrong headings. The last column is sold less
  // commission plus losses: 100 - 15 + 20 gives 105. The expenses aren't taken off in a row.
  const tablaDeLotes = () =>
    tablaPdf(
      [
        ['Artículo', 4],
        ['Entró', 1, 'right'],
        ...(abierta ? ([['Costo c/u', 1.3, 'right']] as const) : []),
        ['Vendido', 1, 'right'],
        ['Perdido', 1, 'right'],
        ['Importe', 1.4, 'right'],
        ['Para el productor', 1.6, 'right'],
      ],
      lotes.map(({ lote, cantidad, ...suyo }) => [
        articuloDe(lote),
        formatearCantidad(obtenerLotes().porUuid(lote)?.cantidadEntrada ?? 0),
        ...(abierta ? [porPieza(lote)] : []),
        formatearCantidad(cantidad),
        formatearCantidad(suyo.perdidas),
        formatearDinero(suyo.vendido),
        formatearDinero(redondear2(suyo.vendido - suyo.comision + suyo.porPerdidas)),
      ]),
    )
  // Optional lines are spread from arrays that are empty when they don't apply. A negative net
  // changes its label and is printed without the sign.
  const cuerpo = [
    { text: `Consignación ${folio}`, fontSize: 18, bold: true },
    ...(tieneNombre ? [{ text: nombre, fontSize: 10 }] : []),
    espacio(8),
    renglon('Productor', productorDe(consignacion)),
    renglon('Comisión', `${comision.toFixed(2)} %`),
    renglon('Gastos', formatearDinero(gastos)),
    renglon('Vendido', formatearDinero(cuenta.vendido)),
    renglon('Comisión en pesos', formatearDinero(cuenta.comision)),
    ...(cuenta.porPerdidas ? [renglon('Por piezas perdidas', formatearDinero(cuenta.porPerdidas))] : []),
    renglon(cuenta.neto < 0 ? 'El productor paga' : 'Neto a pagar', formatearDinero(Math.abs(cuenta.neto)), {
      bold: true,
    }),
    ...(estado === 'liquidada'
      ? [renglon('Pagado', `${fechaCorta(liquidada)} · ${FORMAS[forma || 'efectivo']}`)]
      : []),
    espacio(12),
    { text: 'Lotes', bold: true },
    espacio(4),
    lotes.length ? tablaDeLotes() : 'Ninguno',
  ]
  return documento(
    { ...A4, margenes: [MARGEN, MARGEN, MARGEN, MARGEN] },
    { cuerpo },
    { titulo: `Consignación ${folio}`, autor: nombre },
  )
}
