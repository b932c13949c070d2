/*
 * Renders the editor's fields for cost, margin and wholesale price, and the switches for
 * reinvesting the profit and for staying out of the best-seller ranking. Two values worked out
 * from the form's data decide what is shown: whether cost may appear at all, and whether a
 * wholesale price has been typed. The fields write to the form, and the section follows as an
 * observer.
 */
import { observer } from 'mobx-react-lite'
import { seVeCosto } from '#business/article/visibilidad'
import { Interruptor } from '#ui/fields/Interruptor'
import { Campo } from '#ui/forms/Campo'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { Seccion } from '#ui/pages/Seccion'
import { CampoCosto } from './CampoCosto'
import { Pareja } from './CamposPrincipales'
import type { EditorArticulo } from './EditorArticulo'
import { AvisoGanancia, Margen } from './Margen'

/** What it cost, what it earns, and what those pay who take many. */
export const SeccionPrecios = observer(({ editor }: { editor: EditorArticulo }) => {
  const { formulario: f } = editor
  const { datos } = f
  // Everything that tells of the cost hangs on this: the cost, the margin, the reinvestment switch
  // and the warning about profit. Showing only the margin would already let someone without the
  // right work out the cost.
  const conCosto = !datos.esServicio && seVeCosto()
  // Governs only the two help texts. Spaces alone count as nothing typed, but a typed '0' counts
  // as a price.
  const conMayoreo = datos.precioMayoreo.trim() !== ''
  return (
    <Seccion titulo={datos.esServicio ? 'Precio' : 'Precios y margen'} icono="sell_outlined">
      {conCosto && (
        <>
          <CampoCosto editor={editor} />
          <Margen datos={datos} />
        </>
      )}
      <Pareja>
        <Campo
          de={f}
          campo="precioMayoreo"
          etiqueta={`Precio mayoreo ${datos.conIva ? 'con' : 'sin'} IVA`}
          tipo="dinero"
          pista="Opcional"
          ayuda={conMayoreo && 'Si la cantidad en venta llega a la mínima, el PU baja solo a este precio.'}
        />
        <Campo
          de={f}
          campo="cantidadMinMayoreo"
          etiqueta="Cantidad mínima mayoreo"
          pista="Ej. 10"
          tipo="decimal"
          ayuda={conMayoreo && 'Piezas de la línea para aplicar el precio mayoreo.'}
        />
      </Pareja>
      {conCosto && (
        <MarcoDeCampo de={f} campo="separarGananciaInventario">
          {campo => (
            <Interruptor
              {...campo}
              etiqueta="Separar ganancia a reinversión"
              detalle="Al vender, la utilidad alimenta bolsas de reinversión"
            />
          )}
        </MarcoDeCampo>
      )}
      {conCosto && <AvisoGanancia datos={datos} />}
      <MarcoDeCampo de={f} campo="excluirMasVendidos">
        {campo => (
          <Interruptor
            {...campo}
            etiqueta="Excluir del ranking de más vendidos"
            detalle="Útil para cable por metro u otros consumibles que distorsionan el top"
          />
        )}
      </MarcoDeCampo>
    </Seccion>
  )
})
