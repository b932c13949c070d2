import { plataforma } from '#platform/Plataforma'
import { direccionNegocio } from './direccionNegocio'

const ID_IMAGEN = /^[a-fA-F0-9]{64}$/

/** Where the data of the business in use live, when the login server named a place of its own. */
let urlNegocio = ''

/** Anything but a sound address brings the usual one back. */
export function fijarUrlNegocio(texto = '') {
  urlNegocio = direccionNegocio(texto)
}

/** Base of the login server. Empty: there is none to ask, and nobody is offered an account. */
export const urlLogin = (): string => plataforma().nube.direcciones.login
export const hayUrlLogin = () => urlLogin() !== ''
export const urlBaseNube = (): string => urlNegocio || plataforma().nube.direcciones.api

export const esDeLaNube = (url: string): boolean =>
  urlBaseNube() !== '' && new URL(url).origin === new URL(urlBaseNube()).origin

/** The same server for a WebSocket: its channels stand at the root, whatever path the rest is under. */
export const urlCanal = (base: string, ruta: string, token: string) =>
  `${new URL(base).origin.replace(/^http/, 'ws')}${ruta}?${new URLSearchParams({ acceso: token })}`

export const urlMedio = (id: string) => `${urlBaseNube()}/v1/medios/imagen/${id}`
/** For whoever reads whole addresses; anything but a picture of the cloud stays as it is. */
export const conDireccion = (id: string) => (ID_IMAGEN.test(id) && urlBaseNube() ? urlMedio(id) : id)

const hostDe = (url: string) => (URL.canParse(url) ? new URL(url).host : undefined)

/** The picture that one of the cloud's own addresses leads to: the business may have moved since it was written down. */
export function idImagenDeUrl(url: string): string | undefined {
  const host = hostDe(url)
  if (!host || !urlBaseNube()) return undefined
  const { api, storage } = plataforma().nube.direcciones
  const { pathname } = new URL(url)
  const deApi = /\/(?:v1\/medios\/imagen|articulos\/imagen-storage)\/([^/]+)$/.exec(pathname)
  const deStorage = /^\/storage\/api\/share\/([^/]+)/.exec(pathname)
  const id =
    ([urlBaseNube(), api].some(una => hostDe(una) === host) && deApi?.[1]) ||
    (hostDe(storage) === host && deStorage?.[1]) ||
    ''
  return ID_IMAGEN.test(id) ? id : undefined
}

/** Address to show a stored picture by; a bare id and a path belong to the cloud. */
export function urlImagenArticulo(referencia: string): string {
  const texto = referencia.trim()
  if (ID_IMAGEN.test(texto)) return urlMedio(texto)
  if (!texto || /^(https?|data|blob):/i.test(texto)) {
    const id = idImagenDeUrl(texto)
    return id ? urlMedio(id) : texto
  }
  if (texto.startsWith('//')) return `https:${texto}`
  return `${urlBaseNube()}/${texto.replace(/^\//, '')}`
}

/** Where the photo or paper of a record is: others write down its whole address, and not only under which id the cloud has it. */
export const urlAdjunto = (referencia: string): string =>
  /^https?:/i.test(referencia.trim()) ? urlImagenArticulo(referencia) : urlMedio(referencia)
