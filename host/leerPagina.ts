/*
 * Reads a folder with all its subfolders into a map from web address to content type, bytes and
 * cache rule. Everything is read synchronously before the map is returned, so a missing folder or
 * unreadable file throws here.
 */
import fs from 'node:fs'
import path from 'node:path'

export interface ArchivoPagina {
  tipo: string
  bytes: Buffer
  /** Its name changes with its content. */
  fijo: boolean
}

/**
 * Keys are lower case because the extension is lowered before the lookup; one that isn't listed
 * goes out as `application/octet-stream`.
 */
const tipos: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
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

/** The built page by address, in memory: a later build never takes a file away from a running program. */
export function leerPagina(carpeta: string): Map<string, ArchivoPagina> {
  const archivos = new Map<string, ArchivoPagina>()
  for (const entrada of fs.readdirSync(carpeta, { recursive: true, withFileTypes: true })) {
    // The recursive listing names folders too, and those have no bytes to read.
    if (!entrada.isFile()) continue
    const ruta = path.join(entrada.parentPath ?? entrada.path, entrada.name)
    // On Windows `assets\app.js` becomes `/assets/app.js`, which the `/assets/` test below relies
    // on.
    const direccion = `/${path.relative(carpeta, ruta).replaceAll(path.sep, '/')}`
    archivos.set(direccion, {
      tipo: tipos[path.extname(ruta).toLowerCase()] ?? 'application/octet-stream',
      bytes: fs.readFileSync(ruta),
      fijo: direccion.startsWith('/assets/'),
    })
  }
  return archivos
}
