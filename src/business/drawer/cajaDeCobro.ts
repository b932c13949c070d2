import { buscarOpcional } from '#registry'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { formatearDinero } from '#ui/text/formato'
import { faltaEnCaja } from './alcanzaLaCaja'
import type { CobroSinVenta } from './cobroSinVenta'

/** Which till was paid. Of what it knows by itself a device needn't say so. */
export interface CajaDeCobro {
  readonly guardadaAqui?: boolean
  readonly origenEquipoId?: string
  readonly origenNombre?: string
}

const origen = () => buscarOpcional('ServicioRedLocal')?.origenActual

/** Whether this is the device of that name (UUID). */
export const esEsteEquipo = (equipo: unknown): boolean =>
  Boolean(equipo) && equipo === origen()?.origenEquipoId

/** For the row of a payment that is taken now. */
export function columnasDeCaja() {
  const { origenEquipoId, origenNombre } = origen() ?? {}
  return origenEquipoId ? { origen_equipo_id: origenEquipoId, origen_nombre: origenNombre } : {}
}

/** The till that was paid, where it is another one; most shops never name theirs. */
export const otraCajaDe = ({ guardadaAqui, origenEquipoId, origenNombre = '' }: CajaDeCobro): string =>
  !guardadaAqui && origenEquipoId && !esEsteEquipo(origenEquipoId) ? origenNombre.trim() || 'Otra caja' : ''

/**
 * Somebody may take back from the office, or from home, what a till has to pay. True: the till that was paid does; nothing where he
 * went back.
 */
export async function elegirCajaQueDevuelve(
  cobro: CajaDeCobro,
  efectivo: number,
  aQuien = 'al cliente',
): Promise<boolean | undefined> {
  const otra = efectivo > 0.009 && otraCajaDe(cobro)
  if (!otra) return false
  return elegirOpcion(`¿De qué caja salen los ${formatearDinero(efectivo)}?`, [
    {
      valor: true,
      etiqueta: otra,
      detalle: `Donde se cobró: allá se le devuelve ${aQuien}`,
      icono: 'point_of_sale',
    },
    {
      valor: false,
      etiqueta: 'De la caja de este equipo',
      detalle: faltaEnCaja(efectivo) || `Aquí se le devuelve ${aQuien}`,
      icono: 'devices',
    },
  ])
}

/** The same for what was paid out of a drawer and comes back: mostly it never left that one, it was only typed wrong. */
async function elegirCajaQueRecibe(pago: CajaDeCobro, efectivo: number): Promise<boolean | undefined> {
  const otra = efectivo > 0.009 && otraCajaDe(pago)
  if (!otra) return false
  return elegirOpcion(`¿A qué caja regresan los ${formatearDinero(efectivo)}?`, [
    { valor: true, etiqueta: otra, detalle: 'De donde salieron', icono: 'point_of_sale' },
    { valor: false, etiqueta: 'A la caja de este equipo', detalle: 'Aquí se reciben', icono: 'devices' },
  ])
}

/**
 * Whoever takes back what moved a drawer says which one settles it. `sale` is the cash that is given back; less than nothing comes
 * back to the shop. `deOtraCaja`: the movement, where its own till does it. Nothing where he went back.
 */
export async function elegirCajaAlAnular(
  movimiento: CobroSinVenta,
  sale: number,
  aQuien?: string,
): Promise<{ deOtraCaja: CobroSinVenta | undefined } | undefined> {
  const enOtra =
    sale < 0
      ? await elegirCajaQueRecibe(movimiento, -sale)
      : await elegirCajaQueDevuelve(movimiento, sale, aQuien)
  return enOtra === undefined ? undefined : { deOtraCaja: enOtra ? movimiento : undefined }
}
