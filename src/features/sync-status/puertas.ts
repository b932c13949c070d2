/** What other features may ask of the synchronisation. */
export { SinConexion } from './SinConexion'

export const recuperarNube = async (): Promise<void> => (await import('./recuperarNube')).recuperarNube()

/** Somebody has left the shop: the key of its network, which he may know, hasn't. */
export const revisarClavePorBaja = async (nombre: string): Promise<void> =>
  (await import('./network/clavePorBaja')).revisarClavePorBaja(nombre)
