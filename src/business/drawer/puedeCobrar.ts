import { moduloApagado } from '#nav/access/moduloEnUso'
import { perfilActual, tieneAlguno, tienePermiso } from '#nav/access/permisos'

/** Who takes money may also pay small expenses and hand it over. */
export const puedeCobrar = (): boolean =>
  perfilActual().cobra || tieneAlguno(['pag.ventas.cobranza', 'pag.ventas.crear'])

/** Changes what customers owe: takes their payments, and types on their tapes. Others who see the debts only read them. */
export const llevaCuentas = (): boolean => tienePermiso('acc.ventas.cobrar')

/** Whether whoever works here sells goods at the till: that of a car park sells none. */
export const hayMostrador = (): boolean => tienePermiso('pag.ventas.crear') && !moduloApagado('nueva_venta')
