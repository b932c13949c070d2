import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/menu-principal-proveedores', titulo: 'Proveedores', icono: 'local_shipping_outlined', modulo: 'compras', claves: 'mod.proveedores pag.proveedores.listar', mosaico: { orden: 16 }, busqueda: { titulo: 'Menú de proveedores', seccion: 'Proveedores', palabras: 'proveedores menu opciones distribuidores compras' }, pagina: () => import('./menu/PantallaMenuProveedores') },
  { ruta: '/listar-proveedores', titulo: 'Listar proveedores', icono: 'list_alt_outlined', modulo: 'compras', claves: 'mod.proveedores pag.proveedores.listar', busqueda: { seccion: 'Proveedores', palabras: '' }, pagina: () => import('./list/PantallaListarProveedores') },
  { ruta: '/agregar-proveedor', titulo: 'Agregar proveedor', icono: 'person_add_alt_1_outlined', modulo: 'compras', claves: 'mod.proveedores pag.proveedores.listar', busqueda: { seccion: 'Proveedores', palabras: 'nuevo alta registrar distribuidor mayorista' }, pagina: () => import('./form/PantallaAgregarProveedor') },
  { ruta: '/actualizar-proveedor', titulo: 'Actualizar proveedor', icono: 'edit_note_outlined', modulo: 'compras', claves: 'mod.proveedores pag.proveedores.listar', busqueda: { titulo: 'Modificar proveedor', seccion: 'Proveedores', palabras: 'editar cambiar actualizar datos distribuidor' }, pagina: () => import('./form/PantallaActualizarProveedor') },
  { ruta: '/eliminar-proveedor', titulo: 'Eliminar proveedor', icono: 'delete_outline', modulo: 'compras', claves: 'mod.proveedores pag.proveedores.listar', busqueda: { seccion: 'Proveedores', palabras: 'borrar quitar baja distribuidor' }, pagina: () => import('./list/PantallaEliminarProveedores') },
  { ruta: '/deuda-proveedor', titulo: 'Deuda proveedor', icono: 'request_quote_outlined', modulo: 'compras', claves: 'mod.proveedores pag.proveedores.listar', busqueda: { titulo: 'Deuda a proveedores', seccion: 'Proveedores', palabras: 'adeudo debo pagar cuentas credito distribuidor' }, pagina: () => import('./debt/PantallaDeudaProveedor') },
  { ruta: '/pedidos-proveedor', titulo: 'Pedidos proveedor', icono: 'playlist_add_check_outlined', modulo: 'compras', claves: 'mod.proveedores pag.proveedores.listar', busqueda: { titulo: 'Hacer pedido', seccion: 'Proveedores', palabras: 'comprar surtir resurtir orden compra faltantes' }, pagina: () => import('./orders/PantallaPedidosProveedor') },
  { ruta: '/pedido-proveedor-detalle', titulo: 'Detalle pedido', modulo: 'compras', pagina: () => import('./orders/PantallaPedidoProveedor') },
]
