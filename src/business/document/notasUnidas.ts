import { buscarLocalId } from '#data/database/ids'
import { buscarOpcional } from '#registry'
import type { ResumenVenta } from './DocumentoVenta'

type ConUnidas = Pick<ResumenVenta, 'idUuid' | 'unionDe'>

/** Its own identity, and of a note that others were joined into theirs: what hangs on a sale may hang on any of these. */
export const idsConUnidas = ({ idUuid, unionDe = [] }: ConUnidas): string[] => [idUuid, ...unionDe]

/** The document (UUID) into which this one was joined, where that is known here: it goes on there. */
export const unidaEn = ({
  folioUnion,
  idVentaUnion = 0,
}: Pick<ResumenVenta, 'folioUnion' | 'idVentaUnion'>): string | undefined =>
  folioUnion.trim()
    ? (buscarLocalId('venta', idVentaUnion) ?? buscarOpcional('ListaVentas')?.porCodigo(folioUnion)?.idUuid)
    : undefined

/** The sale with those that were joined into it; whoever opens it has them at hand, see `cargarVentaLocal`. */
export const conUnidas = <V extends ResumenVenta>(venta: V): (V | ResumenVenta)[] => [
  venta,
  ...(venta.unionDe ?? []).flatMap(uuid => buscarOpcional('ListaVentas')?.porUuid(uuid) ?? []),
]
