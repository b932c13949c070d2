import type { LineasRemotas } from '#platform/host/FuncionesAnfitrion'
import type { Linea } from '#platform/Linea'

/** A device that went dead mustn't keep the next window waiting. */
const MS_PARA_SOLTAR = 1000

/** The lines to devices that one page holds open. */
export class LineasPagina implements LineasRemotas {
  private lineas = new Map<number, Linea>()
  private abriendo = new Set<Promise<unknown>>()
  private numeros = 0
  private terminada = false

  async abrir(espera: Promise<Linea>): Promise<number> {
    const abierta = espera.then(async linea => {
      // The page may have left meanwhile.
      if (this.terminada) await linea.cerrar()
      else this.lineas.set(++this.numeros, linea)
      return this.numeros
    })
    const fin = abierta.catch(() => {}).finally(() => this.abriendo.delete(fin))
    this.abriendo.add(fin)
    return abierta
  }

  async recibir(numero: number) {
    return this.lineas.get(numero)?.recibir()
  }

  async escribir(numero: number, bytes: Uint8Array) {
    const linea = this.lineas.get(numero)
    if (!linea) throw new Error('La conexión ya se cerró')
    return linea.escribir(bytes)
  }

  async cerrar(numero: number) {
    const linea = this.lineas.get(numero)
    this.lineas.delete(numero)
    await linea?.cerrar()
  }

  /** The next window finds the ports free. */
  async terminar() {
    this.terminada = true
    const cierres = [...this.lineas.values()].map(linea => linea.cerrar())
    this.lineas.clear()
    await Promise.race([
      Promise.all([...cierres, ...this.abriendo]),
      new Promise(seguir => setTimeout(seguir, MS_PARA_SOLTAR)),
    ])
  }
}
