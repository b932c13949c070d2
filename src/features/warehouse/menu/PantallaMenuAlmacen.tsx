/*
 * Lays out the warehouse menu as a fixed table of four sections and hands it to MenuCuadricula,
 * which draws the screen. Each entry brings its own title and icon, and most bring a colour, a
 * description and a route as well; two report entries take these from a card in TARJETAS instead.
 * Their keys are written after the spread, so they win over any that the card may hold. The
 * entries of the last section name no keys. The table is built once, when the module loads, and
 * the screen keeps no state.
 */
import { TARJETAS } from '#features/reports/tarjetas'
import { MenuCuadricula } from '#ui/pages/MenuCuadricula'

/**
 * Keys are parted by spaces within one string. Adding an article and importing from Excel share
 * these two, so a change here touches both entries.
 */
const EDITA = 'pag.articulos.editar acc.articulos.mutar'
/**
 * Shared by receiving goods, the history of receipts and the suppliers, and the first half of the
 * suggested order's keys. The two receipt routes in lugares.ts spell out the same pair, so a
 * change has to be made there too.
 */
const PROVEEDORES = 'mod.proveedores pag.proveedores.listar'
/**
 * Stands for adjustments, counts and transfers. The routes for adjustments and counts repeat this
 * string in lugares.ts.
 */
const AJUSTA = 'acc.inventario.ajustar acc.articulos.mutar'
/**
 * A single key that is also appended to others: the suggested order joins PROVEEDORES and this one
 * with a space, which gives three keys. Without that space the last supplier key and this one
 * would run into a single unknown word.
 */
const REPORTES = 'acc.almacen.reportes'
/**
 * Price labels and drawer labels go by the same three keys.
 */
const ETIQUETAS = 'pag.articulos.etiquetas mod.articulos pag.articulos.listar'

// biome-ignore format: a table
const SECCIONES = [
  {
    titulo: 'Catálogo',
    opciones: [
      { titulo: 'Artículos', icono: 'inventory_2_outlined', color: '#00897b', descripcion: 'Buscar, ver stock y editar artículos', ruta: '/listar-articulos', claves: 'mod.articulos pag.articulos.listar', destacada: true },
      { titulo: 'Agregar artículo', icono: 'add_box_outlined', color: '#43a047', descripcion: 'Dar de alta un artículo nuevo', ruta: '/agregar-articulo', claves: EDITA },
      { titulo: 'Importar desde Excel', icono: 'table_view_outlined', color: '#00897b', descripcion: 'Sube tus productos con una plantilla .xlsx', ruta: '/importar-productos', claves: EDITA },
      { titulo: 'Departamentos', icono: 'category_outlined', color: '#3949ab', descripcion: 'Crear y ordenar departamentos', ruta: '/departamentos-articulos', claves: 'pag.articulos.departamentos' },
      { titulo: 'Etiquetas', icono: 'qr_code_2', color: '#673ab7', descripcion: 'Imprimir etiquetas de precio y código', ruta: '/etiquetas', claves: ETIQUETAS },
      { titulo: 'Etiquetas de gaveta', icono: 'view_module_outlined', color: '#4e342e', descripcion: 'Pasillo, anaquel, nivel y código de parte', ruta: '/configuracion-etiquetas-gaveta', claves: ETIQUETAS },
      { titulo: 'Números de serie', icono: 'pin_outlined', color: '#546e7a', descripcion: 'Buscar series y garantías', ruta: '/almacen/series', claves: 'acc.almacen.series mod.almacen' },
    ],
  },
  {
    titulo: 'Movimientos',
    opciones: [
      { titulo: 'Ingresar mercancía', icono: 'move_to_inbox_outlined', color: '#43a047', descripcion: 'Capturar compra y sumar stock', ruta: '/ingreso-mercancia', claves: PROVEEDORES },
      { titulo: 'Ajuste de stock', icono: 'tune', color: '#ef6c00', descripcion: 'Merma, robo, desecho o corrección con motivo', ruta: '/almacen/ajuste-stock', claves: AJUSTA },
      { titulo: 'Historial de ingresos', icono: 'history_edu_outlined', color: '#0097a7', descripcion: 'Entradas registradas y su detalle', ruta: '/historial-ingresos-mercancia', claves: PROVEEDORES },
      { titulo: 'Proveedores', icono: 'local_shipping_outlined', color: '#3f51b5', descripcion: 'Alta y datos de quien te surte', ruta: '/menu-principal-proveedores', claves: PROVEEDORES },
      { titulo: 'Conteo físico', icono: 'fact_check_outlined', color: '#5e35b1', descripcion: 'Contar el almacén y ajustar diferencias', ruta: '/almacen/conteos', claves: AJUSTA },
      { titulo: 'Kardex', icono: 'swap_vert', color: '#1e88e5', descripcion: 'Entradas y salidas de un artículo', ruta: '/almacen/kardex', claves: 'acc.almacen.kardex acc.inventario.ajustar' },
      { titulo: 'Traspasos', icono: 'swap_horiz', color: '#00acc1', descripcion: 'Mover stock entre sucursales del mismo negocio', ruta: '/almacen/traspasos', claves: AJUSTA },
      { titulo: 'Devolución a proveedor', icono: 'assignment_return_outlined', color: '#d81b60', descripcion: 'Regresar mercancía y restar stock', ruta: '/almacen/devoluciones', claves: 'acc.almacen.devoluciones acc.articulos.mutar' },
    ],
  },
  {
    titulo: 'Reportes',
    opciones: [
      { titulo: 'Reportes de almacén', icono: 'picture_as_pdf_outlined', ...TARJETAS.almacen, claves: REPORTES },
      { titulo: 'Utilidad por lote', icono: 'layers_outlined', ...TARJETAS.lotes, claves: 'acc.reportes.utilidad campo.articulos.precio_compra' },
      { titulo: 'Pedido sugerido (Mín/Máx)', icono: 'shopping_bag_outlined', color: '#6d4c41', descripcion: 'Reabasto por marca e inversión estimada', ruta: '/pedido-sugerido', claves: `${PROVEEDORES} ${REPORTES}` },
      { titulo: 'Tablero de ventas perdidas', icono: 'playlist_remove', color: '#c0392b', descripcion: 'Piezas solicitadas sin existencia para surtir', ruta: '/ventas-perdidas', claves: REPORTES },
    ],
  },
  {
    titulo: 'Del negocio',
    opciones: [
      { titulo: 'Resumen del periodo', icono: 'bar_chart_rounded', color: '#c62828', descripcion: 'Vendido, ganancia, deudas e inventario a su costo', ruta: '/menu-reportes' },
      { titulo: 'Ahorros', icono: 'savings_outlined', color: '#00897b', descripcion: 'Dinero apartado, por ejemplo para surtir', ruta: '/ahorros' },
      { titulo: 'Registro de jornada', icono: 'how_to_reg_outlined', color: '#388e3c', descripcion: 'Entradas y salidas del personal', ruta: '/registro-jornada' },
    ],
  },
]

/** All that can be done with the goods in the shop. */
export default function PantallaMenuAlmacen() {
  // Nothing is filtered here by keys: the whole table goes on as it stands, and as it lives
  // outside the component, each render passes the same array.
  return (
    <MenuCuadricula
      titulo="Almacén"
      introduccion="Catálogo, entradas, salidas, conteos físicos y reportes en PDF tamaño carta."
      secciones={SECCIONES}
    />
  )
}
