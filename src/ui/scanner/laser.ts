import { buscarOpcional } from '#registry'

/** Handheld terminals with a laser of their own run Android; any other machine would wait for one that it hasn't got. */
export const puedeTenerLaser = (): boolean => /android/i.test(globalThis.navigator?.userAgent ?? '')

/** Codes are read with it, and not by camera. */
export const leeConLaser = (): boolean =>
  puedeTenerLaser() && buscarOpcional('PreferenciasApp')?.lectorCodigo === 'pda'
