import '#platform/suplirFaltas'
import type { EstadoBases } from '#platform/browser/hilo'
import { SIN_ALMACEN } from '#platform/browser/sinAlmacen'
import { avisarCaida, avisarConexion, avisarFalla, CLAVE_RELEVAR } from '#platform/host/avisoConexion'
import { instalarPlataforma } from '#platform/Plataforma'
import { recargar } from '#platform/recargar'

const puede = 'locks' in navigator && 'WebAssembly' in window && navigator.storage?.getDirectory !== undefined
// First of all: while the databases open, the program's code arrives.
const hilo = puede
  ? new Worker(new URL('./platform/browser/hilo.ts', import.meta.url), { type: 'module', name: 'bases' })
  : undefined
const programa = import('#app/iniciar')
const puertos = import('#platform/browser/conectarNavegador')

// A page that the browser keeps aside would keep the databases too, where nobody can take them from it.
window.addEventListener('pagehide', e => e.persisted && hilo?.terminate())
window.addEventListener('pageshow', e => e.persisted && location.reload())

const CLAVE_REINICIO = 'reinicio_ms'
const MS_ENTRE_REINICIOS = 60_000
let recargando = false

function alCambiar(estado: EstadoBases) {
  if (estado !== 'detenida') return avisarConexion(estado === 'lista' ? 'conectada' : estado)
  // All that fails until then says so.
  if (recargando) return
  // A new start gets the files again, and what was open is kept. If it doesn't help, the user decides.
  const antes = Number(sessionStorage.getItem(CLAVE_REINICIO))
  if (Date.now() - antes < MS_ENTRE_REINICIOS) return avisarConexion('detenida')
  sessionStorage.setItem(CLAVE_REINICIO, String(Date.now()))
  recargando = true
  recargar()
}

/** The program in a browser alone: on a phone, or wherever no host runs. */
async function principal() {
  if (!hilo)
    throw new Error(
      isSecureContext
        ? SIN_ALMACEN
        : 'Abre esta página con https: sin él, el navegador no deja guardar los datos de una tienda.',
    )
  const tomar = sessionStorage.getItem(CLAVE_RELEVAR) !== null
  sessionStorage.removeItem(CLAVE_RELEVAR)
  const { conectarNavegador } = await puertos
  instalarPlataforma(await conectarNavegador(hilo, { tomar, alCambiar }))
  const { iniciarApp } = await programa
  await iniciarApp(new URLSearchParams(location.search).getAll('arg'), avisarCaida)
}

principal().catch(avisarFalla)
