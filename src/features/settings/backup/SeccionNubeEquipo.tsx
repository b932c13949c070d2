import { observer } from 'mobx-react-lite'
import { cumple } from '#nav/access/permisos'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { Interruptor } from '#ui/fields/Interruptor'
import { Seccion } from '#ui/pages/Seccion'
import { EstadoNubeEquipo } from './EstadoNubeEquipo'
import { permitirMetricas, seEnvianMetricas } from './enviarMetricasCatalogo'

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
      {(nube.puedeRestaurar || (nube.nivel === 'ligera' && !nube.esPrincipal)) && (
        <Boton
          etiqueta="Restaurar desde la nube"
          icono="cloud_download_outlined"
          alPresionar={nube.restaurar}
        />
      )}
      {cumple({ claves: '' }) && (
        <Interruptor
          etiqueta="Mejorar catálogo sugerido"
          detalle="Al respaldar, manda nombres, códigos y costos de tus productos (sin precios de venta ni clientes)."
          valor={seEnvianMetricas()}
          alCambiar={permitirMetricas}
        />
      )}
    </Seccion>
  )
})

/** Only an account has a cloud. */
export const SeccionNubeEquipo = observer(() => (buscar('EstadoSesion').token ? <Contenido /> : null))
