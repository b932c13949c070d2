/** The first thing the host says on a new socket. */
export interface Saludo {
  llave: string
  recibidos: number
}

/** Why one side closes the socket for good. */
export const cierres = {
  /** The page is leaving. */
  adios: 4000,
  llave: 4401,
  otraVentana: 4409,
  /** The host stops, or no longer knows this page. */
  detenido: 4503,
}
