import { reaction } from 'mobx'
import { urlImagenArticulo } from '#data/cloud/urls'
import { hayConexion, sinConexion } from '#data/sync/MonitorConexion'
import { buscar } from '#registry'
import { esRutaLocal } from '#ui/images/FuenteImagenes'

const MS_ENTRE_TANDAS = 30 * 60_000

/** Photos of products that another till or phone took: without a line they are seen here, too. */
export async function copiarFotos(): Promise<void> {
  const lista = buscar('ListaArticulos')
  await lista.carga
  if (sinConexion() || !lista.cargada) return
  const medios = buscar('MediaLocalStore')
  const urls = lista.todos.flatMap(({ imagenUrl = '' }) => {
    const url = esRutaLocal(imagenUrl) ? '' : urlImagenArticulo(imagenUrl)
    return /^https?:/i.test(url) && !medios.copiaDe(url) ? url : []
  })
  await buscar('CopiasImagenes').guardar([...new Set(urls)])
}

/**
 * Whenever there is a line again, and while it stays: each time brings only some of them, and the other tills go on taking photos all day.
 */
export function cuidarFotos(): void {
  setInterval(copiarFotos, MS_ENTRE_TANDAS)
  reaction(hayConexion, enLinea => enLinea && void copiarFotos(), { fireImmediately: true })
}
