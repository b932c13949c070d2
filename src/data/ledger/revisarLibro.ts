import { exigirBase } from '#data/database/BaseLocal'
import { MATRIZ } from '#data/database/matriz'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { cuentasConLugar } from './cuentasDeArticulo'

interface DiferenciaLibro {
  cuenta: string
  /** UUID of the product or customer. */
  de: string
  suma: number
  /** What all rows add up to. */
  nueva: number
}

/** Adds the whole ledger up afresh. What it finds should never be anything. */
export const revisarLibro = (base: BaseAbierta = exigirBase()): Promise<DiferenciaLibro[]> =>
  base.consultar<DiferenciaLibro>(
    `SELECT cuenta, de, SUM(suma) suma, SUM(nueva) nueva FROM (
       SELECT cuenta, de, suma, 0 nueva FROM libro_sumas
       UNION ALL SELECT cuenta, de, 0, SUM(cantidad * vale) FROM libro GROUP BY cuenta, de
       UNION ALL SELECT cuenta, de || ' ' || sucursal, suma, 0 FROM libro_sucursales
       UNION ALL SELECT cuenta, de || ' ' || sucursal, 0, SUM(cantidad * vale) FROM libro
         WHERE sucursal <> ? AND cuenta IN (${cuentasConLugar}) GROUP BY cuenta, de, sucursal)
     GROUP BY cuenta, de HAVING ABS(SUM(suma) - SUM(nueva)) > 0.0001`,
    [MATRIZ],
  )
