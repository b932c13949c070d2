import type { Hoja } from '../ListaHojas'
import { conDirecciones } from './imagenesInforme'

type Textos = Pick<Hoja, 'informe' | 'observaciones'>

function juntar(visto: string, deOtro: string, propio: string): string {
  if (deOtro === visto) return propio
  if (propio === visto) return deOtro
  const entre = [deOtro, propio].some(texto => /<\w/.test(texto)) ? '<hr>' : '\n\n'
  // Somebody else's stands beside what was written here before: only that goes on.
  const [partes, mia] = [deOtro, visto].map(texto => `${entre}${texto}${entre}`) as [string, string]
  if (visto && partes.includes(mia))
    return partes.replace(mia, () => `${entre}${propio}${entre}`).slice(entre.length, -entre.length)
  if (propio.includes(deOtro)) return propio
  return deOtro.includes(propio) ? deOtro : `${deOtro}${entre}${propio}`
}

/** The texts of a sheet on which somebody else wrote since this one had them before him: both stay. */
export const juntarTextos = (vista: Textos, deOtro: Textos, propia: Textos): Textos => ({
  informe: juntar(
    conDirecciones(vista.informe),
    conDirecciones(deOtro.informe),
    conDirecciones(propia.informe),
  ),
  observaciones: juntar(vista.observaciones, deOtro.observaciones, propia.observaciones),
})
