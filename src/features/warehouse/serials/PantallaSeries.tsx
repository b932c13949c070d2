import { AreaLista } from '#ui/lists/AreaLista'
import { Pestanas } from '#ui/pages/Pestanas'
import { BuscarSeries } from './BuscarSeries'
import { CapturaSeries } from './CapturaSeries'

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
            <AreaLista>
              <BuscarSeries />
            </AreaLista>
          ),
        },
        {
          clave: 'registrar',
          etiqueta: 'Registrar',
          icono: 'add',
          contenido: () => (
            <AreaLista style={{ overflowY: 'auto' }}>
              <CapturaSeries />
            </AreaLista>
          ),
        },
        {
          clave: 'vender',
          etiqueta: 'Ligar a venta',
          icono: 'point_of_sale_outlined',
          contenido: () => (
            <AreaLista style={{ overflowY: 'auto' }}>
              <CapturaSeries venta />
            </AreaLista>
          ),
        },
      ]}
    />
  )
}
