import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/configuracion-impresora', titulo: 'Impresora', icono: 'print_outlined', guardia: 'impresora', busqueda: { titulo: 'Impresoras de tickets (red / sistema)', seccion: 'Configuración', palabras: 'ip ethernet windows usb ticketera papel cajon' } },
  { ruta: '/modulo-impresoras-bluetooth', titulo: 'Impresoras Bluetooth', icono: 'print_outlined', ajustes: { orden: 7, titulo: 'Impresoras', icono: 'print', color: '#F57C00' }, pagina: () => import('#features/printing/printers/PantallaImpresoras'), busqueda: { titulo: 'Configuración de impresoras', seccion: 'Configuración', palabras: 'bluetooth termica ticket rollo papel cajon' } },
  { ruta: '/etiquetas', titulo: 'Etiquetas', icono: 'qr_code_2', abre: 'pag.articulos.etiquetas mod.articulos pag.articulos.listar', modulo: 'etiquetas', pagina: () => import('./labels/PantallaEtiquetas'), mosaico: { orden: 19 }, busqueda: { titulo: 'Etiquetas de precio y código', seccion: 'Almacén', palabras: 'imprimir codigo barras qr anaquel precios' } },
  { ruta: '/configuracion-etiquetas-gaveta', titulo: 'Etiquetas de gaveta y anaquel', icono: 'shelves', pagina: () => import('./labels/PantallaGavetas'), abre: 'pag.articulos.etiquetas mod.articulos pag.articulos.listar', modulo: 'ubicacion_gavetas', busqueda: { titulo: 'Etiquetas de gaveta y anaquel', seccion: 'Almacén', palabras: 'ubicacion cajones estantes pasillo imprimir' } },
]
