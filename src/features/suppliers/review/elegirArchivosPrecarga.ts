import { plataforma } from '#platform/Plataforma'
import type { ArchivoElegido } from '#platform/Sistema'
import { avisoAdvertencia } from '#ui/dialogs/avisos'
import { reducirImagen } from '#ui/images/reducirImagen'

export type OrigenArchivoPrecarga = 'camara' | 'galeria' | 'archivo'

const MAXIMO = 6
const LADO = 2000
const LIGERA = 1_228_800
const TIPOS: Record<OrigenArchivoPrecarga, string[]> = {
  camara: ['image/*'],
  galeria: ['image/*'],
  archivo: ['.xml', '.pdf', '.jpg', '.jpeg', '.png', '.webp', '.avif'],
}

/** A photo of a ticket stays legible at a fraction of its size. */
async function aligerar(archivo: ArchivoElegido): Promise<ArchivoElegido> {
  if (!archivo.tipo.startsWith('image/')) return archivo
  const bytes = await reducirImagen(archivo.bytes, LADO, 'image/jpeg', LIGERA)
  if (!bytes || bytes.length >= archivo.bytes.length) return archivo
  return { nombre: `${archivo.nombre.replace(/(.)\.[^.]*$/, '$1')}.jpg`, tipo: 'image/jpeg', bytes }
}

/** The pages of one document. */
export async function elegirArchivosPrecarga(origen: OrigenArchivoPrecarga): Promise<ArchivoElegido[]> {
  const camara = origen === 'camara'
  const archivos = await plataforma().sistema.elegirArchivos({
    tipos: TIPOS[origen],
    varios: !camara,
    camara,
  })
  // Goods of a page that nobody read would be missing in the stock.
  const fuera = archivos.slice(MAXIMO)
  if (fuera.length)
    await avisoAdvertencia(
      `Se leen ${MAXIMO} archivos a la vez. Quedan fuera: ${fuera.map(({ nombre }) => nombre).join(', ')}`,
      { titulo: 'Precarga' },
    )
  return Promise.all(archivos.slice(0, MAXIMO).map(aligerar))
}
