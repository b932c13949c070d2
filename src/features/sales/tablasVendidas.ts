/** What is sold, as the reports keep it: each line, and the sums that nobody should wait for. */

import type { RenglonDevuelto } from '#business/document/RenglonVendido'
import { sumarDias } from '#data/database/tiempo'
import type { Sentencia } from '#platform/BaseSqlite'
import { fechaIso } from '#ui/text/formato'

/** Local days, both counted. */
export interface DiasVendidos {
  readonly desde: Date
  readonly hasta: Date
}

const UNIDOS = 'cantidad pagado iva costo sinCosto deLista'.split(' ')

/** Went for less than it had cost. What a kit earned for its parts is a share, and no price. */
export const CON_PERDIDA = 'cantidad > 0 AND piezas > 0 AND costo > pagado - iva + 0.009'

/**
 * `piezas` are those of a line's batch: a kit counts as one, whatever is in it. `vendidos` are the products, each under the number that the other tables know it by. A year of a large shop has a
 * million lines: the sums of each day, and of each product in each month and each year, are kept beside them. There `quien`
 * is empty for all sellers together, or "=" and a name; `dudosas` are lines of which nobody knew the cost. A sale counts on the
 * day of its `propia` lines, whatever was added to it later. `tocadas` are the
 * sales that are being taken in.
 */
export const TABLAS: readonly string[] = [
  'CREATE TABLE tocadas (venta TEXT PRIMARY KEY) WITHOUT ROWID',
  `CREATE TABLE vendidos (n INTEGER PRIMARY KEY, clave TEXT NOT NULL UNIQUE, articulo TEXT NOT NULL, nombre TEXT NOT NULL,
    sku TEXT NOT NULL)`,
  `CREATE TABLE lineas (venta TEXT NOT NULL, dia TEXT NOT NULL, vendido INTEGER NOT NULL, cantidad REAL NOT NULL, piezas REAL NOT NULL,
    pagado REAL NOT NULL, iva REAL NOT NULL, costo REAL, deLista REAL NOT NULL, promocion TEXT NOT NULL, lote TEXT NOT NULL,
    vendedor TEXT NOT NULL, sucursal TEXT NOT NULL, propia INTEGER NOT NULL, rebajado REAL NOT NULL)`,
  'CREATE INDEX lineas_dia ON lineas (dia)',
  'CREATE INDEX lineas_venta ON lineas (venta)',
  'CREATE INDEX lineas_vendido ON lineas (vendido, dia)',
  'CREATE INDEX lineas_sin_costo ON lineas (vendido, dia) WHERE costo IS NULL',
  `CREATE INDEX lineas_perdida ON lineas (dia) WHERE ${CON_PERDIDA}`,
  "CREATE INDEX lineas_promocion ON lineas (promocion) WHERE promocion > ''",
  "CREATE INDEX lineas_lote ON lineas (lote) WHERE lote > ''",
  `CREATE TABLE por_dia (quien TEXT, dia TEXT, ventas INTEGER, dudosas INTEGER, ${UNIDOS.map(una => `${una} REAL`)},
    PRIMARY KEY (quien, dia)) WITHOUT ROWID`,
  `CREATE TABLE por_tramo (quien TEXT, tramo TEXT, vendido INTEGER, ventas INTEGER, dudosas INTEGER, ${UNIDOS.map(una => `${una} REAL`)},
    PRIMARY KEY (quien, tramo, vendido)) WITHOUT ROWID`,
]

const IMPORTES = `sum(cantidad) cantidad, sum(pagado) pagado, sum(iva) iva, coalesce(sum(costo), 0) costo,
  sum(iif(costo IS NULL, pagado - iva, 0)) sinCosto, sum(deLista) deLista`

/** Puts these sales into the sums, or takes them out. Several sellers may have had a hand in one. */
const contar = (signo: 1 | -1): Sentencia[] =>
  [
    ['por_dia', 'quien, dia', 'dia', 'iif(propia, venta, NULL)'],
    ['por_tramo', 'quien, tramo, vendido', 'substr(dia, 1, 7) tramo, vendido', 'venta'],
    ['por_tramo', 'quien, tramo, vendido', 'substr(dia, 1, 4) tramo, vendido', 'venta'],
  ].map(([tabla, clave, de, venta]) => ({
    sql: `INSERT INTO ${tabla} (${clave}, ventas, dudosas, ${UNIDOS})
      SELECT ${clave}, ${signo} * ventas, ${signo} * dudosas, ${UNIDOS.map(una => `${signo} * ${una}`)} FROM (
        SELECT ${de}, iif(todos, '', '=' || vendedor) quien, count(DISTINCT ${venta}) ventas, sum(costo IS NULL) dudosas, ${IMPORTES}
        FROM lineas, (SELECT 0 todos UNION ALL SELECT 1) WHERE venta IN tocadas GROUP BY ${clave})
      WHERE true ON CONFLICT DO UPDATE SET ${['ventas', 'dudosas', ...UNIDOS].map(una => `${una} = ${una} + excluded.${una}`)}`,
  }))

const DE_VENDIDO = ['clave', 'articulo', 'nombre', 'sku']
const DE_LINEA =
  'venta dia cantidad piezas pagado iva costo deLista promocion lote vendedor sucursal propia rebajado'.split(
    ' ',
  )

type Linea = Readonly<Record<string, unknown>> & { readonly clave: string }

/** Puts the lines of these sales in the place of those from before. In few statements: thousands would keep the till waiting. */
export function ponerLineas(ventas: readonly string[], lineas: readonly Linea[]): Sentencia[] {
  const valores = (de: Iterable<Linea>, campos: readonly string[]) =>
    JSON.stringify([...de].map(linea => campos.map(campo => linea[campo] ?? null)))
  const vendidos = new Map(lineas.map(linea => [linea.clave, linea]))
  return [
    { sql: 'DELETE FROM tocadas' },
    { sql: 'INSERT OR IGNORE INTO tocadas SELECT value FROM json_each(?)', args: [JSON.stringify(ventas)] },
    ...contar(-1),
    { sql: 'DELETE FROM lineas WHERE venta IN tocadas' },
    {
      sql: `INSERT INTO vendidos (${DE_VENDIDO}) SELECT ${DE_VENDIDO.map((_, n) => `value ->> ${n}`)} FROM json_each(?) WHERE true
        ON CONFLICT DO UPDATE SET nombre = max(nombre, excluded.nombre), sku = max(sku, excluded.sku)
          WHERE excluded.nombre > nombre OR excluded.sku > sku`,
      args: [valores(vendidos.values(), DE_VENDIDO)],
    },
    {
      sql: `INSERT INTO lineas (vendido, ${DE_LINEA}) SELECT n, ${DE_LINEA.map((_, n) => `value ->> ${n + 1}`)}
        FROM json_each(?) CROSS JOIN vendidos ON clave = value ->> 0`,
      args: [valores(lineas, ['clave', ...DE_LINEA])],
    },
    ...contar(1),
  ]
}

/** The first day and the last. */
type Dias = readonly [desde: string, hasta: string]

/** The whole years and months of some days, and the days before and after them. */
function enTramos({ desde, hasta }: DiasVendidos): { tramos: string[]; dias: Dias[] } {
  const primero = new Date(desde.getFullYear(), desde.getMonth() + (desde.getDate() > 1 ? 1 : 0), 1)
  const sobra = new Date(sumarDias(hasta, 1).setDate(1))
  const tramos: string[] = []
  for (let mes = primero; mes < sobra; ) {
    const otroAnio = new Date(mes.getFullYear() + 1, 0, 1)
    const entero = mes.getMonth() === 0 && otroAnio <= sobra
    tramos.push(fechaIso(mes).slice(0, entero ? 4 : 7))
    mes = entero ? otroAnio : new Date(mes.getFullYear(), mes.getMonth() + 1, 1)
  }
  const alrededor: (readonly [Date, Date])[] = tramos.length
    ? [
        [desde, sumarDias(primero, -1)],
        [sobra, hasta],
      ]
    : [[desde, hasta]]
  return {
    tramos,
    dias: alrededor.map(([de, a]) => [fechaIso(de), fechaIso(a)] as const).filter(([de, a]) => de <= a),
  }
}

export type Grupo = 'dia' | 'articulo' | 'departamento' | 'vendedor' | 'lote' | 'todo'

const EN_LINEAS: Readonly<Record<Grupo, string>> = {
  dia: 'dia',
  articulo: 'vendido',
  departamento: "ifnull(grupo, '')",
  vendedor: 'vendedor',
  lote: 'lote',
  todo: "''",
}
const EN_DIAS: Partial<Record<Grupo, string>> = { dia: 'dia', vendedor: 'substr(quien, 2)', todo: "''" }

/** Which products were sold without anybody knowing what they had cost, in the years of these days. */
export const vendidosSinCosto = ({ desde, hasta }: DiasVendidos): Sentencia => ({
  sql: `SELECT DISTINCT n, articulo FROM por_tramo JOIN vendidos ON n = vendido
    WHERE quien = '' AND tramo IN (SELECT value FROM json_each(?)) AND dudosas > 0 AND articulo <> ''`,
  args: [
    JSON.stringify(
      Array.from({ length: hasta.getFullYear() - desde.getFullYear() + 1 }, (_, i) =>
        String(desde.getFullYear() + i),
      ),
    ),
  ],
})

/** Only so many: those of which most pieces went, or that brought in most. */
export interface Primeros {
  readonly cuantos: number
  readonly de: 'cantidad' | 'pagado'
}

/** Of which sales, and how they are told. */
export interface Cuales {
  readonly vendedor?: string
  readonly primeros?: Primeros
  /** That of each product (UUID); what isn't among them has none, "". Those who group by it say it. */
  readonly departamentos?: ReadonlyMap<string, string>
  /** Only what belongs to this one of them. */
  readonly departamento?: string
}

/** What came back in these days, below 0, by what the others are grouped by; in the order of `UNIDOS`. */
export type Devuelto = readonly [clave: string, ...importes: number[]]

export function importesDevueltos(renglon: RenglonDevuelto): number[] {
  const { costo, pagado, iva } = renglon
  const suyos = { ...renglon, costo: costo ?? 0, sinCosto: costo === undefined ? pagado - iva : 0 }
  return UNIDOS.map(una => suyos[una as 'cantidad'])
}

/** Pieces that were sold at a cost that turned out to be wrong, between two days, and the right one. */
export interface CostoCorregido {
  /** UUID. */
  readonly articulo: string
  readonly desde: string
  readonly hasta: string
  readonly mal: number
  readonly bien: number
}

interface Suma extends Cuales {
  dias: DiasVendidos
  por: Grupo
  /** What a piece costs today, of products that were sold without a cost, by their number. */
  hoy: Readonly<Record<string, number>>
  corregidos?: readonly CostoCorregido[]
  /** Products that were joined to another one, and that one, by their numbers. */
  unidos?: Readonly<Record<string, number>>
  devuelto?: readonly Devuelto[]
}

/** The lines that bear a wrong cost … */
const MAL_COSTEADAS =
  "json_each(?) mal CROSS JOIN vendidos v ON v.clave = mal.value ->> 'articulo' CROSS JOIN lineas ON vendido = v.n"
export const MAL_COSTEADA = `dia BETWEEN mal.value ->> 'desde' AND mal.value ->> 'hasta' AND abs(costo - piezas * (mal.value ->> 'mal')) < 0.01`
/** … and what their cost lacks, below 0 where it was too high. */
const DE_MAS = "round(piezas * (mal.value ->> 'bien') * 100) / 100 - costo"

/** The amounts from wherever they are found fastest: days, months and years that are summed already, or line by line. */
function sumasParciales({
  dias,
  por,
  vendedor,
  departamentos,
  departamento,
  hoy,
  corregidos = [],
  devuelto = [],
}: Suma): Sentencia[] {
  const todos: Dias = [fechaIso(dias.desde), fechaIso(dias.hasta)]
  const clave = EN_LINEAS[por]
  // Few lines belong to a batch: they are found by that, not by their days.
  const deLote = por === 'lote'
  const suyas = `${vendedor === undefined ? '' : 'AND vendedor = ?'}
    ${departamento === undefined ? '' : "AND ifnull(grupo, '') = ?"} ${deLote ? "AND lote > ''" : ''}`
  const suyo = [vendedor, departamento].filter(uno => uno !== undefined)
  const conGrupo = departamentos ? 'LEFT JOIN grupos ON grupos.n = vendido' : ''
  const quien = vendedor === undefined ? '' : `=${vendedor}`
  const deLineas = (tramo: Dias): Sentencia => ({
    sql: `SELECT ${clave} clave, max(vendido) vendido, count(DISTINCT venta) ventas, ${deLote ? IMPORTES.replace('sum(cantidad)', 'sum(piezas)') : IMPORTES}
      FROM lineas ${conGrupo} WHERE ${deLote ? '+' : ''}dia BETWEEN ? AND ? ${suyas} GROUP BY 1`,
    args: [...tramo, ...suyo],
  })
  const deDias = (clave: string): Sentencia => {
    const deCadaUno = por === 'vendedor' && vendedor === undefined
    return {
      sql: `SELECT ${clave} clave, NULL vendido, ventas, ${UNIDOS} FROM por_dia
        WHERE quien ${deCadaUno ? '>' : '='} ? AND dia BETWEEN ? AND ?`,
      args: [quien, ...todos],
    }
  }
  const deTramos = ({ tramos, dias }: ReturnType<typeof enTramos>): Sentencia[] => [
    {
      sql: `SELECT vendido clave, vendido, ventas, ${UNIDOS} FROM por_tramo
        WHERE quien = ? AND tramo IN (SELECT value FROM json_each(?))`,
      args: [quien, JSON.stringify(tramos)],
    },
    ...dias.map(deLineas),
  ]
  const enDias = departamentos ? undefined : EN_DIAS[por]
  const partes = enDias ? [deDias(enDias)] : por === 'articulo' ? deTramos(enTramos(dias)) : [deLineas(todos)]
  if (Object.keys(hoy).length)
    partes.push({
      sql: `SELECT ${clave}, vendido, 0, 0, 0, 0, round(cantidad * value * 100) / 100, iva - pagado, 0
        FROM json_each(?) CROSS JOIN lineas ON vendido = CAST(key AS INTEGER) ${conGrupo}
        WHERE costo IS NULL AND dia BETWEEN ? AND ? ${suyas}`,
      args: [JSON.stringify(hoy), ...todos, ...suyo],
    })
  if (corregidos.length)
    partes.push({
      // A receipt may have been put right more than once: the last time holds.
      sql: `SELECT ${clave}, vendido, 0, 0, 0, 0, ${DE_MAS}, 0, 0 FROM ${MAL_COSTEADAS} ${conGrupo}
        WHERE ${MAL_COSTEADA} AND dia BETWEEN ? AND ? ${suyas}
        GROUP BY lineas.rowid HAVING max(mal.key) >= 0`,
      args: [JSON.stringify(corregidos), ...todos, ...suyo],
    })
  if (devuelto.length)
    partes.push({
      // What was only given for something else may never have been sold: it has no number.
      sql: `SELECT ${por === 'articulo' ? 'coalesce(n, value ->> 0)' : 'value ->> 0'}, n, 0, ${UNIDOS.map((_, i) => `value ->> ${i + 1}`)}
        FROM json_each(?) LEFT JOIN vendidos ON clave = value ->> 0`,
      args: [JSON.stringify(devuelto)],
    })
  return partes
}

/** The largest amount first, or what `primeros` puts first. */
export function sumarLineas(suma: Suma): Sentencia {
  const { por, primeros, departamentos, unidos = {} } = suma
  const partes = sumasParciales(suma)
  const conUnidos = por === 'articulo' && Object.keys(unidos).length > 0
  const [de, junto] = conUnidos
    ? ['p LEFT JOIN unidos ON n = p.clave', (columna: string) => `coalesce(queda, p.${columna})`]
    : ['', (columna: string) => columna]
  const aparte = [
    conUnidos && {
      sql: 'unidos (n, queda) AS MATERIALIZED (SELECT CAST(key AS INTEGER), value FROM json_each(?))',
      de: unidos,
    },
    departamentos && {
      sql: 'grupos (n, grupo) AS MATERIALIZED (SELECT n, value FROM json_each(?) CROSS JOIN vendidos ON clave = key)',
      de: Object.fromEntries(departamentos),
    },
  ].filter(una => una !== false && una !== undefined)
  const orden = `ORDER BY ${primeros?.de === 'cantidad' ? 'cantidad DESC, ' : ''}pagado DESC`
  return {
    sql: `${aparte.length ? `WITH ${aparte.map(({ sql }) => sql).join(', ')}` : ''}
      SELECT ${por === 'articulo' ? 'coalesce(v.clave, s.clave)' : 's.clave'} clave, coalesce(nombre, '') nombre, coalesce(sku, '') sku,
        ventas, ${UNIDOS}
      FROM (SELECT ${junto('clave')} clave, max(${junto('vendido')}) vendido, sum(ventas) ventas, ${UNIDOS.map(una => `sum(${una}) ${una}`)}
        FROM (${partes.map(({ sql }) => sql).join(' UNION ALL ')}) ${de} GROUP BY 1 HAVING sum(ventas) > 0 OR abs(sum(pagado)) > 0.004 OR abs(sum(costo)) > 0.004
        ${primeros ? `${orden} LIMIT ?` : ''}) s
      LEFT JOIN vendidos v ON n = vendido ${orden}`,
    args: [
      ...aparte.map(({ de }) => JSON.stringify(de)),
      ...partes.flatMap(({ args = [] }) => args),
      ...(primeros ? [primeros.cuantos] : []),
    ],
  }
}
