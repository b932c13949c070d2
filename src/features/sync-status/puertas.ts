/** What other features may ask of the synchronisation. */
export { SinConexion } from './SinConexion'
