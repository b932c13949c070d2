import { distanciaEdicion } from '#business/article/textosBusqueda'
import { sinAcentos } from '#ui/text/sinAcentos'
import { palabrasVacias, raicesBusqueda, sinonimosBusqueda } from './vocabulario'

/** What the search reads of an entry. */
export interface TextosPaleta {
  titulo: string
  seccion: string
  palabrasClave: string
  /** Only a setting: whoever types "vender" wants to sell. */
  ajuste?: string
}

interface ResultadoBusquedaPaleta<T> {
  /** Best first. */
  entradas: T[]
  /** Nothing was found, or nothing that fits well. */
  debil: boolean
}

/** Letters without case and accents, digits, and one blank for everything else. */
export const normalizarBusqueda = (texto: string): string =>
  sinAcentos(texto)
    .replace(/[^a-z0-9]+/g, ' ')
    .trim()

const partir = (normalizado: string) => normalizado.split(' ').filter(Boolean)

export function palabrasConsulta(consulta: string): string[] {
  const todas = partir(normalizarBusqueda(consulta))
  const llenas = todas.filter(palabra => !palabrasVacias.has(palabra))
  return llenas.length > 0 ? llenas : todas
}

/** What related words have in common: "vendi" and "venta", "promocion" and "promociones". */
export function raizPalabra(palabra: string): string {
  const largo = palabra.length
  if (largo <= 3) return palabra
  const conocida = raicesBusqueda.find(({ inicio }) => palabra.startsWith(inicio))
  if (conocida) return conocida.raiz
  if (palabra.endsWith('ciones')) return palabra.slice(0, -6)
  if (largo >= 5 && palabra.endsWith('cion')) return palabra.slice(0, -4)
  if (largo >= 5 && /[^tc]es$/.test(palabra)) return palabra.slice(0, -2)
  return palabra.endsWith('s') ? palabra.slice(0, -1) : palabra
}

const sinonimos = Object.entries(sinonimosBusqueda).map(([clave, palabras]) => ({
  clave,
  esFrase: clave.includes(' '),
  raiz: raizPalabra(clave),
  palabras: palabras.split(' '),
}))

const ARTICULOS = /(?<= )(?:el|la|los|las|un|una|unos|unas|de|del|al|mi|mis) /g

/** A phrase is sought as it stands, and without the words between that say nothing: "cambiar precio", "telefono cliente". */
const frasesEn = (normalizada: string, palabras: readonly string[]) => {
  const textos = [normalizada, normalizada.replace(ARTICULOS, ''), palabras.join(' ')]
  return sinonimos.filter(
    ({ clave, esFrase }) => esFrase && textos.some(texto => ` ${texto} `.includes(` ${clave}`)),
  )
}

/** What the entries call the things that were asked for. */
export function expandirSinonimos(normalizada: string, palabras: readonly string[]): string[] {
  const frases = frasesEn(normalizada, palabras)
  const casa = (sinonimo: (typeof sinonimos)[number]) => {
    const { clave, esFrase, raiz } = sinonimo
    return esFrase
      ? frases.includes(sinonimo)
      : palabras.some(
          palabra =>
            palabra === clave ||
            (palabra.length >= 4 && clave.startsWith(palabra)) ||
            (clave.length >= 4 && raizPalabra(palabra) === raiz),
        )
  }
  return [...new Set(sinonimos.filter(casa).flatMap(sinonimo => sinonimo.palabras))]
}

/** "sincronizar" and "sincronizacion". */
const LETRAS_COMUNES = 7

interface Palabra {
  palabra: string
  raiz: string
}
type Pesos = readonly [exacto: number, prefijo: number, aproximado: number]

const conRaiz = (palabra: string): Palabra => ({ palabra, raiz: raizPalabra(palabra) })

/** How well the best word of a field fits a word of the query. */
function coincidenciaCampo(
  { palabra: buscada, raiz }: Palabra,
  campo: readonly Palabra[],
  [exacto, prefijo, aproximado]: Pesos,
): number {
  const larga = buscada.length >= 4
  const ediciones = buscada.length >= 7 ? 2 : larga ? 1 : 0
  let mejor = 0
  for (const { palabra, raiz: suya } of campo) {
    if (palabra === buscada) return exacto
    if (
      palabra.startsWith(buscada) ||
      (raiz.length >= 4 && suya === raiz) ||
      (buscada.length >= LETRAS_COMUNES && palabra.startsWith(buscada.slice(0, LETRAS_COMUNES)))
    ) {
      mejor = Math.max(mejor, prefijo)
    } else if (larga && palabra.includes(buscada)) {
      // "tallas" is in "pantallas".
      mejor = Math.max(mejor, aproximado)
    } else if (ediciones > 0 && palabra.length >= 4 && mejor < aproximado) {
      const distancia = distanciaEdicion(buscada, palabra)
      if (distancia <= ediciones) mejor = Math.max(mejor, distancia === 1 ? aproximado : aproximado * 0.7)
    }
  }
  return mejor
}

interface Campo {
  texto: string
  palabras: readonly Palabra[]
}

/** The texts of the entries are few and never change: each is taken apart once. */
const campos = new Map<string, Campo>()
function leerCampo(original: string): Campo {
  let campo = campos.get(original)
  if (!campo) {
    const texto = normalizarBusqueda(original)
    campo = { texto, palabras: partir(texto).map(conRaiz) }
    campos.set(original, campo)
  }
  return campo
}

const PESOS_TITULO: Pesos = [45, 30, 12]
const PESOS_SECCION: Pesos = [25, 16, 10]
const PESOS_CLAVES: Pesos = [24, 18, 10]

/** A word in more titles than these tells less, the more there are. */
const COMUNES = 5

/** Below this even the best entry is a guess. */
const PUNTOS_FIRMES = 32

export function buscarEnPaleta<T extends TextosPaleta>(
  entradas: readonly T[],
  texto: string,
  limite: number,
): ResultadoBusquedaPaleta<T> {
  const consulta = normalizarBusqueda(texto)
  const palabras = palabrasConsulta(texto)
  if (palabras.length === 0) return { entradas: [], debil: false }
  // Where a phrase is known, its single words would only lead astray: "celular perdido" is no "pedido".
  const frases = frasesEn(consulta, palabras)
  const enFrase = new Set(frases.flatMap(({ clave }) => clave.split(' ')))
  const deFrase = new Set(frases.flatMap(frase => frase.palabras))
  const sueltas = palabras.filter(palabra => !enFrase.has(palabra))
  const buscadas = sueltas.map(conRaiz).map(palabra => {
    const titulados = entradas.filter(({ titulo }) =>
      coincidenciaCampo(palabra, leerCampo(titulo).palabras, [1, 1, 0]),
    )
    // Whoever wants to "fiar a un cliente" isn't after everything that has customers.
    return { ...palabra, vale: palabras.length > 1 ? Math.min(1, COMUNES / titulados.length) : 1 }
  })
  const expansion = [...deFrase, ...expandirSinonimos('', sueltas).filter(palabra => !deFrase.has(palabra))]
  const unidas = palabras.join(' ')
  const umbral = palabras.length === 1 ? 8 : 16

  const puntuar = ({ titulo, seccion, palabrasClave, ajuste }: T) => {
    const [t, g, k] = [leerCampo(titulo), leerCampo(seccion), leerCampo(palabrasClave)]
    // The title of a setting is a sentence: one word somewhere in it says little.
    const deAjuste = Boolean(ajuste) && !consulta.includes(' ') && !t.texto.startsWith(consulta)
    let puntos = 0
    const empieza = Boolean(sueltas[0]) && t.texto.startsWith(sueltas[0]!)
    const igual = t.texto === consulta || (unidas.length >= 4 && t.texto === unidas)
    if (igual) puntos = 120
    else if (!empieza && !deAjuste && consulta.length >= 4 && ` ${t.texto}`.includes(` ${consulta}`))
      puntos = 60

    // "nuevo producto" is no "Tasa de IVA de un artículo nuevo".
    const peso = ajuste && !t.texto.includes(unidas) ? 0.7 : 1
    let halladas = 0
    for (const buscada of buscadas) {
      const enTitulo = peso * coincidenciaCampo(buscada, t.palabras, PESOS_TITULO)
      const enSeccion = coincidenciaCampo(buscada, g.palabras, PESOS_SECCION)
      const enClaves = coincidenciaCampo(buscada, k.palabras, PESOS_CLAVES)
      if (enTitulo + enSeccion + enClaves > 0) halladas++
      puntos += buscada.vale * (enTitulo + 0.7 * enSeccion + 0.75 * enClaves)
    }

    // "agregar sucursal" is no "Agregar artículo".
    if (empieza && !igual) puntos += halladas === buscadas.length ? 80 : 20

    let aciertos = 0
    for (const sinonimo of expansion) {
      const loDice = ({ palabra }: Palabra) => palabra.startsWith(sinonimo)
      const enTitulo = t.palabras.some(loDice)
      if (!enTitulo && !g.palabras.some(loDice) && !k.palabras.some(loDice)) continue
      puntos += (enTitulo ? 18 : 12) * (deFrase.has(sinonimo) ? 2 : 1)
      aciertos++
    }
    if (aciertos >= 2) puntos += 15
    if (buscadas.length >= 2 && halladas === buscadas.length) puntos += 25

    const necesarias = expansion.length > 0 ? 0 : palabras.length >= 3 ? 2 : 1
    return halladas >= necesarias ? puntos : 0
  }

  const halladas = entradas
    .map(entrada => ({ entrada, puntos: puntuar(entrada), titulo: leerCampo(entrada.titulo).texto }))
    .filter(({ puntos }) => puntos >= umbral)
    // Of two that fit alike the place comes before its setting: "Historial de ventas", not its colours.
    .sort(
      (a, b) =>
        b.puntos - a.puntos ||
        Number(Boolean(a.entrada.ajuste)) - Number(Boolean(b.entrada.ajuste)) ||
        (a.titulo < b.titulo ? -1 : Number(a.titulo > b.titulo)),
    )
  return {
    entradas: halladas.slice(0, limite).map(({ entrada }) => entrada),
    debil: (halladas[0]?.puntos ?? 0) < PUNTOS_FIRMES,
  }
}
