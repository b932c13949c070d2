import type { Articulo } from '#business/article/Articulo'
import { urlMedio } from '#data/cloud/urls'
import { type EntradaMedia, rutaMedia } from '#data/media/MediaLocalStore'
import { subirMedio } from '#data/media/subirMedio'
import { registrarOperacion } from '#data/sync/operaciones'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import { cambioArticulo } from './partesArticulo'

const PRIMERAS = ['imagenUrl', 'imagenUrl2', 'imagenUrl3'] as const
/** The pictures that a description names. */
const EN_TEXTO = /(?<=<img\b[^>]*\ssrc=")[^"]+/gi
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
  // One that the cloud has lost is still known by its address there.
  const pendientes = new Map(
    medios
      .pendientes('productos')
      .flatMap(entrada => [rutaMedia(entrada), entrada.urlNube ?? ''].map(foto => [foto, entrada] as const))
      .filter(([foto]) => foto !== ''),
  )
  if (!pendientes.size) return
  const lista = buscar('ListaArticulos')
  await lista.carga
  const fotosDe = (a: Articulo) => [
    ...PRIMERAS.map(campo => a[campo]),
    ...a.imagenesExtra.map(i => i.url),
    ...(a.descripcion?.match(EN_TEXTO) ?? []),
  ]
  for (const visto of lista.todos.filter(a => fotosDe(a).some(foto => pendientes.has(foto ?? '')))) {
    const enNube = new Map<string, string>()
    for (const foto of fotosDe(visto)) {
      const entrada = pendientes.get(foto ?? '')
      const url = entrada && (await subirFoto(entrada))
      if (!url) continue
      await medios.anotarEnNube(entrada, url)
      enNube.set(foto!, url)
    }
    // Sending takes its time: the user may have changed the photos meanwhile.
    const articulo = lista.porUuid(visto.idUuid)
    if (!articulo) continue
    const subida = (foto: string) => enNube.get(foto) ?? foto
    const cambio = cambioArticulo(articulo, {
      ...Object.fromEntries(PRIMERAS.map(campo => [campo, articulo[campo] && subida(articulo[campo])])),
      imagenesExtra: articulo.imagenesExtra.map(imagen => ({ ...imagen, url: subida(imagen.url) })),
      descripcion: articulo.descripcion?.replace(EN_TEXTO, subida),
    })
    if (!cambio) continue
    await registrarOperacion({
      tipo: 'articulo.actualizar',
      descripcion: `Foto de ${articulo.nombre}`,
      registro: articulo.idUuid,
      ...cambio,
    })
  }
}
