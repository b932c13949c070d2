import { avisarConexion, avisarFalla } from '#platform/anfitrion/avisoConexion'
import { conectarPuertos } from '#platform/anfitrion/conectarPuertos'
import { PermisosNavegador } from '#platform/anfitrion/PermisosNavegador'
import { SistemaNavegador } from '#platform/anfitrion/SistemaNavegador'
import { vidaPagina } from '#platform/anfitrion/vidaPagina'
import { instalarPlataforma } from '#platform/Plataforma'

const claveLlave = 'llave'

/** What the program was started with, and the secret, which leaves the address bar at once. */
function leerDireccion() {
  const argumentos = new URLSearchParams(location.search).getAll('arg')
  const secundaria = argumentos.includes('--pantalla-cliente')
  // Behind "#" stands the secret at the first opening, and the page on screen from there on.
  const ruta = location.hash.startsWith('#/') ? location.hash : ''
  const llave = (!ruta && location.hash.slice(1)) || localStorage.getItem(claveLlave) || ''
  // A link opens once; the customer's window stays what it is when it is loaded again.
  history.replaceState(history.state, '', secundaria ? `/${location.search}` : `/${ruta}`)
  return { argumentos, secundaria, llave }
}

async function principal() {
  // Its code loads while the connection is made.
  const app = import('#app/iniciar')
  const { argumentos, secundaria, llave } = leerDireccion()
  const { conexion, maquina, ...puertos } = await conectarPuertos({
    origen: location.origin,
    llave,
    secundaria,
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
