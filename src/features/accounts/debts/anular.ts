/*
 * Takes back one line of a debt's tape. Confirmation, choice of till, cash at hand and permit
 * follow one another, and any of them can end it with false before something is written.
 */
import { alcanzaLaCaja } from '#business/drawer/alcanzaLaCaja'
import { elegirCajaAlAnular } from '#business/drawer/cajaDeCobro'
import { leerMovimientoDeCaja } from '#business/drawer/cobroSinVenta'
import { conEspera } from '#data/sync/operaciones'
import { avisarHecho } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { formatearDinero } from '#ui/text/formato'
import type { MovimientoCuenta } from '../CuentaMovimientos'
import { anularMovimientoDeuda } from '../moverDeuda'
import { pedirPermisoDeuda } from '../pedirPermisoDeuda'
import type { Titular } from './ListaAcreedores'
import { conceptoDeuda, seCorrige } from './movimientosDeuda'

/** Takes a line of a debt's tape back, once whoever may has agreed. False where it stays. */
export async function anular(titular: Titular, uno: MovimientoCuenta, motivo = ''): Promise<boolean> {
  const importe = formatearDinero(Math.abs(uno.cantidad))
  const acepta = seCorrige(uno)
    ? await confirmar('Quitar renglón', `¿Quitar «${conceptoDeuda(uno)}» de ${importe} de la cinta?`, {
        confirmar: 'Quitar',
        destructiva: true,
      })
    : await confirmar(
        'Anular abono',
        `${motivo}El abono de ${importe} se revierte: ${uno.cantidad < 0 ? 'vuelves a deberlo' : 'te lo vuelve a deber'}. ¿Continuar?`,
        { confirmar: 'Anular', destructiva: true },
      )
  if (!acepta) return false
  // What he had paid in cash goes back to him.
  const seDevuelve = uno.tipo === 'PAGO' && uno.fuente === 'CAJA' ? uno.cantidad : 0
  // Positive only where money leaves the drawer: 50 that he paid in gives 50, while 200 paid by
  // the shop gives -200.
  const caja = await elegirCajaAlAnular(await leerMovimientoDeCaja(uno.id), seDevuelve, `a ${titular.nombre}`)
  if (!caja) return false
  // The cash at hand is checked for this drawer alone, not when another till is chosen.
  if (!caja.deOtraCaja && !(await alcanzaLaCaja(seDevuelve, 'Lo que devuelves'))) return false
  // Taking back a payment of -200 with 150 owed gives 350.
  const permiso = await pedirPermisoDeuda(titular.nombre, titular.deuda, titular.deuda - uno.cantidad)
  if (!permiso) return false
  const { id, fuente } = uno
  // The amount goes with its sign turned, as the change to the balance.
  await anularMovimientoDeuda(titular, { id, fuente, monto: -uno.cantidad }, permiso, caja.deOtraCaja)
  avisarHecho(conEspera(seCorrige(uno) ? 'Renglón quitado' : 'Abono anulado'))
  return true
}
