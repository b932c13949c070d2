import { ClienteApi } from '#data/cloud/ClienteApi'
import { VERSION_HABLADA } from '#data/cloud/encabezadosOrigen'
import { ErrorApi, respuestaIlegible } from '#data/cloud/errores'
import { idDispositivo } from '#data/cloud/idDispositivo'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { comoAqui, comoEnNube } from '#data/database/comoEnNube'
import { esObjeto, leerObjeto, leerObjetos, leerTexto, textoONulo } from '#data/database/valores'
import { leerEntrada } from '../records/leerEntrada'
import { leerCursor, quedaMas } from './cursores'
import { mismo } from './disputas'
import { type CambioFila, claveDeFila } from './filasPendientes'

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
  /** As what the cloud knows this device: "id_dispositivo_origen" of the rows that it wrote last. */
  equipo?(): Promise<string>
}

const VERSION_ESQUEMA = 14

/** A line that died without a word is noticed soon; one that is merely slow gets all its time with the next attempt. */
const ESPERAS = { corta: 15_000, larga: 60_000 }

type Json = Record<string, unknown>

const FILAS_POR_PAGINA = 500
const SIN_CONFIRMAR: Json = { estado: 'rechazado', codigo: 'sin_confirmar' }

/** Whether a result says something of this very row. */
const diceDe = ({ tabla, id }: CambioFila, r: Json = {}) =>
  (r.estado ?? r.id ?? r.version) !== undefined &&
  (r.tabla ?? tabla) === tabla &&
  leerTexto(r.id ?? id).toLowerCase() === id.toLowerCase()

/** All of it is there, whatever else there is, and in whatever order. */
function tiene(suyo: unknown, dicho: unknown): boolean {
  if (Array.isArray(dicho) && Array.isArray(suyo))
    return suyo.length === dicho.length && dicho.every((valor, i) => tiene(suyo[i], valor))
  return esObjeto(dicho)
    ? esObjeto(suyo) && Object.entries(dicho).every(([clave, valor]) => tiene(suyo[clave], valor))
    : mismo(suyo, dicho)
}

/**
 * Somebody else may have changed the row, and ours was refused: something of what we said is in it. Where it is known what stood there
 * before, only what we changed tells.
 */
function esta({ campos, antes = {} }: CambioFila, leida: Json | undefined): boolean {
  if (!leida) return false
  // A setting may come as one value, even as its text.
  const [dicho, suyo] = [leerEntrada(campos), leerEntrada(leida)]
  // A table may lack a column of ours; a value is kept as it was sent.
  const dichas = Object.keys(dicho).filter(columna => columna in suyo || campos.valor !== undefined)
  const nuevas = dichas.filter(c => !(c in antes && mismo(antes[c], dicho[c])))
  const cambiadas = nuevas.filter(c => c in antes)
  const cuentan = cambiadas.length ? cambiadas : nuevas
  return !cuentan.length || cuentan.some(c => tiene(suyo[c], dicho[c]))
}

export class NubeSyncApi implements NubeSync {
  /** How far `buscarEnNovedades` has come. */
  private vistas = new Map<string, CursorTabla>()
  private pronta = new ClienteApi({ recepcion: ESPERAS.corta })
  private paciente = new ClienteApi({ recepcion: ESPERAS.larga })
  private lenta = false
  readonly equipo = idDispositivo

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
    const respuesta = leerObjeto(
      await this.conPaciencia(api => api.post(ruta, cuerpo, { encabezados: VERSION_HABLADA })),
    )
    const resultados = leerObjetos(respuesta.resultados)
    const cadaUna =
      resultados.length === cambios.length && cambios.every((cambio, i) => diceDe(cambio, resultados[i]))
    const suyos = cambios.map((cambio, i) =>
      cadaUna ? resultados[i] : resultados.find(r => r.id && diceDe(cambio, r)),
    )
    if (suyos.every(suyo => suyo))
      return suyos.map(suyo => ({ estado: leerTexto(suyo!.estado), codigo: textoONulo(suyo!.codigo) }))
    return this.releer(
      filas,
      suyos,
      resultados.filter(r => !suyos.includes(r)),
    )
  }

  /**
   * The answer says nothing of some rows, or only that so many were refused: whatever the cloud took it tells when it is asked what
   * changed. A row of which nothing says so isn't there.
   */
  private async releer(
    filas: readonly CambioFila[],
    suyos: readonly (Json | undefined)[],
    sueltos: readonly Json[],
  ): Promise<ResultadoFila[]> {
    const calladas = filas.filter((_, i) => !suyos[i])
    const llegaron = new Map<string, Json>()
    for (const tabla of new Set(calladas.map(fila => fila.tabla)))
      await this.buscarEnNovedades(
        tabla,
        calladas.filter(fila => fila.tabla === tabla),
        llegaron,
      )
    const rechazos = sueltos.filter(({ estado }) => estado === 'rechazado')
    return filas.map((fila, i) => {
      const suyo =
        suyos[i] ?? (esta(fila, llegaron.get(claveDeFila(fila))) ? {} : (rechazos.shift() ?? SIN_CONFIRMAR))
      return { estado: leerTexto(suyo.estado), codigo: textoONulo(suyo.codigo) }
    })
  }

  /** Goes through what changed in their table since the last look here, or, where that finds not all, since this device has read it. */
  private async buscarEnNovedades(
    tabla: string,
    filas: readonly CambioFila[],
    llegaron: Map<string, Json>,
  ): Promise<void> {
    const base = baseLocalAbierta()
    const pedidas = new Set(filas.map(claveDeFila))
    const vista = this.vistas.get(tabla)
    for (const desde of [...(vista ? [vista] : []), base && (await leerCursor(base, tabla))]) {
      let cursor = desde
      for (let sigue = true; sigue; ) {
        const pagina = await this.bajar(tabla, cursor, FILAS_POR_PAGINA)
        for (const novedad of pagina.filas) {
          const clave = claveDeFila({ tabla, id: leerTexto(novedad.id).toLowerCase() })
          if (pedidas.has(clave)) llegaron.set(clave, novedad)
        }
        sigue = quedaMas(pagina, cursor)
        cursor = pagina.siguiente
        this.vistas.set(tabla, cursor)
      }
      if ([...pedidas].every(clave => llegaron.has(clave))) return
    }
  }

  async bajar(tabla: string, cursor: CursorTabla | undefined, limite: number): Promise<PaginaCambios> {
    const ruta = '/v1/sync/cambios'
    const consulta = { tabla, limite, version: cursor?.version, id: cursor?.id || undefined }
    const respuesta = await this.conPaciencia(api =>
      api.get(ruta, { consulta, encabezados: VERSION_HABLADA }),
    )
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
