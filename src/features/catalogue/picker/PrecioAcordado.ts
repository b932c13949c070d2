/** What a piece is to cost while its name is typed and typed over: what somebody agreed holds for that piece alone. */
export class PrecioAcordado {
  /** The price that nobody has typed. */
  #propuesto = ''
  #anterior: { articulo: string; precio: string } | undefined

  proponer(precio: string): string {
    this.#propuesto = precio
    return precio
  }

  /** Another name takes the place of this product. */
  dejar(articulo: string, precio: string): void {
    if (articulo) this.#anterior = { articulo, precio }
  }

  /** What stands there, where somebody typed it for this product; else nothing. */
  dicho(articulo: string, precio: string): string {
    const deOtro = this.#anterior?.precio === precio && this.#anterior.articulo !== articulo
    return deOtro || precio === this.#propuesto ? '' : precio
  }
}
