import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/configuracion', titulo: 'Configuración', icono: 'settings_outlined', atajo: { tecla: 'F10', etiqueta: 'Configuración' }, mosaico: { orden: 41, color: '#607D8B' }, pagina: () => import('#features/settings/menu/PantallaConfiguracion'), busqueda: { titulo: 'Configuración general', seccion: 'Configuración', palabras: 'configuracion ajustes opciones preferencias sistema' } },
  { ruta: '/configuracion-general', titulo: 'Ajustes generales', icono: 'palette_outlined', ajustes: { orden: 1, icono: 'tune', color: '#0288D1' }, pagina: () => import('#features/settings/general/PantallaConfiguracionGeneral'), busqueda: [
    { titulo: 'Tema de la app (Claro / Oscuro)', seccion: 'Configuración', ajuste: 'modoTema', palabras: 'modo oscuro claro apariencia diseño colores' },
    { titulo: 'Incluir descripción al compartir', seccion: 'Configuración', icono: 'description_outlined', ajuste: 'compartirMostrarDescripcion', palabras: 'enviar whatsapp texto articulo detalle' },
    { titulo: 'Incluir disponibilidad al compartir', seccion: 'Configuración', icono: 'event_available_outlined', ajuste: 'compartirMostrarDisponibilidad', palabras: 'enviar whatsapp existencias hay' },
    { titulo: 'Adjuntar imagen al compartir', seccion: 'Configuración', icono: 'image_outlined', ajuste: 'compartirAdjuntarImagen', palabras: 'enviar whatsapp foto articulo' },
    { titulo: 'Ocultar al mostrar a un cliente', seccion: 'Configuración', icono: 'visibility_off_outlined', ajuste: 'verSkuProveedor', palabras: 'esconder costo proveedor mostrador privado' },
    { titulo: 'Código de proveedor (SKU)', seccion: 'Configuración', icono: 'tag', ajuste: 'verSkuProveedor', palabras: 'clave numero parte mayorista' },
    { titulo: 'Notas internas en artículos', seccion: 'Configuración', icono: 'note_outlined', ajuste: 'verNotasInternas', palabras: 'apuntes comentarios observaciones privadas' },
    { titulo: 'Link web en artículos', seccion: 'Configuración', icono: 'link', ajuste: 'verUrlWeb', palabras: 'enlace url pagina internet' },
    { titulo: 'Precio de compra en artículos', seccion: 'Configuración', icono: 'attach_money', ajuste: 'verPrecioCompra', palabras: 'costo ganancia margen utilidad' },
    { titulo: 'Notificaciones y tono de avisos', seccion: 'Configuración', icono: 'notifications_active_outlined', ajuste: 'agendaTono', palabras: 'sonido alertas aviso campana recordatorios' },
    { titulo: 'PDF con imágenes de productos', seccion: 'Configuración', icono: 'picture_as_pdf_outlined', ajuste: 'pdfConImagenesProductos', palabras: 'fotos cotizacion documento archivo' },
    { titulo: 'Almacenamiento y caché de mapas', seccion: 'Configuración', icono: 'map_outlined', ajuste: 'mapas', palabras: 'espacio memoria limpiar disco descargados' },
    { titulo: 'Sinónimos con IA', seccion: 'Configuración', icono: 'manage_search_outlined', ajuste: 'sinonimos', palabras: 'buscador busqueda inteligente sugerencias' },
    { titulo: 'GPS obligatorio (monitoreo)', seccion: 'Configuración', icono: 'location_on_outlined', ajuste: 'gps', palabras: 'ubicacion rastreo empleados obligar' },
    { titulo: 'Exportar respaldo cifrado', seccion: 'Configuración', icono: 'lock_outlined', ajuste: 'respaldo', palabras: 'respaldo respaldar copia seguridad backup guardar datos archivo' },
    { titulo: 'Importar respaldo cifrado', seccion: 'Configuración', icono: 'lock_open_outlined', ajuste: 'restaurar', palabras: 'respaldo restaurar recuperar copia seguridad backup datos otro equipo' },
    { seccion: 'Configuración', icono: 'tune_outlined', palabras: 'preferencias opciones' },
  ] },
  { ruta: '/modulos-vavo', abre: 'mod.empresa pag.empresa.datos', icono: 'extension_outlined', mosaico: { orden: 40, titulo: 'Módulos', color: '#009688' }, pagina: () => import('#features/settings/modules/PantallaModulos'), busqueda: { titulo: 'Módulos del negocio', seccion: 'Configuración', palabras: 'vavo activar apagar modulos giro negocio quitar tarjetas ferreteria refaccionaria abarrotes' } },
  { ruta: '/datos-empresa', titulo: 'Datos de empresa', icono: 'business_outlined', abre: 'mod.empresa pag.empresa.datos', ajustes: { orden: 2, icono: 'business', color: '#3949AB' }, pagina: () => import('#features/settings/company/PantallaDatosEmpresa'), busqueda: [
    { seccion: 'Empresa', palabras: 'negocio nombre direccion telefono rfc correo' },
    { titulo: 'Logotipo del negocio', seccion: 'Empresa', icono: 'image_outlined', ajuste: 'logo', palabras: 'logo imagen marca ticket' },
    { titulo: 'CLABE y cuenta para transferencias', seccion: 'Empresa', icono: 'account_balance_outlined', ajuste: 'bancoNormal', palabras: 'banco titular deposito cuenta bancaria' },
  ] },
  { ruta: '/configuracion-ventas', titulo: 'Config. ventas', abre: 'mod.empresa pag.empresa.datos', icono: 'point_of_sale_outlined', ajustes: { orden: 9.5, titulo: 'Ventas y cortes', icono: 'sell', color: '#2E7D32' }, pagina: () => import('#features/settings/sales/PantallaConfiguracionVentas'), busqueda: [
    { titulo: 'Configuración de ventas', seccion: 'Configuración', palabras: 'reglas existencia precio corte cotizacion codigos colores' },
    { titulo: 'Permitir vender sin existencia', seccion: 'Configuración', icono: 'inventory_2_outlined', ajuste: 'permitirStockNegativo', palabras: 'stock negativo agotado no hay cero inventario' },
    { titulo: 'Permitir vender bajo el precio', seccion: 'Configuración', icono: 'sell_outlined', ajuste: 'permitirPrecioMenorCatalogo', palabras: 'precio menor rebaja descuento catalogo lista' },
    { titulo: 'Cada cuándo toca corte de caja', seccion: 'Configuración', ajuste: 'corteModo', palabras: 'periodicidad modo diario semanal mensual' },
    { titulo: 'Pie de cotización', seccion: 'Configuración', icono: 'description_outlined', ajuste: 'pieCotizacion', palabras: 'firma textos advertencia vigencia lineas azules' },
    { titulo: 'A quién llegan los códigos de autorización', seccion: 'Configuración', icono: 'verified_user_outlined', ajuste: 'destinoCodigos', palabras: 'whatsapp correo permiso vendedor telefono' },
    { titulo: 'Colores del historial de ventas', seccion: 'Configuración', icono: 'palette_outlined', ajuste: 'coloresHistorial', palabras: 'tarjeta canceladas credito facturadas' },
  ] },
  { ruta: '/sucursales', abre: 'mod.usuarios pag.usuarios.admin acc.usuarios.admin', claves: '', banderas: ['administraUsuarios'], titulo: 'Sucursales', icono: 'storefront_outlined', ajustes: { orden: 4, icono: 'storefront', color: '#00897B' }, busqueda: { seccion: 'Configuración', palabras: 'sucursal tienda punto de venta matriz otra agregar operativa' }, pagina: () => import('#features/settings/branches/PantallaSucursales') },
  { ruta: '/personal-sucursal', abre: 'mod.usuarios pag.usuarios.admin acc.usuarios.admin', claves: '', banderas: ['administraUsuarios'], titulo: 'Personal por sucursal', icono: 'badge_outlined', ajustes: { orden: 5, icono: 'badge', color: '#5D4037' }, busqueda: { seccion: 'Configuración', palabras: 'empleados encargado cajero asignar quien atiende tienda' }, pagina: () => import('#features/access/branches/PantallaPersonalSucursal') },
  { ruta: '/configuracion-privacidad', titulo: 'Privacidad', icono: 'privacy_tip_outlined', ajustes: { orden: 18, icono: 'privacy_tip', color: '#2E7D32' }, busqueda: { titulo: 'Privacidad y telemetría', seccion: 'Configuración', palabras: 'datos personales permisos uso estadisticas' } },
]
