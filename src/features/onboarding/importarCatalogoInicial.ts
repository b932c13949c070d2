import { CLAVE_SIN_CUENTA } from '#data/database/archivosBase'
import { exigirBase } from '#data/database/BaseLocal'
import { uuidComun } from '#data/database/ids'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { buscar } from '#registry'
import { type ArticuloSugerido, articuloDeSugerido, claveArticuloSugerido } from './articulosSugeridos'

/** Puts the products into the catalogue that aren't there yet, and tells how many those were. */
export async function importarCatalogoInicial(sugeridos: readonly ArticuloSugerido[]): Promise<number> {
  const lista = buscar('ListaArticulos')
  await lista.carga
  const conocidos = new Set(
    lista.todos.flatMap(({ nombre, codigoBarras }) => [
      nombre.trim().toLocaleUpperCase('es-MX'),
      codigoBarras.trim().toUpperCase(),
    ]),
  ).add('')
  const elegidos = sugeridos.filter(sugerido => {
    const { nombre, codigoBarras } = articuloDeSugerido(sugerido)
    const codigo = codigoBarras ?? ''
    if (conocidos.has(nombre) || (codigo && conocidos.has(codigo))) return false
    conocidos.add(nombre).add(codigo)
    return true
  })
  if (elegidos.length > 0)
    await obtenerServicioArticulos().crearArticulosLocales(
      elegidos.map(articuloDeSugerido),
      await uuidsComunes(elegidos),
    )
  return elegidos.length
}

/**
 * Two tills that each begin with this catalogue, and become one shop later, should have its products once. Where one was
 * renamed or deleted here, what comes now is another.
 */
async function uuidsComunes(sugeridos: readonly ArticuloSugerido[]): Promise<(string | undefined)[]> {
  if (buscar('BaseLocal').claveEmpresa !== CLAVE_SIN_CUENTA) return []
  const uuids = sugeridos.map(sugerido => uuidComun(`articulo_inicial:${claveArticuloSugerido(sugerido)}`))
  const filas = await exigirBase().consultar<{ localId: string }>(
    'SELECT localId FROM articulo_cache WHERE localId IN (SELECT value FROM json_each(?))',
    [JSON.stringify(uuids)],
  )
  const tomados = new Set(filas.map(({ localId }) => localId))
  return uuids.map(uuid => (tomados.has(uuid) ? undefined : uuid))
}
