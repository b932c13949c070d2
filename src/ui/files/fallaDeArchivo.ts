import type { ArchivoElegido } from '#platform/Sistema'

const MAXIMO_MB = 10

/** Why a file isn't kept, as title and text. What a folder of some cloud hasn't downloaded yet comes as an empty file. */
export function fallaDeArchivo({
  nombre,
  bytes,
}: Pick<ArchivoElegido, 'nombre' | 'bytes'>): [titulo: string, mensaje: string] | undefined {
  if (!bytes.length) return ['Archivo vacío', `${nombre}: ábrelo primero en este equipo y vuelve a elegirlo`]
  return bytes.length > MAXIMO_MB * 2 ** 20
    ? ['Archivo muy grande', `${nombre}: máximo ${MAXIMO_MB} MB`]
    : undefined
}
