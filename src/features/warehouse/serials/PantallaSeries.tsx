import { styled } from '@mui/material/styles'
import { Pestanas } from '#ui/pages/Pestanas'
import { BuscarSeries } from './BuscarSeries'
import { CapturaSeries } from './CapturaSeries'

const Contenido = styled('div')({
  display: 'flex',
  flexDirection: 'column',
  flex: '1 1 0',
  minHeight: 0,
  padding: '10px 16px 0',
  overflowY: 'auto',
})

/** Units that are known by their number. */
export default function PantallaSeries() {
  return (
    <Pestanas
      titulo="Números de serie"
      icono="pin_outlined"
      pestanas={[
        {
          clave: 'buscar',
          etiqueta: 'Buscar',
          icono: 'search',
          contenido: () => (
            <Contenido>
              <BuscarSeries />
            </Contenido>
          ),
        },
        {
          clave: 'registrar',
          etiqueta: 'Registrar',
          icono: 'add',
          contenido: () => (
            <Contenido>
              <CapturaSeries />
            </Contenido>
          ),
        },
        {
          clave: 'vender',
          etiqueta: 'Ligar a venta',
          icono: 'point_of_sale_outlined',
          contenido: () => (
            <Contenido>
              <CapturaSeries venta />
            </Contenido>
          ),
        },
      ]}
    />
  )
}
