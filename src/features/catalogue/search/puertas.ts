/** The search itself, for whoever has a search field of his own over the same articles. */
export { cargarCodigos, conoceCodigo } from './codigoEntero'
export { empiezaAsi, esNombre } from './coincidencias'
export { IndiceBusqueda, losPedidos, obtenerIndiceBusqueda } from './IndiceBusqueda'
export { obtenerSinonimosBusqueda } from './ServicioSinonimosBusqueda'
