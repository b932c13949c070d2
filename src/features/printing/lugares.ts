import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/configuracion-impresora', titulo: 'Impresora', icono: 'print_outlined', guardia: 'impresora', busqueda: { titulo: 'Impresoras de tickets (red / sistema)', seccion: 'Configuración', palabras: 'ip ethernet windows usb ticketera papel cajon' } },
  { ruta: '/modulo-impresoras-bluetooth', titulo: 'Impresoras Bluetooth', icono: 'print_outlined', ajustes: { orden: 7, titulo: 'Impresoras', icono: 'print', color: '#F57C00' }, pagina: () => import('#features/printing/printers/PantallaImpresoras'), busqueda: [
    { titulo: 'Configuración de impresoras', seccion: 'Configuración', palabras: 'bluetooth termica ticket rollo papel cajon' },
    { titulo: 'Ancho del ticket (58 u 80 mm)', seccion: 'Configuración', icono: 'straighten_rounded', ajuste: 'impresoraAnchoMm', palabras: 'papel rollo milimetros tamaño impresora' },
    { titulo: 'Letra del ticket en negritas', seccion: 'Configuración', icono: 'format_bold', ajuste: 'impresoraTicketNegritas', palabras: 'oscura clara gruesa impresora' },
    { titulo: 'Logo y datos de la empresa en el ticket', seccion: 'Configuración', icono: 'storefront_outlined', ajuste: 'ticketMostrarLogoYDatosEmpresa', palabras: 'encabezado quitar membretado papel impreso' },
    { titulo: 'Cortar el ticket al terminar', seccion: 'Configuración', icono: 'content_cut', ajuste: 'impresoraAutocorte', palabras: 'autocorte papel impresora' },
    { titulo: 'Abrir el cajón al cobrar', seccion: 'Configuración', icono: 'point_of_sale_rounded', ajuste: 'impresoraAbrirCajon', palabras: 'cajon dinero automatico' },
    { titulo: 'Ticket automático al cobrar', seccion: 'Configuración', icono: 'receipt_long_outlined', ajuste: 'deshabilitarImpresion', palabras: 'no imprimir apagar cada venta' },
  ] },
  { ruta: '/etiquetas', titulo: 'Etiquetas', icono: 'qr_code_2', abre: 'pag.articulos.etiquetas mod.articulos pag.articulos.listar', modulo: 'etiquetas', pagina: () => import('./labels/PantallaEtiquetas'), mosaico: { orden: 19 }, busqueda: { titulo: 'Etiquetas de precio y código', seccion: 'Almacén', palabras: 'etiquetas imprimir codigo barras qr anaquel precios' } },
  { ruta: '/configuracion-etiquetas-gaveta', titulo: 'Etiquetas de gaveta y anaquel', icono: 'shelves', pagina: () => import('./labels/PantallaGavetas'), abre: 'pag.articulos.etiquetas mod.articulos pag.articulos.listar', modulo: 'ubicacion_gavetas', busqueda: { titulo: 'Etiquetas de gaveta y anaquel', seccion: 'Almacén', palabras: 'ubicacion cajones estantes pasillo imprimir' } },
]
