export interface Registro {
  readonly idUuid: string
}

/** Where the records with a certain key stand. */
class Indice<T> {
  private posiciones = new Map<unknown, number[]>()

  constructor(private claves: (registro: T) => readonly unknown[]) {}

  buscar = (clave: unknown): readonly number[] => this.posiciones.get(clave) ?? []

  agregar(registro: T, posicion: number) {
    for (const clave of new Set(this.claves(registro))) {
      const lista = this.posiciones.get(clave)
      if (lista) lista.push(posicion)
      else this.posiciones.set(clave, [posicion])
    }
  }

  cambiar(anterior: T, nuevo: T, posicion: number) {
    const [antes, ahora] = [this.claves(anterior), this.claves(nuevo)]
    if (antes.length === ahora.length && antes.every((clave, i) => clave === ahora[i])) return
    for (const clave of antes) {
      const resto = this.buscar(clave).filter(p => p !== posicion)
      if (resto.length) this.posiciones.set(clave, resto)
      else this.posiciones.delete(clave)
    }
    this.agregar(nuevo, posicion)
  }
}

export type Claves<T> = Record<string, (registro: T) => readonly unknown[]>

/** Records in the order of their arrival, found by UUID and by other keys. */
export class Coleccion<T extends Registro> {
  todos: readonly T[] = []
  private posicion = new Map<string, number>()
  private indices: Map<string, Indice<T>>

  constructor(private claves: Claves<T>) {
    this.indices = new Map(Object.entries(claves).map(([nombre, de]) => [nombre, new Indice(de)]))
  }

  porUuid(uuid: string): T | undefined {
    const posicion = this.posicion.get(uuid)
    return posicion === undefined ? undefined : this.todos[posicion]
  }

  por(indice: string, clave: unknown): T[] {
    return (this.indices.get(indice)?.buscar(clave) ?? []).map(posicion => this.todos[posicion]!)
  }

  /** Adds new records and replaces known ones. `todos` becomes a new list, unless nobody has seen the old one yet. */
  poner(registros: Iterable<T>, { enSuSitio = false } = {}) {
    const todos = (enSuSitio ? this.todos : this.todos.slice()) as T[]
    for (const registro of registros) {
      const posicion = this.posicion.get(registro.idUuid) ?? todos.length
      const anterior = todos[posicion]
      this.posicion.set(registro.idUuid, posicion)
      todos[posicion] = registro
      for (const indice of this.indices.values())
        if (anterior) indice.cambiar(anterior, registro, posicion)
        else indice.agregar(registro, posicion)
    }
    this.todos = todos
  }

  quitar(uuids: Iterable<string>) {
    const sobran = new Set([...uuids].filter(uuid => this.posicion.has(uuid)))
    if (!sobran.size) return
    const quedan = new Coleccion<T>(this.claves)
    quedan.poner(
      this.todos.filter(r => !sobran.has(r.idUuid)),
      { enSuSitio: true },
    )
    this.todos = quedan.todos
    this.posicion = quedan.posicion
    this.indices = quedan.indices
  }
}
