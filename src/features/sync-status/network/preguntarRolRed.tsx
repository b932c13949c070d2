import { when } from 'mobx'
import { agregarPistaRouter } from '#data/lan/ClienteLan'
import type { ModoConexionRed } from '#data/lan/ConfigRedLocal'
import { puedeSerServidor } from '#data/lan/ServicioRedLocal'
import { sinConexion } from '#data/sync/MonitorConexion'
import { recordarRutaPendiente } from '#nav/routes/guardias'
import { seLeOfrece } from '#nav/routes/lugares'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import type { Cerrar } from '#ui/dialogs/preguntas'
import { type ServidorConocido, servidorConocido } from './servidorCompartido'

const CLAVE = 'onboarding.rol_red_local_v1'
const MS_DE_AJUSTES = 5000

type Eleccion = ModoConexionRed | 'ninguna'

interface PropsDialogo {
  servidor: ServidorConocido | undefined
  cerrar: Cerrar<Eleccion>
}

/** Enter does what is likely: joins the server that there is, or leaves a till without one as it is. */
function DialogoRolRed({ servidor, cerrar }: PropsDialogo) {
  const esPc = puedeSerServidor()
  const sinRed = { etiqueta: 'Ahora no (solo nube)', alPresionar: () => cerrar('ninguna') }
  const unirse = {
    etiqueta: esPc ? 'Ser Estación LAN' : 'Conectar a Servidor',
    alPresionar: () => cerrar('estacionLan'),
  }
  const servir = esPc ? [{ etiqueta: 'Ser Servidor Local', alPresionar: () => cerrar('servidorLocal') }] : []
  return (
    <MarcoDialogo
      titulo="¿Cómo trabaja este equipo?"
      cerrar={() => cerrar('ninguna')}
      {...(servidor
        ? { principal: unirse, cancelar: sinRed.etiqueta, otras: servir }
        : { principal: sinRed, sinSalida: true, otras: [...servir, unirse] })}
    >
      {servidor && (
        <p style={{ marginTop: 0 }}>
          En tu tienda «{servidor.nombre}» ya es el Servidor Local: te faltará escribir su clave.
        </p>
      )}
      <p style={{ marginTop: 0 }}>
        Elige el rol de este equipo (puedes cambiarlo después en Configuración → Red local).
      </p>
      <small>{agregarPistaRouter('')}</small>
    </MarcoDialogo>
  )
}

/** Asks once, after somebody signed in, what this device is for the others of the shop. */
export async function preguntarRolRed(): Promise<void> {
  const { preferencias, sinRedLocal } = plataforma()
  const red = buscarOpcional('ServicioRedLocal')
  if (!red || sinRedLocal || preferencias.leer(CLAVE) === true) return
  if (red.config.modo !== 'nubeDirecto') return preferencias.guardar(CLAVE, true)
  // It is for whoever may set it up: he is asked when he signs in.
  if (!seLeOfrece('/configuracion-red-local')) return
  // Whoever has just signed in gets the settings of his business in a moment, and among them where its server is.
  await when(() => !sinConexion() && buscar('ServicioSincronizacion').conAjustes, {
    timeout: MS_DE_AJUSTES,
  }).catch(() => {})
  const servidor = servidorConocido()
  const modo = await abrirDialogo<Eleccion>(cerrar => <DialogoRolRed servidor={servidor} cerrar={cerrar} />)
  // Only an answer settles it.
  if (!modo) return
  await preferencias.guardar(CLAVE, true)
  if (modo === 'ninguna') return
  const { host: hostServidor = '', puerto = red.config.puerto } = servidor ?? {}
  await red.guardar({
    ...red.config,
    modo,
    ...(modo === 'estacionLan' && { claveLan: '', hostServidor, puerto }),
  })
  recordarRutaPendiente('/configuracion-red-local')
  const faltaClave = servidor && `Escribe la clave que muestra «${servidor.nombre}».`
  mostrarAviso(
    'Red local',
    modo === 'servidorLocal'
      ? 'Este equipo quedó como Servidor Local. Completa puerto y clave en Red local.'
      : `Este equipo quedó como Estación. ${faltaClave ?? 'Indica la IP del Servidor Local.'}`,
    { segundos: 8 },
  )
}
