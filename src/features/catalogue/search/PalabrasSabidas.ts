import { archivoPalabras } from '#data/database/archivosBase'
import { type BaseAbierta, ErrorBaseDanada, type EsquemaSqlite } from '#platform/BaseSqlite'
import { ceder } from '#platform/ceder'
import { plataforma } from '#platform/Plataforma'
import type { Vocabulario } from './Vocabulario'

/** What a text says, as a search compares it. */
export interface PalabrasDeTexto {
  /** Each word once: its number in the vocabulary, shifted by 2, and where it stands best. */
  readonly palabras: Int32Array
  /** Words of the name. */
  readonly largo: number
}

const ESQUEMA: EsquemaSqlite = {
  version: 1,
  renovable: true,
  crear: [
    {
      sql: `CREATE TABLE palabras (marca TEXT PRIMARY KEY, vocabulario TEXT NOT NULL, textos BLOB NOT NULL,
        largos BLOB NOT NULL, hasta BLOB NOT NULL, palabras BLOB NOT NULL)`,
    },
  ],
  pasos: {},
}

/** The built file bears a name of its own for each state of what reads words; a page straight from its sources keeps nothing. */
const ESTA_VERSION = /[^/]+-[\w-]{8}\.js/.exec(import.meta.url)?.[0]

const POR_VEZ = 2000

/** 53 bits: among a million texts two have the same one as good as never. */
function huella(texto: string): number {
  let [a, b] = [0xdeadbeef, 0x41c6ce57]
  for (let i = 0; i < texto.length; i++) {
    const letra = texto.charCodeAt(i)
    a = Math.imul(a ^ letra, 2654435761)
    b = Math.imul(b ^ letra, 1597334677)
  }
  a = Math.imul(a ^ (a >>> 16), 2246822507) ^ Math.imul(b ^ (b >>> 13), 3266489909)
  b = Math.imul(b ^ (b >>> 16), 2246822507) ^ Math.imul(a ^ (a >>> 13), 3266489909)
  return 4294967296 * (2097151 & b) + (a >>> 0)
}

const bytes = ({ buffer }: Float64Array | Int32Array) => new Uint8Array(buffer as ArrayBuffer)
/** What comes from elsewhere may begin in the middle of a number. */
const propio = (columna: unknown) => Uint8Array.from(columna as Uint8Array).buffer

/**
 * Which words the texts of the catalogue have, kept beside the business from start to start: to read 50,000 of them takes as long
 * as all else that a search needs. What isn't known, or is no longer written so, is read as ever.
 */
export class PalabrasSabidas {
  /** How many of those asked for were known. */
  sabidos = 0
  private lugares = new Map<number, number>()
  private vocabulario: readonly string[] = []
  private largos = new Int32Array()
  private hasta = new Int32Array()
  private palabras = new Int32Array()

  constructor(
    private readonly base: BaseAbierta,
    private readonly marca = ESTA_VERSION,
  ) {}

  de(texto: string, vocabulario: Vocabulario): PalabrasDeTexto | undefined {
    const lugar = this.lugares.size ? this.lugares.get(huella(texto)) : undefined
    if (lugar === undefined) return undefined
    this.sabidos++
    this.traducir(vocabulario)
    const palabras = this.palabras.subarray(lugar ? this.hasta[lugar - 1] : 0, this.hasta[lugar])
    return { palabras, largo: this.largos[lugar]! }
  }

  /** In this start the words bear other numbers. All at once: the texts only point into them. */
  private traducir(vocabulario: Vocabulario) {
    if (!this.vocabulario.length) return
    const numeros = Int32Array.from(this.vocabulario, palabra => vocabulario.numero(palabra))
    this.vocabulario = []
    const { palabras } = this
    for (let i = 0; i < palabras.length; i++)
      palabras[i] = (numeros[palabras[i]! >>> 2]! << 2) | (palabras[i]! & 3)
  }

  async leer(): Promise<void> {
    const { marca } = this
    if (!marca) return
    const [fila] = await enArchivo(this.base, base =>
      base.consultar('SELECT * FROM palabras WHERE marca = ?', [marca]),
    )
    if (!fila) return
    this.vocabulario = JSON.parse(String(fila.vocabulario))
    this.largos = new Int32Array(propio(fila.largos))
    this.hasta = new Int32Array(propio(fila.hasta))
    this.palabras = new Int32Array(propio(fila.palabras))
    this.lugares = new Map(Array.from(new Float64Array(propio(fila.textos)), (texto, i) => [texto, i]))
  }

  /** Everything that is known of these texts, for the next start. */
  async guardar(
    textos: readonly (PalabrasDeTexto & { readonly texto: string })[],
    vocabulario: Vocabulario,
  ): Promise<void> {
    const { marca } = this
    if (!marca) return
    const hasta = new Int32Array(textos.length)
    const huellas = new Float64Array(textos.length)
    let total = 0
    for (const [i, { texto, palabras }] of textos.entries()) {
      huellas[i] = huella(texto)
      hasta[i] = total += palabras.length
      if (i % POR_VEZ === 0) await ceder()
    }
    const palabras = new Int32Array(total)
    for (const [i, texto] of textos.entries()) palabras.set(texto.palabras, i ? hasta[i - 1] : 0)
    const largos = Int32Array.from(textos, ({ largo }) => largo)
    const args = [
      marca,
      JSON.stringify(vocabulario.palabras),
      ...[huellas, largos, hasta, palabras].map(bytes),
    ]
    await enArchivo(this.base, base =>
      base.transaccion([
        { sql: 'DELETE FROM palabras' },
        { sql: 'INSERT INTO palabras VALUES (?, ?, ?, ?, ?, ?)', args },
      ]),
    )
  }
}

/** Asked twice with a start at most: nothing keeps it open. */
async function enArchivo<R>(de: BaseAbierta, hacer: (base: BaseAbierta) => Promise<R>): Promise<R> {
  const { bases } = plataforma()
  const archivo = archivoPalabras(de.archivo)
  const base = await bases.abrir(archivo, ESQUEMA)
  let danada = false
  try {
    return await hacer(base)
  } catch (error) {
    danada = error instanceof ErrorBaseDanada
    throw error
  } finally {
    await base.cerrar()
    if (danada) await bases.borrar(archivo)
  }
}
