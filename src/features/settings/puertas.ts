/** What other features may ask of the settings. */
export { hayAjusteGeneral } from './general/ajustesGenerales'
