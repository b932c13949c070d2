import { plataforma } from '#platform/Plataforma'

type Fila = Readonly<Record<string, unknown>>

const leidas = new Map<string, { texto: unknown; filas: readonly Fila[] }>()

function leer(texto: unknown): readonly Fila[] {
  try {
    const filas: unknown = JSON.parse(String(texto))
    return Array.isArray(filas) ? filas.filter(f => f && typeof f === 'object' && !Array.isArray(f)) : []
  } catch {
    return []
  }
}

/** The rows of a small table of the cloud, as this device has them. Asked again it costs nothing. */
export function leerFilasEspejo(tabla: string): readonly Fila[] {
  const texto = plataforma().preferencias.leer(`veltrano_sync_filas_${tabla}`)
  const conocidas = leidas.get(tabla)
  if (conocidas && conocidas.texto === texto) return conocidas.filas
  const filas = texto ? leer(texto) : []
  leidas.set(tabla, { texto, filas })
  return filas
}
