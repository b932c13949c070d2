import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { buscar } from '#registry'
import { type ArticuloSugerido, articuloDeSugerido } from './articulosSugeridos'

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
  const nuevos = sugeridos.map(articuloDeSugerido).filter(({ nombre, codigoBarras }) => {
    const codigo = codigoBarras ?? ''
    if (conocidos.has(nombre) || (codigo && conocidos.has(codigo))) return false
    conocidos.add(nombre).add(codigo)
    return true
  })
  if (nuevos.length > 0) await obtenerServicioArticulos().crearArticulosLocales(nuevos)
  return nuevos.length
}
