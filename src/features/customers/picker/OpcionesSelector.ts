export interface OpcionesSelector {
  titulo?: string
  /** False: only customers that are there already, with those hidden ones that still have an account. */
  puedeCrear?: boolean
}
