export type CuerpoHttp =
  | { tipo: 'json'; valor: unknown }
  | { tipo: 'texto'; valor: string; contentType?: string }
  | { tipo: 'bytes'; valor: Uint8Array; contentType?: string }
  | { tipo: 'formulario'; campos: ParteFormulario[] }

export interface ParteFormulario {
  nombre: string
  valor: string | Uint8Array
  archivo?: string
  contentType?: string
}

export interface SolicitudHttp {
  metodo: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE' | 'HEAD'
  url: string
  encabezados?: Record<string, string>
  cuerpo?: CuerpoHttp
  /** Milliseconds; no limit where missing. */
  limites?: { conexion?: number; envio?: number; recepcion?: number }
  cancelar?: AbortSignal
  /** The address comes from a file or a user: never this machine or the shop's network, nor where a server sends on to. */
  soloPublicas?: boolean
  /** Bytes: a longer answer is none. */
  maximo?: number
  /** Only how the server answers matters, not what. */
  sinCuerpo?: boolean
}

export interface RespuestaHttp {
  estado: number
  encabezados: Record<string, string>
  cuerpo: Uint8Array
}

export type FallaHttp =
  'limite-conexion' | 'limite-envio' | 'limite-recepcion' | 'certificado' | 'sin-red' | 'cancelada' | 'otra'

/** No answer arrived. An answer of any status is an answer, not a failure. */
export class ErrorRed extends Error {
  override name = 'ErrorRed'
  constructor(
    readonly falla: FallaHttp,
    mensaje: string,
  ) {
    super(mensaje)
  }
}

const mensajes: Record<FallaHttp, string> = {
  'limite-conexion': 'El servidor tardó demasiado en contestar la conexión',
  'limite-envio': 'El envío tardó demasiado',
  'limite-recepcion': 'El servidor tardó demasiado en responder',
  certificado: 'El certificado del servidor no es válido',
  'sin-red': 'No se pudo llegar al servidor',
  cancelada: 'La solicitud se canceló',
  otra: 'La solicitud falló',
}

export const DEMASIADO_LARGA = 'la respuesta es demasiado larga'

export const fallaDeRed = (falla: FallaHttp, detalle = '') =>
  new ErrorRed(falla, mensajes[falla] + (detalle && `: ${detalle}`))

/** Requests to any host, with none of the limits of a browser page. */
export interface Http {
  pedir(solicitud: SolicitudHttp): Promise<RespuestaHttp>
}
