import { urlMedio } from '#data/cloud/urls'
import { isoLocal } from '#data/database/tiempo'
import { type EntradaMedia, rutaMedia } from '#data/media/MediaLocalStore'
import { subirMedio } from '#data/media/subirMedio'
import { registrarOperacion } from '#data/sync/operaciones'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'

/** The photos for which a row of the cloud has a place, and that place. */
const PUESTOS = [
  ['imagenUrl', 'imagen_url'],
  ['imagenUrl2', 'imagen_url_2'],
  ['imagenUrl3', 'imagen_url_3'],
] as const

const PESO_MAXIMO = 1_200_000

/** The address under which the cloud has the photo now; nothing where it couldn't be sent. */
async function subirFoto(entrada: EntradaMedia): Promise<string | undefined> {
  const ruta = rutaMedia(entrada)
  const bytes = await plataforma().archivos.leer(ruta)
  if (!bytes?.length || bytes.length > PESO_MAXIMO) {
    const mensaje = bytes?.length ? 'La foto pesa más de 1.2 MB: no se sube' : 'Falta el archivo de la foto'
    buscarOpcional('ConsolaSistema')?.logWarn({ fuente: 'FotosArticulo', mensaje: `${mensaje} (${ruta})` })
    return undefined
  }
  const nombre = ruta.split('/').at(-1)!
  const token = await subirMedio({ nombre, tipo: 'image/jpeg', bytes })
  return token && /^[a-f0-9]{64}$/i.test(token) ? urlMedio(token) : undefined
}

/** Sends photos that were taken here, and has their products name them as all stations can see them. */
export async function subirFotosPendientes(): Promise<void> {
  const medios = buscar('MediaLocalStore')
  const pendientes = new Map(medios.pendientes('productos').map(entrada => [rutaMedia(entrada), entrada]))
  if (!pendientes.size) return
  const lista = buscar('ListaArticulos')
  await lista.carga
  for (const articulo of lista.todos) {
    const cache: Record<string, string> = {}
    const campos: Record<string, string> = {}
    for (const [campo, columna] of PUESTOS) {
      const entrada = pendientes.get(articulo[campo] ?? '')
      const url = entrada && (await subirFoto(entrada))
      if (!url) continue
      await medios.anotarEnNube(entrada, url)
      cache[campo] = campos[columna] = url
    }
    if (!Object.keys(campos).length) continue
    await registrarOperacion({
      tipo: 'articulo.actualizar',
      descripcion: `Foto de ${articulo.nombre}`,
      registro: articulo.idUuid,
      enEquipo: tx =>
        tx.actualizarCon(
          'articulo_cache',
          'UPDATE articulo_cache SET json = json_patch(json, ?), dirty = 1, updatedAt = ? WHERE localId = ?',
          [JSON.stringify(cache), isoLocal(), articulo.idUuid],
        ),
      filas: [{ tabla: 'productos', id: articulo.idUuid, campos }],
    })
  }
}
