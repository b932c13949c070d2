/*
 * Joins numbered units to the sale they left with, after weighing what speaks against it.
 * `ligarSeries` waits for the list of series, collects the doubts, asks if there are some, and
 * then writes. Doubts don't forbid anything: whoever confirms them joins the units all the same.
 */
import type { Articulo } from '#business/article/Articulo'
import { type DetalleVenta, estaCancelada } from '#business/document/DocumentoVenta'
import { piezas } from '#business/document/piezas'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { confirmar } from '#ui/dialogs/dialogos'
import { formatearCantidad } from '#ui/text/formato'

/** How many of an article went out with a sale, in kits too. */
export const vendidas = ({ items }: DetalleVenta, { idArticulo }: Articulo) =>
  piezas(items)
    .filter(pieza => pieza.idArticulo === idArticulo)
    .reduce((suma, { cantidad }) => suma + cantidad, 0)

/** What speaks against these units having left with that sale: one slip, and a warranty stands with the wrong one. */
export function dudasDeSeries(
  articulo: Articulo,
  series: readonly string[],
  venta: DetalleVenta,
): readonly string[] {
  const lista = obtenerSeries()
  const cuantas = vendidas(venta, articulo)
  // Units joined to this sale before, without those named now, so that scanning one again doesn't
  // count it twice.
  const otras = lista
    .deArticulo(articulo)
    .filter(({ idVenta, serie }) => idVenta === venta.idUuid && !series.includes(serie))
  const lejos = lista.enOtraSucursal(articulo, series)
  const [sinAlta, ajenas] = [[] as string[], [] as string[]]
  // A unit that has left is no doubt if it left with this very sale; repeating the step is
  // harmless to the question.
  for (const serie of series) {
    const actual = lista.buscarSerie(articulo, serie)
    if (!actual) sinAlta.push(serie)
    else if (actual.estado !== 'EN_STOCK' && actual.idVenta !== venta.idUuid)
      ajenas.push(actual.folioVenta ? `${serie} (venta ${actual.folioVenta})` : serie)
  }
  // With 2 sold, 1 joined before and 2 named now, 1 + 2 = 3 is more than 2 and gives a doubt. If
  // the sale has none of the article, just the line about that appears, not the count too.
  return [
    estaCancelada(venta) && `La venta ${venta.folio} está cancelada.`,
    !cuantas && `La venta ${venta.folio} no lleva ${articulo.nombre}.`,
    cuantas > 0 &&
      otras.length + series.length > cuantas &&
      `La venta ${venta.folio} lleva ${formatearCantidad(cuantas)} de ${articulo.nombre}, y con estas serían ${otras.length + series.length} series.`,
    sinAlta.length > 0 && `Sin registrar en almacén: ${sinAlta.join(', ')}.`,
    lejos.length > 0 && `Están en otra sucursal: ${lejos.join(', ')}.`,
    ajenas.length > 0 && `Ya no están en almacén: ${ajenas.join(', ')}.`,
  ].filter(duda => duda !== false)
}

interface SeriesVendidas {
  articulo: Articulo
  series: readonly string[]
  mesesGarantia?: number
}

/** Joins units to the sale with which they left. False where somebody thought better of it. */
export async function ligarSeries(
  { articulo, series, mesesGarantia = 0 }: SeriesVendidas,
  venta: DetalleVenta,
): Promise<boolean> {
  // The doubts are read from the list in memory; before it is loaded, known numbers would look as
  // if never entered.
  await obtenerSeries().carga
  const dudas = dudasDeSeries(articulo, series, venta)
  const seguir =
    dudas.length === 0 ||
    (await confirmar('¿Ligar estas series?', dudas.join('\n\n'), {
      confirmar: 'Ligar de todos modos',
      cancelar: 'Corregir',
    }))
  // Reached without a question where there are no doubts. After "Corregir" nothing is written, and
  // the false lets the caller ask for the numbers again.
  if (seguir) await obtenerSeries().vender({ articulo, series, mesesGarantia }, venta)
  return seguir
}
