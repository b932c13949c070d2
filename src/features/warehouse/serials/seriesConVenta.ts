import type { Articulo } from '#business/article/Articulo'
import type { CambioVenta, ConVenta } from '#business/document/conVentas'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { idsConUnidas } from '#business/document/notasUnidas'
import { piezas } from '#business/document/piezas'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { pedirSeries } from '#business/goods/pedirSeries'
import type { Serie } from '#business/goods/Serie'
import { mensajeDeError } from '#data/cloud/errores'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { avisarHecho, avisoError, mostrarAviso } from '#ui/dialogs/avisos'
import { ligarSeries, vendidas } from './seriesDeVenta'

const deVenta = (venta: DetalleVenta) =>
  idsConUnidas(venta).flatMap(uuid => obtenerSeries().por('venta', uuid))

/** All units of a cancelled sale are on the shelf again; of a changed one those that it has no room for any more. */
function vuelven(antes: DetalleVenta, ahora?: DetalleVenta): Serie[] {
  const quedan = new Map<string, number>()
  return deVenta(antes).filter(({ idArticulo }) => {
    const articulo = buscar('ListaArticulos').porUuid(idArticulo)
    const caben = quedan.get(idArticulo) ?? (ahora && articulo ? vendidas(ahora, articulo) : 0)
    quedan.set(idArticulo, caben - 1)
    return caben <= 0
  })
}

/** Asks until they are right: a slip would leave a drill without its warranty. Nothing where nobody has time for it. */
async function pedirVendidas(
  articulo: Articulo,
  piezas: number,
  venta: DetalleVenta,
): Promise<readonly string[]> {
  for (let escritas: string[] = []; ; ) {
    const series = await pedirSeries(articulo, piezas, { escritas })
    if (!series?.length) return []
    if (await ligarSeries({ articulo, series }, venta)) return series
    escritas = series
  }
}

/**
 * Which of the goods that are known by their number went out? Whoever has no time for it closes the question, and joins them
 * to the sale later.
 */
async function anotarSeries({ antes, ahora }: CambioVenta): Promise<void> {
  if (!ahora) return
  const numeros = new Set(piezas(ahora.items).map(({ idArticulo }) => idArticulo ?? 0))
  try {
    for (const numero of numeros) {
      const articulo = buscar('ListaArticulos').porNumero(numero)
      if (!articulo?.controlaSerie) continue
      const mas = vendidas(ahora, articulo) - (antes ? vendidas(antes, articulo) : 0)
      const suyas = deVenta(ahora).filter(({ idArticulo }) => idArticulo === articulo.idUuid)
      // Nobody said which of them came back.
      if (mas < 0 && suyas.length > 0)
        mostrarAviso('Series', `El cliente se queda con ${suyas.map(({ serie }) => serie).join(', ')}`, {
          accion: seLeOfrece('/almacen/series')
            ? { etiqueta: 'Corregir', alPresionar: () => abrirRuta('/almacen/series') }
            : undefined,
        })
      const series = mas > 0 ? await pedirVendidas(articulo, mas, ahora) : []
      if (series.length > 0) avisarHecho(`${series.join(', ')} en la venta ${ahora.folio}`, 'Series')
    }
  } catch (error) {
    await avisoError(`No se pudieron ligar: ${mensajeDeError(error, 'inténtalo otra vez')}`, { error })
  }
}

export const seriesConVenta: ConVenta = {
  async parte({ antes, ahora }) {
    if (!antes) return undefined
    await obtenerSeries().carga
    return obtenerSeries().volver(vuelven(antes, ahora))
  },
  despues: anotarSeries,
}
