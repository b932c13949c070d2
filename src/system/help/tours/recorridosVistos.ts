import { plataforma } from '#platform/Plataforma'

const CLAVE = 'vavo.recorridos_vistos'

/** Tours that somebody has finished on this device, or doesn't want to see again. */
export function recorridosVistos(): readonly string[] {
  const vistos = plataforma().preferencias.leer(CLAVE)
  return Array.isArray(vistos) ? vistos : []
}

export function marcarRecorridoVisto(id: string): void {
  const vistos = recorridosVistos()
  if (!vistos.includes(id)) void plataforma().preferencias.guardar(CLAVE, [...vistos, id])
}
