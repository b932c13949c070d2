import { buscarOpcional } from '#registry'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { formatearDinero } from '#ui/text/formato'

/** For whoever is asked whether that much cash is given back: by all that was noted there is less in the drawer. */
export function faltaEnCaja(efectivo: number): string {
  const caja = buscarOpcional('ServicioCaja')
  const hay = caja?.cargada ? caja.enCaja(new Date()) : efectivo
  return efectivo > hay + 0.009
    ? `Por lo cobrado debe haber ${formatearDinero(hay)} en la caja: no alcanza para devolver ${formatearDinero(efectivo)} en efectivo.`
    : ''
}

/**
 * Asks before more leaves the drawer than should be in it. There may be change that nobody noted: the answer is the
 * cashier's. `que` is what takes it out, as in "El gasto".
 */
export async function alcanzaLaCaja(monto: number, que: string): Promise<boolean> {
  const caja = buscarOpcional('ServicioCaja')
  if (monto <= 0 || !caja?.cargada) return true
  const hay = caja.enCaja(new Date())
  if (monto <= hay + 0.009) return true
  // Whoever presses the key twice has said nothing yet: the first answer is the harmless one.
  const si = await elegirOpcion(`${que} es mayor que la caja`, [
    {
      valor: false,
      etiqueta: 'Corregir el monto',
      detalle: `Por lo cobrado debe haber ${formatearDinero(hay)} en la caja`,
      icono: 'edit_outlined',
    },
    {
      valor: true,
      etiqueta: `Registrar ${formatearDinero(monto)}`,
      detalle: 'Había más efectivo, como el fondo para cambio',
      icono: 'money_off',
    },
  ])
  return si === true
}
