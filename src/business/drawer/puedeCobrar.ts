import { perfilActual, tieneAlguno } from '#nav/access/permisos'

/** Who takes money may also pay small expenses and hand it over. */
export const puedeCobrar = (): boolean =>
  perfilActual().cobra || tieneAlguno(['pag.ventas.cobranza', 'pag.ventas.crear'])
