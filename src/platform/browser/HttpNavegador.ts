import { type CuerpoHttp, ErrorRed, type FallaHttp, type Http, type SolicitudHttp } from '../Http'

const mensajes: Record<FallaHttp, string> = {
  'limite-conexion': 'El servidor tardó demasiado en contestar la conexión',
  'limite-envio': 'El envío tardó demasiado',
  'limite-recepcion': 'El servidor tardó demasiado en responder',
  certificado: 'El certificado del servidor no es válido',
  'sin-red': 'No se pudo llegar al servidor',
  cancelada: 'La solicitud se canceló',
  otra: 'La solicitud falló',
}

const error = (falla: FallaHttp, detalle = '') =>
  new ErrorRed(falla, mensajes[falla] + (detalle && `: ${detalle}`))

/**
 * Requests by `fetch`. A browser doesn't tell connecting from sending from waiting, so their limits count together
 * until the answer begins, and whatever keeps it from a server is "no network".
 */
export class HttpNavegador implements Http {
  async pedir({ metodo, url, encabezados, cuerpo, limites = {}, cancelar }: SolicitudHttp) {
    if (!URL.canParse(url) || !/^https?:$/.test(new URL(url).protocol))
      throw new ErrorRed('otra', `Dirección no válida: ${url}`)
    if (cancelar?.aborted) throw error('cancelada')
    const control = new AbortController()
    const alCancelar = () => control.abort('cancelada')
    cancelar?.addEventListener('abort', alCancelar)
    const { conexion = 0, envio = 0, recepcion = 0 } = limites
    let reloj: ReturnType<typeof setTimeout> | undefined
    const esperar = (ms: number) => {
      clearTimeout(reloj)
      reloj = ms ? setTimeout(() => control.abort('limite-recepcion'), ms) : undefined
    }
    esperar(conexion + envio + recepcion)
    try {
      const { body, tipo } = codificar(cuerpo)
      const headers = new Headers(encabezados)
      if (tipo && !headers.has('content-type')) headers.set('content-type', tipo)
      const respuesta = await fetch(url, {
        method: metodo,
        headers,
        body,
        signal: control.signal,
        credentials: 'omit',
        cache: 'no-store',
        referrerPolicy: 'no-referrer',
      })
      return {
        estado: respuesta.status,
        encabezados: Object.fromEntries(respuesta.headers),
        cuerpo: await leerCuerpo(respuesta, () => esperar(recepcion)),
      }
    } catch (causa) {
      throw control.signal.aborted
        ? error(control.signal.reason as FallaHttp)
        : error('sin-red', (causa as Error).message)
    } finally {
      clearTimeout(reloj)
      cancelar?.removeEventListener('abort', alCancelar)
    }
  }
}

async function leerCuerpo({ body }: Response, alLlegar: () => void): Promise<Uint8Array> {
  alLlegar()
  const partes: Uint8Array<ArrayBuffer>[] = []
  const lector = body?.getReader()
  for (let leido = await lector?.read(); leido && !leido.done; leido = await lector?.read()) {
    alLlegar()
    partes.push(leido.value)
  }
  return partes.length === 1 ? partes[0]! : new Uint8Array(await new Blob(partes).arrayBuffer())
}

function codificar(cuerpo?: CuerpoHttp): { tipo?: string; body?: BodyInit } {
  if (!cuerpo) return {}
  if (cuerpo.tipo === 'json')
    return { tipo: 'application/json; charset=utf-8', body: JSON.stringify(cuerpo.valor) }
  if (cuerpo.tipo === 'texto')
    return { tipo: cuerpo.contentType ?? 'text/plain; charset=utf-8', body: cuerpo.valor }
  if (cuerpo.tipo === 'bytes')
    return {
      tipo: cuerpo.contentType ?? 'application/octet-stream',
      body: cuerpo.valor as Uint8Array<ArrayBuffer>,
    }
  const formulario = new FormData()
  for (const { nombre, valor, archivo, contentType } of cuerpo.campos)
    if (typeof valor === 'string' && !archivo && !contentType) formulario.append(nombre, valor)
    else formulario.append(nombre, new Blob([valor as BlobPart], { type: contentType }), archivo)
  return { body: formulario }
}
