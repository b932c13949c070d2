/** Why stock changes by hand, in the order of the kardex; with the place that a reason has among those to choose from. */
const motivos: readonly { clave: string; etiqueta: string; salida?: number; entrada?: number }[] = [
  { clave: 'ROBO_HORMIGA', etiqueta: 'Robo hormiga', salida: 2 },
  { clave: 'MERMA', etiqueta: 'Merma', salida: 1 },
  { clave: 'DESECHO', etiqueta: 'Desecho', salida: 3 },
  { clave: 'NO_SIRVE', etiqueta: 'No sirve / dañado', salida: 4 },
  { clave: 'HALLAZGO', etiqueta: 'Hallazgo (sobrante)', entrada: 1 },
  { clave: 'CORRECCION', etiqueta: 'Corrección', salida: 5, entrada: 2 },
  { clave: 'CONTEO', etiqueta: 'Conteo físico', salida: 6, entrada: 3 },
  { clave: 'TRASPASO', etiqueta: 'Traspaso' },
  { clave: 'SALIDA_CINTA', etiqueta: 'Salida a cinta' },
  { clave: 'DEVOLUCION_CINTA', etiqueta: 'Devolución de cinta' },
  { clave: 'CONSIGNACION', etiqueta: 'Consignación' },
  { clave: 'CAMBIO', etiqueta: 'Cambio o devolución' },
  { clave: 'KIT', etiqueta: 'Venta en un kit' },
  { clave: 'RECLASIFICACION', etiqueta: 'Cambio de calidad' },
  { clave: 'OTRO', etiqueta: 'Otro', salida: 7, entrada: 4 },
]

/** What a reason is called; one that isn't known here shows as it is. */
export const motivoAjuste = (clave: string): string =>
  motivos.find(motivo => motivo.clave === clave)?.etiqueta ?? clave

/** The reasons to choose from when stock goes out or comes in. */
export const motivosDe = (direccion: 'salida' | 'entrada') =>
  motivos
    .filter(motivo => motivo[direccion])
    .sort((uno, otro) => uno[direccion]! - otro[direccion]!)
    .map(({ clave, etiqueta }) => ({ valor: clave, etiqueta }))

const TIPOS: Record<string, string> = {
  INICIAL: 'Existencia inicial',
  SALIDA_VENTA: 'Venta',
  CANCELACION_VENTA: 'Cancelación de venta',
  CAMBIO_VENTA: 'Cambio en la venta',
  INGRESO_COMPRA: 'Ingreso de mercancía',
  CANCELACION_COMPRA: 'Cancelación de ingreso',
  AJUSTE_MAS: 'Ajuste (entrada)',
  AJUSTE_MENOS: 'Ajuste (salida)',
  CORRECCION: 'Corrección al editar',
  DEVOLUCION_PROVEEDOR: 'Devolución a proveedor',
}

interface Movimiento {
  readonly tipo: string
  readonly motivo: string
}

/** Nobody has adjusted anything: the goods went somewhere, and the reason says where. */
const estanFuera = ({ motivo }: Movimiento) =>
  ['TRASPASO', 'SALIDA_CINTA', 'DEVOLUCION_CINTA', 'CAMBIO', 'CONSIGNACION', 'KIT'].includes(motivo)

/** What kind of movement it was … */
export const tipoMovimiento = (movimiento: Movimiento): string =>
  estanFuera(movimiento) ? motivoAjuste(movimiento.motivo) : (TIPOS[movimiento.tipo] ?? movimiento.tipo)

/** … and why, where that isn't said yet. */
export const motivoMovimiento = (movimiento: Movimiento): string =>
  estanFuera(movimiento) ? '' : motivoAjuste(movimiento.motivo)
