import type { AvisoHilo, PedidoHilo } from '../thread/LlamadasBases'

/** What the page and the thread of its databases tell each other, beside calls and answers. */
export type AvisoPagina = { tomar: boolean } | PedidoHilo
/** `ocupada`: another window has them. `detenida`: they can't be used until the page is loaded again. */
export type EstadoBases = 'lista' | 'ocupada' | 'detenida'
export type AvisoBases = AvisoHilo | { estado: EstadoBases } | { falla: string }

const CANDADO = 'tiendora'
/** A page that is being loaded again leaves its files a moment after the next one has begun. */
const MS_DE_ESPERA = 2500
const MS_ENTRE_INTENTOS = 100
const INTENTOS = 50
/** The user waits rather than press again, while a slow phone still closes what the other window had open. */
const INTENTOS_AL_TOMAR = 150
/** What the browser says while another window has the lock, or the files. */
const DE_OTRA_VENTANA = /^(Timeout|Abort|NoModificationAllowed)Error$/

const canal = new BroadcastChannel(CANDADO)
const decir = (aviso: AvisoBases) => postMessage(aviso)
const motor = import('./sqlite/abrirMotor')
const llegados: PedidoHilo[] = []
let atender = (pedido: PedidoHilo): void => {
  llegados.push(pedido)
}

addEventListener('message', ({ data }: MessageEvent<AvisoPagina>) => {
  if ('tomar' in data)
    void empezar(data.tomar).catch(error => decir({ falla: String(error.message ?? error) }))
  else atender(data)
})

/** Only one window has the databases. With `tomar` the user has said that it is this one. */
async function empezar(tomar: boolean) {
  if (tomar) canal.postMessage('soltar')
  let soltar = () => {}
  const suelto = new Promise<void>(cumplir => {
    soltar = cumplir
  })
  const pedir = (opciones: LockOptions) =>
    new Promise<void>((cumplir, rechazar) => {
      navigator.locks
        .request(CANDADO, opciones, () => {
          cumplir()
          return suelto
        })
        .catch(rechazar)
    })
  const tomarArchivos = async () => {
    await pedir({ signal: AbortSignal.timeout(tomar ? 2 * MS_DE_ESPERA : MS_DE_ESPERA) }).catch(error => {
      if (!tomar) throw error
      // A window that the phone has put to sleep hears nothing: the files themselves tell whether it still has them.
      return pedir({ steal: true })
    })
    const { abrirMotor } = await motor
    return insistir(abrirMotor, tomar ? INTENTOS_AL_TOMAR : INTENTOS)
  }
  const abierto = await tomarArchivos().catch(error => {
    soltar()
    if (!DE_OTRA_VENTANA.test(error.name)) throw error
  })
  if (!abierto) return decir({ estado: 'ocupada' })
  canal.onmessage = async () => {
    atender = () => {}
    await abierto.cerrar().catch(() => {})
    soltar()
    decir({ estado: 'ocupada' })
  }
  atender = abierto.atender
  decir({ estado: 'lista' })
  for (const pedido of llegados.splice(0)) atender(pedido)
}

/** Whoever had the files before may hold them for some moments more, though he has let go of the lock. */
async function insistir<T>(abrir: () => Promise<T>, intentos: number): Promise<T> {
  for (let intento = 1; ; intento++) {
    try {
      return await abrir()
    } catch (error) {
      if (intento === intentos || (error as Error).name !== 'NoModificationAllowedError') throw error
      await new Promise(seguir => setTimeout(seguir, MS_ENTRE_INTENTOS))
    }
  }
}
