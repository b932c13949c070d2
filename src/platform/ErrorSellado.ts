/** There is a value, but this machine can't open it: what it protects stays closed. */
export class ErrorSellado extends Error {
  override name = 'ErrorSellado'
  constructor() {
    super('Este equipo está bloqueado: falta la llave de sus datos de acceso.')
  }
}
