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

/**
 * Reads XML from outside: no document types, no entities but XML's own, and broken places are passed over. With
 * `basta` it stops at the first element that says so; that one is left out.
 */
export function leerXml(
  texto: string,
  { basta }: { basta?: (nombre: string, atributos: Record<string, string>) => boolean } = {},
): NodoXml {
  const raiz: NodoXml = { nombre: '', atributos: {}, hijos: [], texto: '' }
  const abiertos = [raiz]
  let termino = false
  const lector = new Parser(
    {
      onopentag(nombre, atributos) {
        termino ||= basta?.(nombre, atributos) ?? false
        if (termino) return
        const nodo: NodoXml = { nombre, atributos, hijos: [], texto: '' }
        abiertos.at(-1)!.hijos.push(nodo)
        abiertos.push(nodo)
      },
      ontext(trozo) {
        if (!termino) abiertos.at(-1)!.texto += trozo
      },
      onclosetag() {
        if (!termino) abiertos.pop()
      },
    },
    { xmlMode: true },
  )
  for (let i = 0; i < texto.length && !termino; i += TROZO) lector.write(texto.slice(i, i + TROZO))
  if (!termino) lector.end()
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
