/*
 * Lays out a savings pot as a PapelCuenta: its balance, its goal only when that is above 0, and
 * its subgroups as they came. Concept, kind and source go along as functions, each of which words
 * one line when it is called.
 */
import { formatearDinero } from '#ui/text/formato'
import type { CuentaMovimientos, MovimientoCuenta } from '../CuentaMovimientos'
import { nombreFuente } from '../fuentes'
import type { PapelCuenta } from '../papelCuenta'
import { conceptoVisible } from '../tape/leerCargo'
import { metaConAvance } from './dialogosAhorro'
import type { Ahorro } from './ListaAhorros'
import { TIPOS_AHORRO } from './tiposAhorro'

/** What a line of a pot is about. */
export const conceptoAhorro = (uno: MovimientoCuenta): string =>
  uno.nota || conceptoVisible(uno.nota, uno.captura) || (TIPOS_AHORRO[uno.tipo]?.uno ?? '')

/** A pot for a chat, and on paper. */
export const papelAhorro = (
  ahorro: Ahorro,
  { subgrupos }: Pick<CuentaMovimientos, 'subgrupos'>,
): PapelCuenta => ({
  titulo: `Ahorro: ${ahorro.nombre}`,
  datos: [
    ['Saldo', formatearDinero(ahorro.saldo)],
    ...(ahorro.meta > 0 ? [['Meta', metaConAvance(ahorro)] as const] : []),
  ],
  subgrupos,
  concepto: conceptoAhorro,
  // Both sides of a transfer read "Transferencia" here; a kind that TIPOS_AHORRO lacks gives an
  // empty text.
  tipo: uno => TIPOS_AHORRO[uno.tipo]?.uno ?? '',
  fuente: uno => nombreFuente(uno.fuente),
})
