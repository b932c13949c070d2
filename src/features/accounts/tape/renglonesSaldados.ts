import { redondear2 } from '#data/database/valores'

interface Renglon {
  readonly id: string
  readonly monto: number
}

/** How many lines from the first one on come to nothing together. */
function saldadosDelInicio(renglones: readonly Renglon[]): number {
  let suma = 0
  let hasta = 0
  renglones.forEach(({ monto }, i) => {
    suma = redondear2(suma + monto)
    if (Math.abs(suma) < 0.01) hasta = i + 1
  })
  return hasta
}

/**
 * Lines that have been paid: within each subgroup those from the first one on that come to nothing, and then the same over
 * what is left of all. They can be put away without changing what is owed.
 */
export function renglonesSaldados(subgrupos: readonly (readonly Renglon[])[]): Set<string> {
  const saldados = new Set<string>()
  const quedan = subgrupos.flatMap(renglones => {
    const hasta = saldadosDelInicio(renglones)
    for (const { id } of renglones.slice(0, hasta)) saldados.add(id)
    return renglones.slice(hasta)
  })
  for (const { id } of quedan.slice(0, saldadosDelInicio(quedan))) saldados.add(id)
  return saldados
}
