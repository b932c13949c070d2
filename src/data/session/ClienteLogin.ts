import { direccionNegocio } from '#data/cloud/direccionNegocio'
import { VERSION_HABLADA } from '#data/cloud/encabezadosOrigen'
import { fijarUrlNegocio, urlLogin } from '#data/cloud/urls'
import { leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import { ErrorLogin } from '#platform/ErrorLogin'
import { ErrorRed, type SolicitudHttp } from '#platform/Http'
import { type Plataforma, plataforma } from '#platform/Plataforma'
import type { PuertoNube } from '#platform/PuertoNube'

export const APP = 'tiendora'
const MS_LIMITE = 15_000
/** Where the answer itself says nothing to people: its code would be no help to them. */
const SIN_EXPLICACION = 'No se pudo completar. Inténtalo en unos minutos.'
/** A busy server answers late. Whoever has given up by then lacks the session that it has just renewed, or an account that is made. */
const MS_DE_RESPUESTA = 60_000
/** What was refused, the login server itself never said: a hotel's network did, or a proxy. */
export const RESPUESTA_DE_OTRO = 'respuesta_ilegible'

/** By what it is asked. */
export type CaminoLogin = Pick<Plataforma, 'http'> & { nube: Pick<PuertoNube, 'direcciones'> }

interface OpcionesLogin {
  cuerpo?: Record<string, unknown>
  consulta?: Record<string, string>
  token?: string
  limite?: number
}

/** Asks the login server. Without network an `ErrorRed` comes through; a refusal is an `ErrorLogin`. */
export async function pedirLogin(
  metodo: SolicitudHttp['metodo'],
  ruta: string,
  { cuerpo, consulta, token, limite }: OpcionesLogin = {},
  { http, nube }: CaminoLogin = plataforma(),
): Promise<Record<string, unknown>> {
  const { login } = nube.direcciones
  if (!login) throw new ErrorLogin('sin_url', 'Falta URL_LOGIN')
  const respuesta = await http.pedir({
    metodo,
    url: `${login}${ruta}${consulta ? `?${new URLSearchParams(consulta)}` : ''}`,
    encabezados: {
      accept: 'application/json',
      ...VERSION_HABLADA,
      ...(token && { authorization: `Bearer ${token}` }),
    },
    cuerpo: cuerpo && { tipo: 'json', valor: cuerpo },
    limites: {
      conexion: limite ?? MS_LIMITE,
      envio: limite ?? MS_LIMITE,
      recepcion: limite ?? MS_DE_RESPUESTA,
    },
  })
  const leida = leerJson(new TextDecoder().decode(respuesta.cuerpo))
  const datos = leerObjeto(leida)
  const { estado } = respuesta
  // A page that somebody puts in its place proves no PIN, and opens no session; nor does it deny them.
  const deOtro = respuesta.cuerpo.length > 0 && leida !== datos
  if (estado >= 200 && estado <= 299) {
    if (deOtro) throw new ErrorRed('sin-red', 'Respuesta ilegible')
    return datos
  }
  const codigo = String(datos.error ?? datos.codigo ?? (deOtro ? RESPUESTA_DE_OTRO : `http_${estado}`))
  const mensaje = String(datos.mensaje ?? datos.message ?? SIN_EXPLICACION)
  const error = new ErrorLogin(codigo, mensaje, String(datos.correo ?? '').trim() || undefined, datos, estado)
  const otraUrl = direccionMudada(error)
  if (otraUrl) fijarUrlNegocio(otraUrl)
  throw error
}

/** The business has moved: the next request goes there. */
export const direccionMudada = ({ codigo, datos }: ErrorLogin): string | undefined =>
  codigo === 'celda_incorrecta' ? direccionNegocio(leerTexto(datos.url_api)) || undefined : undefined

/** Whether the login server can be reached; any answer will do. */
export async function sondearLogin(): Promise<boolean> {
  if (!urlLogin()) return true
  try {
    const limites = { conexion: 5000, envio: 5000, recepcion: 5000 }
    await plataforma().http.pedir({ metodo: 'HEAD', url: urlLogin(), limites })
    return true
  } catch (error) {
    return !(error instanceof ErrorRed)
  }
}
