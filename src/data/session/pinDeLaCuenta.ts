/** A PIN belongs to the account: all devices open with the same one. Nobody waits long for the cloud to tell. */
import { ErrorLogin } from '#platform/ErrorLogin'
import { type CaminoLogin, pedirLogin } from './ClienteLogin'

const limite = 4000

/** Nothing where the cloud doesn't answer. */
export const tienePinLaCuenta = (token: string, camino?: CaminoLogin): Promise<boolean | undefined> =>
  pedirLogin('GET', '/v1/cuenta/pin', { token, limite }, camino).then(
    ({ tiene_pin }) => tiene_pin === true,
    () => undefined,
  )

/** Whether it is the account's PIN; nothing where the cloud can't or won't tell. */
export const esPinDeLaCuenta = (
  token: string,
  pin: string,
  camino?: CaminoLogin,
): Promise<boolean | undefined> =>
  pedirLogin('POST', '/v1/cuenta/pin/verificar', { cuerpo: { pin }, token, limite }, camino).then(
    () => true,
    error => (error instanceof ErrorLogin && error.codigo === 'pin_incorrecto' ? false : undefined),
  )

/** Whether the account has it now. */
export const subirPinCuenta = (token: string, pin: string, camino?: CaminoLogin): Promise<boolean> =>
  pedirLogin('PUT', '/v1/cuenta/pin', { cuerpo: { pin }, token, limite }, camino).then(
    () => true,
    () => false,
  )
