import type { Oyente, Soltar, VersionApp } from './Sistema'

/** An edition that will take the place of the running one. */
export interface EdicionNueva {
  version?: VersionApp
  /** How much of it is here, from 0 to 1; what is whole can be started. */
  avance: number
  /** It couldn't be fetched; the next look tries again. */
  fallida?: true
}

/** New editions of the program itself. */
export interface Actualizaciones {
  /** Looks now, and begins to fetch what is newer. Fails where nobody answers. */
  buscar(): Promise<void>
  /** Hears of a newer edition at once, if there is one. */
  alHallar(oyente: Oyente<EdicionNueva>): Soltar
  /** Starts the edition that is here whole: the page loads itself anew. */
  instalar(): Promise<void>
}
