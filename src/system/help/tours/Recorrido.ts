/** What a tour hears of: the type of an operation that was saved here, or what a page says of the rest. */
type EventoRecorrido =
  | 'articulo.actualizar'
  | 'articulo.crear'
  | 'articulo.importar'
  | 'cliente.crear'
  | 'venta.abono'
  | 'venta.crear'
  | 'venta.liquidar'
  | 'corte_realizado'
  | 'datos_empresa_guardados'
  | 'impresora_configurada'
  | 'modulo_vavo_cambiado'
  | 'plantilla_descargada'
  | 'respaldo_completado'

export interface PasoRecorrido {
  clave: string
  titulo: string
  cuerpo: string
  /** A selector of the control that it points at. */
  ancla?: string
  /** Where that control is, if it isn't on screen by itself. */
  pagina?: string
  /** A tile of the home screen: nothing else there can be touched meanwhile. */
  enInicio?: boolean
  /** … but for this one, which leads to the same place. */
  tambien?: string
  /** Its control stands in a window. */
  sobreVentanas?: boolean
  /** Looked at several times a second: the user has done it, whichever way he took. */
  hecho?: () => boolean
  /** Or a page says so. */
  evento?: EventoRecorrido
}

/** A few steps that teach one task: on the real screens, or read one after the other. */
export interface Recorrido {
  id: string
  titulo: string
  ruta: string
  /** The row of that page which it is about. */
  ajuste?: string
  pasos: readonly PasoRecorrido[]
  /** Ends it, from any step but those on the way to the page. Without it the steps are only read. */
  fin?: readonly EventoRecorrido[]
  /** What its end is praised with. */
  hito?: string
  /** Whether there is anything to do it with, beside its page. */
  posible?: () => boolean
  icono: string
  color?: string
}
