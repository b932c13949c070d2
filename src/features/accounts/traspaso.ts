import { estaAnulado } from '#business/document/AbonoVenta'
import { type ResumenVenta, seDebe } from '#business/document/DocumentoVenta'
import { uuidDeNombre } from '#data/database/ids'
import { buscarOpcional } from '#registry'

/** Why a note is paid though no money came in: what was owed on it stands on the tape. */
export const TRASPASO = 'Traspasada a cinta'

/** The line of the tape that stands for it: whoever takes the settlement of the note back takes that line away. */
export const idEnCinta = (uuidAjuste: string): string => uuidDeNombre(`cinta:traspaso:${uuidAjuste}`)

/** What was left of it stands on the tape: by itself it looks paid. */
export const pasoACinta = (venta: ResumenVenta): boolean =>
  !seDebe(venta) &&
  (buscarOpcional('ListaVentas')?.abonosDe(venta) ?? []).some(
    ({ abono }) => abono.motivoAjuste === TRASPASO && !estaAnulado(abono),
  )
