/** The PIN that opens this device for "administrador", without internet. */
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { borrarSeguro, guardarSeguro, leerSeguro } from '#data/secure/colaSegura'
import { esPin, hashPin, verificarHashPin } from '#data/secure/pin'
import { buscar } from '#registry'

const HASH = 'clave_cuenta_local_hash'
const ES_PIN = 'clave_cuenta_local_es_pin'
const ROL = 'clave_cuenta_local_rol'
/** The account that chose it; none: it was chosen without one. */
const DE = 'clave_cuenta_local_de'
const CANDADO = 'acceso.con_pin'

export const hayClaveCuentaLocal = async () => Boolean(await leerSeguro(HASH))

/**
 * `rol`: of whoever chose it. An employee's PIN never opens more than the employee may, not even when the account
 * can't be asked.
 */
export async function guardarClaveCuentaLocal(clave: string, rol: string): Promise<void> {
  await guardarSeguro(HASH, await hashPin(clave))
  await guardarSeguro(ES_PIN, esPin(clave) ? '1' : '0')
  await guardarSeguro(ROL, rol)
  const { email } = buscar('EstadoSesion').usuarioActual
  if (email) await guardarSeguro(DE, email)
  await buscar('EstadoAcceso').fijar({ tieneClaveLocal: true })
  await baseLocalAbierta()?.ejecutar("INSERT OR REPLACE INTO sync_estado VALUES (?, '1')", [CANDADO])
}

export async function esClaveDeOtraCuenta(correo: string): Promise<boolean> {
  const de = await leerSeguro(DE)
  return Boolean(de) && de !== correo.trim().toLowerCase()
}

/** Its account leaves this device to another one, which it must not open. */
export async function olvidarClaveCuenta(): Promise<void> {
  for (const clave of [HASH, ES_PIN, ROL, DE]) await borrarSeguro(clave)
  await buscar('EstadoAcceso').fijar({ tieneClaveLocal: false })
}

/** The data themselves know that they are behind a PIN: taking away what else tells of it opens nothing. */
export async function tieneCandado(): Promise<boolean> {
  const sql = 'SELECT 1 FROM sync_estado WHERE clave = ?'
  return Boolean((await baseLocalAbierta()?.consultar(sql, [CANDADO]))?.length)
}

export const verificarClaveCuenta = async (clave: string) => verificarHashPin(clave, await leerSeguro(HASH))

export const claveCuentaEsPin = async () => (await leerSeguro(ES_PIN)) === '1'

export const rolDeClaveCuenta = async () => (await leerSeguro(ROL)) || 'ADMINISTRADOR'
