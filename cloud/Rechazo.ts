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
