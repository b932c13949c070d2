import { leerAbonoVenta } from '#business/document/AbonoVenta'
import type { DetalleVenta, ResumenVenta } from '#business/document/DocumentoVenta'
import { anotarAbonoEliminado, anotarCancelacion } from '#business/drawer/anotarEnCaja'
import { leerObjeto, leerObjetos } from '#data/database/valores'
import type { Cambios } from '#data/sync/Cambios'
import type { CambioFila } from '#data/sync/filasPendientes'
import { buscarOpcional } from '#registry'

const esteEquipo = () => buscarOpcional('ServicioRedLocal')?.origenActual.origenEquipoId

/** The till that was paid, where it is another one and known by name. */
export const otraCajaDe = ({ guardadaAqui, origenEquipoId, origenNombre }: ResumenVenta): string =>
  !guardadaAqui && origenEquipoId && origenEquipoId !== esteEquipo() ? origenNombre.trim() : ''

/** Tells the till that was paid to give the money back: its own drawer hears of it when this row gets there. */
export const encargarDevolucion = ({
  origenEquipoId: equipo,
  abonos,
}: Pick<DetalleVenta, 'origenEquipoId' | 'abonos'>) => ({
  devuelve: {
    equipo,
    abonos: abonos.map(({ idUuid, metodoPago, montoAbono, tipoMovimiento }) => ({
      ...{ idUuid, metodoPago, montoAbono, tipoMovimiento },
    })),
  },
})

/**
 * Another device has cancelled a sale, and this till gives the money back. Only where it still has the sale as its own: one that
 * was set up anew has none of that money.
 */
export function atenderDevolucion(tx: Cambios, { id, campos }: CambioFila): void {
  const { equipo, abonos } = leerObjeto(campos.devuelve)
  if (!equipo || equipo !== esteEquipo()) return
  const venta = buscarOpcional('ListaVentas')?.porUuid(id)
  if (!venta?.guardadaAqui) return
  anotarCancelacion(tx, venta)
  for (const abono of leerObjetos(abonos)) anotarAbonoEliminado(tx, leerAbonoVenta(abono), venta.folio)
}
