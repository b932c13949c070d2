/*
 * Keeps a quote's footer inside its plain notes: free text first, then a mark, then the footer as
 * JSON. Writing cleans the texts and leaves out an account that isn't wanted or is blank; reading
 * splits at the mark and fills what the JSON doesn't mention with the factory texts. The headings
 * for people are built on that reading, so they follow the same defaults. Missing and empty differ
 * throughout: a missing key brings the factory text, an empty one means that somebody wanted none.
 */
import { esObjeto, leerJson, leerLista, leerObjeto, leerSinBlancos } from '#data/database/valores'
import { pieDeFabrica } from '#data/settings/ajustes'

export interface DatosBancariosPie {
  /**
   * Without it the account isn't stored at all, whatever its other fields hold.
   */
  readonly incluir: boolean
  readonly tipo: 'normal' | 'fiscal'
  readonly banco: string
  readonly titular: string
  readonly clabe: string
  readonly cuenta: string
  readonly rfc: string
}

/** The footer of a quote. It travels inside the document's notes, behind a mark. */
export interface PieCotizacion {
  readonly incluirPie: boolean
  readonly factura: string
  readonly advertencia: string
  /** The conditions, printed in blue. */
  readonly lineas: readonly string[]
  /** What the user wrote for the customer. */
  readonly notas: string
  readonly datosBancarios?: DatosBancariosPie
}

/**
 * Stored in the notes themselves: under another mark, footers already saved would be read as free
 * text.
 */
const MARCA = '__PIE_COT_V1__'
const CONDICIONES = [pieDeFabrica.validez, pieDeFabrica.anticipo, pieDeFabrica.entrega]

const limpiar = (lineas: readonly unknown[]) => lineas.map(leerSinBlancos).filter(Boolean)
const enMayusculas = (texto: string) => texto.trim().toUpperCase()

/** Lines left at the field's own placeholder don't count. */
const lineasCondicion = (lineas: readonly string[]) =>
  limpiar(lineas.map(enMayusculas)).filter(linea => !/^LINEA AZUL \d+$/.test(linea))

/** An account of which nobody has written anything is printed nowhere. */
export const hayDatosBancarios = ({ banco, titular, clabe, cuenta, rfc }: DatosBancariosPie): boolean =>
  [banco, titular, clabe, cuenta, rfc].some(leerSinBlancos)

/** The notes to store. */
export function escribirPieCotizacion(pie: PieCotizacion): string {
  const lineas = lineasCondicion(pie.lineas)
  // The first three also go under keys of their own, by position: of "A" and "B", "entrega" stays
  // empty. A fourth is only in the list.
  const [validez = '', anticipo = '', entrega = ''] = lineas
  const { datosBancarios: banco } = pie
  const conBanco = banco?.incluir && hayDatosBancarios(banco)
  // JSON escapes line breaks, so the footer stays on one line, and drops a key whose value is
  // undefined.
  const json = JSON.stringify({
    incluirPie: pie.incluirPie,
    factura: enMayusculas(pie.factura),
    advertencia: enMayusculas(pie.advertencia),
    validez,
    anticipo,
    entrega,
    lineasAzules: lineas,
    sinLineasAzules: lineas.length === 0,
    datosBancarios: conBanco
      ? {
          incluir: true,
          tipo: banco.tipo,
          banco: banco.banco.trim(),
          titular: banco.titular.trim(),
          clabe: banco.clabe.trim(),
          cuenta: banco.cuenta.trim(),
          rfc: banco.rfc.trim(),
        }
      : undefined,
  })
  return [enMayusculas(pie.notas), MARCA + json].filter(Boolean).join('\n')
}

/**
 * Tells only that the mark is there; the JSON behind it may still be unreadable.
 */
export const tienePie = (notas: string) => notas.includes(MARCA)

/** What was written for people, and the mark with its footer behind it. */
export function separarNotas(notas: string): { libres: string; pie: string } {
  // Nothing is parsed here, so a footer passes on exactly as it was stored. Notes without a mark
  // come back untrimmed.
  const corte = notas.indexOf(MARCA)
  return corte < 0
    ? { libres: notas, pie: '' }
    : { libres: notas.slice(0, corte).trim(), pie: notas.slice(corte) }
}

function leerLineas(json: Record<string, unknown>): readonly string[] {
  const sueltas = limpiar([json.validez, json.anticipo, json.entrega])
  // The flag wins over any lines that are there as well.
  if (json.sinLineasAzules === true) return []
  const lista = limpiar(leerLista(json.lineasAzules))
  // An empty list falls back on the single keys: [] with "validez" of "a" gives one line, "a".
  return lista.length > 0 ? lista : sueltas
}

function leerBanco(valor: unknown): DatosBancariosPie | undefined {
  if (!esObjeto(valor)) return undefined
  const json = valor
  // Only a real true includes the account, and any kind but "fiscal" counts as normal.
  return {
    incluir: json.incluir === true,
    tipo: leerSinBlancos(json.tipo).toLowerCase() === 'fiscal' ? 'fiscal' : 'normal',
    banco: leerSinBlancos(json.banco),
    titular: leerSinBlancos(json.titular),
    clabe: leerSinBlancos(json.clabe),
    cuenta: leerSinBlancos(json.cuenta),
    rfc: leerSinBlancos(json.rfc),
  }
}

/** From any notes. Without a readable footer in them it is the usual one. */
export function leerPieCotizacion(notas: string): PieCotizacion {
  const texto = notas.replace(/^\uFEFF/, '').trim()
  // Only the first mark divides; a later one is put back, since it belongs to a text within the
  // JSON.
  const [libres = '', ...resto] = texto.split(MARCA)
  const json = leerObjeto(leerJson(resto.join(MARCA)))
  // Asks whether the keys exist, not what they hold: {} gets the three factory conditions, an
  // empty "lineasAzules" gets none.
  const usual = !['lineasAzules', 'validez', 'anticipo', 'entrega'].some(clave => clave in json)
  const sinLineas = json.sinLineasAzules === true
  return {
    incluirPie: json.incluirPie === undefined || json.incluirPie === true,
    factura: leerSinBlancos(json.factura),
    advertencia: leerSinBlancos(json.advertencia ?? pieDeFabrica.advertencia),
    lineas: usual && !sinLineas ? CONDICIONES : leerLineas(json),
    notas: libres.trim(),
    datosBancarios: leerBanco(json.datosBancarios),
  }
}

/** What the notes of a document say, under headings; of a quote's footer a sale keeps what its ticket prints. */
export function notasParaLeer(
  notas: string,
  { deVenta = false } = {},
): (readonly [titulo: string, texto: string])[] {
  // Must come before the footer is read, which would add factory conditions to notes that never
  // had any.
  if (!tienePie(notas))
    return [['Notas del documento', notas.replace(/^\uFEFF/, '').trim()] as const].filter(conTexto)
  const {
    incluirPie,
    notas: libre,
    factura,
    advertencia,
    lineas,
    datosBancarios: banco,
  } = leerPieCotizacion(notas)
  const datos = banco?.incluir
    ? Object.entries({
        Banco: banco.banco,
        Titular: banco.titular,
        CLABE: banco.clabe,
        Cuenta: banco.cuenta,
        RFC: banco.rfc,
      }).filter(conTexto)
    : []
  // The kind always has a value, so it joins only where another field does; alone it would print a
  // heading for an empty account.
  if (banco && datos.length > 0) datos.push(['Tipo', banco.tipo === 'fiscal' ? 'Fiscal' : 'Normal'])
  const pie = [
    ['Línea factura', factura],
    ...(deVenta
      ? []
      : [
          ['Advertencia', advertencia] as const,
          ['Condiciones', lineas.join('\n')] as const,
          ['Datos bancarios', datos.map(([nombre, valor]) => `${nombre}: ${valor}`).join('\n')] as const,
        ]),
  ] as const
  // Leaving out the footer still keeps the free note. Headings without text drop out here.
  return [['Nota libre', libre] as const, ...(incluirPie ? pie : [])].filter(conTexto)
}

/**
 * Serves both the headings and the fields of the account, as each is a pair with its text second.
 */
const conTexto = ([, texto]: readonly [string, string]) => texto !== ''
