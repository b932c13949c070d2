import { plataforma } from '#platform/Plataforma'

const VISTOS = 'vavo.recorridos_vistos'
const OMITIDOS = 'vavo.recorridos_omitidos'

function leer(clave: string): readonly string[] {
  const ids = plataforma().preferencias.leer(clave)
  return Array.isArray(ids) ? ids : []
}

function anotar(clave: string, id: string): void {
  const ids = leer(clave)
  if (!ids.includes(id)) void plataforma().preferencias.guardar(clave, [...ids, id])
}

/** Tours that somebody has finished on this device, or doesn't want to see again. */
export const recorridosVistos = () => leer(VISTOS)
export const marcarRecorridoVisto = (id: string) => anotar(VISTOS, id)

/** Those that began by themselves and were skipped: they come once more, and go for good if they are skipped again. */
export const fueOmitido = (id: string) => leer(OMITIDOS).includes(id)
export const marcarRecorridoOmitido = (id: string) => anotar(OMITIDOS, id)
