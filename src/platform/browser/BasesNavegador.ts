/*
 * Carries database calls from the page to a worker and hands the answers back. `puerto` sends its
 * operations through `LlamadasBases`, and the constructor sorts what the worker posts: answers
 * settle their calls, while damage, state and failure go to callbacks. Operations that take a file
 * from its place first wait on `copias`, where copying and duplicating are entered. Rows arrive as
 * packed blocks plus a loose remainder, and are unpacked here piece by piece.
 */
import type { FilaSql, ValorSql } from '../BaseSqlite'
import type { BasesRemotas } from '../basesRemotas'
import { ceder } from '../ceder'
import { leerBloque } from '../host/filasEnBloques'
import { CopiasEnCurso } from '../thread/CopiasEnCurso'
import type { FilasLeidas } from '../thread/enBloques'
import { LlamadasBases, type MetodosBases, type RespuestaHilo } from '../thread/LlamadasBases'
import type { AvisoBases, AvisoPagina, EstadoBases } from './hilo'

/** The databases of this browser, in a thread of their own. */
export class BasesNavegador {
  private llamadas = new LlamadasBases(pedido => this.decir(pedido))
  private copias = new CopiasEnCurso()
  alDanarse: (archivo: string) => void = () => {}

  /** `tomar`: the user wants to work in this window, whichever has the databases now. */
  constructor(
    private hilo: Worker,
    tomar: boolean,
    alCambiar: (estado: EstadoBases) => void,
    alFallar: (error: Error) => void,
  ) {
    // Answers and notices share one channel, so the key a message has tells its kind. Whatever has
    // none of the first three is read as a failure.
    hilo.onmessage = ({ data }: MessageEvent<RespuestaHilo | AvisoBases>) => {
      if ('numero' in data) this.llamadas.responder(data)
      else if ('danada' in data) this.alDanarse(data.danada)
      else if ('estado' in data) alCambiar(data.estado)
      else alFallar(new Error(data.falla))
    }
    hilo.onerror = ({ message }) => alFallar(new Error(message || 'No se pudieron abrir los datos.'))
    // Both handlers stand before this first message goes out. Calls may follow at once: the worker
    // keeps them until it has the databases open.
    this.decir({ tomar })
  }

  readonly puerto: BasesRemotas = {
    listar: () => this.llamadas.llamar('listar'),
    mover: (origen, destino) => this.mudar('mover', origen, destino),
    borrar: archivo => this.mudar('borrar', archivo),
    copias: archivo => this.llamadas.llamar('copias', archivo),
    copiar: archivo => this.copias.copiar([archivo], () => this.llamadas.llamar('copiar', archivo)),
    duplicar: (origen, destino) =>
      this.copias.copiar([origen, destino], () => this.llamadas.llamar('duplicar', origen, destino)),
    reemplazar: (origen, destino) => this.mudar('reemplazar', origen, destino),
    recuperar: archivo => this.mudar('recuperar', archivo),
    abrir: (archivo, esquema) => this.llamadas.llamar('abrir', archivo, esquema),
    ejecutar: (base, sql, args) => this.llamadas.llamar('ejecutar', base, sql, args),
    transaccion: (base, pasos) => this.llamadas.llamar('transaccion', base, pasos),
    cerrar: base => this.llamadas.llamar('cerrar', base),
    // An answer without blocks is returned as a plain array; one with blocks becomes a generator
    // that unpacks them as the caller goes on.
    consultar: async (base, sql, args) => {
      const leidas = await this.llamadas.llamar('iterar', base, sql, args)
      return leidas.bloques.length ? desempacar(leidas) : leidas.resto
    },
    recorrer: (base, sql, desde, args) => this.recorrer(base, sql, desde, args),
  }

  /** Takes files from their place. */
  private async mudar<M extends 'mover' | 'borrar' | 'reemplazar' | 'recuperar'>(
    metodo: M,
    ...archivos: Parameters<MetodosBases[M]>
  ) {
    await this.copias.esperar(archivos)
    return this.llamadas.llamar(metodo, ...archivos)
  }

  /** While the page takes these rows, the next ones are read. */
  private async *recorrer(base: number, sql: string, desde: ValorSql, args: readonly ValorSql[] = []) {
    let siguientes: Promise<FilasLeidas> | undefined = this.llamadas.llamar('lote', base, sql, desde, args)
    while (siguientes) {
      const leidas: FilasLeidas = await siguientes
      const clave = leidas.resto.at(-1)?.clave
      // The next batch begins at the key of the last loose row: rows ending with key 40 lead to a
      // request from 40. Without loose rows there is no key, so the loop ends once this batch is
      // handed out.
      siguientes = clave === undefined ? undefined : this.llamadas.llamar('lote', base, sql, clave, args)
      // Whoever has enough doesn't hear what goes wrong with the rest.
      siguientes?.catch(() => {})
      yield* desempacar(leidas)
    }
  }

  private decir(aviso: AvisoPagina) {
    this.hilo.postMessage(aviso)
  }
}

/**
 * The remainder goes last, which keeps the rows in the order they were read.
 */
async function* desempacar({ bloques, resto }: FilasLeidas): AsyncGenerator<FilaSql[]> {
  for (const bloque of bloques) {
    yield leerBloque(bloque)
    await ceder()
  }
  if (resto.length) yield resto
}
