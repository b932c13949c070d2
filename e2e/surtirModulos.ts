import { obtenerCampanas } from '#business/price/ListaCampanas'
import { nuevoUuid } from '#data/database/ids'
import { buscar } from '#registry'

const DIA = 24 * 3_600_000

/** Records of the small modules; the answer is the one that a page shows. */
export async function surtirModulos(): Promise<Record<string, string>> {
  const campanas = obtenerCampanas()
  const reglas = buscar('ListaArticulos')
    .todos.slice(0, 3)
    .map(({ idUuid }, i) => ({
      id: nuevoUuid(),
      idProducto: idUuid,
      modo: i ? ('porcentaje' as const) : ('precioFijo' as const),
      valor: i ? 15 : 99,
    }))
  // It began yesterday and changes no price of the other tests: it is over.
  const hasta = new Date(Date.now() - DIA)
  const campana = await campanas.guardar(
    campanas.nuevo({ titulo: 'Regreso a clases', reglas, desde: new Date(+hasta - 7 * DIA), hasta }),
  )
  return { '/promociones/detalle': campana.idUuid }
}
