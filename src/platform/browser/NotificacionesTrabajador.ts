import { NotificacionesNavegador, opcionesDe } from '../host/NotificacionesNavegador'
import type { AvisoEquipo, AvisoPlaneado, AvisosSinPrograma } from '../Notificaciones'

/** As the service worker finds them, too. */
const PLAN = 'recordatorios'
const HORA_MS = 3_600_000

interface Plan {
  pendientes: readonly AvisoPlaneado[]
  mostrados: readonly string[]
}

/** Only for installed programs, and only in some browsers. */
interface ConDespertador {
  periodicSync?: { register(nombre: string, opciones: { minInterval: number }): Promise<void> }
}

const direccion = () => new URL(PLAN, document.baseURI).href

async function leerPlan(): Promise<Plan> {
  const guardado = await (await caches.open(PLAN)).match(direccion())
  return guardado ? guardado.json() : { pendientes: [], mostrados: [] }
}

const guardarPlan = async (plan: Plan) =>
  (await caches.open(PLAN)).put(direccion(), new Response(JSON.stringify(plan)))

async function registroActivo(): Promise<ServiceWorkerRegistration | undefined> {
  const registro = await navigator.serviceWorker?.getRegistration()
  return registro?.active ? registro : undefined
}

const sinPrograma: AvisosSinPrograma = {
  async planear(pendientes) {
    const registro = (await registroActivo()) as (ServiceWorkerRegistration & ConDespertador) | undefined
    if (!registro) return
    await guardarPlan({ pendientes, mostrados: (await leerPlan()).mostrados })
    // Refused where the program isn't installed: then it reminds only while it is open.
    await registro.periodicSync?.register(PLAN, { minInterval: HORA_MS }).catch(() => {})
  },
  async tomarMostrados() {
    const { pendientes, mostrados } = await leerPlan()
    if (mostrados.length) await guardarPlan({ pendientes, mostrados: [] })
    return mostrados
  },
}

/** Those that the service worker shows: a phone knows no others, and they outlive the page. */
export class NotificacionesTrabajador extends NotificacionesNavegador {
  /** A page inside of another program, as a chat's, has no service worker at all. */
  readonly sinPrograma =
    'serviceWorker' in navigator && 'periodicSync' in ServiceWorkerRegistration.prototype
      ? sinPrograma
      : undefined

  constructor() {
    super()
    navigator.serviceWorker?.addEventListener('message', ({ data }) => {
      if (typeof data?.tocada === 'string') this.tocar(data.tocada)
    })
  }

  override async quitarTodas() {
    await super.quitarTodas()
    const registro = await registroActivo()
    for (const puesta of (await registro?.getNotifications()) ?? []) puesta.close()
  }

  protected override async poner(aviso: AvisoEquipo) {
    const registro = await registroActivo()
    if (!registro) return super.poner(aviso)
    await registro.showNotification(aviso.titulo, opcionesDe(aviso))
  }
}
