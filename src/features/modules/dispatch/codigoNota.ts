/*
 * Turns a note into a short signed text for a QR code, and such a text back into a note. A code
 * has three parts divided by `|`: a tag for the format, the data as URL-safe base64 of JSON, and a
 * signature over the two before it. Writing uses the newer tag alone, while reading takes both and
 * checks the signature before it decodes anything. Writer and reader need the same secret.
 */
import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { precioConIva } from '#business/price/precioConIva'
import { uuidONulo } from '#data/database/ids'
import { esObjeto, leerJson, leerLista, leerRealFlexible, leerTexto } from '#data/database/valores'
import type { NotaDespacho, RenglonNota } from './ListaNotas'

/** Each line as id, quantity and price … */
const ETIQUETA = 'TDRA-DESP2'
/** … and, as earlier versions write it, as an object with all that was known of it. */
const ETIQUETA_ANTES = 'TDRA-DESP1'

/** What a camera still reads from the screen of a phone: some fifteen lines. */
const LETRAS_QUE_CABEN = 1000

export type NotaLeida = Pick<
  NotaDespacho,
  'idUuid' | 'folio' | 'despachador' | 'cliente' | 'renglones' | 'fecha'
>

const aBase64 = (bytes: Uint8Array): string =>
  btoa(String.fromCharCode(...bytes))
    .replaceAll('+', '-')
    .replaceAll('/', '_')
    .replaceAll('=', '')

/**
 * The padding that `aBase64` strips needn't be put back: `atob` does without it.
 */
const deBase64 = (texto: string): Uint8Array =>
  Uint8Array.from(atob(texto.replaceAll('-', '+').replaceAll('_', '/')), letra => letra.charCodeAt(0))

const enHex = (bytes: Uint8Array): string =>
  Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join('')

/** A UUID in 22 letters. */
const acortar = (uuid: string): string =>
  aBase64(Uint8Array.from(uuid.replaceAll('-', '').match(/../g) ?? [], par => Number.parseInt(par, 16)))

/**
 * Sixteen bytes give the 32 digits that the pattern wants; any other length comes out without
 * hyphens.
 */
const alargar = (corto: string): string =>
  enHex(deBase64(corto)).replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5')

const utf8 = new TextEncoder()

/**
 * Keeps 12 of the 32 bytes, so a signature takes 24 hex digits of the room in the code.
 */
const firmar = (mensaje: string, secreto: string): string =>
  enHex(hmac(sha256, utf8.encode(secreto), utf8.encode(mensaje)).slice(0, 12))

/** Nothing where it has too many lines for a code: then the till has it by network alone. */
export function codigoDeNota(nota: NotaDespacho, secreto: string): string | undefined {
  // Keys are single letters to save room. A line with a product carries no name, and its variant,
  // if any, comes fourth; a line without one has an empty id and its name in that place. A missing
  // date or customer is left out.
  const compacta = {
    id: acortar(nota.idUuid),
    f: nota.folio,
    d: nota.despachador,
    t: nota.fecha?.toISOString(),
    r: nota.renglones.map(({ articulo, variante, cantidad, precio, nombre }) =>
      articulo
        ? [acortar(articulo), cantidad, precio, ...(variante ? [acortar(variante)] : [])]
        : ['', cantidad, precio, nombre],
    ),
    ...(nota.cliente && { c: nota.cliente }),
  }
  const mensaje = `${ETIQUETA}|${aBase64(utf8.encode(JSON.stringify(compacta)))}`
  const codigo = `${mensaje}|${firmar(mensaje, secreto)}`
  // The limit counts tag and signature too.
  return codigo.length > LETRAS_QUE_CABEN ? undefined : codigo
}

function leerRenglon(dato: unknown): RenglonNota {
  // The older format: its price is net, so tax is added here, while the newer one carries what the
  // customer pays.
  if (esObjeto(dato))
    return {
      articulo: uuidONulo(dato.id_producto) ?? '',
      variante: uuidONulo(dato.id_variante) ?? '',
      nombre: leerTexto(dato.nombre) || 'Artículo',
      cantidad: leerRealFlexible(dato.cantidad) ?? 0,
      precio: precioConIva(leerRealFlexible(dato.precio_unitario) ?? 0),
    }
  // The fourth entry depends on the first: `['', 1, 50, 'Flete']` is a line named Flete, but after
  // an id it is the variant. A product's name stays empty here, for `nombreDeRenglon` to look up.
  const [id, cantidad, precio, mas] = leerLista(dato).map(leerTexto)
  return {
    articulo: id ? alargar(id) : '',
    variante: id && mas ? alargar(mas) : '',
    nombre: id ? '' : mas || 'Artículo',
    cantidad: leerRealFlexible(cantidad) ?? 0,
    precio: leerRealFlexible(precio) ?? 0,
  }
}

/** Over the whole length, whatever differs first. */
function iguales(una: string, otra: string): boolean {
  if (una.length !== otra.length) return false
  let diferencias = 0
  // Differences gather by OR, so a later match can't hide an earlier mismatch.
  for (let i = 0; i < una.length; i++) diferencias |= una.charCodeAt(i) ^ otra.charCodeAt(i)
  return diferencias === 0
}

/** Nothing where it was changed on the way, or signed by somebody else. */
export function leerCodigoDeNota(codigo: string, secreto: string): NotaLeida | undefined {
  // Missing parts become empty and fail the checks below; a fourth part, even an empty one,
  // refuses the code.
  const [etiqueta = '', datos = '', firma = '', ...otros] = codigo.trim().split('|')
  if (!secreto.trim() || otros.length || ![ETIQUETA, ETIQUETA_ANTES].includes(etiqueta)) return undefined
  if (!iguales(firma.toLowerCase(), firmar(`${etiqueta}|${datos}`, secreto.trim()))) return undefined
  try {
    // Bad base64 or UTF-8 throws here, and the `catch` makes it the same `undefined` as a wrong
    // signature.
    const compacta = leerJson(new TextDecoder('utf-8', { fatal: true }).decode(deBase64(datos)))
    if (!esObjeto(compacta)) return undefined
    const id = leerTexto(compacta.id)
    const idUuid = uuidONulo(etiqueta === ETIQUETA ? alargar(id) : id)
    if (!idUuid) return undefined
    return {
      idUuid,
      folio: leerTexto(compacta.f).trim(),
      despachador: leerTexto(compacta.d).trim(),
      cliente: leerTexto(compacta.c).trim(),
      renglones: leerLista(compacta.r).map(leerRenglon),
      fecha: new Date(leerTexto(compacta.t) || Date.now()),
    }
  } catch {
    return undefined
  }
}
