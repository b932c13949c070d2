import { leerObjetos, leerTexto } from '#data/database/valores'

/** What was changed on a sale after it was made, where money or debt moved with it. */
export interface CambioDocumento {
  /** In UTC. */
  readonly fecha: string
  /** "Forma de pago: Efectivo → Tarjeta de crédito" */
  readonly que: string
  /** Who agreed, and how. */
  readonly constancia: string
}

export const leerCambios = (valor: unknown): CambioDocumento[] =>
  leerObjetos(valor).map(({ fecha, que, constancia }) => ({
    fecha: leerTexto(fecha),
    que: leerTexto(que),
    constancia: leerTexto(constancia),
  }))
