import { claveDeConfiguracion } from '#data/database/indices'
import { leerTexto } from '#data/database/valores'
import type { Json } from './Registros'

/** As an SQL text: those that hold a quote never get here by accident. */
const literal = (texto: string) => `'${texto.replaceAll("'", "''")}'`

/** The entries of the business's configuration that are records: "refacciones.ficha", and the UUID of each. */
export function entradasDe(entrada: string) {
  const inicio = `${entrada}.`
  return {
    tabla: 'configuracion' as const,
    claveDe: (id: string) => `${inicio}${id}`,
    es: ({ clave }: Json) => leerTexto(clave).startsWith(inicio),
    indice: { nombre: 'idx_sync_hecho_clave', clave: claveDeConfiguracion, desde: inicio },
    // "/" comes right after ".".
    donde: `${claveDeConfiguracion} < ${literal(`${entrada}/`)}`,
  }
}
