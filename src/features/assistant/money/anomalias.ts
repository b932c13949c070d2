import type { Articulo } from '#business/article/Articulo'
import type { FaltanteEnSucursal } from '#data/ledger/existencias'
import type { VendidoBajoCosto } from '#features/sales/LineasVendidas'

/** Something in the books that can't be right, or costs money. */
export interface AlertaAnomalia {
  readonly clave: string
  readonly tipo: 'stock_negativo' | 'bajo_costo'
  readonly nombre: string
  readonly sku: string
  /** Nothing for a line without a product. */
  readonly articulo?: Articulo
  /** Pieces below zero. */
  readonly stock?: number
  /** The branch, where that isn't this one. */
  readonly sucursal?: string
  readonly vendido?: VendidoBajoCosto
}

/** Money lost comes before stock that was counted wrong. */
export function detectarAnomalias(
  articulos: readonly Articulo[],
  bajoCosto: readonly VendidoBajoCosto[],
  porUuid: (uuid: string) => Articulo | undefined,
  enOtras: readonly FaltanteEnSucursal[] = [],
): AlertaAnomalia[] {
  return [
    ...bajoCosto.map((vendido): AlertaAnomalia => {
      const articulo = porUuid(vendido.clave)
      // As it is called now.
      const { nombre, sku } = articulo ?? vendido
      return { clave: `costo ${vendido.clave}`, tipo: 'bajo_costo', nombre, sku, articulo, vendido }
    }),
    ...articulos
      .filter(({ stock, esServicio }) => stock < 0 && !esServicio)
      .sort((uno, otro) => uno.stock - otro.stock)
      .map((articulo): AlertaAnomalia => {
        const { idUuid, nombre, sku, stock } = articulo
        return { clave: `stock ${idUuid}`, tipo: 'stock_negativo', nombre, sku, articulo, stock }
      }),
    ...enOtras.flatMap(({ articulo: uuid, sucursal, stock }): AlertaAnomalia[] => {
      const articulo = porUuid(uuid)
      if (!articulo || articulo.esServicio) return []
      const { nombre, sku } = articulo
      return [
        {
          clave: `stock ${uuid} ${sucursal}`,
          tipo: 'stock_negativo',
          nombre,
          sku,
          articulo,
          stock,
          sucursal,
        },
      ]
    }),
  ]
}
