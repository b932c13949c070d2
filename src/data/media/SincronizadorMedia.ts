import { ErrorApi, mensajeDeError } from '#data/cloud/errores'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { colaOutbox } from '#data/sync/ColaOutbox'
import { insertar } from '#data/sync/entradasCola'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { marcarFallida } from '#data/sync/resultadosCola'
import { nadaPasaria, VENCIDAS, vencidas } from '#data/sync/Subida'
import type { BaseAbierta, FilaSql } from '#platform/BaseSqlite'
import { buscarOpcional } from '#registry'

declare module '#registry' {
  interface Servicios {
    SincronizadorMedia: SincronizadorMedia
  }
}

/** A photo or a paper that the cloud of the open business doesn't have yet. */
export interface MedioPorSubir {
  /** Other contents have another one. */
  readonly clave: string
  /** What it is, and of whom: "Foto de producto", "CAFÉ". */
  readonly titulo: string
  readonly descripcion: string
  /** A failure tells why. */
  readonly subir: () => Promise<void>
  /** The user doesn't want it in the cloud, or its file is gone. */
  readonly dejarAqui: () => Promise<unknown>
}

type FuenteMedios = () => Promise<readonly MedioPorSubir[]>

const MINUTO = 60_000
const ENTIDAD = 'medio'
/** While the server can't answer, nothing is held against a photo for good. */
const SIN_RENDIRSE = 6

interface Entrada extends FilaSql {
  id: number
  localId: string
  estado: string
  intentos: number
  toca: number
}

/**
 * Sends photos and papers, each an entry of the queue like any other: counted, shown with what went wrong, tried again after
 * growing waits, and left to the user in the end. They go beside the rows: no sale waits for a photo.
 */
export class SincronizadorMedia {
  private enCurso: Promise<void> | undefined
  private otraVez = false
  private reloj: ReturnType<typeof setTimeout> | undefined

  constructor(private readonly fuentes: readonly FuenteMedios[]) {}

  alCerrar() {
    clearTimeout(this.reloj)
  }

  /** Ends when each that waits has had its turn. */
  subir(): Promise<void> {
    this.otraVez = true
    this.enCurso ??= this.correr().finally(() => {
      this.enCurso = undefined
    })
    return this.enCurso
  }

  /** How many wait in the open business, whoever is signed in. */
  contar = async (): Promise<number> => (await this.leer()).length

  private leer = async () => (await Promise.all(this.fuentes.map(fuente => fuente()))).flat()

  private async correr() {
    clearTimeout(this.reloj)
    while (this.otraVez) {
      this.otraVez = false
      const base = baseLocalAbierta()
      try {
        if (base) await this.subirDe(base)
      } catch (traza) {
        // A database that closes while another business comes in is no failure.
        if (baseLocalAbierta() !== base) continue
        const mensaje = 'No se pudieron subir las fotos'
        buscarOpcional('ConsolaSistema')?.logError({ fuente: 'SincronizadorMedia', mensaje, traza })
      }
    }
  }

  private async subirDe(base: BaseAbierta) {
    const sigue = () => baseLocalAbierta() === base && Boolean(buscarOpcional('EstadoSesion')?.token)
    if (!sigue()) return
    const medios = await this.leer()
    if (!sigue()) return
    const entradas = await ponerEnCola(base, medios)
    let quedan = false
    for (const medio of medios) {
      const entrada = entradas.get(medio.clave)
      if (!entrada?.toca) continue
      if (!sigue()) return
      try {
        await medio.subir()
        await guardarEnEquipo(tx => tx.borrar('outbox', { id: entrada.id }), base)
      } catch (error) {
        if (!sigue()) return
        quedan = true
        if (error instanceof ErrorApi && nadaPasaria(error)) break
        const delServidor = error instanceof ErrorApi && (error.estado ?? 0) >= 500
        const intentos = delServidor ? Math.min(entrada.intentos, SIN_RENDIRSE) : entrada.intentos
        await guardarEnEquipo(tx => marcarFallida(tx, { ...entrada, intentos }, porQue(error, medio)), base)
      }
    }
    await colaOutbox()?.refrescarContadores()
    if (quedan) this.reloj = setTimeout(() => void this.subir(), MINUTO)
  }
}

/** A refusal says what the cloud calls it: what that means for a form isn't true of a file. */
function porQue(error: unknown, { titulo }: MedioPorSubir): string {
  if (!(error instanceof ErrorApi) || !error.estado || error.estado >= 500) return mensajeDeError(error)
  const que = titulo.startsWith('Foto') ? 'la foto' : 'el archivo'
  return `No se pudo subir ${que} (${`${error.codigo} HTTP ${error.estado}`.trim()}).`
}

/** The queue has an entry for each of them and for no other. The answer has those that are still to be sent. */
async function ponerEnCola(
  base: BaseAbierta,
  medios: readonly MedioPorSubir[],
): Promise<ReadonlyMap<string, Entrada>> {
  const leer = () =>
    base.consultar<Entrada>(
      `SELECT id, localId, estado, intentos, ${VENCIDAS} toca FROM outbox WHERE entityType = '${ENTIDAD}'`,
      vencidas(),
    )
  const antes = await leer()
  const conocidos = new Map(antes.map(({ localId, estado }) => [localId, estado]))
  const descartado = ({ clave }: MedioPorSubir) => conocidos.get(clave) === 'hecho'
  for (const medio of medios.filter(descartado)) await medio.dejarAqui()
  const esperan = new Set(medios.filter(medio => !descartado(medio)).map(({ clave }) => clave))
  const sobran = antes.filter(({ localId }) => !esperan.has(localId))
  const nuevos = medios.filter(({ clave }) => !conocidos.has(clave))
  if (sobran.length || nuevos.length) {
    await guardarEnEquipo(tx => {
      for (const { id } of sobran) tx.borrar('outbox', { id })
      for (const { clave, titulo, descripcion } of nuevos)
        tx.sql(
          insertar({
            entityType: ENTIDAD,
            localId: clave,
            op: 'medio.subir',
            payload: { titulo, descripcion },
          }),
        )
    }, base)
    await colaOutbox()?.refrescarContadores()
  }
  return new Map((await leer()).map(entrada => [entrada.localId, entrada]))
}
