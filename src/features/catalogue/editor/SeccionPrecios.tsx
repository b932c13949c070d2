import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { seVeCosto } from '#business/article/visibilidad'
import { Interruptor } from '#ui/fields/Interruptor'
import { Campo } from '#ui/forms/Campo'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { Seccion } from '#ui/pages/Seccion'
import { formatearDinero } from '#ui/text/formato'
import { CampoCosto } from './CampoCosto'
import { Pareja } from './CamposPrincipales'
import type { DatosArticulo } from './DatosArticulo'
import type { EditorArticulo } from './EditorArticulo'
import { gananciaEnRiesgo, margenDe } from './revisarArticulo'

const Renglon = styled('p')(({ theme: { palette } }) => ({
  margin: 0,
  fontSize: 14,
  fontVariantNumeric: 'tabular-nums',
  '&.gana': { color: palette.mode === 'dark' ? '#4ade80' : '#15803d', fontWeight: 600 },
  '&.pierde': { color: palette.error.main, fontWeight: 600 },
  '&.aviso': { color: palette.mode === 'dark' ? '#fbbf24' : '#b45309' },
}))

function Margen({ datos }: { datos: DatosArticulo }) {
  const { ganancia, costo = 0, venta } = margenDe(datos)
  if (!venta) return null
  if (ganancia === undefined)
    return (
      <Renglon className="aviso">
        Sin costo de compra: no hay margen completo. Este artículo no entra en los cálculos de ganancia.
      </Renglon>
    )
  // Shops reckon it either way, and 30 % of one isn't 30 % of the other.
  const parte = (de: number) => `${Math.round((ganancia / de) * 100)}%`
  const clase = ganancia > 0 ? 'gana' : ganancia < 0 ? 'pierde' : undefined
  return (
    <Renglon className={clase} role="status">
      Margen de ganancia: {formatearDinero(ganancia)} ({parte(costo)} del costo, {parte(venta)} del precio)
    </Renglon>
  )
}

/** What it cost, what it earns, and what those pay who take many. */
export const SeccionPrecios = observer(({ editor }: { editor: EditorArticulo }) => {
  const { formulario: f } = editor
  const { datos } = f
  const conCosto = !datos.esServicio && seVeCosto()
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
        />
        <Campo
          de={f}
          campo="cantidadMinMayoreo"
          etiqueta="Cantidad mínima mayoreo"
          pista="Ej. 10"
          tipo="decimal"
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
      {conCosto && margenDe(datos).ganancia !== undefined && gananciaEnRiesgo(datos) && (
        <Renglon className="aviso">
          Aviso: separar ganancia está activo pero el margen es ≤ 0. Ajusta precios o desactiva la opción
          antes de guardar.
        </Renglon>
      )}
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
