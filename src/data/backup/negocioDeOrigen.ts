import { CLAVE_SIN_CUENTA, sanearClaveEmpresa } from '#data/database/archivosBase'
import { leerEstado } from '#data/database/estadoSync'
import type { BaseAbierta, Sentencia } from '#platform/BaseSqlite'

const CLAVE = 'respaldo.negocio'

/** Work without an account may be the data of a business with one: a backup brought them here, and nobody has signed in yet. */
export async function negocioDeOrigen(base?: BaseAbierta): Promise<string | undefined> {
  return base && leerEstado(base, CLAVE)
}

/** Only an account can say that, so work without one leaves no note. */
export const anotarOrigen = (negocio: string): Sentencia[] =>
  sanearClaveEmpresa(negocio) === CLAVE_SIN_CUENTA
    ? []
    : [{ sql: 'INSERT OR REPLACE INTO sync_estado (clave, valor) VALUES (?, ?)', args: [CLAVE, negocio] }]

export const olvidarOrigen: Sentencia = { sql: 'DELETE FROM sync_estado WHERE clave = ?', args: [CLAVE] }
