/** A request that the cloud refuses, as the program reads it: `{ error, mensaje?, … }`. */
export class Rechazo extends Error {
  constructor(
    readonly estado: number,
    readonly codigo: string,
    readonly datos: Record<string, unknown> = {},
  ) {
    super(codigo)
  }

  get cuerpo() {
    return { error: this.codigo, ...this.datos }
  }
}

/** Invoices and card charges wrap their codes: `{ error: { codigo }, mensaje }`. */
export const negar = (estado: number, codigo: string, mensaje = '') =>
  new Rechazo(estado, codigo, { error: { codigo }, mensaje })
