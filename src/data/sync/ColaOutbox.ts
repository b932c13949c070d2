import { makeAutoObservable, reaction, runInAction } from 'mobx'
import { esRutaSinCola } from '#data/cloud/rutasSinCola'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { enTurno } from '#data/database/enTurno'
import { leerJson, leerObjeto } from '#data/database/valores'
import type { BaseAbierta, Sentencia } from '#platform/BaseSqlite'
import { buscarOpcional } from '#registry'
import { abiertasDe, type EntradaNueva, insertar, renovar, sinEnviar } from './entradasCola'
import { sinSecretos } from './filasPendientes'

declare module '#registry' {
  interface Servicios {
    ColaOutbox: ColaOutbox
  }
}

/** What the cloud must still learn, and how much of it there is. */
export class ColaOutbox {
  /** Waiting, failed or in conflict. */
  pendientes = 0
  /** Given up until somebody looks at them. */
  conflictos = 0
  /** Starts an upload run; the synchronisation sets it. */
  alEncolar: (() => void) | undefined

  /** Ends it: another business's queue is counted as soon as its database opens. */
  readonly alCerrar: () => void

  constructor() {
    makeAutoObservable(this, { alEncolar: false, alCerrar: false }, { autoBind: true })
    this.alCerrar = reaction(baseLocalAbierta, () => void this.refrescarContadores(), {
      fireImmediately: true,
    })
  }

  /**
   * Puts a stored request or the upload of a single record into the queue; business changes go through
   * `registrarOperacion`. An unsent entry of the same key takes it in. Without a database, and of
   * requests that mustn't wait, nothing is written: -1.
   */
  async encolarOperacion(nueva: EntradaNueva): Promise<number> {
    const base = baseLocalAbierta()
    const ruta = nueva.entityType === 'http' ? String(leerObjeto(nueva.payload).ruta ?? '') : ''
    if (!base || esRutaSinCola(ruta)) return -1
    const entrada = { ...nueva, payload: leerObjeto(sinSecretos(nueva.payload)) }
    const id = await enTurno(async () => {
      const igual = (await abiertasDe(base, [entrada.localId])).find(
        e => sinEnviar(e) && e.entityType === entrada.entityType && e.op === entrada.op,
      )
      if (!igual) return (await ejecutar(base, insertar(entrada))).ultimoId
      const previa = leerObjeto(leerJson(igual.payloadJson))
      const payload = { ...entrada.payload }
      if (previa.campos && payload.campos)
        payload.campos = { ...leerObjeto(previa.campos), ...leerObjeto(payload.campos) }
      const { cambios } = await ejecutar(base, renovar(igual.id, { ...entrada, payload }))
      return cambios ? igual.id : (await ejecutar(base, insertar(entrada))).ultimoId
    })
    await this.refrescarContadores()
    this.alEncolar?.()
    return id
  }

  /** An operation was saved with this many new entries; without a number they are counted again. */
  alEntrar(nuevas?: number) {
    if (nuevas === undefined) void this.refrescarContadores()
    else this.pendientes += nuevas
    this.alEncolar?.()
  }

  async refrescarContadores() {
    const base = baseLocalAbierta()
    try {
      const [fila] =
        (await base?.consultar<{ pendientes: number; conflictos: number }>(
          `SELECT COUNT(*) pendientes, COUNT(*) FILTER (WHERE estado = 'conflicto') conflictos
           FROM outbox WHERE estado IN ('pendiente', 'error', 'conflicto')`,
        )) ?? []
      if (baseLocalAbierta() !== base) return
      runInAction(() => {
        this.pendientes = fila?.pendientes ?? 0
        this.conflictos = fila?.conflictos ?? 0
      })
    } catch (traza) {
      // A database that closes while another business comes in is no failure.
      if (baseLocalAbierta() !== base) return
      const mensaje = 'No se pudo contar lo que falta por subir'
      buscarOpcional('ConsolaSistema')?.logError({ fuente: 'ColaOutbox', mensaje, traza })
    }
  }
}

const ejecutar = (base: BaseAbierta, { sql, args }: Sentencia) => base.ejecutar(sql, args)

export const colaOutbox = () => buscarOpcional('ColaOutbox')
