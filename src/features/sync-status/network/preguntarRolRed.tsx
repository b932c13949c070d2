import { agregarPistaRouter } from '#data/lan/ClienteLan'
import type { ModoConexionRed } from '#data/lan/ConfigRedLocal'
import { puedeSerServidor } from '#data/lan/ServicioRedLocal'
import { recordarRutaPendiente } from '#nav/routes/guardias'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'
import { avisoExito } from '#ui/dialogs/avisos'
import { abrirDialogo, type Cerrar } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'

const CLAVE = 'onboarding.rol_red_local_v1'

type Eleccion = ModoConexionRed | 'ninguna'

function DialogoRolRed({ cerrar }: { cerrar: Cerrar<Eleccion> }) {
  const esPc = puedeSerServidor()
  const servidor = { etiqueta: 'Ser Servidor Local', alPresionar: () => cerrar('servidorLocal') }
  return (
    <MarcoDialogo
      titulo="¿Cómo trabaja este equipo?"
      cerrar={() => cerrar('ninguna')}
      cancelar="Ahora no (solo nube)"
      principal={{
        etiqueta: esPc ? 'Ser Estación LAN' : 'Conectar a Servidor',
        alPresionar: () => cerrar('estacionLan'),
      }}
      otras={esPc ? [servidor] : []}
    >
      <p style={{ marginTop: 0 }}>
        Elige el rol de este equipo (puedes cambiarlo después en Configuración → Red local).
      </p>
      <small>{agregarPistaRouter('')}</small>
    </MarcoDialogo>
  )
}

/** Asks once, after somebody signed in, what this device is for the others of the shop. */
export async function preguntarRolRed(): Promise<void> {
  const { preferencias } = plataforma()
  const red = buscarOpcional('ServicioRedLocal')
  if (!red || preferencias.leer(CLAVE) === true) return
  if (red.config.modo !== 'nubeDirecto') return preferencias.guardar(CLAVE, true)
  const modo = await abrirDialogo<Eleccion>(cerrar => <DialogoRolRed cerrar={cerrar} />)
  // Only an answer settles it.
  if (!modo) return
  await preferencias.guardar(CLAVE, true)
  if (modo === 'ninguna') return
  await red.guardar({ ...red.config, modo, ...(modo === 'estacionLan' && { claveLan: '' }) })
  recordarRutaPendiente('/configuracion-red-local')
  await avisoExito(
    modo === 'servidorLocal'
      ? 'Este equipo quedó como Servidor Local. Completa puerto y clave en Red local.'
      : 'Este equipo quedó como Estación. Indica la IP del Servidor Local.',
    { titulo: 'Red local' },
  )
}
