import { type Articulo, leerArticuloJson } from '#business/article/Articulo'
import { normalizarCodigo } from '#business/article/normalizarCodigo'
import { compactarCodigo, normalizarTexto } from '#business/article/textosBusqueda'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { idSincronizacion, numeroDeFila } from '#data/database/ids'
import { leerDocumento } from '#data/database/leerDocumento'
import { conSucursales, stockDeSucursal } from '#data/ledger/existencias'
import { ENLACES } from './search/leerPalabras'

/** So many rows that have the words are compared, and so few of them leave the database: more would come by the slow road. */
const CANDIDATOS = 300
const MEJORES = 30

const TEXTOS = ['nombre', 'sku', 'codigoBarras', 'skuProveedor', 'claveProveedor'] as const

/** Vowels may stand there with an accent, and "%" and "_" mean something to SQLite. */
const patron = (palabra: string) => `${palabra.replace(/[aeioun%_]/g, '_')}%`

async function leer(palabras: readonly string[]): Promise<Articulo[]> {
  const [primera = ''] = palabras
  await conSucursales()
  const aqui = stockDeSucursal('localId')
  const textos = TEXTOS.map(texto => `json ->> '$.${texto}'`).join(', ')
  const filas = await baseLocalAbierta()?.consultar(
    `SELECT localId, serverId, json,
        ${aqui.sql} stock
      FROM (
        SELECT localId, serverId, json FROM articulo_cache
        WHERE pendingDelete = 0
          ${'AND json LIKE ? '.repeat(palabras.length)}
          ${`AND concat_ws(' ', ${textos}) LIKE ? `.repeat(palabras.length)}
        LIMIT ${CANDIDATOS}
      )
      ORDER BY json ->> '$.nombre' LIKE ? DESC, stock DESC LIMIT ${MEJORES}`,
    [...aqui.args, ...[...palabras, ...palabras].map(palabra => `%${patron(palabra)}`), patron(primera)],
  )
  return (filas ?? []).flatMap(({ localId, serverId, json, stock }) => {
    const datos = leerDocumento('articulo_cache', localId, json)
    if (!datos) return []
    const idUuid = idSincronizacion(String(localId))
    const idArticulo = numeroDeFila('articulo', idUuid, serverId as number | null)
    return leerArticuloJson({ ...datos, idUuid, idArticulo, stock: stock ?? 0 })
  })
}

const ANIO = /^(19|20)\d\d$/

/** "balatas para tsuru" as names have it: "BALATA TSURU". */
function palabrasDe(texto: string): string[] {
  const escritas = normalizarTexto(texto).split(/\s+/).filter(Boolean)
  const llenas = escritas.filter(palabra => !ENLACES.has(palabra))
  return (llenas.length ? llenas : escritas).map(palabra => palabra.replace(/(?<=^[a-z]{3,}[aeiou])s$/, ''))
}

/**
 * In the first seconds, while the catalogue is still being read, the database answers by itself: each word must stand in
 * name or codes, without synonyms, slips or order of merit. Only the year of a car may be missing there.
 */
export async function hallarSinLista(texto: string, maximo: number): Promise<Articulo[]> {
  const palabras = palabrasDe(texto)
  const hallados = await hallarCon(palabras, maximo)
  const sinAnio = palabras.filter(palabra => !ANIO.test(palabra))
  return hallados.length || sinAnio.length === palabras.length ? hallados : hallarCon(sinAnio, maximo)
}

async function hallarCon(palabras: readonly string[], maximo: number): Promise<Articulo[]> {
  if (palabras.length === 0) return []
  const tiene = (articulo: Articulo) => {
    const escrito = normalizarTexto(TEXTOS.map(texto => articulo[texto]).join(' '))
    return palabras.every(palabra => escrito.includes(palabra))
  }
  const hallados = (await leer(palabras)).filter(tiene)
  const empieza = ({ nombre }: Articulo) => Number(normalizarTexto(nombre).startsWith(palabras[0]!))
  return hallados.sort((a, b) => empieza(b) - empieza(a) || b.stock - a.stock).slice(0, maximo)
}

/** The products with this barcode, or else with this key, as a scanner reads it. */
export async function hallarCodigoSinLista(codigo: string): Promise<Articulo[]> {
  const buscado = compactarCodigo(normalizarCodigo(codigo))
  if (!buscado) return []
  const hallados = await leer([normalizarTexto(normalizarCodigo(codigo))])
  // A short one stands in many: another product may have it, too.
  if (hallados.length === MEJORES) return []
  const con = (clave: 'codigoBarras' | 'sku') =>
    hallados.filter(articulo => compactarCodigo(normalizarCodigo(articulo[clave])) === buscado)
  const porBarras = con('codigoBarras')
  return porBarras.length > 0 ? porBarras : con('sku')
}
