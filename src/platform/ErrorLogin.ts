/** What the login server refused, or what was missing to ask it. */
export class ErrorLogin extends Error {
  override name = 'ErrorLogin'
  constructor(
    readonly codigo: string,
    mensaje: string,
    /** The address that must be confirmed first. */
    readonly correo?: string,
    /** The whole answer. */
    readonly datos: Record<string, unknown> = {},
    /** Of the answer; 0 where there was none. */
    readonly estado = 0,
  ) {
    super(mensaje)
  }
}
