/** What to buy again, for the page that sums up the business. */
export { ControladorReinversion, sumarCosto } from './ControladorReinversion'
