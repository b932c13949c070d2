/** A PIN belongs to the account: all devices open with the same one. Nobody waits long for the cloud to tell. */
import { DEFINITIVOS } from '#data/access/sesionPerdida'
import { ErrorLogin } from '#platform/ErrorLogin'
import { type CaminoLogin, pedirLogin, RESPUESTA_DE_OTRO } from './ClienteLogin'

const limite = 4000

/** Nothing where the cloud doesn't answer. */
export const tienePinLaCuenta = (token: string, camino?: CaminoLogin): Promise<boolean | undefined> =>
  pedirLogin('GET', '/v1/cuenta/pin', { token, limite }, camino).then(
    ({ tiene_pin }) => tiene_pin === true,
    () => undefined,
  )

/** Refusals that don't speak of the PIN: of the session, of too many tries, of documents to accept, of a cloud that keeps none. */
const DE_OTRA_COSA = ['token_expirado', 'sin_sesion', 'pin_bloqueado', RESPUESTA_DE_OTRO, ...DEFINITIVOS]
const ESTADOS_DE_OTRA_COSA = [0, 404, 405, 408, 409, 428, 429]

/** The cloud says that it is another one; after any other failure nobody knows. */
export const niegaPin = (error: unknown) =>
  error instanceof ErrorLogin &&
  error.estado < 500 &&
  !ESTADOS_DE_OTRA_COSA.includes(error.estado) &&
  !DE_OTRA_COSA.includes(error.codigo)

/** Whether it is the account's PIN; nothing where the cloud can't or won't tell. What it calls a wrong one is its own affair. */
export const esPinDeLaCuenta = (
  token: string,
  pin: string,
  camino?: CaminoLogin,
): Promise<boolean | undefined> =>
  pedirLogin('POST', '/v1/cuenta/pin/verificar', { cuerpo: { pin }, token, limite }, camino).then(
    () => true,
    error => (niegaPin(error) ? false : undefined),
  )

/** Whether the account has it now. */
export const subirPinCuenta = (token: string, pin: string, camino?: CaminoLogin): Promise<boolean> =>
  pedirLogin('PUT', '/v1/cuenta/pin', { cuerpo: { pin }, token, limite }, camino).then(
    () => true,
    () => false,
  )
