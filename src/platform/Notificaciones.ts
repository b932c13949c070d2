import type { Oyente, Soltar } from './Sistema'

/** What the device shows over whatever the user is doing. */
export interface AvisoEquipo {
  /** A later one with the same key takes its place. */
  clave: string
  titulo: string
  cuerpo: string
  /** The page that it leads to. */
  ruta: string
  /** The device makes no sound of its own. */
  callado?: boolean
}

/** Notices of the device itself. Whether it may show them is one of the `PermisosDispositivo`. */
export interface Notificaciones {
  /** False where nothing was shown: the device can't, or the user doesn't want it. */
  mostrar(aviso: AvisoEquipo): Promise<boolean>
  /** Takes away all that this program has shown. */
  quitarTodas(): Promise<void>
  /** Hears the page of one that was tapped while the program runs; a closed one opens on that page. */
  alTocar(oyente: Oyente<string>): Soltar
}
