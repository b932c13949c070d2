import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/menu-almacen', titulo: 'Almacén', icono: 'warehouse_outlined', abre: 'mod.almacen pag.almacen.menu', modulo: 'almacen', mosaico: { orden: 15 }, busqueda: { titulo: 'Menú de almacén', seccion: 'Almacén', palabras: 'almacen menu opciones bodega inventario existencias' }, pagina: () => import('./menu/PantallaMenuAlmacen') },
  { ruta: '/almacen/reportes', titulo: 'Reportes almacén', icono: 'bar_chart', abre: 'acc.almacen.reportes mod.almacen', modulo: 'almacen', busqueda: { titulo: 'Reportes de almacén', seccion: 'Almacén', palabras: 'existencias valor inventario faltantes caducidad lotes' } },
  { ruta: '/almacen/kardex', titulo: 'Kardex', icono: 'swap_vert', abre: 'acc.almacen.kardex acc.inventario.ajustar', modulo: 'almacen', busqueda: { seccion: 'Almacén', palabras: 'movimientos entradas salidas existencias historial producto' }, pagina: () => import('./kardex/PantallaKardex') },
  { ruta: '/almacen/ajuste-stock', titulo: 'Ajuste de stock', icono: 'tune', abre: 'acc.inventario.ajustar acc.articulos.mutar', modulo: 'almacen', busqueda: { seccion: 'Almacén', palabras: 'corregir existencias merma caducado robo inventario' }, pagina: () => import('./adjustment/PantallaAjusteStock') },
  { ruta: '/almacen/conteos', titulo: 'Conteos', icono: 'fact_check_outlined', abre: 'acc.inventario.ajustar acc.articulos.mutar', modulo: 'almacen', busqueda: { titulo: 'Conteo físico', seccion: 'Almacén', palabras: 'inventario contar bodega existencias levantamiento' }, pagina: () => import('./counts/PantallaConteos') },
  { ruta: '/almacen/conteo-detalle', titulo: 'Detalle conteo', abre: 'acc.inventario.ajustar acc.articulos.mutar', modulo: 'almacen', pagina: () => import('./counts/PantallaConteo') },
  { ruta: '/almacen/devoluciones', titulo: 'Devoluciones', icono: 'assignment_return_outlined', abre: 'acc.almacen.devoluciones acc.articulos.mutar', modulo: 'almacen', busqueda: { titulo: 'Devolución a proveedor', seccion: 'Almacén', palabras: 'regresar mercancia defectuosa cambio nota credito' } },
  { ruta: '/almacen/devolucion-nueva', titulo: 'Nueva devolución', abre: 'acc.almacen.devoluciones acc.articulos.mutar', modulo: 'almacen' },
  { ruta: '/almacen/series', titulo: 'Series', icono: 'numbers', abre: 'acc.almacen.series acc.articulos.mutar', modulo: 'almacen', claves: 'acc.almacen.series mod.almacen', busqueda: { titulo: 'Números de serie', seccion: 'Almacén', palabras: 'serie imei garantia rastrear numero' } },
  { ruta: '/almacen/traspasos', abre: 'acc.inventario.ajustar mod.almacen', modulo: 'almacen' },
  { ruta: '/almacen/utilidad-por-lote', abre: 'mod.almacen acc.reportes.utilidad campo.articulos.precio_compra', modulo: 'almacen' },
  { ruta: '/ingreso-mercancia', titulo: 'Ingreso mercancía', icono: 'inventory_2_outlined', modulo: 'almacen', claves: 'mod.proveedores pag.proveedores.listar', busqueda: { titulo: 'Ingresar mercancía', seccion: 'Almacén / Proveedores', palabras: 'entrada compra recibir mercancia surtir factura nota' } },
  { ruta: '/historial-ingresos-mercancia', titulo: 'Historial ingresos', icono: 'history_edu_outlined', modulo: 'almacen', claves: 'mod.proveedores pag.proveedores.listar', busqueda: { titulo: 'Historial de ingresos', seccion: 'Almacén / Proveedores', palabras: 'entradas compras recibidas mercancia anteriores' } },
  { ruta: '/detalle-ingreso-mercancia', titulo: 'Detalle ingreso', modulo: 'almacen' },
  { ruta: '/perecederos', titulo: 'Perecederos', icono: 'eco_outlined', abre: 'mod.almacen pag.almacen.menu acc.inventario.ajustar', modulo: 'lotes', mosaico: { orden: 33, color: '#ef6c00' }, busqueda: { seccion: 'Perecederos', palabras: 'lote merma calidad rematar semaforo bascula caduca' } },
  { ruta: '/envases', titulo: 'Envases', icono: 'propane_tank_outlined', abre: 'mod.ventas pag.ventas.crear', modulo: 'envases_retornables', claves: 'pag.ventas.crear', mosaico: { orden: 38, color: '#00796b' }, busqueda: { seccion: 'Envases', palabras: 'reja caja cilindro deposito tara retornable' } },
]
