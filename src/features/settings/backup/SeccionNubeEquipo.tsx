import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { Seccion } from '#ui/pages/Seccion'
import { EstadoNubeEquipo } from './EstadoNubeEquipo'
import { InterruptorMetricas } from './InterruptorMetricas'

const Contenido = observer(() => {
  const nube = useControlador('EstadoNubeEquipo', () => new EstadoNubeEquipo())
  return (
    <Seccion
      titulo="Respaldo en la nube"
      subtitulo="Catálogo y clientes de este equipo."
      icono="cloud_outlined"
    >
      <div>
        <strong>{nube.etiqueta}</strong>
        <div>{nube.estadoRespaldo}</div>
        <div>{nube.espacio}</div>
      </div>
      {nube.puedeRespaldar && (
        <Boton etiqueta="Respaldar en la nube" icono="cloud_upload_outlined" alPresionar={nube.respaldar} />
      )}
      {nube.ofreceRestaurar && (
        <Boton
          etiqueta="Restaurar desde la nube"
          icono="cloud_download_outlined"
          alPresionar={nube.restaurar}
        />
      )}
      <InterruptorMetricas />
    </Seccion>
  )
})

/** Only an account has a cloud. */
export const SeccionNubeEquipo = observer(() => (buscar('EstadoSesion').token ? <Contenido /> : null))
