/*
 * Offers the VAT rates in a drop-down bound to the form of the editor, which handles the change
 * itself.
 */
import type { TasaIva } from '#business/price/precioConIva'
import { Desplegable } from '#ui/fields/Desplegable'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import type { EditorArticulo } from './EditorArticulo'

const TASAS: { valor: TasaIva; etiqueta: string }[] = [
  { valor: '16', etiqueta: '16 %' },
  { valor: '8', etiqueta: '8 % (región fronteriza)' },
  { valor: '0', etiqueta: '0 %' },
  { valor: 'exento', etiqueta: 'Exento' },
]

/**
 * alCambiar comes after the spread, so it wins over a handler of that name in campo.
 */
export const CampoTasaIva = ({ editor }: { editor: EditorArticulo }) => (
  <MarcoDeCampo de={editor.formulario} campo="tasaIva">
    {campo => <Desplegable {...campo} etiqueta="Tasa IVA" opciones={TASAS} alCambiar={editor.cambiarTasa} />}
  </MarcoDeCampo>
)
