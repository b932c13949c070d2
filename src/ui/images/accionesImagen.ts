/*
 * Fetches a picture by its reference and saves, shares or copies it, or opens or copies its
 * address. The first three go through traerImagen, which reads a local path from the business
 * files and asks for anything else over HTTP; it logs a failure and returns undefined instead of
 * throwing. Saving and sharing add a notice through descargarImagen, whereas copying calls
 * traerImagen directly and words its own.
 */
import { esDeLaNube } from '#data/cloud/urls'
import { archivosNegocio } from '#data/media/archivosNegocio'
import { plataforma } from '#platform/Plataforma'
import { mostrarAviso } from '../dialogs/avisos'
import { compartirArchivos } from '../files/compartirArchivos'
import { abrirEnlaceExterno } from '../text/abrirEnlaceExterno'
import { direccionImagen, esRutaLocal, registrarFalloImagen } from './FuenteImagenes'

interface ImagenDescargada {
  nombre: string
  tipo: string
  bytes: Uint8Array
}

const avisar = (mensaje: string, error?: unknown) => mostrarAviso('Imagen', mensaje, { error })

/** Letters, digits, "_" and "-": fit for a file on any machine. */
export const nombreArchivoImagen = (base: string): string =>
  base
    .trim()
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[^A-Za-z0-9_-]+/g, '_')
    .replace(/_+/g, '_') || 'imagen'

/** What the picture says it is; a server that says something else still sent a picture. */
export function tipoImagen(contentType = ''): string {
  // Parameters after the semicolon are cut off: "image/PNG; charset=binary" becomes "image/png".
  const tipo = contentType.split(';')[0]!.trim().toLowerCase()
  return tipo.startsWith('image/') ? tipo : 'image/jpeg'
}

/**
 * Any other type, image/jpeg among them, gets jpg.
 */
export const extensionDeTipo = (tipo: string): string =>
  /^image\/(png|webp|gif|heic|avif)$/.exec(tipo)?.[1] ?? 'jpg'

/** The picture itself, wherever it is; nothing where it can't be had. */
export async function traerImagen(referencia: string, base: string): Promise<ImagenDescargada | undefined> {
  const url = referencia.trim()
  const { http } = plataforma()
  try {
    let bytes: Uint8Array | undefined
    // For a local path the extension is the only hint of the type: "foto.jpg" gives "image/jpeg".
    // An HTTP answer replaces it with its header below.
    let tipo = `image/${url.split('.').pop()}`.replace('/jpg', '/jpeg')
    if (esRutaLocal(url)) bytes = await archivosNegocio().leer(url)
    else {
      const direccion = direccionImagen(url)
      const respuesta = await http.pedir({
        metodo: 'GET',
        url: direccion,
        soloPublicas: !esDeLaNube(direccion),
        limites: { recepcion: 30_000 },
      })
      // Thrown so that a refused request ends in the same catch as a broken connection, and the
      // body of an error page isn't taken for a picture.
      if (respuesta.estado >= 400) throw new Error(`estado ${respuesta.estado}`)
      bytes = respuesta.cuerpo
      tipo = respuesta.encabezados['content-type'] ?? ''
    }
    // Covers both a local file that gave nothing and an answer with an empty body.
    if (!bytes?.length) throw new Error('respuesta vacía')
    const limpio = tipoImagen(tipo)
    return { bytes, tipo: limpio, nombre: `${nombreArchivoImagen(base)}.${extensionDeTipo(limpio)}` }
  } catch (error) {
    registrarFalloImagen(error, 'VisorImagen', url)
    return undefined
  }
}

/** The same, for one that the user has asked for: he reads why nothing comes. */
async function descargarImagen(referencia: string, base: string): Promise<ImagenDescargada | undefined> {
  const imagen = await traerImagen(referencia, base)
  if (!imagen) avisar('No se pudo descargar la imagen.')
  return imagen
}

export async function guardarImagen(url: string, base: string): Promise<void> {
  const imagen = await descargarImagen(url, base)
  if (!imagen) return
  try {
    const guardada = await plataforma().sistema.guardarArchivo(imagen.nombre, imagen.bytes, imagen.tipo)
    // A falsy result raises no notice; only a thrown error is reported as a failure.
    if (guardada) avisar('Imagen guardada')
  } catch (error) {
    avisar('No se pudo guardar la imagen.', error)
  }
}

/** Where the machine can't share, the user gets the file. */
export async function compartirImagen(url: string, base: string, leyenda = ''): Promise<void> {
  const imagen = await descargarImagen(url, base)
  if (!imagen) return
  const { sistema } = plataforma()
  try {
    const datos = { texto: leyenda.trim() || undefined, archivos: [imagen] }
    const compartida = await compartirArchivos(datos, 'La imagen está lista.')
    // The file is saved only when sharing reports a falsy result; an error thrown by either step
    // goes to the catch.
    if (!compartida && (await sistema.guardarArchivo(imagen.nombre, imagen.bytes, imagen.tipo)))
      avisar('Imagen guardada')
  } catch (error) {
    avisar('No se pudo compartir la imagen.', error)
  }
}

/** As PNG, the one kind that every clipboard takes. An iPhone takes only what it is promised right at the press. */
export async function copiarImagen(url: string): Promise<void> {
  // Not awaited on purpose: an await here would put the clipboard call after the press has ended.
  // The ClipboardItem receives the promise of the PNG instead.
  const imagen = traerImagen(url, 'imagen')
  const png = imagen.then(async una => {
    if (!una) throw new Error('sin imagen')
    const mapa = await createImageBitmap(new Blob([una.bytes as Uint8Array<ArrayBuffer>]))
    const lienzo = new OffscreenCanvas(mapa.width, mapa.height)
    lienzo.getContext('2d')!.drawImage(mapa, 0, 0)
    // Without options convertToBlob encodes as PNG, which is the type promised to the clipboard.
    return lienzo.convertToBlob()
  })
  try {
    // The conversion is awaited next to the write, so that its own failure also lands in the catch
    // and is never left as an unhandled rejection.
    await Promise.all([navigator.clipboard.write([new ClipboardItem({ 'image/png': png })]), png])
    avisar('Imagen copiada')
  } catch (error) {
    // The download promise never rejects, so awaiting it again is enough to tell a failed download
    // from a failed conversion or write.
    avisar((await imagen) ? 'No se pudo copiar la imagen.' : 'No se pudo descargar la imagen.', error)
  }
}

export async function abrirImagenEnNavegador(url: string): Promise<void> {
  if (!(await abrirEnlaceExterno(direccionImagen(url)))) avisar('No se pudo abrir el enlace.')
}

export async function copiarEnlaceImagen(url: string): Promise<void> {
  try {
    await plataforma().sistema.copiar(direccionImagen(url))
    avisar('Enlace copiado')
  } catch (error) {
    avisar('No se pudo copiar el enlace.', error)
  }
}
