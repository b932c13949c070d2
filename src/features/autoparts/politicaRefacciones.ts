import { leerRealFlexible, leerTexto } from '#data/database/valores'
import { buscarOpcional } from '#registry'

/** Of each number: what holds where the shop has set none, and the least and the most that it may be. */
const NUMEROS = {
  descuento_mecanico_pct: [10, 0, 90],
  descuento_taller_pct: [15, 0, 90],
  descuento_flotilla_pct: [18, 0, 90],
  anticipo_min_encargo_pct: [50, 0, 100],
  dias_vigencia_encargo: [15, 1, 365],
  dias_devolucion_casco: [30, 1, 180],
} as const
const LEYENDA = 'En partes eléctricas y electrónicas instaladas no hay cambio ni devolución.'
const REGLAS = ['pin', 'ninguno', 'prohibido'] as const

/** What a parts shop has settled for trade customers, counter orders, cores and electrical parts. */
export type PoliticaRefacciones = Readonly<Record<keyof typeof NUMEROS, number>> & {
  readonly leyenda_partes_electricas: string
  /** Who takes an electrical part back. */
  readonly devolucion_electrica_rol: (typeof REGLAS)[number]
}

export function leerPoliticaRefacciones(valor: Readonly<Record<string, unknown>> = {}): PoliticaRefacciones {
  const numeros = Object.entries(NUMEROS).map(([clave, [usual, minimo, maximo]]) => {
    const leido = leerRealFlexible(valor[clave]) ?? usual
    const numero = clave.startsWith('dias_') ? Math.trunc(leido) : leido
    return [clave, numero >= minimo && numero <= maximo ? numero : usual]
  })
  const regla = leerTexto(valor.devolucion_electrica_rol).trim().toLowerCase()
  return {
    ...Object.fromEntries(numeros),
    leyenda_partes_electricas: leerTexto(valor.leyenda_partes_electricas ?? LEYENDA).trim(),
    devolucion_electrica_rol: REGLAS.find(una => una === regla) ?? 'pin',
  }
}

/** One entry of the business's configuration, the same on all tills. */
export const politicaRefacciones = (): PoliticaRefacciones =>
  leerPoliticaRefacciones(buscarOpcional('ConfiguracionNegocio')?.valorDe('refaccionaria'))
