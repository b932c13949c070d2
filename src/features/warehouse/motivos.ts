/** Why stock changes otherwise than by a sale or a receipt. */
interface Motivo {
  readonly clave: string
  readonly etiqueta: string
  /** Its place among the reasons to choose from. */
  readonly salida?: number
  readonly entrada?: number
  /** Nobody has adjusted anything: the goods went somewhere, or came from there, and this says where. */
  readonly estanFuera?: true
}

/** In the order of the kardex. */
const motivos: readonly Motivo[] = [
  { clave: 'ROBO_HORMIGA', etiqueta: 'Robo hormiga', salida: 2 },
  { clave: 'MERMA', etiqueta: 'Merma', salida: 1 },
  { clave: 'DESECHO', etiqueta: 'Desecho', salida: 3 },
  { clave: 'NO_SIRVE', etiqueta: 'No sirve / dañado', salida: 4 },
  { clave: 'HALLAZGO', etiqueta: 'Hallazgo (sobrante)', entrada: 1 },
  { clave: 'CORRECCION', etiqueta: 'Corrección', salida: 5, entrada: 2 },
  { clave: 'CONTEO', etiqueta: 'Conteo físico', salida: 6, entrada: 3 },
  { clave: 'TRASPASO', etiqueta: 'Traspaso', estanFuera: true },
  { clave: 'SALIDA_CINTA', etiqueta: 'Salida a cinta', estanFuera: true },
  { clave: 'DEVOLUCION_CINTA', etiqueta: 'Devolución de cinta', estanFuera: true },
  { clave: 'CONSIGNACION', etiqueta: 'Consignación', estanFuera: true },
  { clave: 'CAMBIO', etiqueta: 'Cambio o devolución', estanFuera: true },
  { clave: 'KIT', etiqueta: 'Venta en un kit', estanFuera: true },
  { clave: 'RECLASIFICACION', etiqueta: 'Cambio de calidad' },
  { clave: 'OTRO', etiqueta: 'Otro', salida: 7, entrada: 4 },
]

const buscarMotivo = (clave: string) => motivos.find(motivo => motivo.clave === clave)

/** What a reason is called; one that isn't known here shows as it is. */
export const motivoAjuste = (clave: string): string => buscarMotivo(clave)?.etiqueta ?? clave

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

const estanFuera = ({ motivo }: Movimiento) => buscarMotivo(motivo)?.estanFuera

/** What kind of movement it was … */
export const tipoMovimiento = (movimiento: Movimiento): string =>
  estanFuera(movimiento) ? motivoAjuste(movimiento.motivo) : (TIPOS[movimiento.tipo] ?? movimiento.tipo)

/** … and why, where that isn't said yet. */
export const motivoMovimiento = (movimiento: Movimiento): string =>
  estanFuera(movimiento) ? '' : motivoAjuste(movimiento.motivo)
