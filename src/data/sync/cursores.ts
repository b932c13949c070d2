import { leerEstado } from '#data/database/estadoSync'
import { leerDocumento } from '#data/database/leerDocumento'
import type { BaseAbierta, Sentencia } from '#platform/BaseSqlite'
import type { CursorTabla, PaginaCambios } from './NubeSync'

export const CURSOR = 'cursor.'
/** How far this table has come. */
export const claveCursor = (tabla: string) => CURSOR + tabla

export async function leerCursor(base: BaseAbierta, tabla: string): Promise<CursorTabla | undefined> {
  const clave = claveCursor(tabla)
  const valor = await leerEstado(base, clave)
  return valor ? leerDocumento<CursorTabla & Record<string, unknown>>('sync_estado', clave, valor) : undefined
}

/** The next pass brings all rows of these tables, or of all, once more. */
export const olvidarCursores = (tablas?: readonly string[]): Sentencia => ({
  sql: `DELETE FROM sync_estado WHERE clave LIKE '${CURSOR}%' AND (? IS NULL OR clave IN (SELECT value FROM json_each(?)))`,
  args: Array(2).fill(tablas ? JSON.stringify(tablas.map(t => CURSOR + t)) : null),
})

export const avanzo = (siguiente: CursorTabla, desde?: Partial<CursorTabla>): boolean =>
  siguiente.version !== (desde?.version || '0') || (Boolean(siguiente.id) && siguiente.id !== desde?.id)

/** A page without a row may lead on: the cloud passed over some that this device isn't to have. One that leads nowhere is the last. */
export const quedaMas = (
  { completo, siguiente }: Pick<PaginaCambios, 'completo' | 'siguiente'>,
  desde?: Partial<CursorTabla>,
): boolean => !completo && avanzo(siguiente, desde)
