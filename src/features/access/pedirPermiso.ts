import { tienePermiso } from '#nav/access/permisos'
import { autorizarConCodigo } from './autorizar'

class PermisoDado<C extends string> {
  /** Nothing else passes for one. */
  declare protected readonly dado: true
  constructor(readonly clave: C) {}
}

/**
 * Proof that somebody who may has agreed to this act. Operations that need a right take one as an argument:
 * `pedirPermiso` is the only one who can make it.
 */
export type Permiso<C extends string = string> = PermisoDado<C>

interface SolicitudPermiso {
  /** What is to be done: "Eliminar clientes". */
  titulo: string
  /** To whom or what, for whoever reads out the code. */
  lineas: readonly string[]
}

const MENSAJE = 'No tienes permiso para hacerlo solo. El dueño o encargado lee el código y te lo confirma.'

/** The user's own right, else the owner's code; nothing when neither is there. */
export async function pedirPermiso<C extends string>(
  clave: C,
  solicitud: SolicitudPermiso,
): Promise<Permiso<C> | undefined> {
  const dado = tienePermiso(clave) || (await autorizarConCodigo({ ...solicitud, mensaje: MENSAJE }))
  return dado ? new PermisoDado(clave) : undefined
}
