import { ENTRADA_UNION } from '#data/database/esquemaUniones'
import { columna, describir } from '#data/records/columna'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import type { Registro } from '#data/sync/Coleccion'
import { obtener } from '#registry'

/** A product's record that became part of another one; it is known by the UUID that it had. */
interface Union extends Registro {
  /** UUID of the record that stayed. */
  readonly queda: string
}

declare module '#registry' {
  interface Servicios {
    ListaUniones: ListaUniones
  }
}

const COLUMNAS = { queda: columna.referencia() }

/**
 * Which products were joined. Stock, kardex and all that reads the ledger follow by themselves (`seguirUniones`); whoever keeps the
 * UUID of a product asks `quedaDe`.
 */
export class ListaUniones extends RegistrosConfiguracion<Union> {
  constructor() {
    super({
      entrada: ENTRADA_UNION,
      tipo: 'articulo_union',
      titulo: 'Artículos unidos',
      nombre: () => 'Artículos unidos',
      sinNumero: true,
      ...describir(COLUMNAS),
    })
  }

  /** The record that a product or size is now, through however many others: itself where it was joined to none. */
  quedaDe(articulo: string): string {
    const vistos = new Set<string>()
    let actual = articulo
    for (let union = this.porUuid(actual); union && !vistos.has(actual); union = this.porUuid(actual)) {
      vistos.add(actual)
      actual = union.queda
    }
    return actual
  }
}

/** Made when somebody first joins two, or takes back what was sold of one. */
export const obtenerUniones = () => obtener('ListaUniones', () => new ListaUniones())
