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

/** The same address for a WebSocket. */
export const urlCanal = (base: string, ruta: string, token: string) =>
  `${new URL(base).origin.replace(/^http/, 'ws')}${ruta}?${new URLSearchParams({ acceso: token })}`

export const urlMedio = (id: string) => `${urlBaseNube()}/v1/medios/imagen/${id}`

/** The picture that one of the cloud's own addresses leads to. */
function idImagenDeUrl(url: string): string | undefined {
  if (!URL.canParse(url) || !urlBaseNube()) return undefined
  const { host, pathname } = new URL(url)
  const id = pathname.split('/').at(-1) ?? ''
  const propia = /\/(v1\/medios\/imagen|articulos\/imagen-storage)\/[^/]+$/.test(pathname)
  return propia && host === new URL(urlBaseNube()).host && ID_IMAGEN.test(id) ? id : undefined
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
