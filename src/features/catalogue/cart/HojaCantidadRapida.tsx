import { styled } from '@mui/material/styles'
import { Boton } from '#ui/campos/Boton'
import { MarcoDialogo } from '#ui/dialogos/MarcoDialogo'
import { formatearDinero } from '#ui/textos/formato'
import type { Articulo } from '../Articulo'
import { precioConIva } from '../precios'

const Botones = styled('div')({ display: 'flex', flexWrap: 'wrap', gap: 10, justifyContent: 'center' })

interface PropsHoja {
  articulo: Articulo
  cerrar: (unidades?: number) => void
}

/** Several units at once, without a keyboard. */
export const HojaCantidadRapida = ({ articulo, cerrar }: PropsHoja) => (
  <MarcoDialogo
    titulo="Cantidad rápida"
    subtitulo={`${articulo.nombre} · ${formatearDinero(precioConIva(articulo.precioVenta))} c/IVA`}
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
