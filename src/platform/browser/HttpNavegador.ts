/*
 * Sends one request with `fetch` and gathers its answer whole in memory. A single
 * `AbortController` joins the caller's cancelling, the time limits and the size limit, each
 * aborting with its own error as the reason. The `catch` throws that reason where there is one,
 * and takes any other failure for a missing network.
 */
import {
  type CuerpoHttp,
  DEMASIADO_LARGA,
  ErrorRed,
  fallaDeRed,
  type Http,
  type SolicitudHttp,
} from '../Http'
import { unirBytes } from '../unirBytes'

/**
 * Requests by `fetch`. A browser doesn't tell connecting from sending from waiting, so their limits count together
 * until the answer begins, and whatever keeps it from a server is "no network".
 */
export class HttpNavegador implements Http {
  async pedir(solicitud: SolicitudHttp) {
    const { metodo, url, encabezados, cuerpo, limites = {}, cancelar, maximo, sinCuerpo } = solicitud
    if (!URL.canParse(url) || !/^https?:$/.test(new URL(url).protocol))
      throw new ErrorRed('otra', `Dirección no válida: ${url}`)
    // A signal that is already aborted fires no event, so the listener below would never hear it.
    if (cancelar?.aborted) throw fallaDeRed('cancelada')
    const control = new AbortController()
    const alCancelar = () => control.abort(fallaDeRed('cancelada'))
    cancelar?.addEventListener('abort', alCancelar)
    const { conexion = 0, envio = 0, recepcion = 0 } = limites
    let reloj: ReturnType<typeof setTimeout> | undefined
    // Each call replaces the clock before it, and 0 leaves none running.
    const esperar = (ms: number) => {
      clearTimeout(reloj)
      reloj = ms ? setTimeout(() => control.abort(fallaDeRed('limite-recepcion')), ms) : undefined
    }
    esperar(conexion + envio + recepcion)
    try {
      const { body, tipo } = codificar(cuerpo)
      const headers = new Headers(encabezados)
      // A type given by the caller wins. A form brings none, because `fetch` must write it
      // together with the boundary between the parts.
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
      const partes: Uint8Array[] = []
      const lector = respuesta.body?.getReader()
      // After the cancel, the first read below brings no value, so the loop ends at once with an
      // empty body.
      if (sinCuerpo) await lector?.cancel()
      let bytes = 0
      for (;;) {
        // The clock starts again before each read: `recepcion` limits the silence between two
        // pieces, not the whole download.
        esperar(recepcion)
        const { value } = (await lector?.read()) ?? {}
        if (!value) break
        partes.push(value)
        bytes += value.length
        // With a `maximo` of 1000, 1000 bytes pass and 1001 abort; the next line then throws that
        // reason. Zero or none means no limit.
        if (maximo && bytes > maximo) control.abort(fallaDeRed('otra', DEMASIADO_LARGA))
        control.signal.throwIfAborted()
      }
      return {
        estado: respuesta.status,
        encabezados: Object.fromEntries(respuesta.headers),
        cuerpo: unirBytes(partes),
      }
    } catch {
      if (control.signal.aborted) throw control.signal.reason
      // Why, a browser doesn't say. Other people's pages seldom let it read them.
      throw fallaDeRed('sin-red', esAjena(url) ? 'muchas páginas no se abren a un navegador' : '')
    } finally {
      clearTimeout(reloj)
      cancelar?.removeEventListener('abort', alCancelar)
    }
  }
}

const esAjena = (url: string) => navigator.onLine && new URL(url).origin !== globalThis.location?.origin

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
