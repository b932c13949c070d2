import { nuevoUuid } from '#data/database/ids'
import { rutaMedia } from '#data/media/MediaLocalStore'
import { plataforma } from '#platform/Plataforma'
import type { ArchivoElegido } from '#platform/Sistema'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { ejecutarConProgreso, elegirOpcion } from '#ui/dialogs/dialogos'
import { reducirImagen } from '#ui/images/reducirImagen'
import { seLeeImagen } from '#ui/images/seLeeImagen'
import { conDedo } from '#ui/pantalla'
import type { FotoArticulo } from './DatosArticulo'

export const MAXIMO_FOTOS = 20
const TIPOS = ['.jpg', '.jpeg', '.png', '.webp', '.avif']
/** Larger ones are made smaller before they are kept. */
const PESO = 1_048_576
const LADO = 1600

const ILEGIBLE = 'No se pudo leer la imagen. Si pesa más de 1 MB, elige otra.'

interface Archivo extends Pick<ArchivoElegido, 'nombre' | 'bytes'> {
  /** Where the same photo may come once more: what it is known by. */
  readonly idRecurso?: string
}

async function prepararFoto({ nombre, bytes, idRecurso = nuevoUuid() }: Archivo) {
  const reducida = bytes.length > PESO ? await reducirImagen(bytes, LADO) : bytes
  if (!reducida || !(await seLeeImagen(reducida))) return undefined
  const menor = reducida.length < bytes.length ? reducida : bytes
  const extension = menor === bytes ? (/\.(\w{3,4})$/.exec(nombre)?.[1]?.toLowerCase() ?? 'jpg') : 'jpg'
  return { idRecurso, extension, bytes: menor }
}

/** Keeps photos on this device, until the cloud has them, too; nothing in the place of one that can't be read. */
export async function guardarFotos(archivos: readonly Archivo[]): Promise<(FotoArticulo | undefined)[]> {
  const medios = buscar('MediaLocalStore')
  const fotos = await Promise.all(archivos.map(prepararFoto))
  await medios.guardarMediosLocales(
    'productos',
    fotos.filter(foto => foto !== undefined),
  )
  return fotos.map(foto => {
    const entrada = foto && medios.entrada('productos', foto.idRecurso)
    return entrada && { url: rutaMedia(entrada) }
  })
}

export const guardarFoto = async (archivo: Archivo): Promise<FotoArticulo | undefined> =>
  (await guardarFotos([archivo]))[0]

/** Lets the user take or pick photos, and keeps them on this device; the product that names them is saved later. */
export async function elegirFotos(caben: number): Promise<FotoArticulo[]> {
  if (caben <= 0) {
    mostrarAviso('Imagen', `Máximo ${MAXIMO_FOTOS} fotos por producto.`)
    return []
  }
  const camara =
    conDedo() &&
    (await elegirOpcion('Agregar foto', [
      { valor: true, etiqueta: 'Tomar foto', icono: 'photo_camera' },
      { valor: false, etiqueta: 'Elegir de la galería', icono: 'photo_library' },
    ]))
  if (camara === undefined) return []
  const elegidas = await plataforma().sistema.elegirArchivos(
    camara ? { tipos: ['image/*'], camara: true } : { tipos: TIPOS, varios: caben > 1 },
  )
  if (!elegidas.length) return []
  const fotos: FotoArticulo[] = []
  let ilegibles = 0
  // Ten of a phone's take a while. Whoever could save meanwhile would find them on the product that he enters next.
  await ejecutarConProgreso('Preparando fotos…', async progreso => {
    const nuevas = elegidas.slice(0, caben)
    for (const [i, archivo] of nuevas.entries()) {
      progreso.avanzar(i / nuevas.length)
      const foto = await guardarFoto(archivo)
      if (foto) fotos.push(foto)
      else ilegibles++
    }
  })
  const avisos = [
    ilegibles > 0 && ILEGIBLE,
    elegidas.length > caben &&
      `Solo se agregaron ${fotos.length}: máximo ${MAXIMO_FOTOS} fotos por producto.`,
  ].filter(Boolean)
  if (avisos.length) mostrarAviso('Imagen', avisos.join('\n'))
  return fotos
}
