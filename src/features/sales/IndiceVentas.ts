import { ArchivoDerivado } from '#data/database/ArchivoDerivado'
import { archivoBusqueda } from '#data/database/archivosBase'
import { deVentas, ventaDeRenglon } from '#data/database/indices'
import { leerTexto } from '#data/database/valores'
import type { CambiosTabla } from '#data/sync/Cambios'
import type { Sentencia } from '#platform/BaseSqlite'
import { obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    IndiceVentas: IndiceVentas
  }
}

const palabras = (tabla: string) =>
  `CREATE VIRTUAL TABLE ${tabla} USING fts5 (texto, content = '', contentless_delete = 1, detail = none,
     tokenize = 'unicode61 remove_diacritics 2')`

const partes = (de: string, ...claves: string[]) =>
  claves.map(clave => `coalesce(${de} ->> '$.${clave}', '')`).join(" || ' ' || ")

const importe = (de: string) => `printf('%.2f', ${de} ->> '$.total')`

/** Only the cloud's row knows which invoice covers a sale that was made here. */
const DE_FACTURA = ['serie_factura', 'folio_cfdi', 'nombre_cliente_factura', 'uuid_fiscal']
const deFactura = `coalesce((SELECT ${partes('json', ...DE_FACTURA)} FROM sync_hecho
  WHERE tabla = 'ventas' AND id = localId AND json_valid(json)), '')`

const deLineas = (...claves: string[]) =>
  `coalesce((SELECT group_concat(${partes('value', ...claves)}, ' ') FROM json_each(payloadJson, '$.items')), '')`

/** All that people remember of a sale: whom it was for, what it came to, and what was in it. Its notes stand apart. */
const TEXTOS = {
  venta_local: `SELECT localId clave, localId fecha, folio || ' ' || ${partes('payloadJson', 'nombreCliente', 'descripcion', 'nombreUsuarioCreador')}
      || ' ' || ${deFactura}
      || ' ' || ${importe('payloadJson')} || ' ' || ${deLineas('nombreArticulo', 'nombreArticuloCatalogo', 'sku', 'skuProveedor')} texto,
      trim(${partes('payloadJson', 'notas')} || ' ' || ${deLineas('notasInternas')}) notas
    FROM venta_local WHERE json_valid(payloadJson)`,
  sync_hecho: `SELECT id clave, id fecha, ${partes('json', 'folio', 'nombre_cliente', 'nota', ...DE_FACTURA)}
      || ' ' || ${importe('json')} || ' ' || coalesce((SELECT group_concat(${partes('json', 'nombre', 'sku_linea')}, ' ')
        FROM sync_hecho WHERE tabla = 'venta_detalle' AND ${ventaDeRenglon} = +v.id), '') texto, ${partes('json', 'notas')} notas
    FROM sync_hecho v WHERE tabla = 'ventas' AND borradoEn IS NULL AND json_valid(json) AND json ->> '$.de_cinta' IS NULL
      AND id NOT IN (SELECT localId FROM venta_local)`,
} as const
interface Texto {
  clave: string
  texto: string
  notas: string
}

const MAXIMO = 300

/** A plate, a folio, the code of a part. An invoice's own number is longer, and nobody types it without them. */
const CON_GUION =
  /(?<![\p{L}\p{N}-])(?=[\p{L}\p{N}-]{3,20}(?![\p{L}\p{N}-]))[\p{L}\p{N}]+(?:-[\p{L}\p{N}]+)+/gu
const sinGuion = (codigo: string) => codigo.replaceAll('-', '')

/** One writes ABC-123-D, and another one asks for abc123d. */
const conSeguidos = (texto: string) => [texto, ...new Set(texto.match(CON_GUION)?.map(sinGuion))].join(' ')

const DE_ELLAS = 'IN (SELECT value FROM json_each(?))'

/** In few statements, however many there are. The newest sales have the greatest numbers, also where they are read first. */
function poner(filas: readonly Texto[], anteriores: boolean): Sentencia[] {
  const claves = [JSON.stringify(filas.map(({ clave }) => clave))]
  const numero = anteriores ? '(SELECT min(0, coalesce(min(id), 0)) FROM ventas) - 1 - key' : 'NULL'
  const textos = (tabla: string, de: (fila: Texto) => string): Sentencia => ({
    sql: `INSERT INTO ${tabla} (rowid, texto) SELECT v.id, value ->> 1 FROM json_each(?) CROSS JOIN ventas v
      ON uuid = value ->> 0 ORDER BY v.id`,
    args: [JSON.stringify(filas.flatMap(fila => (de(fila) ? [[fila.clave, conSeguidos(de(fila))]] : [])))],
  })
  return [
    { sql: `DELETE FROM textos WHERE rowid IN (SELECT id FROM ventas WHERE uuid ${DE_ELLAS})`, args: claves },
    { sql: `DELETE FROM notas WHERE rowid IN (SELECT id FROM ventas WHERE uuid ${DE_ELLAS})`, args: claves },
    { sql: `DELETE FROM ventas WHERE uuid ${DE_ELLAS}`, args: claves },
    { sql: `INSERT INTO ventas (id, uuid) SELECT ${numero}, value FROM json_each(?)`, args: claves },
    textos('textos', ({ texto }) => texto),
    textos('notas', ({ notas }) => notas),
  ]
}

/**
 * The words of a search as the index asks for them: each may be the beginning of one. Of an amount the pesos are there as they
 * are, or "9.00" would find all that is paid in whole pesos.
 */
export function consultaTexto(busqueda: string, { enteras = false } = {}): string {
  const importes: string[] = []
  const resto = busqueda
    .replace(/(?<=\d),(?=\d{3})/g, '')
    .replace(/(?<![\p{L}\p{N}.])(\d+)\.(\d+)(?![\p{L}\p{N}.])/gu, (_, pesos, centavos) => {
      importes.push(`"${pesos}" "${centavos}"*`)
      return ' '
    })
  const enPalabras = (texto: string) => texto.match(/[\p{L}\p{N}]+/gu) ?? []
  const palabras = enPalabras(resto)
  if (enteras) return palabras.map(palabra => `"${palabra}"`).join(' ')
  const largas = palabras.filter(palabra => palabra.length > 1)
  const pedidas = largas.length || importes.length ? largas : palabras
  const juntas = [...importes, ...pedidas.map(palabra => `"${palabra}"*`)].join(' ')
  // Or as one word, where it was written so.
  const seguidas = enPalabras(resto.replace(CON_GUION, sinGuion))
  return seguidas.length < palabras.length && !importes.length
    ? `(${juntas}) OR (${seguidas.map(palabra => `"${palabra}"*`).join(' ')})`
    : juntas
}

/** For what follows from sales: those that were changed since a moment, here and elsewhere. */
export const VENTAS_CAMBIADAS = {
  venta_local: 'SELECT localId FROM venta_local WHERE updatedAt >= ?',
  sync_hecho: `SELECT tabla, id, json FROM sync_hecho INDEXED BY idx_sync_hecho_de_ventas WHERE ${deVentas} AND updatedAt >= ?`,
}

/** Finds sales by every word in them, however many there are. */
export class IndiceVentas {
  private readonly indice = new ArchivoDerivado<Texto, 'venta_local' | 'sync_hecho'>({
    nombre: 'la búsqueda de ventas',
    archivo: archivoBusqueda,
    version: 7,
    crear: [
      palabras('textos'),
      palabras('notas'),
      'CREATE TABLE ventas (id INTEGER PRIMARY KEY AUTOINCREMENT, uuid TEXT NOT NULL UNIQUE)',
    ],
    // Identities begin with the moment of their birth.
    fuentes: {
      venta_local: { sql: TEXTOS.venta_local, clave: 'localId', fecha: 'localId' },
      sync_hecho: { sql: TEXTOS.sync_hecho, clave: 'id', fecha: 'id' },
    },
    poner,
    tablas: VENTAS_CAMBIADAS,
    tocados: (tabla, cambios) =>
      tabla === 'venta_local'
        ? [['venta_local', cambios.guardadas.map(fila => fila.localId)]]
        : [
            ['sync_hecho', ventasTocadas(cambios)],
            ['venta_local', ventasFacturadas(cambios)],
          ],
  })

  /** The newest sales with all these words, or with all of them in their notes; `enteras`: none that only begins so. */
  async buscar(busqueda: string, { enNotas = false, enteras = false } = {}): Promise<string[]> {
    const consulta = consultaTexto(busqueda, { enteras })
    if (!consulta) return []
    const tabla = enNotas ? 'notas' : 'textos'
    const sql = `SELECT uuid FROM ${tabla} JOIN ventas ON id = ${tabla}.rowid WHERE ${tabla} MATCH ?
       ORDER BY ${tabla}.rowid DESC LIMIT ${MAXIMO}`
    return (await this.indice.consultar<{ uuid: string }>(sql, [consulta])).map(({ uuid }) => uuid)
  }

  /** Another text whenever some weeks more can be found, while it is filled for the first time. */
  get leido(): string {
    return this.indice.leidoDesde.slice(0, 4)
  }

  /** Ends when what was saved until now can be found. */
  alDia(): Promise<void> {
    return this.indice.alDia()
  }

  alCerrar() {
    this.indice.alCerrar()
  }
}

/** A line may come before or after its sale. */
export const ventasTocadas = ({ guardadas }: CambiosTabla): unknown[] =>
  guardadas.flatMap(({ tabla, id, json }) => {
    if (tabla === 'ventas') return [id]
    const texto = leerTexto(json)
    const suya =
      tabla === 'venta_detalle' ||
      tabla === 'movimientos_cascos' ||
      (tabla === 'movimientos_inventario' && texto.includes('"parte_precio"'))
    return (suya && /"id_venta":\s*"([^"]+)"/.exec(texto)?.[1]) || []
  })

const ventasFacturadas = ({ guardadas }: CambiosTabla): unknown[] =>
  guardadas
    .filter(
      ({ tabla, json }) =>
        tabla === 'ventas' && /"(folio_cfdi|uuid_fiscal)":\s*("\w|\d)/.test(leerTexto(json)),
    )
    .map(({ id }) => id)

export const obtenerIndiceVentas = (): IndiceVentas => obtener('IndiceVentas', () => new IndiceVentas())
