import { uuidDerivado, uuidONulo } from '#data/database/ids'
import { isoLocal } from '#data/database/tiempo'
import { esObjeto, leerDecimalOpcional, leerObjetos, leerTexto } from '#data/database/valores'
import type { Cambios } from '../sync/Cambios'
import type { CambioFila } from '../sync/filasPendientes'
import type { Asiento } from './asientosDeFilas'

/**
 * A shop that was in the cloud before it had this program may tell how much there is of a product, a size or a batch, and have no
 * row with which that came. It enters the ledger once, as the first entry of each. Who finds that writes it into entries of the
 * configuration, so that it is the same at every till, and still is when other goods have come since.
 */
export const PRIMERAS = 'inventario.primeras'

/** What the cloud has told waits under this name until all rows are here that may account for it. */
export const DICHAS = 'existencia_dicha'

/** Where such a figure stands. */
const TABLAS: Readonly<Record<string, readonly [cuenta: string, columna: string]>> = {
  productos: ['articulo', 'stock'],
  producto_variantes: ['variante', 'stock'],
  lotes: ['lote', 'existencia'],
}

/** For a query of `d`: its goods came with a row of their own. */
export const ENTRO =
  'EXISTS (SELECT 1 FROM libro l WHERE l.de = d.id AND l.cuenta = d.cuenta AND l.cantidad > 0 AND l.vale = 1)'

export interface Dicha {
  readonly cuenta: string
  readonly cantidad: number
  /** When the cloud last changed that row. */
  readonly en: string
  readonly sucursal?: string
  /** UUID of the product to which a size or batch belongs. */
  readonly articulo?: string
  /** What other branches have, by their names. */
  readonly otras?: readonly Record<string, unknown>[]
}

/** Notes what rows of the cloud tell beside what moves. */
export function anotarDichas(tx: Cambios, filas: readonly CambioFila[]): void {
  for (const { tabla, id, campos } of filas) {
    if (!Object.hasOwn(TABLAS, tabla) || !campos.actualizado_en || campos.borrado_en) continue
    const [cuenta, columna] = TABLAS[tabla]!
    const cantidad = leerDecimalOpcional(campos[columna])
    if (cantidad === undefined || campos.existencia_inicial != null) continue
    const otras = leerObjetos(campos.stock_otras)
    // Of its own rows the cloud tells the sum: below zero it isn't that of something that was there before.
    if (cuenta === 'articulo' ? !(cantidad > 0) && !otras.length : cantidad < 0) continue
    const json: Dicha = {
      cuenta,
      cantidad,
      en: leerTexto(campos.actualizado_en),
      sucursal: uuidONulo(campos.id_sucursal),
      articulo: uuidONulo(campos.id_producto),
      ...(otras.length && { otras }),
    }
    tx.sql({
      sql: `INSERT OR REPLACE INTO sync_hecho (tabla, id, json, updatedAt)
        SELECT ?, id, ?, ? FROM (SELECT ? id, ? cuenta) d WHERE NOT ${ENTRO}`,
      args: [DICHAS, JSON.stringify(json), isoLocal(), id, cuenta],
    })
  }
}

/** Its column in an entry. */
export const nombreDePrimera = ({
  cuenta,
  de,
  sucursal,
}: Pick<Asiento, 'cuenta' | 'de' | 'sucursal'>): string => [cuenta, de, sucursal].filter(Boolean).join(' ')

/** What an entry tells of first stock. */
export function asientosDePrimeras({ clave, ...campos }: CambioFila['campos']): Asiento[] {
  if (!leerTexto(clave).startsWith(`${PRIMERAS}.`)) return []
  return Object.entries(campos).flatMap(([nombre, dicho]) => {
    const [cuenta = '', de, sucursal] = nombre.split(' ')
    if (!uuidONulo(de) || !esObjeto(dicho)) return []
    const { cantidad, fecha } = dicho
    return {
      id: uuidDerivado('primera_existencia', nombre),
      cuenta,
      de,
      sucursal,
      cantidad: leerDecimalOpcional(cantidad) ?? 0,
      fecha: leerTexto(fecha),
      vale: true,
      tipo: 'INICIAL',
    }
  })
}
