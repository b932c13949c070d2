import { randomUUID } from 'node:crypto'
import http, { type ClientRequest, type IncomingMessage } from 'node:http'
import https from 'node:https'
import net from 'node:net'
import zlib from 'node:zlib'
import {
  type CuerpoHttp,
  DEMASIADO_LARGA,
  ErrorRed,
  type FallaHttp,
  fallaDeRed,
  type Http,
  type ParteFormulario,
  type RespuestaHttp,
  type SolicitudHttp,
} from '../Http'
import { motivoDeRed } from './motivoDeRed'
import { buscarPublica, esPrivada } from './soloPublicas'

const codigosSinRed =
  /^(ENOTFOUND|EAI_|ECONNREFUSED|ECONNRESET|ECONNABORTED|ENETUNREACH|ENETDOWN|EHOSTUNREACH|EHOSTDOWN|EPIPE|ETIMEDOUT)/
const codigosCertificado = /CERT|SIGNATURE|UNABLE_TO_|SELF_SIGNED/
const saltosMaximos = 5

export class HttpNode implements Http {
  private agentes = {
    'http:': new http.Agent({ keepAlive: true }),
    'https:': new https.Agent({ keepAlive: true }),
  }

  constructor(private privada = esPrivada) {}

  async pedir(solicitud: SolicitudHttp): Promise<RespuestaHttp> {
    let actual = solicitud
    for (let saltos = 0; ; saltos++) {
      const respuesta = await this.pedirUna(actual)
      const destino = respuesta.encabezados.location
      const sigue = [301, 302, 303, 307, 308].includes(respuesta.estado) && destino !== undefined
      if (!sigue || !['GET', 'HEAD'].includes(actual.metodo) || saltos === saltosMaximos) return respuesta
      const url = new URL(destino, actual.url)
      // Who we are is told to the server that was asked, not to where it sends us.
      const encabezados =
        url.origin === new URL(actual.url).origin ? actual.encabezados : sinCredenciales(actual.encabezados)
      actual = { ...actual, url: url.href, encabezados }
    }
  }

  cerrar() {
    for (const agente of Object.values(this.agentes)) agente.destroy()
  }

  /** Where it may go; throws where it may not. */
  private destinoDe({ url, soloPublicas }: SolicitudHttp): URL {
    const destino = URL.canParse(url) ? new URL(url) : undefined
    if (destino?.protocol !== 'http:' && destino?.protocol !== 'https:')
      throw new ErrorRed('otra', `Dirección no válida: ${url}`)
    // An address in figures is looked up nowhere.
    const enCifras = destino.hostname.replace(/^\[|\]$/g, '')
    if (soloPublicas && net.isIP(enCifras) && this.privada(enCifras))
      throw new ErrorRed('otra', `Dirección no permitida: ${url}`)
    return destino
  }

  /** `fresca`: on a line of its own, since the server had closed the one that was kept for it. */
  private pedirUna(solicitud: SolicitudHttp, fresca = false): Promise<RespuestaHttp> {
    const { metodo, cuerpo, limites = {}, cancelar, soloPublicas } = solicitud
    return new Promise<RespuestaHttp>((cumplir, rechazar) => {
      const destino = this.destinoDe(solicitud)
      const segura = destino.protocol === 'https:'
      if (cancelar?.aborted) return rechazar(fallaDeRed('cancelada'))

      const { tipo, bytes } = codificarCuerpo(cuerpo)
      const headers = encabezadosDe(solicitud, tipo, bytes)

      let reloj: NodeJS.Timeout | undefined
      let peticion: ClientRequest | undefined
      /** An answer has begun, or nobody waits for one any more. */
      let resuelta = false
      const soltar = () => {
        clearTimeout(reloj)
        cancelar?.removeEventListener('abort', alCancelar)
      }
      const fallar = (falla: FallaHttp, detalle = '') => {
        soltar()
        resuelta = true
        rechazar(fallaDeRed(falla, detalle))
        peticion?.destroy()
      }
      const esperar = (falla: FallaHttp, ms?: number) => {
        clearTimeout(reloj)
        reloj = ms ? setTimeout(() => fallar(falla), ms) : undefined
      }
      const alCancelar = () => fallar('cancelada')
      const alFallar = (error: NodeJS.ErrnoException) => {
        const caduca = peticion?.reusedSocket && !resuelta && error.code === 'ECONNRESET'
        if (!caduca || fresca || !['GET', 'HEAD'].includes(metodo))
          return fallar(clasificar(error), motivoDeRed(error) ?? error.message)
        soltar()
        cumplir(this.pedirUna(solicitud, true))
      }
      const alConectar = () => esperar('limite-envio', limites.envio)

      cancelar?.addEventListener('abort', alCancelar)
      esperar('limite-conexion', limites.conexion)
      try {
        // A line that is open already may lead anywhere.
        const agent = !fresca && !soloPublicas && this.agentes[segura ? 'https:' : 'http:']
        peticion = (segura ? https : http).request(destino, {
          method: metodo,
          headers,
          agent,
          ...(soloPublicas && { lookup: buscarPublica(this.privada) }),
        })
      } catch (error) {
        return fallar('otra', (error as Error).message)
      }
      const enviada = peticion
      enviada.on('socket', socket => {
        if (enviada.reusedSocket) alConectar()
        else socket.once(segura ? 'secureConnect' : 'connect', alConectar)
      })
      enviada.on('finish', () => esperar('limite-recepcion', limites.recepcion))
      peticion.on('error', alFallar)
      peticion.on('response', respuesta => {
        resuelta = true
        leerRespuesta(respuesta, solicitud, {
          alLlegar: () => esperar('limite-recepcion', limites.recepcion),
          alFallar,
          alExceder: () => fallar('otra', DEMASIADO_LARGA),
          alTerminar: leida => {
            soltar()
            cumplir(leida)
            if (solicitud.sinCuerpo) enviada.destroy()
          },
        })
      })
      peticion.end(bytes)
    })
  }
}

function encabezadosDe(
  { encabezados = {} }: SolicitudHttp,
  tipo: string | undefined,
  bytes: Buffer | undefined,
) {
  const headers: Record<string, string | number> = { 'accept-encoding': 'gzip, deflate, br' }
  if (tipo) headers['content-type'] = tipo
  if (bytes) headers['content-length'] = bytes.length
  for (const [nombre, valor] of Object.entries(encabezados)) headers[nombre.toLowerCase()] = valor
  return headers
}

interface Lectura {
  /** One more part of it. */
  alLlegar: () => void
  alFallar: (error: Error) => void
  /** It is longer than it may be. */
  alExceder: () => void
  alTerminar: (respuesta: RespuestaHttp) => void
}

function leerRespuesta(
  respuesta: IncomingMessage,
  { metodo, maximo, sinCuerpo }: SolicitudHttp,
  { alLlegar, alFallar, alExceder, alTerminar }: Lectura,
) {
  const estado = respuesta.statusCode ?? 0
  const encabezados = textosDeEncabezados(respuesta)
  if (sinCuerpo) return alTerminar({ estado, encabezados, cuerpo: new Uint8Array() })
  const partes: Buffer[] = []
  const lectura = descomprimir(respuesta, metodo)
  respuesta.on('data', alLlegar)
  respuesta.on('error', alFallar)
  let bytes = 0
  lectura.on('data', parte => {
    partes.push(parte)
    bytes += parte.length
    if (maximo && bytes > maximo) alExceder()
  })
  lectura.on('error', alFallar)
  lectura.on('end', () => alTerminar({ estado, encabezados, cuerpo: Buffer.concat(partes) }))
}

function clasificar({ code = '' }: NodeJS.ErrnoException): FallaHttp {
  if (codigosSinRed.test(code)) return 'sin-red'
  return codigosCertificado.test(code) ? 'certificado' : 'otra'
}

const sinCredenciales = (encabezados: Record<string, string> = {}) =>
  Object.fromEntries(
    Object.entries(encabezados).filter(
      ([nombre]) => !/^(authorization|cookie|proxy-.*|.*(key|token).*)$/i.test(nombre),
    ),
  )

function textosDeEncabezados({ headers }: IncomingMessage): Record<string, string> {
  const textos: Record<string, string> = {}
  for (const [nombre, valor] of Object.entries(headers))
    if (valor !== undefined) textos[nombre] = Array.isArray(valor) ? valor.join(', ') : valor
  return textos
}

function descomprimir(respuesta: IncomingMessage, metodo: string): NodeJS.ReadableStream {
  const sinCuerpo = metodo === 'HEAD' || respuesta.statusCode === 204 || respuesta.statusCode === 304
  const codificacion = sinCuerpo ? undefined : respuesta.headers['content-encoding']
  if (codificacion === 'gzip' || codificacion === 'deflate') return respuesta.pipe(zlib.createUnzip())
  return codificacion === 'br' ? respuesta.pipe(zlib.createBrotliDecompress()) : respuesta
}

function codificarCuerpo(cuerpo?: CuerpoHttp): { tipo?: string; bytes?: Buffer } {
  if (!cuerpo) return {}
  if (cuerpo.tipo === 'json')
    return { tipo: 'application/json; charset=utf-8', bytes: Buffer.from(JSON.stringify(cuerpo.valor)) }
  if (cuerpo.tipo === 'texto')
    return { tipo: cuerpo.contentType ?? 'text/plain; charset=utf-8', bytes: Buffer.from(cuerpo.valor) }
  if (cuerpo.tipo === 'bytes')
    return { tipo: cuerpo.contentType ?? 'application/octet-stream', bytes: Buffer.from(cuerpo.valor) }
  const limite = `----tiendora${randomUUID()}`
  const partes = cuerpo.campos.flatMap(campo => [
    encabezadoParte(limite, campo),
    Buffer.from(campo.valor),
    '\r\n',
  ])
  const bytes = Buffer.concat([...partes, `--${limite}--\r\n`].map(parte => Buffer.from(parte)))
  return { tipo: `multipart/form-data; boundary=${limite}`, bytes }
}

function encabezadoParte(limite: string, { nombre, archivo, contentType, valor }: ParteFormulario): string {
  const citar = (texto: string) => `"${texto.replace(/["\r\n]/g, c => encodeURIComponent(c))}"`
  const tipo = contentType ?? (archivo || typeof valor !== 'string' ? 'application/octet-stream' : undefined)
  return (
    `--${limite}\r\ncontent-disposition: form-data; name=${citar(nombre)}` +
    (archivo ? `; filename=${citar(archivo)}` : '') +
    (tipo ? `\r\ncontent-type: ${tipo}` : '') +
    '\r\n\r\n'
  )
}
