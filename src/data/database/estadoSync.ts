import type { BaseAbierta } from '#platform/BaseSqlite'

/** What a database notes about itself by name, as how far it has read; nothing where it never did. */
export async function leerEstado(base: BaseAbierta, clave: string): Promise<string | undefined> {
  const [fila] = await base.consultar<{ valor: string | null }>(
    'SELECT valor FROM sync_estado WHERE clave = ?',
    [clave],
  )
  return fila?.valor ?? undefined
}
