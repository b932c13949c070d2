import type { Articulo } from '#business/article/Articulo'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { parteMovida } from '#business/goods/moverMercancia'
import { nuevoUuid } from '#data/database/ids'
import { redondear3 } from '#data/database/valores'
import type { ParteOperacion } from '#data/records/Registros'
import type { FilaProducto } from './leerProductos'

/** The batch that an import has made, as its diary keeps it. */
export interface LoteImportado {
  readonly lote: string
  readonly delta: number
}

/** Whether what a row brings more of is a batch: goods that don't keep, of which somebody wants to know until when. */
export const entraEnLote = (
  { existencia, tallas, datos }: FilaProducto,
  { perecedero, stock }: Pick<Articulo, 'perecedero' | 'stock'> = { perecedero: false, stock: 0 },
): boolean => !tallas && (perecedero || datos.perecedero === true) && (existencia ?? 0) > Math.max(stock, 0)

const mover = ({ idUuid }: Articulo, { lote, delta }: LoteImportado): ParteOperacion =>
  parteMovida([{ articulo: idUuid, lote, cantidad: delta }], { motivo: 'CORRECCION', nota: 'Importación' })

export function partesDeLote(articulo: Articulo, fila: FilaProducto) {
  if (!entraEnLote(fila, articulo)) return { partes: [] }
  const antes = { lote: nuevoUuid(), delta: redondear3(fila.existencia! - articulo.stock) }
  const nuevo = obtenerLotes().nuevo({
    idUuid: antes.lote,
    articulo: articulo.idUuid,
    costoUnitario: articulo.precioCompra,
    cantidadEntrada: antes.delta,
    caducaEn: fila.caducaEn,
  })
  return { partes: [obtenerLotes().cambio(nuevo) ?? [], mover(articulo, antes)].flat(), antes }
}

export const regresarLote = (articulo: Articulo, { lote, delta }: LoteImportado): ParteOperacion =>
  mover(articulo, { lote, delta: -delta })
