import { urlImagenArticulo } from '#data/cloud/urls'
import { buscar } from '#registry'
import { esRutaLocal } from '#ui/images/FuenteImagenes'

/** Photos of products that another till or phone took: without a line they are seen here, too. */
export async function copiarFotos(): Promise<void> {
  const lista = buscar('ListaArticulos')
  await lista.carga
  if (!buscar('MonitorConexion').enLinea || !lista.cargada) return
  const medios = buscar('MediaLocalStore')
  const urls = lista.todos.flatMap(({ imagenUrl = '' }) => {
    const url = esRutaLocal(imagenUrl) ? '' : urlImagenArticulo(imagenUrl)
    return /^https?:/i.test(url) && !medios.copiaDe(url) ? url : []
  })
  await buscar('CopiasImagenes').guardar([...new Set(urls)])
}
