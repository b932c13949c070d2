import { styled } from '@mui/material/styles'
import type { Articulo } from '#business/article/Articulo'
import { precioHoy } from '#business/price/precioHoy'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { formatearDinero } from '#ui/text/formato'

const Botones = styled('div')({ display: 'flex', flexWrap: 'wrap', gap: 10, justifyContent: 'center' })

interface PropsHoja {
  articulo: Articulo
  cerrar: (unidades?: number) => void
}

/** Several units at once, without a keyboard. */
export const HojaCantidadRapida = ({ articulo, cerrar }: PropsHoja) => (
  <MarcoDialogo
    titulo="Cantidad rápida"
    subtitulo={`${articulo.nombre} · ${formatearDinero(precioHoy(articulo).pagado)} c/IVA`}
    icono="add_shopping_cart"
    hoja
    cerrar={() => cerrar()}
  >
    <Botones>
      {[1, 2, 3, 5, 10].map(unidades => (
        <Boton
          key={unidades}
          variante="relleno"
          etiqueta={`+${unidades}`}
          alPresionar={() => cerrar(unidades)}
        />
      ))}
    </Botones>
  </MarcoDialogo>
)
