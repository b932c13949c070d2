import { unirBytes } from '#platform/unirBytes'

export type FilaRespaldo = Record<string, string | number | null>

/** A row of a table, or the manifest. */
type ParteRespaldo = { tabla: string; fila: FilaRespaldo } | { manifiesto: Record<string, unknown> }

const [COMILLA, BARRA, DOS_PUNTOS, ABRE, CIERRA, ABRE_LISTA, CIERRA_LISTA] = Array.from('"\\:{}[]', c =>
  c.charCodeAt(0),
)
const decodificador = new TextDecoder()

/**
 * Cuts the JSON text of a backup, {"datos": {tabla: [fila, …]}, "manifiesto": {…}} in any order, into its parts as it
 * arrives: that of a large shop is longer than any text may be.
 */
export class CortadorRespaldo {
  private nivel = 0
  private enTexto = false
  private escapado = false
  /** The key that holds at each level. */
  private claves: string[] = []
  private ultimoTexto = ''
  /** The beginning of what is being cut out, from earlier pieces; `desde` is where it goes on in this one. */
  private antes: Uint8Array[] = []
  private desde = 0

  /** `alSumar` gets the text of "datos", byte by byte as it stands. */
  constructor(private alSumar: (bytes: Uint8Array) => void = () => {}) {}

  get completo() {
    return this.nivel === 0
  }

  *cortar(bytes: Uint8Array): Generator<ParteRespaldo> {
    let datosDesde = this.enDatos ? 0 : undefined
    this.desde = 0
    for (let i = 0; i < bytes.length; i++) {
      const byte = bytes[i]
      if (this.enTexto) {
        if (this.escapado) this.escapado = false
        else if (byte === BARRA) this.escapado = true
        else if (byte === COMILLA) {
          this.enTexto = false
          if (this.enClaves) this.ultimoTexto = this.terminar(bytes, i)
        }
      } else if (byte === COMILLA) {
        this.enTexto = true
        if (this.enClaves) this.empezar(i)
      } else if (byte === DOS_PUNTOS) {
        if (this.enClaves) this.claves[this.nivel - 1] = JSON.parse(this.ultimoTexto)
      } else if (byte === ABRE || byte === ABRE_LISTA) {
        this.nivel++
        if (this.nivel === 2 && this.enDatos) datosDesde = i
        if (byte === ABRE && this.esParte) this.empezar(i)
      } else if (byte === CIERRA || byte === CIERRA_LISTA) {
        if (byte === CIERRA && this.esParte) yield this.parte(this.terminar(bytes, i))
        if (this.nivel === 2 && datosDesde !== undefined) {
          this.alSumar(bytes.subarray(datosDesde, i + 1))
          datosDesde = undefined
        }
        this.nivel--
      }
    }
    if (datosDesde !== undefined) this.alSumar(bytes.subarray(datosDesde))
    this.antes.push(bytes.slice(this.desde))
  }

  private get enDatos() {
    return this.nivel >= 2 && this.claves[0] === 'datos'
  }

  /** Here texts may be keys that say what follows. */
  private get enClaves() {
    return this.nivel === 1 || (this.nivel === 2 && this.enDatos)
  }

  private get esParte() {
    return this.enDatos ? this.nivel === 4 : this.nivel === 2 && this.claves[0] === 'manifiesto'
  }

  private parte(texto: string): ParteRespaldo {
    const objeto = JSON.parse(texto)
    return this.enDatos ? { tabla: this.claves[1]!, fila: objeto } : { manifiesto: objeto }
  }

  private empezar(i: number) {
    this.antes = []
    this.desde = i
  }

  private terminar(bytes: Uint8Array, i: number): string {
    const fin = bytes.subarray(this.desde, i + 1)
    this.desde = i + 1
    if (!this.antes.length) return decodificador.decode(fin)
    const partes = [...this.antes.splice(0), fin]
    return decodificador.decode(unirBytes(partes))
  }
}
