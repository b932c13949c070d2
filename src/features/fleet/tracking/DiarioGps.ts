import { baseLocalAbierta } from '#data/database/BaseLocal'
import { leerTexto } from '#data/database/valores'
import type { Cambios } from '#data/sync/Cambios'
import { guardarEnEquipo } from '#data/sync/operaciones'
import type { FilaSql } from '#platform/BaseSqlite'
import { diaLocal, moverDia } from '../diaLocal'
import type { PuntoGps } from '../PuntoGps'

export const TABLA_GPS = 'gps_local'
const DIAS_GUARDADOS = 14
/** A phone that was off for long still takes to the cloud what it has. */
const DIAS_EN_ESPERA = 90
const primerDia = (dias = DIAS_GUARDADOS) => moverDia(diaLocal(), -dias)

/** "capturado" waits for the cloud, "enviado" is there; "filtrado" and "prueba" were none, and the others tell of the device. */
export type EstadoFijo =
  'capturado' | 'enviado' | 'filtrado' | 'prueba' | 'error' | 'permiso' | 'calor' | 'enfriado'

/** What became of one position. */
export interface Fijo {
  id: number
  ms: number
  estado: EstadoFijo
  motivo: string
  latitud?: number
  longitud?: number
  exactitud?: number
  kmh?: number
}

export const leerFijo = (fila: FilaSql): Fijo => ({
  id: Number(fila.id),
  ms: Number(fila.ms),
  estado: leerTexto(fila.estado) as EstadoFijo,
  motivo: leerTexto(fila.motivo),
  ...(fila.latitud !== null && {
    latitud: Number(fila.latitud),
    longitud: Number(fila.longitud),
    exactitud: Number(fila.exactitud),
    kmh: Number(fila.kmh ?? 0),
  }),
})

export interface PuntoGuardado extends PuntoGps {
  id: number
  exactitud: number
}

const PUNTOS = `SELECT id, ms, latitud, longitud, exactitud, kmh, dia FROM ${TABLA_GPS}
  WHERE persona = ? AND estado IN ('capturado', 'enviado')`

/** What this device noted of where its users were, for two weeks. */
export const diarioGps = {
  anotar(persona: string, { ms, ...fijo }: Omit<Fijo, 'id'>): Promise<void> {
    return guardarEnEquipo(tx => tx.insertar(TABLA_GPS, { persona, dia: diaLocal(ms), ms, ...fijo }))
  },

  async delDia(persona: string, dia: string): Promise<Fijo[]> {
    const sql = `SELECT * FROM ${TABLA_GPS} WHERE persona = ? AND dia = ? ORDER BY ms, id`
    return ((await baseLocalAbierta()?.consultar(sql, [persona, dia])) ?? []).map(leerFijo)
  },

  /** Each with its last entry. */
  async dias(persona: string): Promise<{ dia: string; ultimo: number }[]> {
    const sql = `SELECT dia, max(id) ultimo FROM ${TABLA_GPS} WHERE persona = ? GROUP BY dia ORDER BY dia DESC`
    return (await baseLocalAbierta()?.consultar<{ dia: string; ultimo: number }>(sql, [persona])) ?? []
  },

  /** Points of each way that was noted here. */
  async cuantos(): Promise<{ persona: string; dia: string; n: number }[]> {
    const sql = `SELECT persona, dia, count(*) n FROM ${TABLA_GPS}
      WHERE estado IN ('capturado', 'enviado') GROUP BY persona, dia`
    return (await baseLocalAbierta()?.consultar<{ persona: string; dia: string; n: number }>(sql)) ?? []
  },

  /** The way of a day, the earliest point first. */
  async puntos(persona: string, dia: string): Promise<PuntoGuardado[]> {
    return (
      (await baseLocalAbierta()?.consultar<PuntoGuardado>(`${PUNTOS} AND dia = ? ORDER BY ms, id`, [
        persona,
        dia,
      ])) ?? []
    )
  },

  /** What no row of a whole day has taken to the cloud. */
  async sueltos(persona: string): Promise<(PuntoGuardado & { dia: string })[]> {
    return (
      (await baseLocalAbierta()?.consultar<PuntoGuardado & { dia: string }>(
        `${PUNTOS} AND enDia = 0 ORDER BY ms, id`,
        [persona],
      )) ?? []
    )
  },

  async porEnviar(persona: string): Promise<number> {
    const sql = `SELECT count(*) n FROM ${TABLA_GPS} WHERE persona = ? AND estado = 'capturado'`
    return (await baseLocalAbierta()?.consultar<{ n: number }>(sql, [persona]))?.[0]?.n ?? 0
  },

  /** The cloud has these; `enDia`: in the row of their day. */
  confirmar(puntos: readonly PuntoGuardado[], { enDia = false } = {}): Promise<void> {
    if (!puntos.length) return Promise.resolve()
    const ids = JSON.stringify(puntos.map(({ id }) => id))
    const sql = `UPDATE ${TABLA_GPS} SET estado = 'enviado', enDia = max(enDia, ?)
      WHERE id IN (SELECT value FROM json_each(?))`
    return guardarEnEquipo(tx => tx.actualizarCon(TABLA_GPS, sql, [Number(enDia), ids]))
  },

  borrar(persona: string, dia: string, desde = 0, hasta = Number.MAX_SAFE_INTEGER): Promise<void> {
    const donde = 'WHERE persona = ? AND dia = ?'
    const args = [persona, dia, desde, hasta]
    return guardarEnEquipo((tx: Cambios) => {
      // What is left of that day goes to the cloud anew, without the rest.
      tx.sql({
        sql: `UPDATE ${TABLA_GPS} SET enDia = 0 ${donde}
          AND EXISTS (SELECT 1 FROM ${TABLA_GPS} ${donde} AND ms BETWEEN ? AND ?)`,
        args: [persona, dia, ...args],
      })
      tx.borrarCon(TABLA_GPS, `DELETE FROM ${TABLA_GPS} ${donde} AND ms BETWEEN ? AND ?`, args)
    })
  },

  /** Days that are kept no longer, and that the cloud has whole. */
  async vencidos(persona: string): Promise<string[]> {
    const sql = `SELECT dia FROM ${TABLA_GPS} WHERE persona = ? AND dia < ? GROUP BY dia
      HAVING NOT max(enDia = 0 AND estado IN ('capturado', 'enviado'))`
    const filas = await baseLocalAbierta()?.consultar<{ dia: string }>(sql, [persona, primerDia()])
    return (filas ?? []).map(({ dia }) => dia)
  },

  /** Without an account nothing waits for the cloud. */
  podar({ sinNube }: { sinNube: boolean }): Promise<void> {
    const args = [primerDia(sinNube ? DIAS_GUARDADOS : DIAS_EN_ESPERA)]
    return guardarEnEquipo(tx => tx.sql({ sql: `DELETE FROM ${TABLA_GPS} WHERE dia < ?`, args }))
  },
}
