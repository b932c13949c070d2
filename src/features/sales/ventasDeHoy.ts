import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { veTodasLasVentas } from '#nav/access/permisos'
import { buscar } from '#registry'
import { sumarDia } from './sumarVentas'

/** All of them, or a seller's own. */
function queVe(ventas: readonly ResumenVenta[]): readonly ResumenVenta[] {
  if (veTodasLasVentas()) return ventas
  const { usuario } = buscar('EstadoSesion').usuarioActual
  return ventas.filter(({ usuarioCreador }) => usuarioCreador === usuario)
}

/** How the day goes at all tills. */
export function ventasDeHoy(hoy: Date) {
  const lista = buscar('ListaVentas')
  return sumarDia(hoy, queVe(lista.delDia(hoy)), queVe(lista.ampliadas))
}

/** Else the drawer of this till tells the same. */
export const hayDeOtraCaja = (hoy: Date): boolean =>
  queVe(buscar('ListaVentas').delDia(hoy)).some(({ guardadaAqui }) => !guardadaAqui)
