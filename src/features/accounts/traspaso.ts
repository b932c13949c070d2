import { uuidDeNombre } from '#data/database/ids'

/** Why a note is paid though no money came in: what was owed on it stands on the tape. */
export const TRASPASO = 'Traspasada a cinta'

/** The line of the tape that stands for it: whoever takes the settlement of the note back takes that line away. */
export const idEnCinta = (uuidAjuste: string): string => uuidDeNombre(`cinta:traspaso:${uuidAjuste}`)
