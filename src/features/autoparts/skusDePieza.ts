import { baseLocalAbierta } from '#data/database/BaseLocal'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { normalizarCodigo } from './textos'

/** What the products are called here that carry this part number, or another maker's code for the same part. */
export async function skusDePieza(busqueda: string): Promise<string[]> {
  const codigo = normalizarCodigo(busqueda)
  const base = baseLocalAbierta()
  if (!base || codigo.length < 4 || !moduloEnUso('compatibilidad')) return []
  const filas = await base.consultar<{ idArticulo: number }>(
    `SELECT idArticulo FROM refaccion_ficha_local WHERE idEmpresa = 0 AND numeroParteNorm = ?
     UNION SELECT idArticulo FROM refaccion_ficha_local WHERE idEmpresa = 0 AND oemNorm = ?
     UNION SELECT idArticulo FROM producto_equivalentes_local
       WHERE idEmpresa = 0 AND codigoNorm = ? AND borradoEn IS NULL
     LIMIT 20`,
    [codigo, codigo, codigo],
  )
  const articulos = buscar('ListaArticulos')
  await articulos.carga
  return filas.flatMap(({ idArticulo }) => articulos.porNumero(idArticulo)?.sku.trim() || [])
}
