import { leerObjeto, leerTexto } from '#data/database/valores'
import { plataforma } from '#platform/Plataforma'
import { leerVariante, type VarianteProducto } from './VarianteProducto'

/** The sizes and colours of all products, as the synchronisation keeps them on this device. */
export function listarVariantes(): VarianteProducto[] {
  let filas: unknown
  try {
    filas = JSON.parse(leerTexto(plataforma().preferencias.leer('veltrano_sync_filas_producto_variantes')))
  } catch {
    return []
  }
  return (Array.isArray(filas) ? filas : [])
    .map(leerObjeto)
    .filter(fila => !leerTexto(fila.borrado_en).trim())
    .map(leerVariante)
}
