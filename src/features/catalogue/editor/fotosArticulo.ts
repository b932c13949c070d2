import { nuevoUuid } from '#data/database/ids'
import { rutaMedia } from '#data/media/MediaLocalStore'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { reducirImagen } from '#ui/images/reducirImagen'
import { conDedo } from '#ui/pantalla'
import type { FotoArticulo } from './DatosArticulo'

export const MAXIMO_FOTOS = 20
const TIPOS = ['.jpg', '.jpeg', '.png', '.webp', '.avif']
/** Larger ones are made smaller before they are kept. */
const PESO = 1_048_576
const LADO = 1600

const ILEGIBLE = 'No se pudo leer la imagen. Si pesa más de 1 MB, elige otra.'

export async function guardarFoto({ nombre, bytes }: { nombre: string; bytes: Uint8Array }) {
  const reducida = bytes.length > PESO ? await reducirImagen(bytes, LADO) : bytes
  if (!reducida?.length) return undefined
  const menor = reducida.length < bytes.length ? reducida : bytes
  const extension = menor === bytes ? (/\.(\w{3,4})$/.exec(nombre)?.[1]?.toLowerCase() ?? 'jpg') : 'jpg'
  const medios = buscar('MediaLocalStore')
  const id = nuevoUuid()
  await medios.guardarMedioLocal('productos', id, extension, menor)
  const entrada = medios.entrada('productos', id)
  return entrada && { url: rutaMedia(entrada) }
}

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
  const fotos: FotoArticulo[] = []
  let ilegibles = 0
  for (const archivo of elegidas.slice(0, caben)) {
    const foto = await guardarFoto(archivo)
    if (foto) fotos.push(foto)
    else ilegibles++
  }
  if (ilegibles) mostrarAviso('Imagen', ILEGIBLE)
  else if (elegidas.length > caben)
    mostrarAviso('Imagen', `Solo se agregaron ${fotos.length}: máximo ${MAXIMO_FOTOS} fotos por producto.`)
  return fotos
}
