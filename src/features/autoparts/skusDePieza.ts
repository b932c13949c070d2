import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { obtenerRefacciones } from './IndiceRefacciones'

/** What the products are called here that carry this part number, or another maker's code for the same part. */
export async function skusDePieza(busqueda: string): Promise<string[]> {
  if (busqueda.trim().length < 4 || !moduloEnUso('compatibilidad')) return []
  const refacciones = obtenerRefacciones()
  const articulos = buscar('ListaArticulos')
  await Promise.all([refacciones.cargar(), articulos.carga])
  return refacciones
    .conCodigo(busqueda)
    .slice(0, 20)
    .flatMap(uuid => articulos.porUuid(uuid)?.sku.trim() || [])
}
