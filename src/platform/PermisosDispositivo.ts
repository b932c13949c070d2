export type Permiso =
  | 'notificaciones'
  | 'alarmasExactas'
  | 'calendario'
  | 'camara'
  | 'galeria'
  | 'bluetooth'
  /** While the program is in use. */
  | 'ubicacion'
  /** Also while it is closed. */
  | 'ubicacionSiempre'
  /** The device doesn't put the program to sleep to save its battery. */
  | 'bateriaSinLimite'

/** "bloqueado": the device doesn't ask again; only its own settings can change that. */
export type EstadoPermiso = 'concedido' | 'negado' | 'bloqueado'

/** What the user lets this program use. What a device hasn't got counts as granted: nobody can be asked for it. */
export interface PermisosDispositivo {
  estado(permiso: Permiso): Promise<EstadoPermiso>
  /** Lets the device ask. */
  pedir(permiso: Permiso): Promise<EstadoPermiso>
  /** The device's page with the switches of this program; false where a program can't open it. */
  abrirAjustes(): Promise<boolean>
}
