/*
 * Draws the cost field of the article form, with a switch that says whether the amount includes
 * VAT. The values live in the form of the editor; label and hint follow them.
 */
import { observer } from 'mobx-react-lite'
import { ivaDeCompra } from '#business/price/precioConIva'
import { InterruptorConIva } from '#ui/fields/InterruptorConIva'
import { Campo } from '#ui/forms/Campo'
import { formatearDinero } from '#ui/text/formato'
import type { EditorArticulo } from './EditorArticulo'
import { margenDe } from './revisarArticulo'

/** What the supplier takes for one, with VAT or without. */
export const CampoCosto = observer(({ editor }: { editor: EditorArticulo }) => {
  const { formulario: f } = editor
  const { datos } = f
  // The cost without VAT. The hint shows it only when the amount was typed with VAT and the rate
  // is above zero, since otherwise both are the same.
  const { costo } = margenDe(datos)
  return (
    <Campo
      de={f}
      campo="costo"
      etiqueta={`Costo ${editor.porKilo}${datos.costoConIva ? 'con' : 'sin'} IVA`}
      pista="Lo que pagas al proveedor"
      tipo="dinero"
      ayuda={
        datos.costoConIva && costo && ivaDeCompra(datos) > 0
          ? `Se guarda ${formatearDinero(costo)} sin IVA`
          : undefined
      }
      final={
        <InterruptorConIva conIva={datos.costoConIva} alCambiar={() => editor.alternarIva('costoConIva')} />
      }
    />
  )
})
