/** One line of a document while it is being made; a form keeps it over a restart. */
export interface Renglon {
  /** Its own: a document may have one product twice. */
  readonly clave: string
  /** UUID of the product. */
  readonly articulo?: string
  /** UUID of its size or colour, where that was said. */
  readonly variante?: string
  /** As it was called then: right after a start the catalogue isn't there yet. */
  readonly nombre?: string
  /** What it is instead, as labour. */
  readonly texto?: string
  /** What was scanned, while it isn't known which product that is. */
  readonly codigo?: string
  /** 0 while what is typed is no quantity. */
  readonly cantidad: number
  /** So many should come: the first piece that is counted begins anew. */
  readonly esperada?: true
  /** Of one, as it was typed. */
  readonly precio?: string
}
