import DOMPurify from 'dompurify'
import { llevaAdentro } from '#data/cloud/llevaAdentro'
import { esRutaLocal } from '../images/FuenteImagenes'

/** Enough to look as it was written, and nothing that could cover the program or call home. */
const ESTILOS =
  /^(color|background-color|text-align|text-decoration|font-(size|weight|style|family)|line-height|width|height|max-width|margin(-\w+)?|padding(-\w+)?|border(-\w+)?|list-style-type|vertical-align)$/

const CON_RIESGO = /url\s*\(|expression|javascript:|@import|\\/i

export function limpiarEstilo(estilo: string): string {
  return estilo
    .split(';')
    .filter(regla => ESTILOS.test(regla.split(':')[0]!.trim().toLowerCase()) && !CON_RIESGO.test(regla))
    .join(';')
}

/** Of classes only those by which the program's own editor keeps how a text stands. */
export const limpiarClases = (clases: string): string =>
  clases
    .split(/\s+/)
    .filter(clase => /^ql-(align|indent|direction|size|font)-[a-z0-9]+$/.test(clase))
    .join(' ')

/** The path of a picture on this device, or nothing for one of the web. */
export function rutaImagenLocal(origen: string): string | undefined {
  const src = origen.trim()
  if (/^file:\/\//i.test(src)) {
    // One that breaks its own rules, as "100%.png", names no file.
    try {
      return decodeURIComponent(new URL(src).pathname)
    } catch {
      return undefined
    }
  }
  return esRutaLocal(src) ? src : undefined
}

/** A page of another site never runs in this one: a video is a link to it. */
const VIDEO = /<iframe\b[^>]*?\ssrc="(https?:\/\/[^"<>]+)"[^>]*>\s*(?:<\/iframe>)?/gi

let limpiador: ReturnType<typeof DOMPurify> | undefined

function crearLimpiador() {
  const nuevo = DOMPurify(window)
  nuevo.addHook('beforeSanitizeAttributes', nodo => {
    if (nodo.nodeName !== 'IMG') return
    if (!nodo.hasAttribute('alt')) nodo.setAttribute('alt', '')
    nodo.removeAttribute('data-ruta')
    const src = nodo.getAttribute('src') ?? ''
    const ruta = rutaImagenLocal(src)
    if (ruta === undefined && !llevaAdentro(src.trim())) return
    nodo.removeAttribute('src')
    if (ruta !== undefined) nodo.setAttribute('data-ruta', ruta)
  })
  nuevo.addHook('uponSanitizeAttribute', (_nodo, dato) => {
    if (dato.attrName === 'style') dato.attrValue = limpiarEstilo(dato.attrValue)
    if (dato.attrName !== 'class') return
    dato.attrValue = limpiarClases(dato.attrValue)
    dato.keepAttr = dato.attrValue !== ''
  })
  return nuevo
}

/**
 * HTML from outside, made harmless: no script, no event attributes, no forms or frames, no address but http, https,
 * mailto and tel. Pictures of this device carry their path in `data-ruta`.
 */
export function sanearHtml(html: string): string {
  limpiador ??= crearLimpiador()
  return limpiador.sanitize(html.replace(VIDEO, '<a href="$1">▶ Ver video</a>'), {
    USE_PROFILES: { html: true },
    FORBID_TAGS: [
      'style',
      'form',
      'input',
      'button',
      'textarea',
      'select',
      'dialog',
      'audio',
      'video',
      'source',
    ],
    FORBID_ATTR: ['id', 'name', 'srcset', 'background', 'popovertarget', 'autofocus', 'tabindex'],
    ALLOWED_URI_REGEXP: /^(?:(?:https?|mailto|tel):|data:image\/(?:png|jpe?g|gif|webp|avif|bmp);)/i,
  })
}
