import { esDeLaNube, urlImagenArticulo } from '#data/cloud/urls'
import { archivosNegocio } from '#data/media/archivosNegocio'
import { rutaMedia } from '#data/media/MediaLocalStore'
import { aBase64, deBase64 } from '#data/secure/base64'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'
import { reducirImagen } from '#ui/images/reducirImagen'

/** A picture as documents take it: `{ image, fit: [width, height] }`. */
export type ImagenPdf = string

const LIMITE_MS = 12_000
const BYTES_MAXIMOS = 15_000_000

const esJpeg = (b: Uint8Array) => b.length > 5 && b[0] === 0xff && b[1] === 0xd8 && b[2] === 0xff
const esPng = (b: Uint8Array) => b.length > 15 && b[0] === 0x89 && b[1] === 0x50 && b[2] === 0x4e

const comoDatos = (bytes: Uint8Array, tipo: string): ImagenPdf => `data:${tipo};base64,${aBase64(bytes)}`

/** An address may have come with somebody else's catalogue: it leads to nothing in the shop's own network. */
async function descargar(url: string): Promise<Uint8Array | undefined> {
  const { http, red } = plataforma()
  if (!/^https?:\/\//i.test(url) || red.tipos.every(tipo => tipo === 'ninguna')) return undefined
  const { estado, cuerpo } = await http.pedir({
    metodo: 'GET',
    url,
    soloPublicas: !esDeLaNube(url),
    maximo: BYTES_MAXIMOS,
    limites: { conexion: LIMITE_MS, recepcion: LIMITE_MS },
  })
  return estado >= 200 && estado < 400 ? cuerpo : undefined
}

/** What the cloud got from here is still here: quicker, and without internet. */
async function leerCopia(url: string): Promise<Uint8Array | undefined> {
  const propia = buscarOpcional('MediaLocalStore')?.copiaDe(url)
  const copia = propia ? rutaMedia(propia) : buscarOpcional('CopiasImagenes')?.copiaDe(url)
  if (!copia) return undefined
  return archivosNegocio()
    .leer(copia)
    .catch(() => undefined)
}

async function leerImagen(lugar: string): Promise<Uint8Array | undefined> {
  const [, datos] = /^data:[^,]*;base64,(.*)$/is.exec(lugar) ?? []
  if (datos) return deBase64(datos)
  if (!/^[a-z]+:\/\//i.test(lugar)) return archivosNegocio().leer(lugar)
  const url = urlImagenArticulo(lugar)
  return (await leerCopia(url)) ?? descargar(url)
}

/** A picture by its address, its path among the program's files or its contents, small enough for a document. Never fails. */
export async function imagenPdf(referencia: string, ladoMayor: number): Promise<ImagenPdf | undefined> {
  const lugar = referencia.trim()
  if (!lugar) return undefined
  try {
    const bytes = await leerImagen(lugar)
    if (!bytes?.length) return undefined
    const jpeg = await reducirImagen(bytes, ladoMayor)
    if (jpeg || esJpeg(bytes)) return comoDatos(jpeg ?? bytes, 'image/jpeg')
    return esPng(bytes) ? comoDatos(bytes, 'image/png') : undefined
  } catch {
    return undefined
  }
}
