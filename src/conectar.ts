import {
  avisarCaida,
  avisarConexion,
  avisarFalla,
  CLAVE_RELEVAR,
  volverACargar,
} from '#platform/host/avisoConexion'
import { bluetoothNavegador } from '#platform/host/bluetoothNavegador'
import { conectarPuertos } from '#platform/host/conectarPuertos'
import { NotificacionesNavegador } from '#platform/host/NotificacionesNavegador'
import { PermisosNavegador } from '#platform/host/PermisosNavegador'
import { SistemaNavegador } from '#platform/host/SistemaNavegador'
import { ubicacionNavegador } from '#platform/host/ubicacionNavegador'
import { vidaPagina } from '#platform/host/vidaPagina'
import { instalarPlataforma } from '#platform/Plataforma'

const claveVentana = 'ventana'

/** Which tab this is, and whether the user has just asked for it to be the one that works. */
function leerVentana() {
  const ventana = sessionStorage.getItem(claveVentana) ?? crypto.randomUUID()
  const pedida = sessionStorage.getItem(CLAVE_RELEVAR) !== null
  sessionStorage.setItem(claveVentana, ventana)
  sessionStorage.removeItem(CLAVE_RELEVAR)
  return { ventana, pedida }
}

/** The secret stays in the address until it has done its work, for a page that is loaded again before. */
function limpiarDireccion() {
  const ruta = location.hash.startsWith('#/') ? location.hash : ''
  history.replaceState(history.state, '', `/${ruta}`)
}

/** How the program was called. */
interface Llamada {
  argumentos: readonly string[]
  llave: string
  conLlave: boolean
}

type Programa = Promise<typeof import('#app/iniciar')>

/** Connects this page with the host, and starts the program as soon as its code is there too. */
export const conectar = (llamada: Llamada, programa: Programa) =>
  principal(llamada, programa).catch(avisarFalla)

async function principal({ argumentos, llave, conLlave }: Llamada, programa: Programa) {
  const { ventana, pedida } = leerVentana()
  const { conexion, maquina, ...puertos } = await conectarPuertos({
    origen: location.origin,
    llave,
    ventana,
    relevar: conLlave || pedida,
    alCambiarEstado(estado, llave) {
      // At once: who has to try again has used up his ticket.
      if (estado === 'conectada') localStorage.setItem('llave', llave)
      if (estado !== 'conectando') limpiarDireccion()
      // The page before this one was let in as it was being loaded again: its key is here.
      if (estado === 'rechazada' && conLlave && localStorage.getItem('llave')) return volverACargar()
      avisarConexion(estado)
    },
  })
  window.addEventListener('pagehide', () => conexion.cerrar())
  instalarPlataforma({
    ...puertos,
    ble: bluetoothNavegador(),
    vida: vidaPagina(),
    sistema: new SistemaNavegador(maquina),
    permisos: new PermisosNavegador(),
    ubicacion: ubicacionNavegador,
    notificaciones: new NotificacionesNavegador(),
  })
  const { iniciarApp } = await programa
  await iniciarApp(argumentos, avisarCaida)
}
