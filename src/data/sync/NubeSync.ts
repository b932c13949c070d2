import { ClienteApi } from '#data/cloud/ClienteApi'
import { ErrorApi, respuestaIlegible } from '#data/cloud/errores'
import { idDispositivo } from '#data/cloud/idDispositivo'
import { comoAqui, comoEnNube } from '#data/database/comoEnNube'
import { leerObjeto, leerObjetos, leerTexto, textoONulo } from '#data/database/valores'
import type { CambioFila } from './filasPendientes'

/** How far a table has been read: the last change that was seen. */
export interface CursorTabla {
  version: string
  id?: string
}

export interface PaginaCambios {
  filas: Record<string, unknown>[]
  siguiente: CursorTabla
  /** There is no more now. */
  completo: boolean
}

export interface ResultadoFila {
  /** "rechazado" where the cloud didn't take the row. */
  estado: string
  /** Why it was refused. */
  codigo?: string
}

/** The rows of the business as the cloud has them. */
export interface NubeSync {
  /** Sends changed rows: one result for each, in order. A refused row holds up no other. */
  subir(cambios: readonly CambioFila[]): Promise<ResultadoFila[]>
  /** Rows of a table that changed after the cursor, oldest change first. */
  bajar(tabla: string, cursor: CursorTabla | undefined, limite: number): Promise<PaginaCambios>
}

const encabezados = { 'X-Version-App': '0.1.0' }
const VERSION_ESQUEMA = 14

/** A line that died without a word is noticed soon; one that is merely slow gets all its time with the next attempt. */
const ESPERAS = { corta: 15_000, larga: 60_000 }

export class NubeSyncApi implements NubeSync {
  private pronta = new ClienteApi({ recepcion: ESPERAS.corta })
  private paciente = new ClienteApi({ recepcion: ESPERAS.larga })
  private lenta = false

  private async conPaciencia<T>(pedir: (api: ClienteApi) => Promise<T>): Promise<T> {
    const empezo = performance.now()
    try {
      const respuesta = await pedir(this.lenta ? this.paciente : this.pronta)
      this.lenta &&= performance.now() - empezo > ESPERAS.corta
      return respuesta
    } catch (error) {
      this.lenta = error instanceof ErrorApi && error.falla === 'limite-recepcion'
      throw error
    }
  }

  async subir(filas: readonly CambioFila[]): Promise<ResultadoFila[]> {
    if (!filas.length) return []
    const cambios = comoEnNube(filas.map(({ tabla, id, campos }) => ({ tabla, id, campos })))
    const cuerpo = { id_dispositivo: await idDispositivo(), version_esquema: VERSION_ESQUEMA, cambios }
    const ruta = '/v1/sync/subir'
    const respuesta = leerObjeto(await this.conPaciencia(api => api.post(ruta, cuerpo, { encabezados })))
    const resultados = leerObjetos(respuesta.resultados)
    // Each row has a result of its own, which says something of it: anything else never was the cloud's.
    const esDe = ({ tabla, id }: (typeof cambios)[number], r: Record<string, unknown> = {}) =>
      (r.estado ?? r.id ?? r.version) !== undefined &&
      (r.tabla ?? tabla) === tabla &&
      leerTexto(r.id ?? id).toLowerCase() === id.toLowerCase()
    if (resultados.length !== cambios.length || !cambios.every((cambio, i) => esDe(cambio, resultados[i])))
      throw respuestaIlegible({ metodo: 'POST', ruta, url: ruta })
    return resultados.map(r => ({ estado: leerTexto(r.estado), codigo: textoONulo(r.codigo) }))
  }

  async bajar(tabla: string, cursor: CursorTabla | undefined, limite: number): Promise<PaginaCambios> {
    const ruta = '/v1/sync/cambios'
    const consulta = { tabla, limite, version: cursor?.version, id: cursor?.id || undefined }
    const respuesta = await this.conPaciencia(api => api.get(ruta, { consulta, encabezados }))
    const { filas, siguiente, completo } = leerObjeto(respuesta)
    // Taken for an answer, anything else would end the table.
    if (!Array.isArray(filas)) throw respuestaIlegible({ metodo: 'GET', ruta, url: ruta })
    const { version = cursor?.version ?? '0', id } = leerObjeto(siguiente)
    return {
      filas: comoAqui(leerObjetos(filas)),
      siguiente: { version: leerTexto(version), id: textoONulo(id) },
      completo: completo === true,
    }
  }
}
