export interface Registro {
  readonly idUuid: string
  /** Out of the usual lists, with all that it has. */
  readonly oculto?: boolean
}

/** Which other keys a record is found by: none, one or several each. */
export type Claves<T> = Record<string, (registro: T) => readonly unknown[]>

/** Where the records with a certain key stand. Most keys belong to one record. */
class Indice<T> {
  private posiciones = new Map<unknown, number | number[]>()

  constructor(private claves: (registro: T) => readonly unknown[]) {}

  buscar(clave: unknown): readonly number[] {
    const posiciones = this.posiciones.get(clave) ?? []
    return typeof posiciones === 'number' ? [posiciones] : posiciones
  }

  agregar(registro: T, posicion: number) {
    for (const clave of this.claves(registro)) {
      const otras = this.posiciones.get(clave)
      if (otras === undefined) this.posiciones.set(clave, posicion)
      else if (typeof otras === 'number') {
        if (otras !== posicion) this.posiciones.set(clave, [otras, posicion])
      } else if (otras.at(-1) !== posicion) otras.push(posicion)
    }
  }

  cambiar(anterior: T, nuevo: T, posicion: number) {
    const [antes, ahora] = [this.claves(anterior), this.claves(nuevo)]
    if (antes.length === ahora.length && antes.every((clave, i) => clave === ahora[i])) return
    this.soltar(antes, posicion)
    this.agregar(nuevo, posicion)
  }

  quitar(registro: T, posicion: number) {
    this.soltar(this.claves(registro), posicion)
  }

  private soltar(claves: readonly unknown[], posicion: number) {
    for (const clave of claves) {
      const resto = this.buscar(clave).filter(p => p !== posicion)
      if (resto.length) this.posiciones.set(clave, resto)
      else this.posiciones.delete(clave)
    }
  }
}

/** Records in the order of their arrival, found by UUID and by other keys. */
export class Coleccion<T extends Registro> {
  /** What was taken out leaves its place empty: to move tens of thousands up would hold up a sale. */
  private registros: (T | undefined)[] = []
  private huecos = 0
  private posicion = new Map<string, number>()
  /** Each is made when something is first looked up in it. */
  private indices = new Map<string, Indice<T>>()
  private copia: readonly T[] | undefined

  constructor(private claves: Claves<T>) {}

  /** A list that doesn't change any more: after a change there is a new one. */
  get todos(): readonly T[] {
    this.copia ??= this.registros.filter(registro => registro !== undefined)
    return this.copia
  }

  porUuid(uuid: string): T | undefined {
    const posicion = this.posicion.get(uuid)
    return posicion === undefined ? undefined : this.registros[posicion]
  }

  por(nombre: string, clave: unknown): T[] {
    return this.indice(nombre)
      .buscar(clave)
      .map(posicion => this.registros[posicion]!)
  }

  /** Adds new records and replaces known ones. */
  poner(registros: Iterable<T>) {
    this.copia = undefined
    for (const registro of registros) {
      const posicion = this.posicion.get(registro.idUuid)
      if (posicion === undefined) this.agregar(registro)
      else {
        const anterior = this.registros[posicion]!
        this.registros[posicion] = registro
        for (const indice of this.indices.values()) indice.cambiar(anterior, registro, posicion)
      }
    }
  }

  /** Whether one of them was there. */
  quitar(uuids: Iterable<string>): boolean {
    const sobran = new Set([...uuids].filter(uuid => this.posicion.has(uuid)))
    if (!sobran.size) return false
    this.copia = undefined
    this.huecos += sobran.size
    for (const uuid of sobran) {
      const posicion = this.posicion.get(uuid)!
      for (const indice of this.indices.values()) indice.quitar(this.registros[posicion]!, posicion)
      this.registros[posicion] = undefined
      this.posicion.delete(uuid)
    }
    if (this.huecos > this.registros.length / 2) this.juntar()
    return true
  }

  private juntar() {
    const { todos } = this
    this.registros = []
    this.huecos = 0
    this.indices.clear()
    for (const registro of todos) this.agregar(registro)
  }

  private agregar(registro: T) {
    const posicion = this.registros.push(registro) - 1
    this.posicion.set(registro.idUuid, posicion)
    for (const indice of this.indices.values()) indice.agregar(registro, posicion)
  }

  private indice(nombre: string): Indice<T> {
    let indice = this.indices.get(nombre)
    if (!indice) {
      indice = new Indice(this.claves[nombre]!)
      this.indices.set(nombre, indice)
      for (const [posicion, registro] of this.registros.entries())
        if (registro) indice.agregar(registro, posicion)
    }
    return indice
  }
}
