import type { Oyente, Soltar } from './Sistema'

/** A value that others want to hear about when it changes. */
export class Emisor<T> {
  private oyentes = new Set<Oyente<T>>()

  constructor(public valor: T) {}

  alCambiar = (oyente: Oyente<T>): Soltar => {
    this.oyentes.add(oyente)
    return () => this.oyentes.delete(oyente)
  }

  cambiar(valor: T): void {
    if (String(valor) === String(this.valor)) return
    this.valor = valor
    for (const oyente of [...this.oyentes]) oyente(valor)
  }
}
