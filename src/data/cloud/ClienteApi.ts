import { negocioEnUso } from '#data/settings/PreferenciasNegocio'
import {
  type CuerpoHttp,
  ErrorRed,
  type ParteFormulario,
  type RespuestaHttp,
  type SolicitudHttp,
} from '#platform/Http'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'
import { anotarFalla, anotarRespuesta } from './anotarHttp'
import { encabezadosOrigen } from './encabezadosOrigen'
import { codigoLegalPendiente, ErrorApi, type PeticionHecha, respuestaIlegible } from './errores'
import { urlBaseNube } from './urls'

type Metodo = SolicitudHttp['metodo']

interface OpcionesCliente {
  /** Milliseconds until there is a line, until all is sent, and between the parts of the answer. */
  conexion?: number
  envio?: number
  recepcion?: number
  /** After a 401 the session is renewed and the request sent once more. */
  renovarEn401?: boolean
  /** Whose token to send instead of that of the open session. */
  token?: () => Promise<string | undefined>
}

interface OpcionesPeticion {
  consulta?: Record<string, string | number | undefined>
  encabezados?: Record<string, string>
  /** The same change sent twice counts once. */
  idempotencia?: string
  cancelar?: AbortSignal
}

interface RespuestaApi {
  estado: number
  cuerpo: unknown
  encabezados: Record<string, string>
}

/** A body that is a form: files go as they are. */
export class CuerpoFormulario {
  constructor(readonly campos: ParteFormulario[]) {}
}

/**
 * The one way to the cloud's API. What the cloud can't serve never leaves the device; every failure is an `ErrorApi`,
 * for which `errores.ts` has the words.
 */
export class ClienteApi {
  constructor(private readonly opciones: OpcionesCliente = {}) {}

  /** The body of the answer. */
  async get(ruta: string, opciones?: OpcionesPeticion) {
    return (await this.pedir('GET', ruta, undefined, opciones)).cuerpo
  }
  async post(ruta: string, cuerpo?: unknown, opciones?: OpcionesPeticion) {
    return (await this.pedir('POST', ruta, cuerpo, opciones)).cuerpo
  }
  async put(ruta: string, cuerpo?: unknown, opciones?: OpcionesPeticion) {
    return (await this.pedir('PUT', ruta, cuerpo, opciones)).cuerpo
  }
  async patch(ruta: string, cuerpo?: unknown, opciones?: OpcionesPeticion) {
    return (await this.pedir('PATCH', ruta, cuerpo, opciones)).cuerpo
  }
  async delete(ruta: string, opciones?: OpcionesPeticion) {
    return (await this.pedir('DELETE', ruta, undefined, opciones)).cuerpo
  }

  async pedir(
    metodo: Metodo,
    ruta: string,
    cuerpo?: unknown,
    opciones: OpcionesPeticion = {},
  ): Promise<RespuestaApi> {
    const peticion = { metodo, ruta, url: direccion(ruta, opciones.consulta) }
    this.exigirPermitida(peticion)
    const empezo = Date.now()
    const negocio = negocioEnUso()
    try {
      return await this.enviar(peticion, cuerpo, opciones)
    } catch (error) {
      // Another business may have come in: what was meant for the cloud of this one is nothing to its own.
      const renovada = (await this.tras401(error)) && negocio === negocioEnUso()
      if (!renovada) throw atender(error, empezo)
    }
    try {
      // The business may have moved to another address meanwhile.
      return await this.enviar({ ...peticion, url: direccion(ruta, opciones.consulta) }, cuerpo, opciones)
    } catch (error) {
      throw atender(error, empezo)
    }
  }

  private exigirPermitida(peticion: PeticionHecha) {
    if (buscarOpcional('EstadoSesion')?.sinCuenta) throw new ErrorApi(peticion, { causa: 'modo_sin_cuenta' })
    if (esRutaLegado(peticion.ruta)) throw new ErrorApi(peticion, { causa: 'ruta_legado_celda' })
  }

  private async enviar(peticion: PeticionHecha, cuerpo: unknown, opciones: OpcionesPeticion) {
    const { conexion = 15_000, envio, recepcion = 20_000, token } = this.opciones
    const llave = token ? await token() : buscarOpcional('EstadoSesion')?.token
    const encabezados: Record<string, string> = {
      accept: 'application/json',
      ...(llave && { authorization: `Bearer ${llave}` }),
      'X-TIENDORA-Client-App': 'tiendorapv-mobile',
      ...encabezadosOrigen(),
      ...(opciones.idempotencia && { 'Idempotency-Key': opciones.idempotencia }),
      ...opciones.encabezados,
    }
    const empezo = Date.now()
    let respuesta: RespuestaHttp
    try {
      respuesta = await plataforma().http.pedir({
        metodo: peticion.metodo as Metodo,
        url: peticion.url,
        encabezados,
        cuerpo: cuerpo === undefined ? undefined : codificar(cuerpo),
        limites: { conexion, envio, recepcion },
        cancelar: opciones.cancelar,
      })
    } catch (error) {
      const falla = error instanceof ErrorRed ? error.falla : 'otra'
      throw new ErrorApi(peticion, { falla, mensaje: (error as Error).message })
    }
    const { estado } = respuesta
    const { leido, esJson } = leerCuerpo(respuesta)
    anotarRespuesta(peticion, estado, Date.now() - empezo)
    if (estado < 200 || estado > 299) throw new ErrorApi(peticion, { estado, cuerpo: leido })
    if (!esJson) throw respuestaIlegible(peticion)
    return { estado, cuerpo: leido, encabezados: respuesta.encabezados }
  }

  /** Whether the session could be saved, so that the request is worth sending again. */
  private async tras401(error: unknown): Promise<boolean> {
    const sesion = buscarOpcional('EstadoSesion')
    const servicio = buscarOpcional('ServicioSesion')
    const { renovarEn401 = true } = this.opciones
    if (!renovarEn401 || !(error instanceof ErrorApi) || error.estado !== 401) return false
    if (!sesion?.token || !servicio || servicio.cerrandoSesion) return false
    if (await servicio.renovarSesion({ forzar: true })) return true
    await servicio.manejarSesionPerdida()
    return false
  }
}

/** A refusal that stands: it is noted, and whoever keeps the legal documents hears that one is to be accepted first. */
function atender(error: unknown, empezo: number): unknown {
  const codigo = codigoLegalPendiente(error)
  if (codigo) buscarOpcional('ServicioLegal')?.recibirCodigoLegal(codigo)
  anotarFalla(error as ErrorApi, Date.now() - empezo)
  return error
}

/** For calls on the side that must neither wait long nor touch the session. */
export const clienteApiCorto = () =>
  new ClienteApi({ conexion: 8000, recepcion: 20_000, renovarEn401: false })

/** Only paths under "/v1" exist in the cloud. */
export function esRutaLegado(ruta: string): boolean {
  const camino = ruta.trim().split('?')[0]!
  return camino !== '' && !/^\/?v1(\/|$)/.test(camino)
}

function direccion(ruta: string, consulta: OpcionesPeticion['consulta'] = {}): string {
  const url = new URL(`${urlBaseNube() || 'http://sin-nube.invalid'}/${ruta.trim().replace(/^\//, '')}`)
  for (const [nombre, valor] of Object.entries(consulta))
    if (valor !== undefined) url.searchParams.set(nombre, String(valor))
  return url.href
}

function codificar(cuerpo: unknown): CuerpoHttp {
  if (cuerpo instanceof CuerpoFormulario) return { tipo: 'formulario', campos: cuerpo.campos }
  return cuerpo instanceof Uint8Array ? { tipo: 'bytes', valor: cuerpo } : { tipo: 'json', valor: cuerpo }
}

/** Only a refusal may be a text. */
function leerCuerpo({ cuerpo }: RespuestaHttp): { leido: unknown; esJson: boolean } {
  const texto = new TextDecoder().decode(cuerpo)
  try {
    return { leido: texto ? JSON.parse(texto) : undefined, esJson: true }
  } catch {
    return { leido: texto, esJson: false }
  }
}
