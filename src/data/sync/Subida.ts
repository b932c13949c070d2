import { mensajeDeError } from '#data/cloud/errores'
import { CON_CARGA, cargaSql } from '#data/database/empacado'
import { leerDocumento } from '#data/database/leerDocumento'
import { isoLocal } from '#data/database/tiempo'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { ceder } from '#platform/ceder'
import type { Cambios } from './Cambios'
import { type CargaOperacion, type EntradaOutbox, leerEntradaOutbox } from './EntradaOutbox'
import type { CambioFila } from './filasPendientes'
import type { NubeSync } from './NubeSync'
import { guardarEnEquipo } from './operaciones'
import { devolver, marcarFallida, marcarHecha, retrasoReintento } from './resultadosCola'
import { prioridadOperacion } from './tiposOperacion'

const ENTRADAS_POR_ENVIO = 100
const LETRAS_POR_ENVIO = 200_000
/** What was packed is about so much longer. */
const EMPACADO_CABE = 6

interface Pendiente {
  id: number
  op: string
  largo: number
}

interface Envio {
  entrada: EntradaOutbox
  carga: CargaOperacion
}

interface OpcionesSubida {
  base: BaseAbierta
  nube: NubeSync
  avanzar?: (hechas: number, total: number) => void
  /** False ends it between two requests. */
  seguir?: () => Promise<boolean>
  /** The last word on the rows before they leave: as many, in the same order. */
  preparar?: (filas: readonly CambioFila[]) => Promise<readonly CambioFila[]>
}

/** The line, the session, documents to accept: nothing else would get through either. */
export function nadaPasaria(error: unknown): boolean {
  const { estado = 0 } = error as { estado?: number }
  return [0, 401, 428, 429].includes(estado)
}

/** Entries whose time has come. A time further away than any wait was set before the clock was put back. */
export const VENCIDAS = `estado IN ('pendiente', 'error')
  AND (siguienteIntentoEn IS NULL OR siguienteIntentoEn NOT BETWEEN ? AND ?)`
export const vencidas = (ahora = Date.now()) => [
  isoLocal(new Date(ahora)),
  isoLocal(new Date(ahora + retrasoReintento(8) * 1.01)),
]

/** As the cloud needs them: products before the sales that name them. */
const enOrden = (entradas: Pendiente[]) =>
  entradas.sort((a, b) => prioridadOperacion(a.op) - prioridadOperacion(b.op) || a.id - b.id)

/** Sends what waits in the queue, many entries with each request. Those that the cloud took are done, and no others. */
export class Subida {
  /** Entries that the cloud has taken. */
  subidas = 0
  /** What went wrong last, in words. */
  falla: string | undefined
  /** The cloud can't be reached, or takes nothing from this device now. */
  interrumpida = false
  private sospechosas: [EntradaOutbox, string][] = []
  /** Each entry gets one chance in a run. */
  private vistas = new Set<number>()

  constructor(private opciones: OpcionesSubida) {}

  async correr(): Promise<this> {
    const { avanzar, seguir } = this.opciones
    let faltan: Pendiente[] = []
    while (!this.interrumpida && (await (seguir?.() ?? true))) {
      // What was done meanwhile goes up in the same run, and a sale before the rest of a long price list.
      const ultima = faltan.reduce((mayor, { id }) => Math.max(mayor, id), 0)
      const nuevas = (await this.porEnviar(ultima)).filter(({ id }) => !this.vistas.has(id))
      if (nuevas.length) faltan = enOrden([...faltan, ...nuevas])
      avanzar?.(this.vistas.size, this.vistas.size + faltan.length)
      if (!faltan.length) break
      const lote = this.apartar(faltan)
      const antes = await this.importadosDe(lote)
      await this.enviar(await this.reclamar([...new Set([...antes, ...lote])]))
    }
    await this.juzgarSospechosas()
    return this
  }

  /** Those that came after the entry `desde`. */
  private porEnviar(desde: number) {
    return this.opciones.base.consultar<Pendiente>(
      `SELECT id, op, length(payloadJson) * iif(typeof(payloadJson) = 'blob', ${EMPACADO_CABE}, 1) largo FROM outbox WHERE entityType = 'sync_op' AND id > ? AND ${VENCIDAS}`,
      [desde, ...vencidas()],
    )
  }

  /** As many of the first ones as one request carries. */
  private apartar(faltan: Pendiente[]): number[] {
    let letras = 0
    let cuantas = 0
    for (const { largo } of faltan) {
      letras += largo
      if (cuantas && (letras > LETRAS_POR_ENVIO || cuantas === ENTRADAS_POR_ENVIO)) break
      cuantas++
    }
    const ids = faltan.splice(0, cuantas).map(({ id }) => id)
    for (const id of ids) this.vistas.add(id)
    return ids
  }

  /**
   * Products of a file wait behind all else, but not behind a sale that names them, one that was joined to them, or a change of their
   * own.
   */
  private async importadosDe(lote: readonly number[]): Promise<number[]> {
    const importados = await this.opciones.base.consultar<{ id: number }>(
      `WITH lote AS (SELECT o.* FROM outbox o, json_each(?) WHERE o.id = value AND op <> 'articulo.importar')
       SELECT id FROM outbox WHERE op = 'articulo.importar' AND estado IN ('pendiente', 'error') AND localId IN (
         SELECT localId FROM lote
         UNION SELECT coalesce(f.value ->> '$.campos.id_producto', f.value ->> '$.campos.queda')
         FROM lote, json_each(${cargaSql('payloadJson')}, '$.filas') f)
       ORDER BY id`,
      [JSON.stringify(lote)],
    )
    const ids = importados.map(({ id }) => id)
    for (const id of ids) this.vistas.add(id)
    return ids
  }

  /** Marks them as being sent, and reads them as they are at that moment. */
  private async reclamar(ids: readonly number[]): Promise<Envio[]> {
    const [reclamadas] = await this.opciones.base.transaccion([
      {
        sql: `UPDATE outbox SET estado = 'procesando', updatedAt = ?
          WHERE estado IN ('pendiente', 'error') AND id IN (SELECT value FROM json_each(?)) RETURNING ${CON_CARGA}`,
        args: [isoLocal(), JSON.stringify(ids)],
      },
    ])
    const entradas = (reclamadas?.filas ?? []).map(leerEntradaOutbox)
    entradas.sort((a, b) => ids.indexOf(a.id) - ids.indexOf(b.id))
    const envios = entradas.map(entrada => ({
      entrada,
      carga: leerDocumento<CargaOperacion>('outbox', entrada.id, entrada.payloadJson),
    }))
    const ilegibles = envios.filter(({ carga }) => !Array.isArray(carga?.filas))
    if (ilegibles.length)
      await this.guardar(tx => {
        for (const { entrada } of ilegibles)
          marcarFallida(
            tx,
            { ...entrada, intentos: Number.POSITIVE_INFINITY },
            'No se puede leer lo guardado.',
          )
      })
    return envios.filter((envio): envio is Envio => !ilegibles.includes(envio))
  }

  private async enviar(lote: readonly Envio[]): Promise<void> {
    if (!lote.length) return
    if (this.interrumpida) return this.soltar(lote)
    try {
      const filas = lote.flatMap(({ carga }) => carga.filas)
      const listas = (await this.opciones.preparar?.(filas)) ?? filas
      // Where others changed all of it after us, nothing is left to send.
      const llenas = listas.filter(({ campos }) => Object.keys(campos).length)
      const respuestas = await this.opciones.nube.subir(llenas)
      const rechazos = new Map(
        respuestas.map((r, i) => [
          llenas[i],
          r.estado === 'rechazado' ? (r.codigo ?? 'datos_invalidos') : undefined,
        ]),
      )
      await this.anotar(
        lote,
        listas.map(fila => rechazos.get(fila)),
      )
      await ceder()
    } catch (error) {
      this.falla = mensajeDeError(error)
      if (nadaPasaria(error)) {
        this.interrumpida = true
        return this.soltar(lote)
      }
      const mitad = lote.length >> 1
      if (mitad) {
        await this.enviar(lote.slice(0, mitad))
        return this.enviar(lote.slice(mitad))
      }
      this.sospechosas.push([lote[0]!.entrada, this.falla])
    }
  }

  /** `rechazos`: why the cloud refused a row; nothing where it took it. */
  private anotar(lote: readonly Envio[], rechazos: readonly (string | undefined)[]) {
    return this.guardar(tx => {
      let desde = 0
      for (const { entrada, carga } of lote) {
        const hasta = desde + carga.filas.length
        const codigo = rechazos.slice(desde, hasta).find(Boolean)
        desde = hasta
        if (codigo) {
          this.falla = `No se pudo guardar (${codigo})`
          marcarFallida(tx, entrada, this.falla)
        } else {
          this.subidas++
          marcarHecha(tx, entrada, carga)
        }
      }
    })
  }

  /** Entries that the server failed on. Where it took others meanwhile, it is they that it can't take. */
  private async juzgarSospechosas() {
    const sospechosas = this.sospechosas.splice(0)
    if (!sospechosas.length) return
    const culpables = this.subidas > 0
    this.interrumpida ||= !culpables
    await this.guardar(tx => {
      for (const [entrada, texto] of sospechosas)
        if (culpables) marcarFallida(tx, entrada, texto)
        else devolver(tx, entrada)
    })
  }

  private soltar(lote: readonly Envio[]) {
    return this.guardar(tx => {
      for (const { entrada } of lote) devolver(tx, entrada)
    })
  }

  private guardar = (escribir: (tx: Cambios) => void) => guardarEnEquipo(escribir, this.opciones.base)
}
