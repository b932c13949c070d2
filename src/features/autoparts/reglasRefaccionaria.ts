/*
 * Reads and writes the rules that a shop of parts sets for itself, all under one entry of the
 * business's configuration. `leerReglas` turns whatever is stored there into a complete set, with
 * a usual value for each rule that is missing or makes no sense, so callers needn't check.
 * `fijarRegla` writes one rule under its stored key, and the next reading finds it there.
 */
import { leerEnteroFlexible, leerRealFlexible, leerTexto } from '#data/database/valores'
import { buscar, buscarOpcional } from '#registry'

/** The entry of the business's configuration that has them, beside the discounts of trade customers. */
export const ENTRADA = 'refaccionaria'

/** Whether electrical parts are taken back: with somebody's consent, or never. */
export type ReglaElectrica = 'pin' | 'prohibido'

interface Numero {
  readonly clave: string
  readonly usual: number
  readonly desde: number
  readonly hasta: number
  /** Also 33.5, as a percentage may be. */
  readonly conDecimales?: true
}

export const NUMEROS = {
  anticipoEncargo: {
    clave: 'anticipo_min_encargo_pct',
    usual: 50,
    desde: 0,
    hasta: 100,
    conDecimales: true,
  },
  diasEncargo: { clave: 'dias_vigencia_encargo', usual: 15, desde: 1, hasta: 365 },
  diasCasco: { clave: 'dias_devolucion_casco', usual: 30, desde: 1, hasta: 180 },
} as const satisfies Record<string, Numero>

const CLAVES_TEXTO = {
  leyendaElectrica: 'leyenda_partes_electricas',
  reglaElectrica: 'devolucion_electrica_rol',
} as const

/** What a shop of parts has settled for itself. */
type ReglasRefaccionaria = Readonly<Record<keyof typeof NUMEROS, number>> & {
  readonly leyendaElectrica: string
  readonly reglaElectrica: ReglaElectrica
}

/**
 * Stands in only where the key is missing or null; a text that the shop has emptied stays empty.
 */
const LEYENDA = 'En partes eléctricas y electrónicas instaladas no hay cambio ni devolución.'

export function leerReglas(valor: Readonly<Record<string, unknown>> = {}): ReglasRefaccionaria {
  const numero = ({ clave, usual, desde, hasta, conDecimales }: Numero) => {
    // `??` lets a 0 through, which is a valid percentage for `anticipoEncargo`.
    const leido = (conDecimales ? leerRealFlexible : leerEnteroFlexible)(valor[clave]) ?? usual
    // Out of range means the usual value, not the nearest end: 181 days for `diasCasco` give 30,
    // not 180.
    return leido >= desde && leido <= hasta ? leido : usual
  }
  // Blanks and capitals don't matter, and whatever isn't `prohibido` ends up as `pin`.
  const regla = leerTexto(valor[CLAVES_TEXTO.reglaElectrica]).trim().toLowerCase()
  return {
    anticipoEncargo: numero(NUMEROS.anticipoEncargo),
    diasEncargo: numero(NUMEROS.diasEncargo),
    diasCasco: numero(NUMEROS.diasCasco),
    leyendaElectrica: leerTexto(valor[CLAVES_TEXTO.leyendaElectrica] ?? LEYENDA).trim(),
    reglaElectrica: regla === 'prohibido' ? 'prohibido' : 'pin',
  }
}

export const reglasRefaccionaria = (): ReglasRefaccionaria =>
  leerReglas(buscarOpcional('ConfiguracionNegocio')?.valorDe(ENTRADA))

/** All tills follow it from now on. */
export const fijarRegla = <R extends keyof ReglasRefaccionaria>(
  regla: R,
  valor: ReglasRefaccionaria[R],
): Promise<void> => {
  // The cast names one text rule to satisfy the type; `leyendaElectrica` finds its key here, too.
  // Ranges are applied on reading, not here.
  const clave =
    regla in NUMEROS ? NUMEROS[regla as keyof typeof NUMEROS].clave : CLAVES_TEXTO[regla as 'reglaElectrica']
  return buscar('ConfiguracionNegocio').fijarParte(ENTRADA, { [clave]: valor })
}
