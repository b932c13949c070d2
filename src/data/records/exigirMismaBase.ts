import { baseLocalAbierta } from '#data/database/BaseLocal'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { ErrorExplicado } from './ErrorExplicado'

/** Fails where other data were opened since `antes` was: what was worked out from those must not be written into these. */
export function exigirMismaBase(antes: BaseAbierta | undefined): void {
  if (baseLocalAbierta() !== antes)
    throw new ErrorExplicado(
      'Mientras se guardaba se abrieron otros datos en este equipo: no se guardó nada.',
    )
}
