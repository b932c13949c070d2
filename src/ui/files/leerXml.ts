import { Parser } from 'htmlparser2'

export interface NodoXml {
  /** As written, with its prefix: "cfdi:Concepto". */
  readonly nombre: string
  readonly atributos: Readonly<Record<string, string>>
  readonly hijos: NodoXml[]
  /** What stands directly in it, not in its children. */
  texto: string
}

/** In the letters that the file itself says it is written in; without a word about them, or with an unknown one, UTF-8. */
export function decodificarXml(bytes: Uint8Array): string {
  const utf16 = bytes[0] === 0xff ? 'utf-16le' : bytes[0] === 0xfe ? 'utf-16be' : undefined
  const inicio = new TextDecoder('latin1').decode(bytes.subarray(0, 200))
  const [, declarada = 'utf-8'] = /^[^<]*<\?xml[^>]*encoding\s*=\s*["']([\w-]+)/i.exec(inicio) ?? []
  try {
    return new TextDecoder(utf16 ?? declarada).decode(bytes)
  } catch {
    return new TextDecoder().decode(bytes)
  }
}

const TROZO = 1 << 16

function* trozos(xml: string | Uint8Array) {
  const letras = new TextDecoder()
  for (let i = 0; i < xml.length; i += TROZO)
    yield typeof xml === 'string'
      ? xml.slice(i, i + TROZO)
      : letras.decode(xml.subarray(i, i + TROZO), { stream: true })
}

interface Partes {
  de: string
  recibir: (nodo: NodoXml) => void
}

/**
 * Reads XML from outside: no document types, no entities but XML's own, and broken places are passed over. With `partes`
 * the elements of that name are handed over one by one and not kept: so a huge document needs little room.
 */
export function leerXml(xml: string | Uint8Array, partes?: Partes): NodoXml {
  const raiz: NodoXml = { nombre: '', atributos: {}, hijos: [], texto: '' }
  const abiertos = [raiz]
  const lector = new Parser(
    {
      onopentag(nombre, atributos) {
        const nodo: NodoXml = { nombre, atributos, hijos: [], texto: '' }
        abiertos.at(-1)!.hijos.push(nodo)
        abiertos.push(nodo)
      },
      ontext(trozo) {
        abiertos.at(-1)!.texto += trozo
      },
      onclosetag() {
        const nodo = abiertos.pop()!
        if (nombreLocal(nodo.nombre) !== partes?.de) return
        abiertos.at(-1)?.hijos.pop()
        partes.recibir(nodo)
      },
    },
    { xmlMode: true },
  )
  for (const trozo of trozos(xml)) lector.write(trozo)
  lector.end()
  return raiz
}

/** Every element of that name, however deep, in the order of the document. Prefixes don't matter where none is given. */
export function* buscarNodos(nodo: NodoXml, nombre: string): Generator<NodoXml> {
  for (const hijo of nodo.hijos) {
    if (hijo.nombre === nombre || nombreLocal(hijo.nombre) === nombre) yield hijo
    yield* buscarNodos(hijo, nombre)
  }
}

export const nombreLocal = (nombre: string): string => nombre.slice(nombre.indexOf(':') + 1)
