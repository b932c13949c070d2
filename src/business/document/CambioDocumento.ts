import { leerObjetos, leerPositivoDecimal, leerTexto } from '#data/database/valores'

/** What was changed on a sale after it was made, where money or debt moved with it. */
export interface CambioDocumento {
  /** In UTC. */
  readonly fecha: string
  /** "Forma de pago: Efectivo → Tarjeta de crédito" */
  readonly que: string
  /** Who agreed, and how. */
  readonly constancia: string
  /** Up to how much the shop gives away by it. */
  readonly monto?: number
}

/** How `que` begins where the sale got other lines. */
export const DE_ARTICULOS = 'Artículos: '

export const leerCambios = (valor: unknown): CambioDocumento[] =>
  leerObjetos(valor).map(({ fecha, que, constancia, monto }) => ({
    fecha: leerTexto(fecha),
    que: leerTexto(que),
    constancia: leerTexto(constancia),
    monto: leerPositivoDecimal(monto),
  }))

const clave = ({ fecha, que }: CambioDocumento) => `${fecha} ${que}`

/** Two tills may have changed it without knowing of one another, and each tells its own: what both know, as it happened. */
export function unirCambios(
  unos: readonly CambioDocumento[] = [],
  otros: readonly CambioDocumento[] = [],
): readonly CambioDocumento[] {
  const conocidos = new Set(unos.map(clave))
  const faltan = otros.filter(otro => !conocidos.has(clave(otro)))
  return faltan.length ? [...unos, ...faltan].sort((uno, otro) => (clave(uno) < clave(otro) ? -1 : 1)) : unos
}
