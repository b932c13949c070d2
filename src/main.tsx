import { avisarConexion, avisarFalla, CLAVE_RELEVAR } from '#platform/anfitrion/avisoConexion'
import { conectarPuertos } from '#platform/anfitrion/conectarPuertos'
import { PermisosNavegador } from '#platform/anfitrion/PermisosNavegador'
import { SistemaNavegador } from '#platform/anfitrion/SistemaNavegador'
import { vidaPagina } from '#platform/anfitrion/vidaPagina'
import { instalarPlataforma } from '#platform/Plataforma'

const claveLlave = 'llave'
const claveVentana = 'ventana'

/** What the program was started with, and the secret, which leaves the address bar at once. */
function leerDireccion() {
  const argumentos = new URLSearchParams(location.search).getAll('arg')
  // Behind "#" stands the secret at the first opening, and the page on screen from there on.
  const ruta = location.hash.startsWith('#/') ? location.hash : ''
  const entregada = ruta ? '' : location.hash.slice(1)
  const llave = entregada || localStorage.getItem(claveLlave) || ''
  history.replaceState(history.state, '', `/${ruta}`)
  return { argumentos, llave, conLlave: entregada !== '' }
}

/** Which tab this is, and whether the user has just asked for it to be the one that works. */
function leerVentana() {
  const ventana = sessionStorage.getItem(claveVentana) ?? crypto.randomUUID()
  const pedida = sessionStorage.getItem(CLAVE_RELEVAR) !== null
  sessionStorage.setItem(claveVentana, ventana)
  sessionStorage.removeItem(CLAVE_RELEVAR)
  return { ventana, pedida }
}

async function principal() {
  // Its code loads while the connection is made.
  const app = import('#app/iniciar')
  const { argumentos, llave, conLlave } = leerDireccion()
  const { ventana, pedida } = leerVentana()
  const { conexion, maquina, ...puertos } = await conectarPuertos({
    origen: location.origin,
    llave,
    ventana,
    relevar: conLlave || pedida,
    alCambiarEstado: avisarConexion,
  })
  localStorage.setItem(claveLlave, conexion.llave)
  window.addEventListener('pagehide', () => conexion.cerrar())
  instalarPlataforma({
    ...puertos,
    vida: vidaPagina(),
    sistema: new SistemaNavegador(maquina),
    permisos: new PermisosNavegador(),
  })
  const { iniciarApp } = await app
  await iniciarApp(argumentos)
}

// A page that the browser kept aside comes back without its line to the host.
window.addEventListener('pageshow', e => e.persisted && location.reload())
// A new address for the same window differs only behind its "#".
window.addEventListener('hashchange', () => location.hash.startsWith('#/') || location.reload())
principal().catch(avisarFalla)
