/** What was promised to a customer isn't for sale: other areas ask here. */
export { type Apartada, apartadasDe, cargarApartadas, conApartadas, sumarApartadas } from './apartadas'
