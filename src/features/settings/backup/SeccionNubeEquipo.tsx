/*
 * Shows the state of the cloud backup in settings, in one of three outcomes taken from the
 * session. A session with a token gets the backup's texts and buttons, read from one controller.
 * Without a token, a linked account gets nothing, and otherwise a card says that the data stay on
 * the devices and may offer the way to an account.
 */
import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { abrirCuenta, caminoACuenta } from '#ui/pages/caminoACuenta'
import { Seccion } from '#ui/pages/Seccion'
import { EstadoNubeEquipo } from './EstadoNubeEquipo'
import { InterruptorMetricas } from './InterruptorMetricas'

const Contenido = observer(() => {
  const nube = useControlador('EstadoNubeEquipo', () => new EstadoNubeEquipo())
  // Both buttons get their method detached from nube, so respaldar and restaurar must work without
  // a receiver. InterruptorMetricas is mounted without a condition because it decides by itself
  // whether to appear.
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
const SinCuenta = () => {
  // Without a text there is no button, and the session's user is not even read. An idUsuario of 0
  // still gets the button; -1 does not.
  const { textoBoton } = caminoACuenta()
  // A seller of this till has no account to come in with.
  const puedeEntrar = textoBoton && buscar('EstadoSesion').usuarioActual.idUsuario >= 0
  return (
    <Seccion titulo="Respaldo en la nube" icono="cloud_off_outlined">
      <div>
        <strong>Local (sin cuenta)</strong>
        <div>Sin cuenta en la nube, todo se queda en tus equipos.</div>
      </div>
      {puedeEntrar && <Boton etiqueta={textoBoton} icono="login" alPresionar={abrirCuenta} />}
    </Seccion>
  )
}

/** A business whose account is closed here has its backups all the same; where they stand nobody can ask. */
export const SeccionNubeEquipo = observer(() => {
  // The token goes first: a linked account with an open session must reach its buttons, and the
  // check below would hide them.
  if (buscar('EstadoSesion').token) return <Contenido />
  return buscar('EstadoAcceso').cuentaLigada ? null : <SinCuenta />
})
