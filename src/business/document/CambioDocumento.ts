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

export const leerCambios = (valor: unknown): CambioDocumento[] =>
  leerObjetos(valor).map(({ fecha, que, constancia, monto }) => ({
    fecha: leerTexto(fecha),
    que: leerTexto(que),
    constancia: leerTexto(constancia),
    monto: leerPositivoDecimal(monto),
  }))
