/** The PIN by which somebody with an account, or the owner without one, opens this device: without internet, too. */
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { hashPin, verificarHashPin } from '#data/secure/pin'
import { buscar } from '#registry'
import { type CuentaDelEquipo, guardarCuenta, leerCuentas } from './CuentasDelEquipo'

const CANDADO = 'acceso.con_pin'
/** What no PIN ever gives: the account has another one by now, which isn't known here yet. */
const CAMBIADO = 'cambiado'

export const hayClaveCuentaLocal = async () => (await leerCuentas()).some(({ pin }) => pin !== '')

/** Whoever works here, unless he is a seller. */
export async function cuentaActual(): Promise<CuentaDelEquipo | undefined> {
  const { tieneSesion, usuarioActual } = buscar('EstadoSesion')
  const { email = '', idUsuario } = usuarioActual
  return !tieneSesion || idUsuario < 0
    ? undefined
    : (await leerCuentas()).find(({ correo }) => correo === email)
}

/** From now on this PIN opens the device for him. */
export async function guardarClaveDe(
  quien: Pick<CuentaDelEquipo, 'correo' | 'idTenant'>,
  pin: string,
  cambios: Partial<CuentaDelEquipo> = {},
): Promise<void> {
  await guardarCuenta(quien, { ...cambios, pin: await hashPin(pin) })
  await baseLocalAbierta()?.ejecutar("INSERT OR REPLACE INTO sync_estado VALUES (?, '1')", [CANDADO])
}

/** Support has found out that he runs the shop; his account, if he has one here, hears of it as soon as he comes in. */
export async function restablecerClaveAdministrador(pin: string): Promise<void> {
  const { cuentaLigada: idTenant } = buscar('EstadoAcceso')
  const suya = (await leerCuentas()).find(({ rol }) => rol === 'ADMINISTRADOR')
  await guardarClaveDe(suya ?? { correo: '', idTenant }, pin, { rol: 'ADMINISTRADOR', pinPorSubir: true })
}

/** Somebody chose another one for that account: the former opens nothing any more, not even without internet. */
export const invalidarClave = (cuenta: CuentaDelEquipo) => guardarCuenta(cuenta, { pin: CAMBIADO })

/** The data themselves know that they are behind a PIN: taking away what else tells of it opens nothing. */
export async function tieneCandado(): Promise<boolean> {
  const sql = 'SELECT 1 FROM sync_estado WHERE clave = ?'
  return Boolean((await baseLocalAbierta()?.consultar(sql, [CANDADO]))?.length)
}

/** Whose PIN it is, of these. */
export async function verificarClaveCuenta(
  pin: string,
  cuentas: readonly CuentaDelEquipo[],
): Promise<CuentaDelEquipo | undefined> {
  for (const cuenta of cuentas) if (await verificarHashPin(pin, cuenta.pin)) return cuenta
  return undefined
}
