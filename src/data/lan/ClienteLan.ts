/*
 * Builds and sends the HTTP requests of a device to the shop's local server and turns the answers
 * into something the app can show or use. A request gets its base address from host and port, then
 * the business and device in the query, then the key as a header. The connection test reports
 * every outcome as a result with a message for the user, while the general request throws unless
 * the answer is 200 with ok true. Nothing is kept between calls, so changed settings count from
 * the next request.
 */
import { leerObjeto, leerTexto } from '#data/database/valores'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'
import { type ConfigRedLocal, claveComparable } from './ConfigRedLocal'
import { negocioDeAqui } from './negocioRed'

export const ENCABEZADO_CLAVE = 'X-Tiendora-Lan-Key'
const MS_DE_PRUEBA = 4000
const MS_DE_ENVIO = 8000

export interface ResultadoPruebaLan {
  ok: boolean
  mensaje: string
  servidorNombre: string
  latenciaMs: number
  httpStatus?: number
}

/**
 * NaN fails both comparisons, so a port that couldn't be read is refused too.
 */
export const puertoValido = (puerto: number) => puerto > 0 && puerto <= 65535

/** Empty where there is no usable address. */
export function urlBaseLan(host: string, puerto: number): string {
  const limpio = host.trim()
  if (!limpio || !puertoValido(puerto)) return ''
  if (!/^https?:\/\//.test(limpio)) return `http://${limpio}:${puerto}`
  // The paths appended later begin with a slash; one left here would be doubled.
  const sinBarra = limpio.replace(/\/$/, '')
  // The usual port of its kind isn't told by the parsed address.
  const conPuerto = URL.canParse(limpio) && /:\d+$/.test(sinBarra.replace(/^https?:\/\/(\[[^\]]*\])?/, ''))
  return conPuerto ? sinBarra : `${sinBarra}:${puerto}`
}

/**
 * A blank key sends no key header at all: spreading the empty string adds nothing.
 */
const encabezadosLan = (clave: string): Record<string, string> => ({
  Accept: 'application/json',
  'Content-Type': 'application/json',
  ...(clave.trim() && { [ENCABEZADO_CLAVE]: claveComparable(clave) }),
})

/** Every request tells whose station asks. */
function direccionLan(base: string, ruta: string): string {
  // Looked up per request and optional, so a request made before the service is registered goes
  // out with an empty equipo.
  const equipo = buscarOpcional('ServicioRedLocal')?.config.equipoId ?? ''
  const quien = new URLSearchParams({ negocio: negocioDeAqui(), equipo })
  return `${base}${ruta}${ruta.includes('?') ? '&' : '?'}${quien}`
}

/**
 * The key isn't required here: a station without one still counts as configured.
 */
export const esEstacionConfigurada = ({ modo, hostServidor, puerto }: ConfigRedLocal) =>
  modo === 'estacionLan' && hostServidor.trim() !== '' && puertoValido(puerto)

const PISTA =
  'Usa un router o switch de la tienda entre las cajas. El módem de Megacable/Telmex a menudo no enruta bien la red local (o la corta si se cae internet).'

/**
 * Applying it twice changes nothing, because the hint itself contains the word "router".
 */
export function agregarPistaRouter(mensaje: string): string {
  const limpio = mensaje.trim()
  if (!limpio) return PISTA
  return /router|megacable|telmex/i.test(limpio) ? limpio : `${limpio}\n\n${PISTA}`
}

/**
 * Throws on a body that isn't JSON; valid JSON that is no object, such as a list, becomes an empty
 * one.
 */
const leerCuerpo = (cuerpo: Uint8Array) => leerObjeto(JSON.parse(new TextDecoder().decode(cuerpo)))

/** Whether the local server answers there. Never fails: what went wrong is in the result. */
export async function probarConexionLan(
  clave: string,
  host: string,
  puerto: number,
): Promise<ResultadoPruebaLan> {
  const base = urlBaseLan(host, puerto)
  const fallo = { ok: false, servidorNombre: '', latenciaMs: 0 }
  if (!base) return { ...fallo, mensaje: 'Indica una IP o host y puerto válidos (1-65535).' }
  const inicio = performance.now()
  const latencia = () => Math.round(performance.now() - inicio)
  try {
    const { estado, cuerpo } = await plataforma().http.pedir({
      metodo: 'GET',
      url: direccionLan(base, '/lan/salud'),
      encabezados: encabezadosLan(clave),
      limites: { conexion: MS_DE_PRUEBA, recepcion: MS_DE_PRUEBA },
    })
    const latenciaMs = latencia()
    // Starts from the failed result, so ok stays false whatever the status was.
    const con = (mensaje: string) => ({ ...fallo, mensaje, latenciaMs, httpStatus: estado })
    if (estado === 401) return con('Clave LAN incorrecta en el Servidor Local.')
    if (estado !== 200) return con(leerMotivo(cuerpo) || `El servidor respondió HTTP ${estado}.`)
    const salud = leerCuerpo(cuerpo)
    if (salud.ok !== true) return con('Respuesta inesperada del servidor local.')
    const servidorNombre = leerTexto(salud.servidorNombre) || 'Servidor Local'
    const red = salud.internetDisponible === true ? 'con internet' : 'solo red local'
    // Only an explicit false is told; a server that leaves the field out gets no warning.
    const cerrada = salud.tiendaAbierta === false ? ' Ahí los datos de la tienda están cerrados.' : ''
    const mensaje = `Conectado a "${servidorNombre}" (${latenciaMs} ms · ${red}).${cerrada}`
    return { ok: true, servidorNombre, latenciaMs, httpStatus: 200, mensaje }
  } catch (error) {
    const motivo = error instanceof Error ? error.message : String(error)
    const mensaje = agregarPistaRouter(`No se pudo conectar a ${base} (${motivo}).`)
    return { ...fallo, mensaje, latenciaMs: latencia() }
  }
}

/**
 * An error page in HTML must not hide the failure being reported: it gives an empty text, and the
 * callers fall back to the HTTP status.
 */
function leerMotivo(cuerpo: Uint8Array): string {
  try {
    return leerTexto(leerCuerpo(cuerpo).mensaje)
  } catch {
    return ''
  }
}

/** The server answered, but couldn't do it: the message is for the user. */
export class ErrorLan extends Error {}

/** One request of a station to its server; any answer but 200 is a failure. */
export async function pedirLan(
  { claveLan, hostServidor, puerto }: ConfigRedLocal,
  metodo: 'GET' | 'POST',
  ruta: string,
  valor?: unknown,
): Promise<Record<string, unknown>> {
  // Network failures pass through as they are, which lets EnlaceLan tell a silent server from one
  // that refused with an ErrorLan.
  const { estado, cuerpo } = await plataforma().http.pedir({
    metodo,
    url: direccionLan(urlBaseLan(hostServidor, puerto), ruta),
    encabezados: encabezadosLan(claveLan),
    cuerpo: valor === undefined ? undefined : { tipo: 'json', valor },
    limites: { conexion: MS_DE_ENVIO, envio: MS_DE_ENVIO, recepcion: MS_DE_ENVIO },
  })
  // A 200 without ok true falls through to the throw, with the server's own message if it sent
  // one.
  if (estado === 200) {
    const contestado = leerCuerpo(cuerpo)
    if (contestado.ok === true) return contestado
  }
  throw new ErrorLan(leerMotivo(cuerpo) || `El servidor respondió HTTP ${estado}.`)
}
