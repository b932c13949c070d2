import { isoUtc } from '#data/database/tiempo'
import type { BaseAbierta, Sentencia, ValorSql } from '#platform/BaseSqlite'
import type { Cambios } from '../sync/Cambios'
import type { CambioFila } from '../sync/filasPendientes'
import {
  AGREGADA,
  type Asiento,
  asientosDeFila,
  documentos,
  type EstadoDocumento,
  estadoDocumento,
  LINEA,
  QUITADA,
} from './asientosDeFilas'
import { PARTES } from './existencias'
import { seguirUniones } from './seguirUniones'

const columnas = ['tipo', 'documento', 'motivo', 'nota', 'usuario', 'fecha', 'costo', 'sucursal'] as const

const conservar = (columna: string) =>
  columna === 'fecha'
    ? `fecha = iif(linea & ~excluded.linea & ${AGREGADA}, fecha, excluded.fecha)`
    : `${columna} = COALESCE(excluded.${columna}, ${columna})`

/** What a record was joined to, and itself if it was. */
const QUEDA = '(SELECT queda FROM libro_uniones WHERE de = ?)'
const FUE = '(SELECT de FROM libro_uniones WHERE de = ?)'

const poner = `INSERT INTO libro (id, cuenta, de, fue, cantidad, vale, linea, pendiente, anulado, ${columnas.join(', ')})
  VALUES (?, ?, COALESCE(${QUEDA}, ?), ${FUE}, ?, ?, ?, ?, ?, ${columnas.map(() => '?').join(', ')})
  ON CONFLICT (id, cuenta) DO UPDATE SET de = excluded.de, fue = excluded.fue, cantidad = excluded.cantidad, vale = COALESCE(?, vale),
    linea = excluded.linea | (linea & ${AGREGADA}),
    anulado = iif((linea | excluded.linea) & ${QUITADA}, excluded.anulado, anulado), ${columnas.map(conservar).join(', ')}`

const corregir = `UPDATE libro SET de = COALESCE(${QUEDA}, ?, de), fue = iif(? IS NULL, fue, ${FUE}),
    cantidad = COALESCE(?, cantidad), vale = COALESCE(?, vale),
    linea = linea | ?, anulado = COALESCE(?, anulado)
  WHERE id = ? AND cuenta = ?`

const bandera = (valor: boolean | undefined): ValorSql => (valor === undefined ? null : Number(valor))

function sentencia(asiento: Asiento, deNube: boolean): Sentencia {
  const { id, cuenta, de, cantidad, vale, lineaDe, quitada = null, agregada } = asiento
  const valeSql = bandera(vale)
  const linea = (lineaDe ? LINEA : 0) | (agregada ? AGREGADA : 0) | (quitada ? QUITADA : 0)
  // A row that is worth nothing needs no place; one that was worth something keeps its own.
  if (!de || !cantidad)
    return {
      sql: corregir,
      args: [
        ...Array(4).fill(de || null),
        de === '' ? 0 : (cantidad ?? null),
        valeSql,
        quitada ? QUITADA : 0,
        quitada,
        id,
        cuenta,
      ],
    }
  const alNacer = valeSql ?? Number(!linea || !deNube)
  const detalle = columnas.map(c => asiento[c] ?? (c === 'fecha' ? isoUtc() : null))
  return {
    sql: poner,
    args: [id, cuenta, de, de, de, cantidad, alNacer, linea, Number(!deNube), quitada, ...detalle, valeSql],
  }
}

/** Those who follow `libro_sumas` learn what the sums are now. */
const tocadas = (tx: Cambios) =>
  tx.actualizarCon('libro_sumas', 'UPDATE libro_sumas SET tocada = 0 WHERE tocada = 1', [], PARTES)

/** Enters what this device knows by itself, such as a first stock. */
export function asentar(tx: Cambios, asientos: readonly Asiento[]): void {
  for (const asiento of asientos) tx.sql(sentencia(asiento, false))
  if (asientos.length) tocadas(tx)
}

/** Rows that the cloud will never have count no longer. */
export function desestimar(tx: Cambios, ids: readonly string[]): void {
  tx.sql({
    sql: 'UPDATE libro SET vale = 0, pendiente = 0 WHERE pendiente = 1 AND id IN (SELECT value FROM json_each(?))',
    args: [JSON.stringify(ids)],
  })
  tocadas(tx)
}

/** What a line takes from its document. */
const deDocumento = ({ vale, fecha, anulado }: Record<'vale' | 'fecha' | 'anulado', string>) =>
  `vale = iif(linea & ${QUITADA}, 0, ${vale}), fecha = iif(linea & ${AGREGADA}, libro.fecha, ${fecha}),
   anulado = iif(linea & ${QUITADA}, libro.anulado, ${anulado})`

/**
 * Without the time of its cancellation a document's lines count as cancelled on its own date: sold 2 of 10 on Monday,
 * cancelled we don't know when, the kardex reads 8 and again 10 on Monday, and all later balances are right.
 */
const valenLineas = ({ documento, vale, fecha, cancelado, canceladoEn }: EstadoDocumento): Sentencia => ({
  sql: `UPDATE libro SET ${deDocumento({
    vale: '?',
    fecha: 'COALESCE(?, fecha)',
    anulado: 'iif(?, COALESCE(?, anulado, fecha), NULL)',
  })} WHERE documento = ? AND linea > 0`,
  args: [Number(vale), fecha ?? null, Number(cancelado), canceladoEn ?? null, documento],
})

function leer(filas: readonly CambioFila[]) {
  const asientos = filas.flatMap(({ tabla, id, campos }) => asientosDeFila(tabla, id, campos))
  const estados = filas.flatMap(({ tabla, id, campos }) => estadoDocumento(tabla, id, campos) ?? [])
  return { asientos, estados }
}

/** Enters rows that came from the cloud, once they stand in `sync_hecho`. They may come in any order. */
export function asentarDeNube(tx: Cambios, filas: readonly CambioFila[]): void {
  const { asientos, estados } = leer(filas)
  if (!seguirUniones(tx, filas) && !asientos.length && !estados.length) return
  for (const asiento of asientos) tx.sql(sentencia(asiento, true))
  for (const estado of estados) if (!estado.vale) tx.sql(valenLineas(estado))
  for (const [tabla, { estados: validos, fecha }] of Object.entries(documentos)) {
    const deTabla = [
      ...estados.filter(e => e.vale && e.tabla === tabla).map(e => e.documento),
      ...asientos.filter(a => a.lineaDe === tabla).map(a => a.documento),
    ]
    if (!deTabla.length) continue
    tx.sql({
      sql: `UPDATE libro SET ${deDocumento({ vale: 'd.vale', fecha: 'COALESCE(d.fecha, libro.fecha)', anulado: 'd.anulado' })}
        FROM (SELECT s.id, s.json ->> '$.${fecha}' fecha,
                s.borradoEn IS NULL AND COALESCE(lower(trim(s.json ->> '$.estado')) IN (${validos.map(v => `'${v}'`).join(', ')}), 0) vale,
                iif(trim(s.json ->> '$.estado') LIKE 'cancel%', COALESCE(s.json ->> '$.cancelada_en', s.json ->> '$.${fecha}'), NULL) anulado
              FROM sync_hecho s WHERE s.tabla = '${tabla}' AND s.id IN (SELECT value FROM json_each(?))) d
        WHERE documento = d.id AND linea > 0
          AND (libro.vale <> d.vale OR libro.fecha IS NOT d.fecha OR libro.anulado IS NOT d.anulado)`,
      args: [JSON.stringify([...new Set(deTabla)])],
    })
  }
  tocadas(tx)
}

/** Enters what the rows of an operation of this device change. */
export async function asentarDeAqui(
  tx: Cambios,
  base: BaseAbierta,
  filas: readonly CambioFila[],
): Promise<void> {
  const { asientos, estados } = leer(filas)
  if (!seguirUniones(tx, filas) && !asientos.length && !estados.length) return
  const estadoDe = new Map(estados.map(estado => [estado.documento, estado]))
  for (const estado of await estadosGuardados(base, asientos, estadoDe))
    estadoDe.set(estado.documento, estado)
  const fecha = [...asientos, ...estados].find(conFecha => conFecha.fecha)?.fecha ?? isoUtc()
  for (const asiento of asientos) {
    const estado = asiento.lineaDe ? estadoDe.get(asiento.documento ?? '') : undefined
    const completo = {
      ...asiento,
      vale: asiento.vale ?? estado?.vale,
      fecha: asiento.fecha ?? estado?.fecha ?? fecha,
    }
    tx.sql(sentencia(completo, false))
  }
  for (const estado of estados) tx.sql(valenLineas(estado))
  tocadas(tx)
}

/** A line may join a document that is there already: an order, which counts for nothing yet. */
async function estadosGuardados(
  base: BaseAbierta,
  asientos: readonly Asiento[],
  dichos: ReadonlyMap<string, EstadoDocumento>,
): Promise<EstadoDocumento[]> {
  const sueltos = asientos.flatMap(({ lineaDe, documento }) =>
    lineaDe && documento && !dichos.has(documento) ? [[lineaDe, documento]] : [],
  )
  if (!sueltos.length) return []
  const filas = await base.consultar<{ tabla: string; id: string; estado: string; borrado: string }>(
    `SELECT s.tabla, s.id, s.json ->> '$.estado' estado, s.borradoEn borrado
     FROM (SELECT DISTINCT value ->> 0 tabla, value ->> 1 id FROM json_each(?)) JOIN sync_hecho s USING (tabla, id)`,
    [JSON.stringify(sueltos)],
  )
  return filas.flatMap(
    ({ tabla, id, estado, borrado }) => estadoDocumento(tabla, id, { estado, borrado_en: borrado }) ?? [],
  )
}
