/**
 * Keeps, for each kind of sync operation, the label that the user reads, its place in the sending
 * order and, for some, the local table with its document. The exported functions all look an
 * operation up through `de` and each settles what a missing entry means. An unlisted name
 * therefore never fails: it gets the caller's title or a general label, the priority 99 and no
 * table. The list is constant, so the calls need no order among themselves.
 */
interface TipoOperacion {
  /** Shown to the user. */
  nombre: string
  /** Lower ones are sent first. */
  prioridad: number
  /** Holds the operation's document on this device. */
  tabla?: string
}

/**
 * Serves two cases: operations that are listed without a label of their own, such as
 * 'renta.equipo', and unlisted ones that come without a title.
 */
const OTRA = 'Operación pendiente'

/** Records have a name at their store, and need a row here only to be sent before others. */
const tipos: Record<string, TipoOperacion> = {
  'nube.recuperar': { nombre: 'Lo que la nube había perdido', prioridad: 1 },
  'sucursal.guardar': { nombre: 'Datos de sucursal', prioridad: 4 },
  'sucursal.borrar': { nombre: 'Baja de sucursal', prioridad: 90 },
  'configuracion.negocio': { nombre: 'Datos del negocio', prioridad: 5 },
  'articulo.crear': { nombre: 'Alta de artículo', prioridad: 10 },
  'articulo.actualizar': { nombre: 'Edición de artículo', prioridad: 11 },
  // A sale waits for no price list; the products that it names overtake the others with it.
  'articulo.importar': { nombre: 'Importación de artículos', prioridad: 70 },
  'articulo.eliminar': { nombre: 'Baja de artículo', prioridad: 11 },
  'catalogo.orden': { nombre: 'Departamentos y etiquetas', prioridad: 9 },
  'vehiculo_catalogo.guardar': { nombre: 'Catálogo vehicular', prioridad: 9 },
  'grupo_compatibilidad.guardar': { nombre: 'Grupo de compatibilidad', prioridad: 9 },
  'producto_relacionado.guardar': { nombre: 'Productos relacionados', prioridad: 12 },
  'producto_relacionado.borrar': { nombre: 'Productos relacionados', prioridad: 12 },
  'venta_perdida.guardar': { nombre: 'Venta perdida', prioridad: 45 },
  'venta_perdida.borrar': { nombre: 'Venta perdida', prioridad: 45 },
  'cliente.crear': { nombre: 'Alta de cliente', prioridad: 12 },
  'cliente.actualizar': { nombre: 'Edición de cliente', prioridad: 13 },
  'ahorro.mover': { nombre: 'Ahorro', prioridad: 40 },
  'cliente.cargo': { nombre: 'Cargo en la cinta', prioridad: 30 },
  'cliente.eliminar': { nombre: 'Baja de cliente', prioridad: 13 },
  'proveedor.guardar': { nombre: 'Datos de proveedor', prioridad: 12 },
  'proveedor.borrar': { nombre: 'Baja de proveedor', prioridad: 13 },
  'presentacion.sync': { nombre: OTRA, prioridad: 14 },
  'renta.equipo': { nombre: OTRA, prioridad: 15 },
  'jornada.empleado.guardar': { nombre: 'Empleado de jornada', prioridad: 16 },
  'checada.guardar': { nombre: 'Checada', prioridad: 17 },
  'checada.borrar': { nombre: 'Checada eliminada', prioridad: 17 },
  'preventa.sync': { nombre: OTRA, prioridad: 18 },
  'despacho.sync': { nombre: 'Nota de despacho', prioridad: 19 },
  'cotizacion.guardar': { nombre: 'Cotización', prioridad: 20 },
  'cotizacion.cancelar': { nombre: 'Cancelar cotización', prioridad: 21 },
  'venta.crear': { nombre: 'Venta', prioridad: 20 },
  'venta.confirmar': { nombre: 'Confirmar venta', prioridad: 21 },
  'venta.cancelar': { nombre: 'Cancelar venta', prioridad: 22 },
  'apartado.sync': { nombre: 'Apartado', prioridad: 23 },
  'envase.guardar': { nombre: 'Datos de envase', prioridad: 14 },
  'envase.borrar': { nombre: 'Baja de envase', prioridad: 25 },
  'envase.sync': { nombre: 'Movimiento de envase', prioridad: 24 },
  'patio.entrega': { nombre: OTRA, prioridad: 25 },
  'lote.sync': { nombre: 'Lote de mercancía', prioridad: 25 },
  'renta.contrato': { nombre: OTRA, prioridad: 26 },
  'pedido.especial': { nombre: OTRA, prioridad: 27 },
  'taller.orden': { nombre: OTRA, prioridad: 28 },
  'consignacion.sync': { nombre: 'Consignación', prioridad: 29 },
  'venta.abono': { nombre: 'Abono', prioridad: 30, tabla: 'abono_local' },
  'venta.liquidar': { nombre: 'Liquidación', prioridad: 31, tabla: 'abono_local' },
  'venta.ajustar_saldo': { nombre: 'Ajuste de saldo', prioridad: 32, tabla: 'abono_local' },
  'venta.factura': { nombre: 'Factura', prioridad: 32 },
  'venta.devolver': { nombre: 'Devolución de venta', prioridad: 33, tabla: 'devolucion_local' },
  'ingreso.crear': { nombre: 'Ingreso de mercancía', prioridad: 40, tabla: 'ingreso_local' },
  'ingreso.cancelar': { nombre: 'Cancelar ingreso', prioridad: 41 },
  'proveedor.devolucion': { nombre: 'Devolución a proveedor', prioridad: 41, tabla: 'devolucion_local' },
  'proveedor.pago': { nombre: 'Pago a proveedor', prioridad: 41 },
  'proveedor.ajuste': { nombre: 'Ajuste de deuda a proveedor', prioridad: 41 },
  'serie.guardar': { nombre: 'Números de serie', prioridad: 45 },
  'pedido.guardar': { nombre: 'Pedido a proveedor', prioridad: 41 },
  'inventario.ajuste': { nombre: 'Ajuste de inventario', prioridad: 42, tabla: 'ajuste_local' },
  'inventario.conteo': { nombre: 'Conteo', prioridad: 43, tabla: 'conteo_local' },
  'inventario.traspaso': { nombre: 'Traspaso entre sucursales', prioridad: 44, tabla: 'traspaso_local' },
  'caja.movimiento': { nombre: 'Movimiento de caja', prioridad: 50, tabla: 'caja_mov_local' },
  'caja.entrega': { nombre: 'Entrega de caja', prioridad: 51, tabla: 'entrega_local' },
  'caja.corte': { nombre: 'Corte de caja', prioridad: 60, tabla: 'corte_local' },
}

/**
 * `Object.hasOwn` keeps inherited names out: `tipos['toString']` would hand back a function where
 * a `TipoOperacion` is promised. The callers rely on undefined for whatever isn't listed. In
 * `nombreOperacion` a listed label wins over `titulo`, even when that label is the general one;
 * `titulo` counts only for unlisted operations, and an empty one falls through to `OTRA`.
 */
const de = (op: string): TipoOperacion | undefined => (Object.hasOwn(tipos, op) ? tipos[op] : undefined)

/** `titulo`: what its record is called. */
export const nombreOperacion = (op: string, titulo = ''): string => de(op)?.nombre ?? (titulo || OTRA)
/**
 * 99 lies above the highest listed priority, the 90 of 'sucursal.borrar', so unlisted operations
 * come after all listed ones. The numbers put what others build on first: 'articulo.crear' (10)
 * goes before 'venta.crear' (20), and that before 'venta.abono' (30). Likewise 'caja.corte' (60)
 * follows 'caja.movimiento' (50) and 'caja.entrega' (51). Equal numbers, as 'articulo.actualizar'
 * and 'articulo.eliminar' with 11, settle no order between the two. A new entry has to fit between
 * what it needs and what needs it.
 */
export const prioridadOperacion = (op: string): number => de(op)?.prioridad ?? 99
/**
 * Undefined has two meanings here: the operation isn't listed, or it is listed without a table, as
 * 'venta.crear'. The table doesn't lead back to one operation either, since 'venta.abono',
 * 'venta.liquidar' and 'venta.ajustar_saldo' share 'abono_local', and 'venta.devolver' shares
 * 'devolucion_local' with 'proveedor.devolucion'.
 */
export const tablaLocalDeOperacion = (op: string): string | undefined => de(op)?.tabla
