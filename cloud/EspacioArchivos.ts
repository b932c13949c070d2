/*
 * Holds uploaded files in memory, under the API key and the path together, and hands them back on
 * download. A request for another path is left unread and gives false, so the caller can still
 * read its body.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'

/** The service that keeps the files of each installation, as far as the program asks for it. */
export class EspacioArchivos {
  readonly archivos = new Map<string, Buffer>()

  /** False where the request isn't for it. */
  async atender(peticion: IncomingMessage, url: URL, respuesta: ServerResponse): Promise<boolean> {
    if (!url.pathname.startsWith('/api/files/')) return false
    const llave = String(peticion.headers['x-api-key'] ?? '')
    if (!llave) respuesta.writeHead(401).end()
    else if (url.pathname.endsWith('/upload')) {
      const partes: Buffer[] = []
      for await (const parte of peticion) partes.push(parte)
      const tipo = peticion.headers['content-type'] ?? ''
      // Response serves as the form parser; the content type must go along, because it names the
      // boundary between the parts.
      const formulario = await new Response(Buffer.concat(partes), {
        headers: { 'content-type': tipo },
      }).formData()
      const ruta = String(formulario.get('path'))
      const archivo = formulario.get('file') as File
      this.archivos.set(`${llave} ${ruta}`, Buffer.from(await archivo.arrayBuffer()))
      const access_url = `/api/files/download?${new URLSearchParams({ path: ruta })}`
      respuesta.writeHead(201, { 'content-type': 'application/json' }).end(JSON.stringify({ access_url }))
    } else {
      // The key is part of the lookup: a path stored under another key gives 404.
      const archivo = this.archivos.get(`${llave} ${url.searchParams.get('path')}`)
      respuesta.writeHead(archivo ? 200 : 404).end(archivo)
    }
    return true
  }
}
