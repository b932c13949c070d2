import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/menu-principal-articulos', titulo: 'Artículos', icono: 'inventory_2_outlined', modulo: 'productos', claves: 'mod.articulos pag.articulos.listar', mosaico: { orden: 14, titulo: 'Productos', tab: 'productos' }, pagina: () => import('#features/catalogue/menu/PantallaMenuArticulos'), busqueda: { titulo: 'Menú de artículos', seccion: 'Productos', palabras: 'articulos productos menu opciones catalogo inventario' } },
  { ruta: '/listar-articulos', icono: 'inventory_2_outlined', modulo: 'productos', tab: 'productos', claves: 'mod.articulos pag.articulos.listar', atajo: { tecla: 'F4', etiqueta: 'Productos' }, pagina: () => import('#features/catalogue/list/PantallaListarArticulos'), busqueda: { titulo: 'Ver artículos', seccion: 'Productos', palabras: 'productos catalogo stock editar eliminar precios existencias mayoreo cantidad minima' } },
  { ruta: '/agregar-articulo', titulo: 'Agregar artículo', icono: 'add_box_outlined', modulo: 'productos', claves: 'pag.articulos.editar acc.articulos.mutar', pagina: () => import('#features/catalogue/editor/PantallaAgregarArticulo'), busqueda: [
    { seccion: 'Productos', palabras: 'nuevo alta producto registrar crear precio codigo' },
    { titulo: 'Tasa de IVA de un artículo nuevo', seccion: 'Productos', icono: 'percent', ajuste: 'tasaIva', palabras: 'impuesto exento cero ocho frontera' },
  ] },
  { ruta: '/detalle-articulo', titulo: 'Detalle artículo', modulo: 'productos', pagina: () => import('#features/catalogue/detail/PantallaDetalleArticulo') },
  { ruta: '/importar-productos', titulo: 'Importar productos', pagina: () => import('#features/catalogue/import/PantallaImportarProductos'), icono: 'table_view_outlined', modulo: 'productos', claves: 'pag.articulos.editar acc.articulos.mutar', busqueda: { titulo: 'Importar desde Excel', seccion: 'Productos', palabras: 'subir catalogo lista masivo xlsx csv productos' } },
  { ruta: '/departamentos-articulos', titulo: 'Departamentos', icono: 'category_outlined', modulo: 'productos', claves: 'pag.articulos.departamentos', pagina: () => import('#features/catalogue/departments/PantallaDepartamentos'), busqueda: { seccion: 'Productos', palabras: 'categorias grupos familias lineas clasificar' } },
  { ruta: '/etiquetas-articulos', titulo: 'Etiquetas artículos', icono: 'label_outline', modulo: 'productos', claves: 'pag.articulos.menu', pagina: () => import('#features/catalogue/taxonomy/tree/PantallaEtiquetasArticulos'), busqueda: { titulo: 'Etiquetas de artículos', seccion: 'Productos', palabras: 'marcar clasificar colores distintivos' } },
  { ruta: '/precargas-ventas', pagina: () => import('./templates/PantallaPrecargas'), titulo: 'Precargas', icono: 'playlist_add_check_outlined', modulo: 'kits', claves: 'pag.articulos.menu', busqueda: { titulo: 'Precargas de venta', seccion: 'Productos', palabras: 'plantillas kits juntos lista frecuente ticket' } },
  { ruta: '/precarga-formulario', pagina: () => import('./templates/PantallaPrecarga'), titulo: 'Precarga', modulo: 'kits' },
  { ruta: '/kits-ventas', pagina: () => import('./kits/PantallaKits'), titulo: 'Kits', icono: 'now_widgets_outlined', modulo: 'kits', claves: 'pag.articulos.menu', busqueda: { seccion: 'Productos', palabras: 'paquetes combos promocion juegos armar' } },
  { ruta: '/kit-formulario', pagina: () => import('./kits/PantallaKit'), titulo: 'Kit', modulo: 'kits' },
  { ruta: '/articulos-links', pagina: () => import('./links/PantallaLinks'), titulo: 'Links por revisar', icono: 'link', abre: 'campo.articulos.url_web', modulo: 'productos', busqueda: { titulo: 'Links por revisar', seccion: 'Productos', palabras: 'enlaces url web pagina revisar' } },
  { ruta: '/variantes', titulo: 'Tallas y colores', icono: 'palette_outlined', modulo: 'variantes', pagina: () => import('#features/catalogue/variants/PantallaVariantes'), busqueda: { seccion: 'Variantes', palabras: 'talla color boutique ropa variante sku barras' } },
  { ruta: '/precios-dia', pagina: () => import('./day-prices/PantallaPreciosDia'), titulo: 'Precios del día', icono: 'price_change_outlined', abre: 'mod.articulos pag.articulos.listar pag.articulos.editar', modulo: 'precios_dia', claves: 'mod.articulos pag.articulos.listar', mosaico: { orden: 32, color: '#00796b' }, busqueda: { seccion: 'Precios del día', palabras: 'precio costo margen báscula plu perecedero abasto' } },
  { ruta: '/demanda-sucursal', abre: 'mod.articulos pag.articulos.listar' },
]
