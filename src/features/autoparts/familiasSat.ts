import { normalizarTexto } from '#business/article/textosBusqueda'
import { moduloEnUso } from '#nav/access/moduloEnUso'

/** What invoices call a kind of part. */
interface FamiliaRefaccion {
  readonly etiqueta: string
  readonly claveProdServ: string
  readonly claveUnidad: string
}

/** Of each kind its name, its keys, and words by which it is known. The first that fits counts. */
const FAMILIAS = `
Frenos (balatas, discos, tambores, cilindros) | 25172900 | H87 | balata, pastilla, disco, tambor, caliper, cilindro rueda, freno
Filtros (aceite, aire, gasolina, cabina) | 40161504 | H87 | filtro, cedazo, purificador
Encendido (bujías, bobinas, cables) | 26101700 | H87 | bujia, bobina, cables bujia, platino, condensador
Acumuladores y baterías 12V/24V | 26111701 | H87 | acumulador, bateria, poste
Aceites, lubricantes y aditivos | 15121501 | LTR | aceite, lubricante, sintetico, multigrado, anticongelante, liquido frenos
Suspensión y dirección (amortiguadores, rótulas, horquillas) | 25173800 | H87 | amortiguador, horquilla, rotula, terminal, bieleta, buje, maza, balero
Enfriamiento (radiadores, bombas de agua, termostatos) | 25172000 | H87 | radiador, bomba agua, termostato, motoventilador, deposito
Eléctrico pesado (alternadores, marchas, reguladores) | 26101100 | H87 | alternador, marcha, armadura, bendix, solenoide, regulador
Sensores e inyección electrónica | 41111900 | H87 | sensor, inyector, bomba gasolina, bulbo, relevador
Transmisión, clutch y bandas | 25174400 | H87 | clutch, embrague, collarin, banda, polea, tensor, flecha, junta homocinetica
Iluminación (faros, calaveras, focos LED/halógeno) | 25171700 | H87 | faro, calavera, foco, led, pellizco
Mangueras automotrices (por metro o moldeadas) | 40142000 | MTR | manguera, tubo
Cable automotriz (por metro o rollo) | 26121600 | MTR | cable automotriz, calibre, arnes`
  .trim()
  .split('\n')
  .map(linea => {
    const [etiqueta = '', claveProdServ = '', claveUnidad = '', palabras = ''] = linea.split(' | ')
    return { familia: { etiqueta, claveProdServ, claveUnidad }, palabras: palabras.split(', ') }
  })

/** The key of a product that has none, where parts are sold and its name tells which it is. */
export const claveSatSugerida = (nombre: string): string | undefined =>
  moduloEnUso('compatibilidad') ? sugerirFamiliaSat(nombre)?.claveProdServ : undefined

/** By the article's name; nothing where it tells no kind. */
export function sugerirFamiliaSat(nombre: string): FamiliaRefaccion | undefined {
  // "Bomba de agua" is a "bomba agua".
  const texto = ` ${normalizarTexto(nombre).replace(/\b(?:de|del|la|el|para) /g, '')}`
  // A Toledo has no LED in it.
  const dice = (palabra: string) => texto.includes(palabra.length > 3 ? palabra : ` ${palabra}`)
  return FAMILIAS.find(({ palabras }) => palabras.some(dice))?.familia
}
