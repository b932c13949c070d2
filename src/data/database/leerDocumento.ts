import { buscarOpcional } from '#registry'
import { esObjeto } from './valores'

type Json = Record<string, unknown>

/** The document in a row's JSON text: alone, or last in a list behind columns of the row. An unreadable one is logged. */
export function leerDocumento<T = Json>(tabla: string, clave: unknown, texto: unknown): T | undefined {
  try {
    const valor: unknown = JSON.parse(String(texto))
    const documento = Array.isArray(valor) ? valor.at(-1) : valor
    if (!esObjeto(documento)) throw new Error('No es un objeto JSON')
    return valor as T
  } catch (traza) {
    const mensaje = `Fila ilegible en ${tabla}: ${clave}`
    buscarOpcional('ConsolaSistema')?.logWarn({ fuente: 'BaseLocal', mensaje, traza })
    return undefined
  }
}
