import { fileURLToPath } from 'node:url'
import { Worker } from 'node:worker_threads'
import type { EsquemaSqlite } from '#platform/BaseSqlite'
import { crearTurno } from '#platform/crearTurno'
import { revivirError } from '#platform/host/mensajes'
import type { MotorSqlite } from '#platform/node/sqlite/MotorSqlite'
import { CopiasEnCurso } from '#platform/thread/CopiasEnCurso'
import {
  type AvisoHilo,
  LlamadasBases,
  type MetodosBases,
  type RespuestaHilo,
} from '#platform/thread/LlamadasBases'

const archivoDeHilo = (nombre: string) => fileURLToPath(new URL(`./${nombre}.js`, import.meta.url))

/** What a thread of its own does for each call. */
export type Copias = Pick<MotorSqlite, 'copiar' | 'duplicar'>

/** Each takes a file from its place. */
const MUDAN: ReadonlySet<string> = new Set(['mover', 'borrar', 'reemplazar', 'recuperar'])

/** What the threads of all files have in common. */
interface Avisos {
  alDanarse: (archivo: string) => void
  alMorir: (error: Error) => void
}

function abrirHilo(carpeta: string, avisos: Avisos) {
  const hilo = new Worker(archivoDeHilo('hiloBases'), { workerData: carpeta })
  const llamadas = new LlamadasBases(pedido => hilo.postMessage(pedido))
  hilo.on('message', (mensaje: RespuestaHilo | AvisoHilo) => {
    if ('danada' in mensaje) avisos.alDanarse(mensaje.danada)
    else llamadas.responder(mensaje)
  })
  hilo.on('error', avisos.alMorir)
  return { hilo, llamadas }
}

type Hilo = ReturnType<typeof abrirHilo>

/** In which thread a file is open, and what number it has there. */
interface Abierta {
  readonly hilo: Hilo
  readonly numero: number
}

/**
 * The database engine in threads of its own: a long query or a slow disk never holds up the socket, and a report that adds
 * up a year never holds up a sale: it is read in another thread, and so is what can be made anew.
 */
export class BasesEnHilo implements Avisos {
  private propias: Hilo
  private renovables?: Hilo
  /** For what is added up through all years: whoever asks something short of the renewable files needn't wait for it. */
  private sumas?: Hilo
  /** Which files that one has. */
  private enRenovables = new Set<string>()
  /** What is open, by the number that pages know it by. */
  private abiertas = new Map<number, Abierta>()
  private siguiente = 1
  private copiaEnTurno = crearTurno()
  private copias = new CopiasEnCurso()
  /** Something in that file couldn't be read. */
  alDanarse: (archivo: string) => void = () => {}

  /** `alMorir`: a thread ended by itself, which only a fault like full memory brings about. */
  constructor(
    private carpeta: string,
    readonly alMorir: (error: Error) => void,
  ) {
    this.propias = abrirHilo(carpeta, this)
  }

  async llamar<M extends keyof MetodosBases>(metodo: M, ...args: Parameters<MetodosBases[M]>) {
    const [de, ...resto] = args as [unknown, ...unknown[]]
    if (metodo === 'iterarAparte') {
      this.sumas ??= abrirHilo(this.carpeta, this)
      return this.sumas.llamadas.llamar(metodo, ...args)
    }
    if (typeof de === 'number') {
      const abierta = this.abiertas.get(de)
      if (!abierta) throw new Error('La base de datos está cerrada')
      if (metodo === 'cerrar' || metodo === 'soltar') this.abiertas.delete(de)
      return abierta.hilo.llamadas.llamar(metodo, ...([abierta.numero, ...resto] as typeof args))
    }
    if (metodo === 'abrir' && (resto[0] as EsquemaSqlite).renovable) this.enRenovables.add(String(de))
    const hilo = this.hiloDe(String(de))
    if (MUDAN.has(metodo) && hilo === this.propias) {
      await this.copias.esperar(args)
      // Windows neither moves nor deletes a file that a report is still reading.
      await this.sumas?.llamadas.llamar('listar')
    }
    const valor = await hilo.llamadas.llamar(metodo, ...args)
    return metodo === 'abrir' ? (this.anotar({ hilo, numero: Number(valor) }) as typeof valor) : valor
  }

  private hiloDe(archivo: string): Hilo {
    if (!this.enRenovables.has(archivo)) return this.propias
    this.renovables ??= abrirHilo(this.carpeta, this)
    return this.renovables
  }

  private anotar(abierta: Abierta): number {
    this.abiertas.set(this.siguiente, abierta)
    return this.siguiente++
  }

  copiar(archivo: string) {
    return this.enOtroHilo('copiar', archivo)
  }

  duplicar(origen: string, destino: string) {
    return this.enOtroHilo('duplicar', origen, destino)
  }

  /** Copying and checking a large shop takes a while. */
  private enOtroHilo<M extends keyof Copias>(
    metodo: M,
    ...args: Parameters<Copias[M]>
  ): ReturnType<Copias[M]> {
    const copiar = async () => {
      const workerData = { carpeta: this.carpeta, metodo, args }
      const hilo = new Worker(archivoDeHilo('hiloCopias'), { workerData })
      const { valor, error } = await new Promise<Omit<RespuestaHilo, 'numero'>>((cumplir, rechazar) =>
        hilo.once('message', cumplir).once('error', rechazar),
      )
      if (error) throw revivirError(error)
      return valor
    }
    return this.copias.copiar(args as string[], () => this.copiaEnTurno(copiar)) as ReturnType<Copias[M]>
  }

  /** Ends what is under way, then closes every file. */
  async cerrar() {
    for (const abierto of [this.propias, this.renovables, this.sumas]) {
      await abierto?.llamadas.llamar('cerrarTodo')
      await abierto?.hilo.terminate()
    }
  }
}
