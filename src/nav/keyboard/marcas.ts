// Every control spreads its marks onto the element that takes the click (a field: onto its <input>): {...marca('boton', 'Guardar', 'save_rounded')}

/** What a control is to somebody who works with the keyboard. */
export type TipoControl =
  | 'campoTexto'
  | 'buscador'
  | 'boton'
  | 'botonPrimario'
  | 'botonIcono'
  | 'fab'
  | 'interruptor'
  | 'casilla'
  | 'desplegable'
  | 'tarjeta'

/** Its action is the element's own: a click, or the focus for a field. */
export function marca(tipo: TipoControl, etiqueta: string, icono?: string) {
  return { 'data-control': tipo, 'data-etiqueta': etiqueta, 'data-icono-control': icono }
}
