import { ordenarFilas } from './ordenarFilas'

/**
 * Sorts rows, and remembers their order. As long as each place holds a row with the same value as before, whatever else
 * has changed in it, the order holds too: sorting fifty thousand takes longer than all the rest of a list.
 */
export class OrdenRecordado<T> {
  private como = ''
  private valores: readonly unknown[] = []
  private lugares: readonly number[] = []

  /** `como` names the order that `valor` and `descendente` make. */
  ordenar(
    como: string,
    filas: readonly T[],
    valor: (fila: T) => unknown,
    descendente?: boolean,
  ): readonly T[] {
    const valores = filas.map(valor)
    const sigue =
      como === this.como &&
      valores.length === this.valores.length &&
      valores.every((uno, lugar) => uno === this.valores[lugar])
    if (!sigue) {
      const lugares = valores.map((_, lugar) => lugar)
      this.lugares = ordenarFilas(lugares, lugar => valores[lugar], descendente)
      this.como = como
      this.valores = valores
    }
    return this.lugares.map(lugar => filas[lugar]!)
  }
}

const porNombre = new Map<string, OrdenRecordado<unknown>>()

/** That of the list of this name, also when its page opens again; a list without a name has its own. */
export function ordenRecordado<T>(nombre: unknown): OrdenRecordado<T> {
  if (typeof nombre !== 'string') return new OrdenRecordado<T>()
  const orden = porNombre.get(nombre) ?? new OrdenRecordado()
  porNombre.set(nombre, orden)
  return orden as OrdenRecordado<T>
}
