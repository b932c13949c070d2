import { type AbonoVenta, estaAnulado } from '#business/document/AbonoVenta'
import { type ResumenVenta, seDebe } from '#business/document/DocumentoVenta'
import { uuidDeNombre } from '#data/database/ids'
import { buscarOpcional } from '#registry'

/** Why a note is paid though no money came in: what was owed on it stands on the tape. */
export const TRASPASO = 'Traspasada a cinta'

/** It only says where a note's debt stands now: nobody has paid or bought anything. */
export const esTraspaso = ({ motivoAjuste }: Pick<AbonoVenta, 'motivoAjuste'>): boolean =>
  motivoAjuste === TRASPASO

/** The line of the tape that stands for it: whoever takes the settlement of the note back takes that line away. */
export const idEnCinta = (uuidAjuste: string): string => uuidDeNombre(`cinta:traspaso:${uuidAjuste}`)

/** What was left of it stands on the tape: by itself it looks paid. */
export const pasoACinta = (venta: ResumenVenta): boolean =>
  !seDebe(venta) &&
  (buscarOpcional('ListaVentas')?.abonosDe(venta) ?? []).some(
    ({ abono }) => esTraspaso(abono) && !estaAnulado(abono),
  )
