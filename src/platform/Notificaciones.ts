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

/** Worth showing from one moment to another (milliseconds). */
export interface AvisoPlaneado extends AvisoEquipo {
  desde: number
  hasta: number
}

/** What a device shows by itself while the program is closed; it chooses when, and may take half a day. */
export interface AvisosSinPrograma {
  /** All there are: they take the place of the former ones. */
  planear(avisos: readonly AvisoPlaneado[]): Promise<void>
  /** The keys of those that were shown, each told once. */
  tomarMostrados(): Promise<readonly string[]>
}

/** Notices of the device itself. Whether it may show them is one of the `PermisosDispositivo`. */
export interface Notificaciones {
  /** False where nothing was shown: the device can't, or the user doesn't want it. */
  mostrar(aviso: AvisoEquipo): Promise<boolean>
  /** Takes away all that this program has shown. */
  quitarTodas(): Promise<void>
  /** Hears the page of one that was tapped while the program runs; a closed one opens on that page. */
  alTocar(oyente: Oyente<string>): Soltar
  /** Only where something of the program stays awake without it. */
  sinPrograma?: AvisosSinPrograma
}
