/** What other features may ask of the synchronisation. */
export { SinConexion } from './SinConexion'

export const recuperarNube = async (): Promise<void> => (await import('./recuperarNube')).recuperarNube()
