/*
 * Turns what was typed into places. Text that reads as coordinates yields exactly one place, named
 * by a reverse lookup or else by the coordinates themselves; other text goes to the name search,
 * which may yield none. Both paths share one GET helper that throws on any status but 200. A
 * failed reverse lookup is swallowed, while a failed search reaches the caller.
 */
import { leerJson, leerObjeto, leerObjetos, leerRealFlexible, leerTexto } from '#data/database/valores'
import { plataforma } from '#platform/Plataforma'
import { interpretarCoordenadas, type Lugar, type Punto, textoCoordenadas } from './lugar'

const limites = { conexion: 10_000, recepcion: 10_000 }
const encabezados = {
  'User-Agent': 'Tiendora/1.0 (mx.veltrano.tiendorapv; tareas-pin)',
  Accept: 'application/json',
}

/** Whether places can be found by their name. */
export const hayBusquedaLugares = (): boolean => plataforma().nube.direcciones.lugares !== ''

async function preguntar(ruta: string, consulta: Record<string, string>): Promise<unknown> {
  // `format` comes last, so no query can override it: a reverse lookup ends in
  // `/reverse?lat=19.4326&lon=-99.1332&format=json`.
  const url = `${plataforma().nube.direcciones.lugares}${ruta}?${new URLSearchParams({ ...consulta, format: 'json' })}`
  const { estado, cuerpo } = await plataforma().http.pedir({ metodo: 'GET', url, encabezados, limites })
  if (estado !== 200) throw new Error(`Búsqueda OSM HTTP ${estado}`)
  return leerJson(new TextDecoder().decode(cuerpo))
}

/** What is there. Nothing where nobody can tell. */
async function geocodificarInversa({ latitud, longitud }: Punto): Promise<string> {
  // Without a service no request is made, so typed coordinates still work.
  if (!hayBusquedaLugares()) return ''
  const respuesta = await preguntar('/reverse', { lat: String(latitud), lon: String(longitud) }).catch(
    () => undefined,
  )
  return leerTexto(leerObjeto(respuesta).display_name).trim()
}

/** Places of that name, or the one at these coordinates. */
export async function buscarLugares(texto: string): Promise<Lugar[]> {
  const buscado = texto.trim()
  if (!buscado) return []
  const punto = interpretarCoordenadas(buscado)
  if (punto) return [{ ...punto, etiqueta: (await geocodificarInversa(punto)) || textoCoordenadas(punto) }]
  const respuesta = await preguntar('/search', { q: buscado, limit: '6', addressdetails: '0' })
  // An entry lacking either coordinate is dropped; one without a name takes the sought text.
  return leerObjetos(respuesta).flatMap(({ lat, lon, display_name }) => {
    const [latitud, longitud] = [leerRealFlexible(lat), leerRealFlexible(lon)]
    if (latitud === undefined || longitud === undefined) return []
    return [{ latitud, longitud, etiqueta: leerTexto(display_name).trim() || buscado }]
  })
}
