import type { Articulo } from '#business/article/Articulo'
import { type DetalleVenta, estaCancelada } from '#business/document/DocumentoVenta'
import { piezas } from '#business/document/lotesDeLineas'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { mensajeDeError } from '#data/cloud/errores'
import { buscar } from '#registry'
import { avisarHecho, avisoError } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { formatearCantidad } from '#ui/text/formato'
import { pedirSeries } from './pedirSeries'

const vendidas = ({ items }: DetalleVenta, { idArticulo }: Articulo) =>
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
  const otras = lista
    .deArticulo(articulo)
    .filter(({ idVenta, serie }) => idVenta === venta.idUuid && !series.includes(serie))
  const [sinAlta, ajenas] = [[] as string[], [] as string[]]
  for (const serie of series) {
    const actual = lista.buscarSerie(articulo, serie)
    if (!actual) sinAlta.push(serie)
    else if (actual.estado !== 'EN_STOCK' && actual.idVenta !== venta.idUuid)
      ajenas.push(actual.folioVenta ? `${serie} (venta ${actual.folioVenta})` : serie)
  }
  return [
    estaCancelada(venta) && `La venta ${venta.folio} está cancelada.`,
    !cuantas && `La venta ${venta.folio} no lleva ${articulo.nombre}.`,
    cuantas > 0 &&
      otras.length + series.length > cuantas &&
      `La venta ${venta.folio} lleva ${formatearCantidad(cuantas)} de ${articulo.nombre}, y con estas serían ${otras.length + series.length} series.`,
    sinAlta.length > 0 && `Sin registrar en almacén: ${sinAlta.join(', ')}.`,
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
  await obtenerSeries().carga
  const dudas = dudasDeSeries(articulo, series, venta)
  const seguir =
    dudas.length === 0 ||
    (await confirmar('¿Ligar estas series?', dudas.join('\n\n'), {
      confirmar: 'Ligar de todos modos',
      cancelar: 'Corregir',
    }))
  if (seguir) await obtenerSeries().vender({ articulo, series, mesesGarantia }, venta)
  return seguir
}

/**
 * After a sale of goods that are known by their number: which of them went out? Whoever has no time for it closes the question,
 * and joins them to the sale later.
 */
export async function anotarSeries(venta: DetalleVenta): Promise<void> {
  const lista = buscar('ListaArticulos')
  const numeros = new Set(piezas(venta.items).map(({ idArticulo }) => idArticulo ?? 0))
  try {
    for (const numero of numeros) {
      const articulo = lista.porNumero(numero)
      if (!articulo?.controlaSerie) continue
      const series = await pedirSeries(articulo, vendidas(venta, articulo))
      if (series?.length && (await ligarSeries({ articulo, series }, venta)))
        avisarHecho(`${series.join(', ')} en la venta ${venta.folio}`, 'Series')
    }
  } catch (error) {
    await avisoError(`No se pudieron ligar: ${mensajeDeError(error, 'inténtalo otra vez')}`, { error })
  }
}
