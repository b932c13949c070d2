import { type Interruptores, moduloActivo } from '#nav/access/modulos'
import type { PerfilAcceso } from '#nav/access/PerfilAcceso'
import { cumple, type Requisito } from '#nav/access/permisos'
import { hayAjusteGeneral } from '#nav/routes/ajustesGenerales'
import type { VentasShellTab } from '#nav/routes/pestanasVentas'
import { piezasModulos } from '#nav/routes/piezasModulos'
import { paginaLista, rutaPermitidaPorGuardas } from '#nav/routes/tablaRutas'
import type { TextosPaleta } from './buscarEnPaleta'

/** A place of the program that the searches lead to. */
export interface EntradaPaleta extends TextosPaleta, Requisito {
  ruta: string
  /** A tab of the shell that is this place: there is one till, not a second one on top of it. */
  tab?: VentasShellTab
  /** A row of the general settings, which the page shows first. */
  ajuste?: string
  icono: string
  /** The switch that must be on; where missing, that of the section. */
  claveModulo?: string
}

const MODULO_DE_SECCION: Readonly<Record<string, string>> = {
  Clientes: 'clientes',
  Proveedores: 'compras',
  Productos: 'productos',
  Almacén: 'almacen',
  'Almacén / Proveedores': 'almacen',
  Ventas: 'nueva_venta',
  'Historial de ventas': 'historial_ventas',
  Cobranza: 'cobranza',
  Reportes: 'reportes',
}

// biome-ignore format: a table
const entradasFijasPaleta: readonly EntradaPaleta[] = [
  { titulo: 'Ver clientes guardados', seccion: 'Clientes', ruta: '/listar-clientes', icono: 'groups_rounded', claves: 'mod.clientes pag.clientes.listar', palabrasClave: 'listar expediente crm actualizar editar modificar cartera deudores credito' },
  { titulo: 'Agregar cliente', seccion: 'Clientes', ruta: '/agregar-cliente', icono: 'person_add_outlined', claves: 'mod.clientes pag.clientes.listar', palabrasClave: 'nuevo alta registrar comprador' },
  { titulo: 'Importar clientes desde Excel', seccion: 'Clientes', ruta: '/importar-clientes', icono: 'table_view_outlined', claves: 'mod.clientes pag.clientes.listar', palabrasClave: 'subir lista directorio xlsx csv contactos' },
  { titulo: 'Eliminar cliente', seccion: 'Clientes', ruta: '/eliminar-cliente', icono: 'delete_sweep_outlined', claves: 'acc.clientes.eliminar', palabrasClave: 'borrar quitar baja' },
  { titulo: 'Mi agenda CRM', seccion: 'Clientes', ruta: '/crm-agenda', icono: 'event_note_outlined', claves: 'mod.clientes pag.clientes.listar', claveModulo: 'agenda_crm', palabrasClave: 'citas recordatorio visitas llamadas seguimiento calendario' },
  { titulo: 'Ver licencias', seccion: 'Licencias', ruta: '/listar-licencias', icono: 'vpn_key_outlined', claves: 'mod.licencias pag.licencias.listar', claveModulo: 'licencias', palabrasClave: 'keys windows office vencimientos' },
  { titulo: 'Agregar licencia', seccion: 'Licencias', ruta: '/agregar-licencia', icono: 'add_circle_outline', claves: 'mod.licencias pag.licencias.listar', claveModulo: 'licencias', palabrasClave: 'key nueva registrar' },
  { titulo: 'Listar proveedores', seccion: 'Proveedores', ruta: '/listar-proveedores', icono: 'list_alt_outlined', claves: 'mod.proveedores pag.proveedores.listar', palabrasClave: '' },
  { titulo: 'Agregar proveedor', seccion: 'Proveedores', ruta: '/agregar-proveedor', icono: 'person_add_alt_1_outlined', claves: 'mod.proveedores pag.proveedores.listar', palabrasClave: 'nuevo alta registrar distribuidor mayorista' },
  { titulo: 'Modificar proveedor', seccion: 'Proveedores', ruta: '/actualizar-proveedor', icono: 'edit_note_outlined', claves: 'mod.proveedores pag.proveedores.listar', palabrasClave: 'editar cambiar actualizar datos distribuidor' },
  { titulo: 'Eliminar proveedor', seccion: 'Proveedores', ruta: '/eliminar-proveedor', icono: 'delete_outline', claves: 'mod.proveedores pag.proveedores.listar', palabrasClave: 'borrar quitar baja distribuidor' },
  { titulo: 'Deuda a proveedores', seccion: 'Proveedores', ruta: '/deuda-proveedor', icono: 'request_quote_outlined', claves: 'mod.proveedores pag.proveedores.listar', palabrasClave: 'adeudo debo pagar cuentas credito distribuidor' },
  { titulo: 'Hacer pedido', seccion: 'Proveedores', ruta: '/pedidos-proveedor', icono: 'playlist_add_check_outlined', claves: 'mod.proveedores pag.proveedores.listar', palabrasClave: 'comprar surtir resurtir orden compra faltantes' },
  { titulo: 'Ingresar mercancía', seccion: 'Almacén / Proveedores', ruta: '/ingreso-mercancia', icono: 'inventory_2_outlined', claves: 'mod.proveedores pag.proveedores.listar', palabrasClave: 'entrada compra recibir mercancia surtir factura nota' },
  { titulo: 'Historial de ingresos', seccion: 'Almacén / Proveedores', ruta: '/historial-ingresos-mercancia', icono: 'history_edu_outlined', claves: 'mod.proveedores pag.proveedores.listar', palabrasClave: 'entradas compras recibidas mercancia anteriores' },
  { titulo: 'Ver artículos', seccion: 'Productos', ruta: '/listar-articulos', icono: 'inventory_2_outlined', claves: 'mod.articulos pag.articulos.listar', palabrasClave: 'productos catalogo stock editar eliminar precios existencias mayoreo cantidad minima' },
  { titulo: 'Agregar artículo', seccion: 'Productos', ruta: '/agregar-articulo', icono: 'add_box_outlined', claves: 'pag.articulos.editar acc.articulos.mutar', palabrasClave: 'nuevo alta producto registrar crear precio codigo' },
  { titulo: 'Departamentos', seccion: 'Productos', ruta: '/departamentos-articulos', icono: 'category_outlined', claves: 'pag.articulos.departamentos', palabrasClave: 'categorias grupos familias lineas clasificar' },
  { titulo: 'Etiquetas de artículos', seccion: 'Productos', ruta: '/etiquetas-articulos', icono: 'label_outline', claves: 'pag.articulos.menu', palabrasClave: 'marcar clasificar colores distintivos' },
  { titulo: 'Compatibilidad', seccion: 'Productos', ruta: '/compatibilidad-articulos', icono: 'devices_other_outlined', claves: 'pag.articulos.menu', claveModulo: 'compatibilidad', palabrasClave: '' },
  { titulo: 'Precargas', seccion: 'Productos', ruta: '/precargas-ventas', icono: 'bolt_outlined', claves: 'pag.articulos.menu', palabrasClave: '' },
  { titulo: 'Kits', seccion: 'Productos', ruta: '/kits-ventas', icono: 'now_widgets_outlined', claves: 'pag.articulos.menu', palabrasClave: 'paquetes combos promocion juegos armar' },
  { titulo: 'Links por revisar', seccion: 'Productos', ruta: '/articulos-links', icono: 'link', claves: 'campo.articulos.url_web', palabrasClave: 'enlaces url web pagina revisar' },
  { titulo: 'Saldos / reinversión', seccion: 'Productos', ruta: '/panel-saldos-negocio', icono: 'account_balance_wallet_outlined', claves: 'pag.articulos.menu', palabrasClave: 'inversion ganancia capital dinero recuperar compra' },
  { titulo: 'Etiquetas de precio y código', seccion: 'Almacén', ruta: '/etiquetas', icono: 'qr_code_2', claves: 'pag.articulos.etiquetas mod.articulos pag.articulos.listar', palabrasClave: 'imprimir codigo barras qr anaquel precios' },
  { titulo: 'Etiquetas de gaveta y anaquel', seccion: 'Almacén', ruta: '/configuracion-etiquetas-gaveta', icono: 'shelves', claves: 'pag.articulos.etiquetas mod.articulos pag.articulos.listar', claveModulo: 'ubicacion_gavetas', palabrasClave: 'ubicacion cajones estantes pasillo imprimir' },
  { titulo: 'Ajuste de stock', seccion: 'Almacén', ruta: '/almacen/ajuste-stock', icono: 'tune', claves: 'acc.inventario.ajustar acc.articulos.mutar', palabrasClave: 'corregir existencias merma caducado robo inventario' },
  { titulo: 'Conteo físico', seccion: 'Almacén', ruta: '/almacen/conteos', icono: 'fact_check_outlined', claves: 'acc.inventario.ajustar acc.articulos.mutar', palabrasClave: 'inventario contar bodega existencias levantamiento' },
  { titulo: 'Kardex', seccion: 'Almacén', ruta: '/almacen/kardex', icono: 'swap_vert', claves: 'acc.almacen.kardex acc.inventario.ajustar', palabrasClave: 'movimientos entradas salidas existencias historial producto' },
  { titulo: 'Devolución a proveedor', seccion: 'Almacén', ruta: '/almacen/devoluciones', icono: 'assignment_return_outlined', claves: 'acc.almacen.devoluciones acc.articulos.mutar', palabrasClave: 'regresar mercancia defectuosa cambio nota credito' },
  { titulo: 'Números de serie', seccion: 'Almacén', ruta: '/almacen/series', icono: 'numbers', claves: 'acc.almacen.series mod.almacen', palabrasClave: 'serie imei garantia rastrear numero' },
  { titulo: 'Reportes de almacén', seccion: 'Almacén', ruta: '/almacen/reportes', icono: 'bar_chart', claves: 'acc.almacen.reportes mod.almacen', palabrasClave: 'existencias valor inventario faltantes caducidad lotes' },
  { titulo: 'Configuración general', seccion: 'Configuración', ruta: '/configuracion', icono: 'settings_outlined', palabrasClave: 'configuracion ajustes opciones preferencias sistema' },
  { titulo: 'Tema de la app (Claro / Oscuro)', seccion: 'Configuración', ruta: '/configuracion-general', ajuste: 'modoTema', icono: 'palette_outlined', palabrasClave: 'modo oscuro claro apariencia diseño colores' },
  { titulo: 'Incluir descripción al compartir', seccion: 'Configuración', ruta: '/configuracion-general', ajuste: 'compartirMostrarDescripcion', icono: 'description_outlined', palabrasClave: 'enviar whatsapp texto articulo detalle' },
  { titulo: 'Incluir disponibilidad al compartir', seccion: 'Configuración', ruta: '/configuracion-general', ajuste: 'compartirMostrarDisponibilidad', icono: 'event_available_outlined', palabrasClave: 'enviar whatsapp existencias hay' },
  { titulo: 'Adjuntar imagen al compartir', seccion: 'Configuración', ruta: '/configuracion-general', ajuste: 'compartirAdjuntarImagen', icono: 'image_outlined', palabrasClave: 'enviar whatsapp foto articulo' },
  { titulo: 'Ocultar al mostrar a un cliente', seccion: 'Configuración', ruta: '/configuracion-general', ajuste: 'verSkuProveedor', icono: 'visibility_off_outlined', palabrasClave: 'esconder costo proveedor mostrador privado' },
  { titulo: 'Código de proveedor (SKU)', seccion: 'Configuración', ruta: '/configuracion-general', ajuste: 'verSkuProveedor', icono: 'tag', palabrasClave: 'clave numero parte mayorista' },
  { titulo: 'Notas internas en artículos', seccion: 'Configuración', ruta: '/configuracion-general', ajuste: 'verNotasInternas', icono: 'note_outlined', palabrasClave: 'apuntes comentarios observaciones privadas' },
  { titulo: 'Link web en artículos', seccion: 'Configuración', ruta: '/configuracion-general', ajuste: 'verUrlWeb', icono: 'link', palabrasClave: 'enlace url pagina internet' },
  { titulo: 'Precio de compra en artículos', seccion: 'Configuración', ruta: '/configuracion-general', ajuste: 'verPrecioCompra', icono: 'attach_money', palabrasClave: 'costo ganancia margen utilidad' },
  { titulo: 'Notificaciones y tono de avisos', seccion: 'Configuración', ruta: '/configuracion-general', ajuste: 'agendaTono', icono: 'notifications_active_outlined', palabrasClave: 'sonido alertas aviso campana recordatorios' },
  { titulo: 'PDF con imágenes de productos', seccion: 'Configuración', ruta: '/configuracion-general', ajuste: 'pdfConImagenesProductos', icono: 'picture_as_pdf_outlined', palabrasClave: 'fotos cotizacion documento archivo' },
  { titulo: 'Almacenamiento y caché de mapas', seccion: 'Configuración', ruta: '/configuracion-general', ajuste: 'mapas', icono: 'map_outlined', palabrasClave: 'espacio memoria limpiar disco descargados' },
  { titulo: 'Búsqueda inteligente automática', seccion: 'Configuración', ruta: '/configuracion-general', ajuste: 'busqueda', icono: 'manage_search_outlined', palabrasClave: 'buscador sugerencias sinonimos ia' },
  { titulo: 'Configuración de impresoras', seccion: 'Configuración', ruta: '/modulo-impresoras-bluetooth', icono: 'print_outlined', palabrasClave: 'bluetooth termica ticket rollo papel cajon' },
  { titulo: 'GPS obligatorio (monitoreo)', seccion: 'Configuración', ruta: '/configuracion-general', ajuste: 'gps', icono: 'location_on_outlined', palabrasClave: 'ubicacion rastreo empleados obligar' },
  { titulo: 'Sincronización manual', seccion: 'Configuración', ruta: '/sincronizacion', icono: 'cloud_sync_outlined', palabrasClave: 'nube subir bajar respaldo actualizar datos' },
  { titulo: 'Consola del sistema', seccion: 'Configuración', ruta: '/consola-sistema', icono: 'terminal_outlined', palabrasClave: 'errores registro soporte fallas diagnostico' },
  { titulo: 'Consola GPS', seccion: 'Configuración', ruta: '/gps-log', icono: 'gps_fixed', palabrasClave: 'ubicacion registro rastreo satelite fallas' },
  { titulo: 'Inteligencia artificial (IA)', seccion: 'Configuración', ruta: '/configuracion-ia', icono: 'auto_awesome_outlined', claves: '', banderas: ['esSuperAdmin'], palabrasClave: 'llaves api motores tickets facturas gemini claude openai' },
  { titulo: 'Terminal Mercado Pago', seccion: 'Configuración', ruta: '/configuracion-mercadopago', icono: 'point_of_sale_outlined', palabrasClave: 'point smart cobrar tarjeta pos terminal conciliacion' },
  { titulo: 'Red local y Servidor LAN', seccion: 'Configuración', ruta: '/configuracion-red-local', icono: 'dns_outlined', palabrasClave: 'red local servidor lan ip estacion cajas sin internet conectar celular wifi respaldo' },
  { titulo: 'Nueva Venta', seccion: 'Ventas', ruta: '/crear-venta', tab: 'crearVenta', icono: 'shopping_cart_outlined', claves: 'pag.ventas.crear', banderas: ['vende'], palabrasClave: 'crear venta cobrar facturar nota ticket carrito vender caja mostrador' },
  { titulo: 'Historial de ventas', seccion: 'Ventas', ruta: '/historial-ventas', tab: 'venta', icono: 'history_rounded', palabrasClave: 'anteriores cortes tickets notas facturas devolucion cancelar reimprimir' },
  { titulo: 'Historial de cortes de caja', seccion: 'Ventas', ruta: '/historial-cortes', icono: 'point_of_sale_outlined', palabrasClave: 'corte caja dinero arqueo entrega cierre turno cuanto vendi' },
  { titulo: 'Cobranza y abonos', seccion: 'Ventas', ruta: '/cobranza', icono: 'payments_outlined', claves: 'pag.ventas.cobranza mod.cobranza', banderas: ['cobra'], palabrasClave: 'cobrar abono credito cuentas cobrar cxc cinta recibo fiado me deben cartera' },
  { titulo: 'Deudas (cuentas por pagar)', seccion: 'Finanzas', ruta: '/deudas', icono: 'account_balance_wallet_outlined', claves: 'mod.deudas pag.deudas.panel', palabrasClave: 'deudas pagar proveedores gastos acreedores cinta cxp' },
  { titulo: 'Ahorros de caja', seccion: 'Finanzas', ruta: '/ahorros', icono: 'savings_outlined', claves: 'mod.ahorros pag.ahorros.panel', claveModulo: 'ahorros', palabrasClave: 'guardar apartar dinero alcancia sobres metas' },
  { titulo: 'Reportes y métricas', seccion: 'Reportes', ruta: '/menu-reportes', icono: 'bar_chart_rounded', banderas: ['veReportes'], palabrasClave: 'ganancias utilidad graficas estadisticas cuanto vendi' },
  { titulo: 'Garantías y composturas', seccion: 'Servicios', ruta: '/listar-garantias-composturas', icono: 'handyman_outlined', claves: 'mod.garantias_composturas pag.garantias_composturas.listar', palabrasClave: 'reparaciones taller servicio equipo reclamacion' },
  { titulo: 'Datos de empresa', seccion: 'Empresa', ruta: '/datos-empresa', icono: 'business_outlined', claves: 'mod.empresa pag.empresa.datos', palabrasClave: 'negocio nombre logo direccion telefono rfc' },
  { titulo: 'Dispositivos y sesiones', seccion: 'Seguridad', ruta: '/sesiones-dispositivos', icono: 'devices_other_outlined', claves: '', palabrasClave: 'equipos conectados cerrar sesion celulares computadoras' },
  { titulo: 'Tareas y órdenes', seccion: 'Operaciones', ruta: '/crm-tareas', icono: 'checklist_rtl_outlined', claves: 'mod.tareas pag.tareas.lista', claveModulo: 'tareas', palabrasClave: 'pendientes trabajos asignar instalaciones ordenes' },
  { titulo: 'Monitoreo en vivo (GPS)', seccion: 'Operaciones', ruta: '/crm-monitoreo', icono: 'my_location_outlined', claves: 'mod.monitoreo', claveModulo: 'monitoreo', palabrasClave: 'mapa ubicacion vendedores empleados rastreo' },
  { titulo: 'Flota y unidades', seccion: 'Operaciones', ruta: '/flota', icono: 'local_shipping_outlined', claves: 'mod.flota pag.flota.hoja_dia pag.flota.unidades', claveModulo: 'flota', palabrasClave: 'vehiculos camionetas choferes gasolina kilometraje' },
  { titulo: 'Usuarios, vendedores y empleados', seccion: 'Usuarios', ruta: '/administracion-usuarios', icono: 'manage_accounts_outlined', banderas: ['administraUsuarios'], palabrasClave: 'administracion usuarios empleados vendedores roles permisos cuentas claves contraseñas cajero trabajador vendedor pin local' },
  { titulo: 'Configuración de WhatsApp', seccion: 'Canales', ruta: '/configuracion-whatsapp', icono: 'chat_outlined', claves: 'mod.whatsapp pag.whatsapp.config', claveModulo: 'whatsapp', palabrasClave: 'mensajes avisos plantillas numero telefono' },
  { titulo: 'Historial de envíos WhatsApp', seccion: 'Canales', ruta: '/historial-whatsapp', icono: 'mark_chat_read_outlined', claves: 'mod.whatsapp pag.whatsapp.config', claveModulo: 'whatsapp', palabrasClave: 'mensajes enviados recibidos avisos' },
  { titulo: 'Configuración de Correo (Email)', seccion: 'Canales', ruta: '/configuracion-email', icono: 'email_outlined', claves: 'mod.correo pag.correo.config', palabrasClave: 'mail smtp gmail enviar mensajes' },
  { titulo: 'Etiquetas de cable (Niimbot)', seccion: 'Herramientas', ruta: '/etiquetas-cable', icono: 'cable', claves: 'mod.etiquetas_cable pag.etiquetas_cable.panel', claveModulo: 'etiquetas_cable', palabrasClave: 'rotular cables red electricidad rollo' },
  { titulo: 'Lector de código de barras', seccion: 'Herramientas', ruta: '/lector-codigo', icono: 'qr_code_scanner', palabrasClave: 'escaner pistola scanner camara verificador precio' },
  { titulo: 'Campañas y descuentos de temporada', seccion: 'Campañas y promos', ruta: '/promociones', icono: 'local_offer_outlined', claves: 'mod.promociones pag.promociones.panel', banderas: ['vende'], claveModulo: 'promociones', palabrasClave: 'buen fin black friday promocion descuento oferta temporada liquidacion' },
  { titulo: 'Importar desde Excel', seccion: 'Productos', ruta: '/importar-productos', icono: 'table_view_outlined', claves: 'pag.articulos.editar acc.articulos.mutar', palabrasClave: 'subir catalogo lista masivo xlsx csv productos' },
  { titulo: 'Ajustes generales', seccion: 'Configuración', ruta: '/configuracion-general', icono: 'tune_outlined', palabrasClave: 'preferencias opciones decimales moneda impuestos iva' },
  { titulo: 'Módulos del negocio', seccion: 'Configuración', ruta: '/modulos-vavo', icono: 'extension_outlined', palabrasClave: 'vavo activar apagar modulos giro negocio quitar tarjetas ferreteria refaccionaria abarrotes' },
  { titulo: 'Asistente inicial', seccion: 'Configuración', ruta: '/asistente-inicial', icono: 'rocket_launch_outlined', palabrasClave: 'wizard onboarding bienvenida giro catalogo inicial' },
  { titulo: 'Ayuda y recorridos', seccion: 'Ayuda', ruta: '/ayuda', icono: 'help_outline', palabrasClave: 'tutorial soporte manual guia como se usa preguntas' },
  { titulo: 'Mi perfil', seccion: 'Cuenta', ruta: '/perfil', icono: 'person_outline', palabrasClave: 'cuenta foto nombre pin contraseña usuario' },
  { titulo: 'Impresoras de tickets (red / sistema)', seccion: 'Configuración', ruta: '/configuracion-impresora', icono: 'print_outlined', palabrasClave: 'ip ethernet windows usb ticketera papel cajon' },
  { titulo: 'Báscula', seccion: 'Configuración', ruta: '/configuracion-bascula', icono: 'scale_outlined', claves: 'mod.articulos pag.articulos.listar pag.ventas.crear', palabrasClave: 'bascula peso kilos gramos balanza pesar serial usb bluetooth torrey rhino tara ean13' },
  { titulo: 'Privacidad y telemetría', seccion: 'Configuración', ruta: '/configuracion-privacidad', icono: 'privacy_tip_outlined', palabrasClave: 'datos personales permisos uso estadisticas' },
  { titulo: 'Catálogo SAT y constancia fiscal', seccion: 'Configuración', ruta: '/configuracion-sat', icono: 'receipt_long_outlined', claveModulo: 'cfdi', palabrasClave: 'factura cfdi timbrar rfc sello csd hacienda' },
  { titulo: 'Configuración de ventas', seccion: 'Configuración', ruta: '/configuracion-ventas', icono: 'point_of_sale_outlined', palabrasClave: 'ticket credito descuento iva cobro folio' },
  { titulo: 'Conciliación Mercado Pago', seccion: 'Configuración', ruta: '/conciliacion-mercadopago', icono: 'account_balance_outlined', claves: '', palabrasClave: 'mercado pago conciliacion terminal cobros' },
  { titulo: 'Menú de clientes', seccion: 'Clientes', ruta: '/menu-principal-clientes', icono: 'groups_rounded', claves: 'mod.clientes pag.clientes.listar', palabrasClave: 'clientes menu opciones directorio' },
  { titulo: 'Saldo a favor de clientes', seccion: 'Clientes', ruta: '/saldo-favor-cliente', icono: 'account_balance_wallet_outlined', claves: 'mod.clientes pag.clientes.listar', palabrasClave: 'anticipo monedero devolver cambio pendiente' },
  { titulo: 'Menú de artículos', seccion: 'Productos', ruta: '/menu-principal-articulos', icono: 'inventory_2_outlined', claves: 'mod.articulos pag.articulos.listar', palabrasClave: 'articulos productos menu opciones catalogo inventario' },
  { titulo: 'Menú de almacén', seccion: 'Almacén', ruta: '/menu-almacen', icono: 'warehouse_outlined', claves: 'mod.almacen pag.almacen.menu', palabrasClave: 'almacen menu opciones bodega inventario existencias' },
  { titulo: 'Menú de proveedores', seccion: 'Proveedores', ruta: '/menu-principal-proveedores', icono: 'local_shipping_outlined', claves: 'mod.proveedores pag.proveedores.listar', palabrasClave: 'proveedores menu opciones distribuidores compras' },
  { titulo: 'Menú de licencias', seccion: 'Licencias', ruta: '/menu-principal-licencias', icono: 'vpn_key_outlined', claves: 'mod.licencias pag.licencias.listar', claveModulo: 'licencias', palabrasClave: 'licencias menu opciones' },
  { titulo: 'Hojas de trabajo', seccion: 'Hojas de trabajo', ruta: '/hojas-trabajo', icono: 'assignment_outlined', claves: 'mod.crm pag.crm.hojas', claveModulo: 'hojas_trabajo', palabrasClave: 'ordenes servicio visita tecnico reporte instalacion' },
  { titulo: 'Menú principal de ventas', seccion: 'Historial de ventas', ruta: '/menu-principal-ventas', tab: 'venta', icono: 'point_of_sale_outlined', claves: 'pag.ventas.historial pag.ventas.crear pag.ventas.cobranza', palabrasClave: 'menu opciones caja mostrador' },
  { titulo: 'Abonos de ventas', seccion: 'Cobranza', ruta: '/abonos-venta', icono: 'payments_outlined', banderas: ['cobra'], palabrasClave: 'pagos recibidos parcialidades recibo' },
  { titulo: 'Cargos automáticos de cobranza', seccion: 'Cobranza', ruta: '/cobranza/cargos-auto', icono: 'autorenew_outlined', claves: 'mod.cobranza', banderas: ['cobra'], palabrasClave: 'intereses recargos mensualidad renta recurrente' },
  { titulo: 'Productos más vendidos', seccion: 'Reportes', ruta: '/mas-vendidos', icono: 'trending_up_rounded', banderas: ['veReportes'], palabrasClave: 'top populares ranking estrella rotacion' },
  { titulo: 'Estado de resultados', seccion: 'Reportes', ruta: '/estado-resultados', icono: 'account_balance_outlined', claves: 'acc.reportes.utilidad', palabrasClave: 'utilidad perdidas ganancias gastos contador' },
  { titulo: 'Reportes de dinero (Asistente IA)', seccion: 'Reportes', ruta: '/reportes-dinero', icono: 'insights_outlined', banderas: ['veReportes'], palabrasClave: 'preguntar cuanto vendi proyeccion anomalias inteligencia' },
  { titulo: 'Lista de reinversión de compra', seccion: 'Reportes', ruta: '/lista-reinversion-compra', icono: 'shopping_bag_outlined', banderas: ['veReportes'], palabrasClave: 'comprar faltantes surtir stock minimo resurtir' },
]

export const entradasPaleta: readonly EntradaPaleta[] = [
  ...entradasFijasPaleta,
  ...piezasModulos.map(({ modulo, grupo, palabras, ...pieza }) => ({
    ...pieza,
    claveModulo: modulo,
    seccion: grupo,
    palabrasClave: palabras,
  })),
]

function entradaVisible(entrada: EntradaPaleta, perfil: PerfilAcceso, interruptores: Interruptores): boolean {
  const { ruta, tab, ajuste, seccion, claveModulo = MODULO_DE_SECCION[seccion] } = entrada
  // Without any switches they haven't been read yet.
  const encendido =
    !claveModulo || Object.keys(interruptores).length === 0 || moduloActivo(interruptores, claveModulo)
  return (
    cumple(entrada, perfil) &&
    encendido &&
    rutaPermitidaPorGuardas(ruta, perfil) &&
    (Boolean(tab) || paginaLista(ruta)) &&
    (!ajuste || hayAjusteGeneral(ajuste))
  )
}

/** What a user may see, is switched on, and opens; in the order of the table. */
export const entradasVisiblesPaleta = (perfil: PerfilAcceso, interruptores: Interruptores): EntradaPaleta[] =>
  entradasPaleta.filter(entrada => entradaVisible(entrada, perfil, interruptores))
