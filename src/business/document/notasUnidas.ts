import { buscarOpcional } from '#registry'
import type { ResumenVenta } from './DocumentoVenta'

type ConUnidas = Pick<ResumenVenta, 'idUuid' | 'unionDe'>

/** Its own identity, and of a note that others were joined into theirs: what hangs on a sale may hang on any of these. */
export const idsConUnidas = ({ idUuid, unionDe = [] }: ConUnidas): string[] => [idUuid, ...unionDe]

/** The sale with those that were joined into it; whoever opens it has them at hand, see `cargarVentaLocal`. */
export const conUnidas = <V extends ResumenVenta>(venta: V): (V | ResumenVenta)[] => [
  venta,
  ...(venta.unionDe ?? []).flatMap(uuid => buscarOpcional('ListaVentas')?.porUuid(uuid) ?? []),
]
