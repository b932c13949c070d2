import { urlMedio } from '#data/cloud/urls'
import { type EntradaMedia, rutaMedia } from '#data/media/MediaLocalStore'
import { subirMedio } from '#data/media/subirMedio'
import { registrarOperacion } from '#data/sync/operaciones'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import type { Articulo } from './Articulo'
import { cambioArticulo } from './ServicioArticulos'

const PRIMERAS = ['imagenUrl', 'imagenUrl2', 'imagenUrl3'] as const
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
  const enNube = async (foto: string | undefined) => {
    const entrada = pendientes.get(foto ?? '')
    const url = entrada && (await subirFoto(entrada))
    if (url) await medios.anotarEnNube(entrada, url)
    return url
  }
  const fotosDe = (a: Articulo) => [...PRIMERAS.map(campo => a[campo]), ...a.imagenesExtra.map(i => i.url)]
  for (const articulo of lista.todos.filter(a => fotosDe(a).some(foto => pendientes.has(foto ?? '')))) {
    const cambios: Partial<Record<(typeof PRIMERAS)[number], string>> = {}
    for (const campo of PRIMERAS) {
      const url = await enNube(articulo[campo])
      if (url) cambios[campo] = url
    }
    const imagenesExtra = []
    for (const imagen of articulo.imagenesExtra)
      imagenesExtra.push({ ...imagen, url: (await enNube(imagen.url)) ?? imagen.url })
    const cambio = cambioArticulo(articulo, { ...cambios, imagenesExtra })
    if (!cambio) continue
    await registrarOperacion({
      tipo: 'articulo.actualizar',
      descripcion: `Foto de ${articulo.nombre}`,
      registro: articulo.idUuid,
      ...cambio,
    })
  }
}
