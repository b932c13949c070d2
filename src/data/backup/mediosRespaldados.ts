import { leerTexto } from '#data/database/valores'
import { archivosNegocio } from '#data/media/archivosNegocio'
import { aBase64, deBase64 } from '#data/secure/base64'
import type { FilaRespaldo } from './CortadorRespaldo'

const CARPETA = 'media'
/** Where they wait until the restored shop is in its place. */
const LLEGADOS = 'restauracion'
/** A backup is made and opened in memory. */
const BYTES_MAXIMOS = 400 * 1024 * 1024

async function* listarArchivos(carpeta: string): AsyncGenerator<{ ruta: string; bytes: number }> {
  for (const { nombre, carpeta: esCarpeta, bytes } of await archivosNegocio().listar(carpeta)) {
    const ruta = `${carpeta}/${nombre}`
    if (esCarpeta) yield* listarArchivos(ruta)
    else yield { ruta, bytes }
  }
}

/** Photos and papers that a backup takes along, how large they are, and how many it has no room for. */
export async function mediosPorRespaldar(): Promise<{ rutas: string[]; bytes: number; sinLugar: number }> {
  const rutas: string[] = []
  let quedan = BYTES_MAXIMOS
  let sinLugar = 0
  for await (const { ruta, bytes } of listarArchivos(CARPETA))
    if (bytes <= quedan) {
      quedan -= bytes
      rutas.push(ruta)
    } else sinLugar++
  return { rutas, bytes: BYTES_MAXIMOS - quedan, sinLugar }
}

/** Each of them as the row of a backup. */
export async function* filasDeMedios(tabla: string): AsyncGenerator<string> {
  for (const ruta of (await mediosPorRespaldar()).rutas) {
    const bytes = await archivosNegocio().leer(ruta)
    if (bytes) yield JSON.stringify({ tabla, id: ruta, json: aBase64(bytes), updatedAt: '' })
  }
}

/** Puts it by, where the row is one. */
export async function apartarMedio({ id, json }: FilaRespaldo): Promise<boolean> {
  const ruta = leerTexto(id)
  if (!ruta.startsWith(`${CARPETA}/`)) return false
  await archivosNegocio().guardar(`${LLEGADOS}/${ruta}`, deBase64(leerTexto(json)) ?? new Uint8Array())
  return true
}

/**
 * In the place of those that bear the same name. Whatever cuts this off, it can be done again. One that finds no place, as
 * while the old one is being read, is told when all others have theirs.
 */
export async function colocarMedios(): Promise<void> {
  const fallas: unknown[] = []
  for await (const { ruta } of listarArchivos(LLEGADOS))
    await archivosNegocio()
      .mover(ruta, ruta.slice(LLEGADOS.length + 1))
      .catch(falla => fallas.push(falla))
  if (fallas.length) throw fallas[0]
}

export const olvidarMedios = (): Promise<void> => archivosNegocio().borrar(LLEGADOS)
