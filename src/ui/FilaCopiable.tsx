export interface PropsCopiable {
  etiqueta: string
  /** What is copied. */
  valor: string
  /** What is shown, where it isn't the value itself. */
  texto?: string
  icono?: string
}

/** A line of a detail page; a click copies its value. */
export function FilaCopiable(_props: PropsCopiable & { lineas?: number }) {
  return null
}
