/** Where money comes from, or goes to. */
export const FUENTES = [
  { valor: 'CAJA', etiqueta: 'Caja' },
  { valor: 'BANCO', etiqueta: 'Banco' },
  { valor: 'PERSONAL', etiqueta: 'Bolsa personal' },
] as const
export type Fuente = (typeof FUENTES)[number]['valor']

export interface DineroMovido {
  readonly monto: number
  readonly metodo: string
  readonly fuente: Fuente
  readonly nota: string
  /** Stays the same until it is saved: it is one movement, however often that is tried. */
  readonly uuid: string
}
