import { ClienteApi } from '#data/cloud/ClienteApi'
import { ErrorApi, respuestaIlegible } from '#data/cloud/errores'
import { idDispositivo } from '#data/cloud/idDispositivo'
import { iniciosComunes } from '#data/database/ids'
import { leerObjeto, leerObjetos, leerTexto, textoONulo } from '#data/database/valores'
import { buscarOpcional } from '#registry'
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

interface ResultadoFila {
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

/** Records that all businesses have alike get another identity on their way to the cloud, and theirs back here. */
function traducir<T>(valor: T, de: string, a: string): T {
  const texto = JSON.stringify(valor)
  return texto.includes(de) ? JSON.parse(texto.replaceAll(de, a)) : valor
}

const inicios = () => iniciosComunes(buscarOpcional('BaseLocal')?.claveEmpresa ?? '')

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
    const { aqui, enNube } = inicios()
    const cambios = traducir(
      filas.map(({ tabla, id, campos }) => ({ tabla, id, campos })),
      aqui,
      enNube,
    )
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
    const { aqui, enNube } = inicios()
    return {
      filas: traducir(leerObjetos(filas), enNube, aqui),
      siguiente: { version: leerTexto(version), id: textoONulo(id) },
      completo: completo === true,
    }
  }
}
