import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/catalogo-vehicular', titulo: 'Catálogo vehicular', icono: 'directions_car_outlined', abre: 'pag.articulos.menu acc.articulos.mutar', modulo: 'compatibilidad', claves: 'pag.articulos.menu', busqueda: { titulo: 'Catálogo vehicular (autos y motos)', seccion: 'Productos', palabras: 'autos motos camiones pesado marca modelo motor prelista parque aplicacion' }, pagina: () => import('./vehicles/PantallaCatalogoVehicular') },
  { ruta: '/actualizador-mayoristas', titulo: 'Catálogo masivo mayoristas', icono: 'price_change_outlined', abre: 'pag.articulos.editar acc.articulos.mutar', modulo: 'compatibilidad', busqueda: { titulo: 'Catálogo masivo y listas de mayoristas', seccion: 'Productos', palabras: 'autotodo rolcar radec syd gonher xml cfdi 50000 skus importar lotes' }, pagina: () => import('./wholesale/PantallaCatalogoMasivo') },
  { ruta: '/ventas-perdidas', titulo: 'Tablero de ventas perdidas', icono: 'playlist_remove', abre: 'acc.almacen.reportes acc.reportes.inventario', modulo: 'almacen', busqueda: { seccion: 'Almacén', palabras: 'faltantes solicitados agotado pedir mostrador' }, pagina: () => import('./lost-sales/PantallaVentasPerdidas') },
]
