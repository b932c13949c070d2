import { normalizarTexto } from '#business/article/textosBusqueda'

/** One thing that a text says. */
export interface Palabra {
  /** The word, or a size in the one unit in which all are compared: "#12.7mm". */
  readonly clave: string
  /** What it is written with: "1/2" and "pulg", "cr" and "v". */
  readonly partes: readonly string[]
}

/** Names, the unit in which its kind is compared, and how many of that one makes. */
const UNIDADES: readonly [nombres: string, comun: string, cuantos: number][] = [
  ['pulg pulgada pulgadas plg in "', 'mm', 25.4],
  ['mm', 'mm', 1],
  ['cm', 'mm', 10],
  ['m mt mts metro metros', 'mm', 1000],
  ['kg kgs kilo kilos kilogramo kilogramos', 'g', 1000],
  ['g gr grs gramo gramos', 'g', 1],
  ['l lt lts litro litros', 'ml', 1000],
  ['ml mililitro mililitros cc', 'ml', 1],
  ['galon galones', 'ml', 4000],
  ['oz onza onzas', 'oz', 1],
  ['lb lbs libra libras', 'lb', 1],
  ['w watt watts', 'w', 1],
  ['v volt volts', 'v', 1],
  ['amp amps ampere amperes amperios', 'amp', 1],
  ['mp mpx mpix mega megas megapixel megapixels megapixeles', 'mp', 1],
]
const unidades = new Map(
  UNIDADES.flatMap(([nombres, comun, cuantos]) =>
    nombres.split(' ').map((nombre, _, [corto]) => [nombre, { corto: corto!, comun, cuantos }] as const),
  ),
)
const nombres = [...unidades.keys()].sort((a, b) => b.length - a.length)
const UNIDAD = `(?:(?:${nombres.filter(nombre => nombre !== '"').join('|')})(?![a-z0-9])|")`
const ANIO = '(?:19|20)?\\d\\d'

const SENCILLA = '[a-z0-9]+(?:[-.][a-z0-9]+)*'
const SENCILLAS = new RegExp(SENCILLA, 'g')

/** In this order: where two would fit, the first one counts. */
const CON_MEDIDAS = new RegExp(
  [
    `(?<![\\d-])(?<desde>${ANIO})-(?<hasta>${ANIO})(?![\\d-])`,
    `(?<!grado )(?:(?<entero>[1-9]|1[0-2])[\\s-]+)?(?<parte>\\d+)/(?<entre>2|4|8|16|32|64)(?!\\d)\\s*(?<de>${UNIDAD})?`,
    `(?<numero>\\d*\\.?\\d+)\\s*(?<unidad>${UNIDAD})`,
    '(?:cal(?:ibre)?\\.?|awg)\\s*(?<calibre>\\d{1,2})(?!\\d)|(?<awg>\\d{1,2})\\s*awg',
    '(?:ced(?:ula)?|sch)\\.?\\s*(?<cedula>40|80)',
    SENCILLA,
  ].join('|'),
  'g',
)

const NINGUNA: readonly string[] = []
const enDecimas = (numero: number) => Math.round(numero * 10) / 10

function medida(numero: number, escrito: string, nombre: string): Palabra {
  const { corto, comun, cuantos } = unidades.get(nombre)!
  const unidad = corto === '"' ? 'pulg' : corto
  return { clave: `#${enDecimas(numero * cuantos)}${comun}`, partes: [escrito, unidad] }
}

/** "98" is 1998. */
export const anioEntero = (anio: string) =>
  anio.length === 4 ? Number(anio) : Number(anio) + (Number(anio) < 50 ? 2000 : 1900)

/** A car's years: it is asked for by any of them. */
function modelos(desde: string, hasta: string): Palabra[] | undefined {
  const [primero, ultimo] = [anioEntero(desde), anioEntero(hasta)]
  if (primero >= ultimo || ultimo - primero > 40 || primero < 1950 || ultimo > 2035) return undefined
  return Array.from({ length: ultimo - primero + 1 }, (_, i) => ({ clave: `@${primero + i}`, partes: [] }))
}

const MEDIO = new RegExp(`\\bmedi[oa] (?=${UNIDAD})`, 'g')
const CUARTO = new RegExp(`\\b(?:un )?cuarto (?:de )?(?=${UNIDAD})`, 'g')

/** "litro y medio", "2 litros y medio", "2 y medio", "pulgada y cuarto". */
const Y_PARTE = new RegExp(`\\b(?:(\\d+|un) *)?(${UNIDAD} )?y (medi[oa]|cuarto)\\b`, 'g')
const conParte = (todo: string, cuantos = '', unidad = '', parte = '') =>
  cuantos || unidad ? `${Number(cuantos) || 1}.${parte === 'cuarto' ? 25 : 5} ${unidad}` : todo

/** "dos pulgadas". One of something is mostly said of what has no size. */
const CIFRAS: Readonly<Record<string, number>> = {
  dos: 2,
  tres: 3,
  cuatro: 4,
  cinco: 5,
  seis: 6,
  ocho: 8,
  diez: 10,
}
const EN_LETRAS = new RegExp(`\\b(${Object.keys(CIFRAS).join('|')}) (?=${UNIDAD})`, 'g')

/** "medio kilo", "un cuarto de litro": as they are said. */
const escribirFracciones = (escrito: string) => {
  const texto = escrito.replace(EN_LETRAS, (_, cifra: string) => `${CIFRAS[cifra]} `)
  return /medi[oa]\b|cuarto/.test(texto)
    ? texto
        .replace(Y_PARTE, conParte)
        .replace(/\btres ?cuartos\b(?: de\b)?/g, '3/4')
        .replace(MEDIO, '1/2 ')
        .replace(CUARTO, '1/4 ')
    : texto
}

/** One way to write inches, thousands, decimals and "2 x 4". */
const escribirNumeros = (texto: string) =>
  /\d/.test(texto)
    ? texto
        .replace(/['’′]{2}|[“”″]/g, '"')
        .replace(/(\d),(?=\d{3}(?!\d))/g, '$1')
        .replace(/(\d),(?=\d)/g, '$1.')
        .replace(/([\d"])\s*x\s*(?=\d)/g, '$1 ')
        .replace(/(?<![\w.-])(\d{1,3})a\b/g, '$1 amp')
        // Cables of this kind are told by their gauge: "THW12".
        .replace(/\bthw[ -]?(?=\d\d?\b)/g, 'thw cal ')
    : texto

const DECIMAL = /^\d+\.\d+$/

/** "36c" is size 36 with cup C. */
const CON_LETRA = /^(\d+)([a-z])$/

/** Codes are the same with and without their dashes and dots; "2.5" is no 25. */
function leerSencilla(escrita: string): Palabra {
  if (DECIMAL.test(escrita)) return { clave: escrita, partes: NINGUNA }
  const conLetra = CON_LETRA.exec(escrita)
  if (conLetra) return { clave: escrita, partes: conLetra.slice(1) }
  const clave = escrita.replace(/[-.]/g, '')
  return { clave, partes: clave === escrita ? NINGUNA : escrita.split(/[-.]/) }
}

function leerConMedidas({ 0: escrita, groups = {} }: RegExpExecArray): Palabra | Palabra[] {
  const { desde, hasta, entero, parte, entre, de, numero, unidad, calibre = groups.awg, cedula } = groups
  if (desde && hasta) return modelos(desde, hasta) ?? leerSencilla(escrita)
  if (parte) {
    const cuanto = Number(entero ?? 0) + Number(parte) / Number(entre)
    return medida(cuanto, `${entero ? `${entero}-` : ''}${parte}/${entre}`, de ?? '"')
  }
  if (unidad) return medida(Number(numero), String(Number(numero)), unidad)
  if (calibre) return { clave: `#${calibre}cal`, partes: [calibre, 'cal'] }
  if (cedula) return { clave: `#${cedula}ced`, partes: [cedula, 'ced'] }
  return leerSencilla(escrita)
}

/** "15w-40", "15 w 40", "aceite 15-40": the grade of an oil is one word, and no watts. */
const GRADO =
  /(?:\b(0|5|10|15|20|25)\s*w\s*-?\s*|(?<=\baceite\b.*)\b(5|10|15|20|25)[ -])(16|20|30|40|50|60)(?![\w.])/g

/** What a text says, word by word. */
export function leerPalabras(texto: string): Palabra[] {
  const limpio = escribirNumeros(escribirFracciones(normalizarTexto(texto))).replace(GRADO, '$1$2w$3')
  const cifra = limpio.search(/\d/)
  // Sizes mostly stand at the end: a name is plain until the word before its first digit.
  const desde = cifra < 0 ? limpio.length : limpio.lastIndexOf(' ', limpio.lastIndexOf(' ', cifra) - 1) + 1
  const palabras = (limpio.slice(0, desde).match(SENCILLAS) ?? []).map(leerSencilla)
  return cifra < 0 ? palabras : [...palabras, ...leerMedidas(limpio.slice(desde))]
}

/** Thousands of products end in the same few sizes. */
const leidas = new Map<string, readonly Palabra[]>()

function leerMedidas(texto: string): readonly Palabra[] {
  let palabras = leidas.get(texto)
  if (!palabras) {
    palabras = Array.from(texto.matchAll(CON_MEDIDAS)).flatMap(leerConMedidas)
    if (leidas.size > 5000) leidas.clear()
    leidas.set(texto, palabras)
  }
  return palabras
}

/** "kilo" alone is one of it, or just the unit. */
export function leerUnidad(palabra: string): { clave: string; corto: string } | undefined {
  const unidad = palabra.length > 1 && palabra !== 'in' ? unidades.get(palabra) : undefined
  return unidad && { clave: `#${unidad.cuantos}${unidad.comun}`, corto: unidad.corto }
}

/** They say nothing of what is looked for. */
export const ENLACES: ReadonlySet<string> = new Set(
  'de del para pa por con en y o el la los las un una talla tipo marca color sabor'.split(' '),
)

/** On the way to one of them, behind other words: the "d" of "jabón d". */
export const enlaceEmpezado = (claves: readonly string[]): string | undefined => {
  const ultima = claves.length > 1 ? claves.at(-1)! : ''
  return ultima && [...ENLACES].some(enlace => enlace.startsWith(ultima)) ? ultima : undefined
}

/** The words that a product must have: "disco de corte" is also the "DISCO CORTE". */
export function terminosDeConsulta(texto: string): Palabra[] {
  const palabras = leerPalabras(texto)
  const llenas = palabras.filter(({ clave }) => !ENLACES.has(clave))
  return llenas.length > 0 ? llenas : palabras
}

/** Nominal sizes in inches, and the millimetres by which the same thing is called. */
const PULGADAS_EN_MM = `
1/8: 3 3.2
3/16: 4.8 5
1/4: 6 6.3
5/16: 7.9 8
3/8: 9.5 10
1/2: 12.7 13
5/8: 15.8 15.9 16
3/4: 19 19.1
7/8: 22
1: 25
1-1/4: 32 31.7
1-1/2: 38
2: 50 51
2-1/2: 63 64
3: 75 76
4: 100 110
4-1/2: 115`

export const MEDIDAS_IGUALES: ReadonlyMap<string, readonly string[]> = new Map(
  PULGADAS_EN_MM.trim()
    .split('\n')
    .flatMap(linea => {
      const [pulgadas = '', milimetros = ''] = linea.split(': ')
      const grupo = [`${pulgadas}"`, ...milimetros.split(' ').map(mm => `${mm}mm`)]
      const claves = grupo.flatMap(escrita => leerPalabras(escrita).map(({ clave }) => clave))
      return claves.map(clave => [clave, claves] as const)
    }),
)

/**
 * What a size may be besides, where nobody says of what: "coca 2 1/2" is one of 2.5 litres, "frijol 1/2" has 500 grams,
 * and "clavo 2.5" is one of 2 1/2 inches.
 */
export const FRACCIONES: ReadonlyMap<string, readonly string[]> = new Map(
  Array.from({ length: 20 }, (_, i) => (i + 1) / 4).flatMap(cuanto => {
    const pulgadas = `#${enDecimas(cuanto * 25.4)}mm`
    const deUno = ['g', 'ml'].map(comun => `#${cuanto * 1000}${comun}`)
    return cuanto % 1
      ? ([
          [pulgadas, [String(cuanto), ...deUno]],
          [String(cuanto), [pulgadas, ...deUno]],
        ] as const)
      : []
  }),
)
