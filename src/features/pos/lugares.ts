import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/crear-venta', icono: 'shopping_cart_outlined', modulo: 'nueva_venta', tab: 'crearVenta', claves: 'pag.ventas.crear', banderas: ['vende'], atajo: { tecla: 'F2', etiqueta: 'Nueva Venta' }, mosaico: { orden: 8, titulo: 'Nueva Venta', claves: 'pag.ventas.crear' }, pagina: () => import('#features/pos/sale/PantallaVenta'), busqueda: [
    { titulo: 'Nueva Venta', seccion: 'Ventas', palabras: 'crear venta cobrar facturar nota ticket carrito vender caja mostrador espera retomar continuar' },
    { titulo: 'Cotizar', seccion: 'Ventas', icono: 'request_quote_outlined', palabras: 'cotizacion presupuesto precio hacer nueva' },
    { titulo: 'Aplicar IVA al cobrar', seccion: 'Ventas', icono: 'percent', ajuste: 'aplicaIva', palabras: 'impuesto quitar sin iva' },
  ] },
  { ruta: '/venta-rapida', titulo: 'Venta rápida', icono: 'speed_outlined', abre: 'mod.ventas pag.ventas.crear', modulo: 'venta_rapida', claves: 'pag.ventas.crear', mosaico: { orden: 35, color: '#2e7d32' }, busqueda: { seccion: 'Venta rápida', palabras: 'plu bascula kilos caja importe abasto' }, pagina: () => import('./quick/PantallaVentaRapida') },
]
