/*
 * Lays out the cable label page as three tabs that share one controller, so a label picked in the
 * history turns up in the design form. The badge shows the progress of a running job, else the
 * printer's name, else that there is none.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { useControlador } from '#nav/routes/pagina'
import { Pestanas } from '#ui/pages/Pestanas'
import { EtiquetaEstado } from '#ui/text/EtiquetaEstado'
import { ControladorRotulos } from './ControladorRotulos'
import { PestanaDisenar } from './design/PestanaDisenar'
import { PestanaHistorial } from './history/PestanaHistorial'
import { PestanaImpresora } from './printer/PestanaImpresora'

/** Flag labels for cables, on a small printer by Bluetooth. */
export default observer(function PantallaRotulos() {
  const de = useControlador('ControladorRotulos', () => new ControladorRotulos())
  // Read while the observer renders, so that badge and icon follow the connection.
  const { impresora } = de.niimbot
  // Connected while the page is open, it leads nobody away from where he is.
  const [inicial] = useState(() => (de.niimbot.ultima ? 'disenar' : 'impresora'))
  // The clave values below are the same words that ControladorRotulos hands to irA to switch tabs;
  // rename them in both places.
  return (
    <Pestanas
      titulo="Etiquetas de cable"
      icono="cable"
      inicial={inicial}
      aviso={
        <output style={{ display: 'flex', minWidth: 0 }}>
          <EtiquetaEstado
            texto={de.progreso || (impresora?.nombre ?? 'Sin impresora')}
            activa={Boolean(impresora)}
          />
        </output>
      }
      pestanas={[
        {
          clave: 'impresora',
          etiqueta: 'Impresora',
          icono: impresora ? 'bluetooth_connected' : 'bluetooth_disabled',
          contenido: () => <PestanaImpresora de={de} />,
        },
        {
          clave: 'disenar',
          etiqueta: 'Diseñar',
          icono: 'edit',
          contenido: () => <PestanaDisenar de={de} />,
        },
        {
          clave: 'historial',
          etiqueta: 'Historial',
          icono: 'history',
          contenido: () => <PestanaHistorial de={de} />,
        },
      ]}
    />
  )
})
