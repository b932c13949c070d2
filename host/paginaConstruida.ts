/*
 * Serves the built page from memory. `paginaConstruida` reads the folder once through
 * `leerArchivos` and returns a handler that looks up each request's path in the resulting map.
 * Since an address is only a key there, no request leads to a read from disk. A missing folder
 * throws when the handler is made, not at the first request.
 */
import fs from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { CONTENIDO_PERMITIDO } from './seguridad'

/** Answers a request for one of the page's files. */
export type DarPagina = (peticion: IncomingMessage, respuesta: ServerResponse) => void

export interface ArchivoPagina {
  tipo: string
  bytes: Buffer
  /** Its name changes with its content. */
  fijo: boolean
}

/**
 * With `nosniff` below, browsers go by these types alone: a script whose extension isn't listed
 * would go out as `application/octet-stream` and not run.
 */
const tipos: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.webmanifest': 'application/manifest+json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.woff': 'font/woff',
  '.ttf': 'font/ttf',
  '.wasm': 'application/wasm',
  '.mp3': 'audio/mpeg',
  '.ogg': 'audio/ogg',
  '.wav': 'audio/wav',
}

/**
 * Sent with each file found. `frame-ancestors 'none'` keeps other pages from showing this one in a
 * frame.
 */
const seguridad = {
  'content-security-policy': [...CONTENIDO_PERMITIDO, "frame-ancestors 'none'"].join('; '),
  'cross-origin-opener-policy': 'same-origin',
  'referrer-policy': 'no-referrer',
  'x-content-type-options': 'nosniff',
}

/** The built page, held in memory: a later build never takes a file away from a running program. */
export function paginaConstruida(): DarPagina {
  // Found from this module's own place, not from the working directory, so it doesn't matter where
  // the program is started.
  const archivos = leerArchivos(fileURLToPath(new URL('../pagina', import.meta.url)))
  return (peticion, respuesta) => {
    // The query is for the page's own code and plays no part in the lookup: `/?arg=x` becomes `/`
    // and gives `/index.html`.
    const ruta = peticion.url!.split('?')[0]!
    const archivo = archivos.get(ruta === '/' ? '/index.html' : ruta)
    if (!archivo) {
      respuesta.writeHead(404, { 'content-type': 'text/plain; charset=utf-8' }).end('No existe')
      return
    }
    const { tipo, bytes, fijo } = archivo
    // Names under `/assets/` change with their content, so a browser may keep them for a year; the
    // rest, `index.html` among them, must be asked for again, or a new build would go unnoticed.
    respuesta.writeHead(200, {
      ...seguridad,
      'content-type': tipo,
      'content-length': bytes.length,
      'cache-control': fijo ? 'public, max-age=31536000, immutable' : 'no-cache',
    })
    respuesta.end(bytes)
  }
}

/** Each file of a built page under its address. */
export function leerArchivos(carpeta: string): Map<string, ArchivoPagina> {
  const archivos = new Map<string, ArchivoPagina>()
  for (const entrada of fs.readdirSync(carpeta, { recursive: true, withFileTypes: true })) {
    if (!entrada.isFile()) continue
    // Node releases differ in which of the two properties holds the parent folder.
    const ruta = path.join(entrada.parentPath ?? entrada.path, entrada.name)
    // Addresses use `/` on every system, so `assets\app.js` on Windows is found as
    // `/assets/app.js`.
    const direccion = `/${path.relative(carpeta, ruta).replaceAll(path.sep, '/')}`
    archivos.set(direccion, {
      tipo: tipos[path.extname(ruta).toLowerCase()] ?? 'application/octet-stream',
      bytes: fs.readFileSync(ruta),
      fijo: direccion.startsWith('/assets/'),
    })
  }
  return archivos
}
