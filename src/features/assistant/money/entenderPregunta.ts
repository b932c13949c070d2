import { normalizarTexto } from '#business/article/textosBusqueda'
import { sumarDias } from '#data/database/tiempo'
import type { DiasVendidos } from '#features/sales/LineasVendidas'
import { hoy } from '#ui/hoy'

export type TemaPregunta =
  | 'enCaja'
  | 'masGanancia'
  | 'masVendido'
  | 'menosVendido'
  | 'utilidad'
  | 'porPagar'
  | 'porCobrar'
  | 'gastos'
  | 'pedidos'
  | 'reorden'
  | 'existencia'
  | 'iva'
  | 'ventas'
  | 'vendidas'
  | 'mejorDia'
  | 'bajoCosto'
  | 'quienVino'
  | 'quienVendio'
  | 'enEfectivo'
  | 'conTarjeta'
  | 'porTransferencia'
  | 'aCredito'
  | 'facturado'
  | 'compras'
  | 'caducidades'

export interface PreguntaEntendida {
  readonly tema: TemaPregunta
  readonly dias: DiasVendidos
  /** What it is about: words of a product, a customer, an expense. Empty: of all. */
  readonly de: string
}

const MESES =
  'enero febrero marzo abril mayo junio julio agosto septiembre octubre noviembre diciembre'.split(' ')

const DIAS = 'domingo lunes martes miercoles jueves viernes sabado'.split(' ')

const dia = (menos = 0) => {
  const ahora = hoy()
  return sumarDias(ahora, -menos)
}
const unDia = (menos: number): DiasVendidos => ({ desde: dia(menos), hasta: dia(menos) })
const mes = (anio: number, numero: number): DiasVendidos => ({
  desde: new Date(anio, numero, 1),
  hasta: new Date(anio, numero + 1, 0),
})
const lunes = () => (hoy().getDay() + 6) % 7

/** Of a month without a year the last one that has begun is meant. */
function mesNombrado(nombre: string, anio?: string): DiasVendidos {
  const numero = MESES.indexOf(nombre)
  const ahora = hoy()
  return mes(anio ? Number(anio) : ahora.getFullYear() - (numero > ahora.getMonth() ? 1 : 0), numero)
}

/** The half of a month for which people are paid: this one as far as it has come, or one before it. */
function quincena(menos: number): DiasVendidos {
  const ahora = hoy()
  const cual = ahora.getMonth() * 2 + (ahora.getDate() > 15 ? 1 : 0) - menos
  const [numero, segunda] = [Math.floor(cual / 2), cual % 2 !== 0]
  const desde = new Date(ahora.getFullYear(), numero, segunda ? 16 : 1)
  const fin = segunda
    ? new Date(ahora.getFullYear(), numero + 1, 0)
    : new Date(ahora.getFullYear(), numero, 15)
  return { desde, hasta: menos ? fin : dia() }
}

/** Saturday and Sunday: those that have begun, or with `pasado` those that are over. */
function finDeSemana(pasado: boolean): DiasVendidos {
  const sabado = (hoy().getDay() + 1) % 7
  const menos = pasado && sabado < 2 ? sabado + 7 : sabado
  return { desde: dia(menos), hasta: dia(Math.max(0, menos - 1)) }
}

/** Up to today. */
function ultimos(cuantos: number, que: string): DiasVendidos {
  if (!que.startsWith('mes'))
    return { desde: dia(cuantos * (que.startsWith('semana') ? 7 : 1) - 1), hasta: dia() }
  const ahora = hoy()
  const ultimo = mes(ahora.getFullYear(), ahora.getMonth() - cuantos).hasta.getDate()
  const numero = Math.min(ahora.getDate(), ultimo) + 1
  return { desde: new Date(ahora.getFullYear(), ahora.getMonth() - cuantos, numero), hasta: dia() }
}

/** That day, that week or that month. */
function hace(cuantos: number, que: string): DiasVendidos {
  if (que.startsWith('dia')) return unDia(cuantos)
  if (que.startsWith('mes')) return mes(hoy().getFullYear(), hoy().getMonth() - cuantos)
  const primero = lunes() + 7 * cuantos
  return { desde: dia(primero), hasta: dia(primero - 6) }
}

/** Whoever says "the 31st of April" means its last day. */
const diaDe = ({ desde, hasta }: DiasVendidos, numero: unknown) =>
  new Date(desde.getFullYear(), desde.getMonth(), Math.min(Number(numero), hasta.getDate()))

/** The last day of that number that has begun, up to `tope`: "el 31" on a 10th is last month's, or the one before that. */
function ultimoDia(numero: unknown, tope = dia()): Date {
  const suyo = Math.min(Math.max(Number(numero), 1), 31)
  for (let menos = 0; ; menos += 1) {
    const fecha = new Date(tope.getFullYear(), tope.getMonth() - menos, suyo)
    if (fecha.getDate() === suyo && fecha <= tope) return fecha
  }
}

const MES_CON_ANIO = new RegExp(
  `\\b(${MESES.join('|')}) (del? (?:este )?ano(?: pasado| anterior)?|pasado|anterior)\\b`,
)

const NUMEROS = 'cero un dos tres cuatro cinco seis siete ocho nueve diez'.split(' ')

/** One way to say it: "el mes de diciembre del año pasado" is "diciembre de 2026". */
const decirFechas = (texto: string): string =>
  texto
    .replace(/\bayer (?:en|por|a) la noche\b/, 'anoche')
    .replace(new RegExp(`\\bdel dia\\b(?! (?:\\d|de|${DIAS.join('|')}))`), 'de hoy')
    .replace(/\b(va|fue|estuvo) el dia\b(?! \d)/, '$1 hoy')
    .replace(/\b(?:el )?ultim[oa] (fin de semana|quincena|semana|mes|ano)\b/, '$1 pasado')
    .replace(
      new RegExp(`\\b(${NUMEROS.join('|')})a?(?= (?:dias?|semanas?|mes(?:es)?)\\b)`),
      (_, cuantos: string) => String(NUMEROS.indexOf(cuantos)),
    )
    .replace(new RegExp(`\\b(?:primero|1ro|1o)(?= de (?:${MESES.join('|')})\\b)`), '1')
    .replace(new RegExp(`\\bmes de (?=(?:${MESES.join('|')})\\b)`), '')
    .replace(/\bano (?=20\d\d\b)/, '')
    .replace(MES_CON_ANIO, (_, nombre: string, cual: string) => {
      const ahora = hoy()
      const deEsteAnio =
        cual.endsWith('ano') || (!cual.includes('ano') && MESES.indexOf(nombre) < ahora.getMonth())
      return `${nombre} de ${ahora.getFullYear() - (deEsteAnio ? 0 : 1)}`
    })

/** The first that fits counts; a second one in the same question is one too many. */
const PERIODOS: readonly [RegExp, (partes: readonly string[]) => DiasVendidos][] = [
  [
    new RegExp(
      `\\b(?:del?|entre)(?: el)? (\\d{1,2}) (?:al?|y)(?: el)? (\\d{1,2}) de (${MESES.join('|')})(?: del? (20\\d\\d)| (20\\d\\d))?\\b`,
    ),
    ([, primero, ultimo, nombre = '', uno, otro]) => {
      const suyo = mesNombrado(nombre, uno ?? otro)
      return { desde: diaDe(suyo, primero), hasta: diaDe(suyo, ultimo) }
    },
  ],
  [
    new RegExp(`\\b(\\d{1,2}) de (${MESES.join('|')})(?: del? (20\\d\\d)| (20\\d\\d))?\\b`),
    ([, numero, nombre = '', uno, otro]) => {
      const fecha = diaDe(mesNombrado(nombre, uno ?? otro), numero)
      return { desde: fecha, hasta: fecha }
    },
  ],
  [
    new RegExp(`\\b(?:el |del )?(${DIAS.join('|')})(?: pasado)?\\b`),
    // The last one before today.
    ([, nombre = '']) => unDia(((hoy().getDay() - DIAS.indexOf(nombre) + 6) % 7) + 1),
  ],
  [/\b(anteayer|antier)\b/, () => unDia(2)],
  [/\b(ayer|anoche)\b/, () => unDia(1)],
  [/\bhoy\b/, () => unDia(0)],
  [
    /\b(?:(?:el|este) )?fin de semana( pasado| anterior)?\b/,
    ([, pasado]) => finDeSemana(pasado !== undefined),
  ],
  [/\b(?:(?:la|esta) )?quincena( pasad[ao]| anterior)?\b/, ([, pasada]) => quincena(pasada ? 1 : 0)],
  [/\bultim[oa]s (\d{1,3}) (dias|semanas|meses)\b/, ([, cuantos, que = '']) => ultimos(Number(cuantos), que)],
  [/\bhace (\d{1,3}) (dias?|semanas?|mes(?:es)?)\b/, ([, cuantos, que = '']) => hace(Number(cuantos), que)],
  [/\bsemana (pasad[ao]|anterior)\b/, () => ({ desde: dia(lunes() + 7), hasta: dia(lunes() + 1) })],
  [/\b(esta |la )?semana\b/, () => ({ desde: dia(lunes()), hasta: dia() })],
  [/\bmes (pasado|anterior)\b/, () => mes(hoy().getFullYear(), hoy().getMonth() - 1)],
  [
    new RegExp(`\\b(${MESES.join('|')})(?: del? (20\\d\\d)| (20\\d\\d))?\\b`),
    ([, nombre = '', uno, otro]) => mesNombrado(nombre, uno ?? otro),
  ],
  [/\bano (pasado|anterior)\b/, () => entero(hoy().getFullYear() - 1)],
  [/\b(este |el )?ano\b/, () => ({ desde: new Date(hoy().getFullYear(), 0, 1), hasta: dia() })],
  [/\b(20\d\d)\b/, ([, anio]) => entero(Number(anio))],
  [
    /\b(este |el )?mes\b/,
    () => ({ desde: new Date(hoy().getFullYear(), hoy().getMonth(), 1), hasta: dia() }),
  ],
  [
    /\b(?:del|entre)(?: el)? (\d{1,2}) (?:al|y)(?: el)? (\d{1,2})\b/,
    ([, primero, ultimo]) => {
      const hasta = ultimoDia(ultimo)
      return { desde: ultimoDia(primero, hasta), hasta }
    },
  ],
  [
    // "Llaves del 10" are a size.
    /\b(?:el(?: dia)?|(?:ventas|utilidad|ganancia|gastos|iva) del(?: dia)?|del dia) (\d{1,2})\b/,
    ([, numero]) => ({ desde: ultimoDia(numero), hasta: ultimoDia(numero) }),
  ],
]
const entero = (anio: number): DiasVendidos => ({
  desde: new Date(anio, 0, 1),
  hasta: new Date(anio, 11, 31),
})

/** What was sold and paid like that. */
const conForma = (forma: string) =>
  new RegExp(
    `\\b(vend\\w*|ventas?|cobr\\w+|pagaron)\\b.*\\b(en|con|de|por) (la )?(${forma})\\b|\\b(en|con|por) (la )?(${forma})\\b.*\\b(vend\\w*|ventas?|cobr\\w+)\\b`,
  )

const CUANTAS_VENTAS = /\bcuantos (tickets|clientes (atend|vin|lleg|compr)\w+)\b/

/** The first that fits counts, so the closer ones stand before the wider. */
const TEMAS: readonly [TemaPregunta, RegExp][] = [
  ['iva', /\b(iva|impuestos?)\b/],
  ['enEfectivo', conForma('efectivo')],
  ['conTarjeta', conForma('tarjeta')],
  ['porTransferencia', conForma('transferencias?|depositos?')],
  ['aCredito', /\b(vend\w*|ventas?)\b.*\b(fiado|a credito)\b|(?<!\ble )\b(fie|fiamos)\b(?! a\b)/],
  [
    'enCaja',
    /\b(hay|haber|tengo|llevo|llevamos|queda|dinero|efectivo|falta|sobra) en (la caja|caja|el cajon)\b|\bdinero (hay|tengo|tenemos)$|\b(hay|tengo|queda)( en)? efectivo\b|\befectivo (hay|tengo|queda)\b|^cuanto .*\bque entregar\b/,
  ],
  [
    'quienVino',
    /\bquien(es)? (ya |no )?(vino|vinieron|llego|llegaron|falto|faltaron|trabaj\w+|checo|checaron|esta aqui)\b|\basistencia\b/,
  ],
  [
    'quienVendio',
    /\bventas? (\w+ )*por (vendedor(as?|es)?|emplead[oa]s?|cajer[oa]s?)\b|\bquien(es)? (es el que |son los que )?(mas |menos )?(vend\w+)\b|\bvend(io|ieron) cada (quien|uno|vendedora?|emplead[oa]|cajer[oa])\b/,
  ],
  ['bajoCosto', /\b(bajo|debajo|menos)\b.*\bcost(o|os|aron)\b/],
  ['mejorDia', /\bventas? (\w+ )*por dias?\b|\bque dias?\b.*\b(mas|mejor(es)?)\b|\bmejor(es)? dias?\b/],
  [
    'masGanancia',
    /\b(utilidad|ganancias?) (\w+ )*por (producto|articulo)s?\b|\b(mas|mejor(es)?)\b.*\b(ganancias?|utilidad(es)?|margen|deja|rentables?)\b|\bdejan? mas\b/,
  ],
  [
    'menosVendido',
    /\b(menos|peor(es)?|poco|casi no)\b.*\b(vend\w*|ventas?|salen?)\b|\bno se (ha |han )?vend\w+|\bque (se )?vend\w+ menos\b/,
  ],
  [
    'masVendido',
    /\bventas? (\w+ )*por (producto|articulo)s?\b|\b(mas|mejor(es)?|top|ranking)\b.*\b(vend\w*|ventas?|salen?)\b|\b(se|que) vend\w+ mas\b/,
  ],
  [
    'utilidad',
    /^(cuanto )?(dinero )?(me|nos) queda( libre| limpio)?( hoy| est[ea] (mes|semana))?$|\b(mermas?|utilidad(es)?|ganancias?|gan(e|o|ado|ando|amos)|perd(i|imos|iendo)|margen)\b/,
  ],
  [
    'porPagar',
    /\b(deb(o|emos)(?! (comprar|pedir|surtir|resurtir|reponer)\b)|por pagar|(hay|tengo|tenemos) que pagar|cxp)\b|\b(deud\w*|deb\w*)\b.*\bproveedor(es)?\b/,
  ],
  [
    'porCobrar',
    /\bno (me )?(han?) pagado\b|\b(por cobrar|deben?|fiad[oa]s?|fie|cxc|cobranza|deudor(es)?|creditos?)\b/,
  ],
  ['facturado', /\bfactur\w+/],
  ['compras', /\b(compre|compramos|compras)\b/],
  ['caducidades', /\bcaduc\w+/],
  ['gastos', /\b(gast\w+|pague|pagamos)\b/],
  ['pedidos', /\bpedidos?\b/],
  ['reorden', /\b(pedir|pido|surtir|surto|resurtir|reponer|reorden|comprar|faltan?|acab\w+)\b/],
  [
    'existencia',
    /\b(stock|existencias?|inventario|hay|tengo|tienes|tenemos|quedan?|agotad[oa]s?|invertido)\b/,
  ],
  ['ventas', /\b(llevo|llevamos|entro|entraron|vend\w+|ventas?|cobre|cobrado|cobramos|ingres\w+)\b/],
  ['ventas', CUANTAS_VENTAS],
]

/** Nobody has added these up by product or customer: with one named, another answer would be wrong. */
const SIN_DETALLE: readonly TemaPregunta[] = [
  'enEfectivo',
  'conTarjeta',
  'porTransferencia',
  'aCredito',
  'facturado',
]

/** An answer that speaks of something else would be wrong where one of these stands in the question. */
const DE_LO_MISMO: readonly [RegExp, readonly TemaPregunta[]][] = [
  [/\befectivo\b/, ['enEfectivo', 'enCaja']],
  [/\b(tarjeta|transferencias?)\b/, ['conTarjeta', 'porTransferencia']],
  // What is still to be invoiced nobody has added up.
  [/\bfactur\w+.*\bfaltan?\b|\bfaltan?\b.*\bfactur|\b(por|sin) factur/, []],
]

/** They tell nothing of what is meant. */
const VACIAS = new Set(
  `a al algo bruta deja dejan esta estan hacer hago hice hicimos hizo neta real vale valen valor ahora articulo articulos bien busca cada cantidad como con cosa cosas cual cuales cuanta cuantas cuanto cuantos
  cuenta cuentas da dame de debe deben del departamento dia dias dime dinero donde estoy el ella en entre era es esta estan este estos fue fueron ha
  estuvo hasta han he hemos hubo importe la las le les lista lleva llevamos llevo lo los me mi mis monto mucho muy negocio ninguno no nos
  nuestro o para pero pieza piezas por producto productos que quien quienes quiero saber se
  ser si sin son su sus tal tanto te tiene tienda tuve tuvimos tuvo toda todas todo todos total tu un una unas unos va van ver y ya nomas dice
  resumen suma total abiertos vamos voy tienen conviene totales rentable rentables`.split(/\s+/),
)

/** "¿Cómo va el negocio?": with nothing else said, by what it sells. */
const DE_COMO_VA = /\b(va|vamos|voy|fue|resumen)\b/

/** Answered for all products or people together. */
const DE_TODO: readonly TemaPregunta[] = ['mejorDia', 'bajoCosto', 'quienVino', 'caducidades']

/** Words of the subjects themselves. */
const DE_TEMA =
  /^(mas|menos|mejor(es)?|peor(es)?|poco|casi|top|ranking|vend\w*|ventas?|salen?|utilidad(es)?|ganancias?|gan(e|o|ado|ando|amos)|perd(i|imos|iendo)|margen|mermas?|debo|debemos|pagar|pague|pagamos|cxp|deud\w*|cobr\w*|fiad[oa]s?|fie|cxc|creditos?|gast\w+|pedidos?|pedir|pido|surtir|surto|resurtir|reponer|reorden|comprar|faltan?|acab\w+|stock|existencias?|inventario|hay|tengo|tienes|tenemos|quedan?|agotad[oa]s?|invertido|entro|entraron|ingres\w+|factur\w+|iva|impuestos?|efectivo|tarjeta|transferencias?|depositos?|pagado|pagaron|compre|compramos|compras)$/

/** Only some days, as in "¿y ayer?": asked is the same as before, else what was sold. */
function mismaPregunta(dias: DiasVendidos, antes: readonly string[]): PreguntaEntendida {
  const anterior = antes.length ? entenderPregunta(antes.at(-1)!, antes.slice(0, -1)) : undefined
  return { tema: 'ventas', de: '', ...anterior, dias }
}

/**
 * What somebody wants to know of his business; nothing where that isn't clear. `antes`: what he has asked before, the
 * last one at the end.
 */
export function entenderPregunta(
  texto: string,
  antes: readonly string[] = [],
): PreguntaEntendida | undefined {
  let resto = decirFechas(
    normalizarTexto(texto)
      .replace(/[^a-z0-9/. ]+/g, ' ')
      .replace(/\s+/g, ' ')
      .trim(),
  )
  // Nobody has counted what each customer bought.
  if (/\ba quien(es)?\b.*\bvend/.test(resto)) return undefined
  // One sum of all isn't that of each.
  if (/\bpor (departamento|categoria|marca|semana|mes)(e?s)?\b/.test(resto)) return undefined
  // Nor what is sold at which hour.
  if (/\b(en|por|de) la (manana|tarde|noche)\b|\ba que horas?\b/.test(resto)) return undefined
  // Nor what was sold and came back.
  if (/\b(cancelad[oa]s|devolucion(es)?)\b/.test(resto)) return undefined
  // Nor an average, the worst day or the best month.
  if (/\bpromedio\b|\bal dia\b|\bque dias?\b.*\b(menos|peor)\b|\bque (mes|semana)\b/.test(resto))
    return undefined
  let tema = TEMAS.find(([, forma]) => forma.test(resto))?.[0]
  let dias: DiasVendidos | undefined
  // What is on the shelves is so now; a year belongs to the name of a part.
  for (const [patron, leer] of tema === 'existencia' ? [] : PERIODOS) {
    const partes = patron.exec(resto)
    if (!partes) continue
    // "More than yesterday?": neither day alone is the answer.
    if (dias) return undefined
    const antesDeEl = resto.slice(0, partes.index)
    if (/\b(mas|menos|mejor|peor) que (en )?(el |la )?$/.test(antesDeEl)) return undefined
    dias = leer(partes)
    resto = resto.replace(patron, ' ')
    if (/\bdesde (el )?$/.test(antesDeEl)) {
      dias = { desde: dias.desde, hasta: dia() }
      resto = resto.replace(/\bdesde\b/, ' ')
    }
    if (patron.test(resto)) return undefined
  }
  // What came in of it isn't what is still owed.
  if (tema === 'porCobrar' && /(?<!\bno )\b(me|nos) pag(o|aron)\b/.test(resto)) return undefined
  if (!tema && /\bcuant[oa]s\b/.test(resto)) tema = dias ? 'vendidas' : 'existencia'
  if (!tema) {
    if (!resto.split(' ').every(palabra => !palabra || VACIAS.has(palabra))) return undefined
    if (dias) return mismaPregunta(dias, antes)
    if (!DE_COMO_VA.test(resto)) return undefined
    tema = 'ventas'
  }
  // Few are called "doña Mary" in the list.
  if (tema === 'porCobrar')
    resto = resto.replace(/\b(clientes?|don|dona|sra?|srita|senor(a|ita)?|notas?|en la calle)\b/g, ' ')
  if (tema === 'porPagar') resto = resto.replace(/\bproveedor(es)?\b/g, ' ')
  if (tema === 'quienVendio') resto = resto.replace(/\b(emplead|cajer)[oa]s?\b/, ' ')
  if (tema === 'utilidad') resto = resto.replace(/\bqueda (libre|limpio)\b/, ' ')
  if (tema === 'ventas') resto = resto.replace(CUANTAS_VENTAS, ' ')
  if (tema === 'reorden') resto = resto.replace(/\bmanana\b/, ' ')
  // "The 10 best".
  if (/^(mas|menos)/.test(tema)) resto = resto.replace(/\b\d+\b/g, ' ')
  // Who parks pays when he leaves.
  if (/\bcobr/.test(resto)) resto = resto.replace(/\bsalidas?\b/, ' ')
  const de = DE_TODO.includes(tema)
    ? ''
    : resto
        .split(' ')
        .filter(palabra => palabra && !VACIAS.has(palabra) && !DE_TEMA.test(palabra))
        .join(' ')
  if (!de && DE_LO_MISMO.some(([palabra, temas]) => palabra.test(resto) && !temas.includes(tema)))
    return undefined
  if (de && (tema === 'quienVendio' || SIN_DETALLE.includes(tema) || /\bmermas?\b/.test(resto)))
    return undefined
  return {
    tema,
    de,
    dias: dias ??
      (tema === 'quienVino' ? unDia(0) : undefined) ?? {
        desde: new Date(hoy().getFullYear(), hoy().getMonth(), 1),
        hasta: dia(),
      },
  }
}
