import { ClienteApi } from '#data/cloud/ClienteApi'
import { ErrorApi } from '#data/cloud/errores'
import { idDispositivo } from '#data/cloud/idDispositivo'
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

interface ResultadoFila {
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

export class NubeSyncApi implements NubeSync {
  private api = new ClienteApi({ recepcion: 60_000 })

  async subir(filas: readonly CambioFila[]): Promise<ResultadoFila[]> {
    if (!filas.length) return []
    const cambios = filas.map(({ tabla, id, campos }) => ({ tabla, id, campos }))
    const cuerpo = { id_dispositivo: await idDispositivo(), version_esquema: VERSION_ESQUEMA, cambios }
    const respuesta = leerObjeto(await this.api.post('/v1/sync/subir', cuerpo, { encabezados }))
    return leerObjetos(respuesta.resultados).map(r => ({
      estado: leerTexto(r.estado),
      codigo: textoONulo(r.codigo),
    }))
  }

  async bajar(tabla: string, cursor: CursorTabla | undefined, limite: number): Promise<PaginaCambios> {
    const ruta = '/v1/sync/cambios'
    const consulta = { tabla, limite, version: cursor?.version, id: cursor?.id || undefined }
    const respuesta = await this.api.get(ruta, { consulta, encabezados })
    // The page of a proxy, for one: taken for an answer, it would end the table.
    if (typeof respuesta !== 'object' || !respuesta)
      throw new ErrorApi(
        { metodo: 'GET', ruta, url: ruta },
        { falla: 'sin-red', mensaje: 'Respuesta ilegible' },
      )
    const { filas, siguiente, completo } = leerObjeto(respuesta)
    const { version = cursor?.version ?? '0', id } = leerObjeto(siguiente)
    return {
      filas: leerObjetos(filas),
      siguiente: { version: leerTexto(version), id: textoONulo(id) },
      completo: completo === true,
    }
  }
}
