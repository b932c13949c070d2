/** What the tax authority calls the measures by which a shop sells. */
const CLAVES: Readonly<Record<string, string>> = { KG: 'KGM', G: 'GRM', METRO: 'MTR', LITRO: 'LTR' }
const USUALES = ['', 'H87', 'E48', ...Object.values(CLAVES)]

export const esMedida = (unidadMedida: string): boolean => unidadMedida in CLAVES

const DE_PRECIO: Readonly<Record<string, string>> = { KG: 'kg', G: 'g', METRO: 'm', LITRO: 'litro' }
/** What a price is for where that is no piece: "kg", "m". */
export const medidaDePrecio = ({ unidadMedida }: { readonly unidadMedida: string }): string | undefined =>
  DE_PRECIO[unidadMedida]

/** Whoever sells by the kilo weighs: the till asks how much, where else it would put one on the ticket. */
export const seVendePorKilo = (unidadMedida: string): boolean => unidadMedida === 'KG'

/** What is sold in that measure, by the key of an invoice. */
export const medidaDeClave = (claveUnidad = ''): string | undefined =>
  Object.keys(CLAVES).find(medida => CLAVES[medida] === claveUnidad)

/** The key of a product that is sold by another measure from now on. One that somebody chose stays. */
export function seguirClaveUnidad(
  antes: string,
  { unidadMedida, esServicio = false }: { unidadMedida: string; esServicio?: boolean },
): string {
  if (!USUALES.includes(antes.trim().toUpperCase())) return antes
  return esServicio ? 'E48' : (CLAVES[unidadMedida] ?? 'H87')
}
