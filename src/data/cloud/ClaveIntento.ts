import { nuevoUuid } from '#data/database/ids'
import { plataforma } from '#platform/Plataforma'
import { ErrorApi } from './errores'

const ABIERTO = 'nube.intento.'

/** Answers of whoever stands at the door: nobody has looked at the request, nor at what became of the one before it. */
const EN_LA_PUERTA = [401, 408, 425, 428, 429]

/**
 * The key under which the cloud does a thing once. Made again after a lost answer, it is the same request and bears the same
 * key, also once the program was started anew. After an answer it is a new one: under the old key a refusal would come back
 * for good.
 *
 *     await new ClaveIntento('mp-reembolso', cobro.id, monto).usar(clave => api.reembolsar(cobro, monto, clave))
 */
export class ClaveIntento {
  private readonly abierto: string

  /** `pedido`: all that makes it the same request, whatever its body has. */
  constructor(
    private readonly prefijo: string,
    ...pedido: readonly (string | number)[]
  ) {
    this.abierto = ABIERTO + [prefijo, ...pedido].join(':')
  }

  async usar<T>(pedir: (clave: string) => Promise<T>): Promise<T> {
    const { preferencias } = plataforma()
    const clave = String(preferencias.leer(this.abierto) ?? `${this.prefijo}-${nuevoUuid()}`)
    // A full disk keeps nobody from his money: until the program ends, the key is known all the same.
    await preferencias.guardar(this.abierto, clave).catch(() => {})
    try {
      const hecho = await pedir(clave)
      void preferencias.quitar(this.abierto)
      return hecho
    } catch (error) {
      if (fueContestado(error)) void preferencias.quitar(this.abierto)
      throw error
    }
  }
}

/** The cloud itself said what became of the request; a bare status from 500 on may be anybody's between here and there. */
function fueContestado(error: unknown): boolean {
  if (!(error instanceof ErrorApi) || !error.estado || EN_LA_PUERTA.includes(error.estado)) return false
  return error.codigo ? error.codigo !== 'idempotency_in_progress' : error.estado < 500
}
