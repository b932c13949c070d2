import { uuidDeNombre } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import type { BaseAbierta, Sentencia, ValorSql } from '#platform/BaseSqlite'
import type { Cambios } from '../sync/Cambios'
import type { CambioFila } from '../sync/filasPendientes'
import {
  AGREGADA,
  type Asiento,
  asientosDeFila,
  type DetalleAsiento,
  documentos,
  type EstadoDocumento,
  estadoDocumento,
  LINEA,
  QUITADA,
} from './asientosDeFilas'
import { PARTES } from './existencias'
import { seguirUniones } from './seguirUniones'

/** A change that an operation tells by number. */
export interface DeltaLibro extends DetalleAsiento {
  cuenta: string
  numero: number
  /** Its UUID, where a list knows it. */
  de?: string
  delta: number
  /** UUID of the row that counts, where it is no row of the cloud. `delta` is then what that row is worth. */
  id?: string
}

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

interface DeOperacion {
  opUuid: string
  descripcion: string
  usuario?: string
  filas: readonly CambioFila[]
  deltas: readonly DeltaLibro[]
}

const clave = ({ cuenta, de }: Pick<Asiento, 'cuenta' | 'de'>) => `${cuenta} ${de}`

/**
 * Enters what an operation of this device changes. Rows of the cloud count by themselves; of the changes told by number
 * only what those rows don't account for is left, and where it is stock, it becomes a movement of its own, so that the
 * other stations learn of it. The answer is these movements.
 */
export async function prepararAsientos(base: BaseAbierta, operacion: DeOperacion) {
  const { opUuid, descripcion, usuario, filas, deltas } = operacion
  const { asientos, estados } = leer(filas)
  const estadoDe = new Map(estados.map(estado => [estado.documento, estado]))
  for (const estado of await estadosGuardados(base, asientos, estadoDe))
    estadoDe.set(estado.documento, estado)
  const fechas = [...asientos.map(a => a.fecha), ...estados.map(e => e.fecha)]
  const fecha = fechas.find(Boolean) ?? isoUtc()
  const nuevos = asientos.map(asiento => {
    const estado = asiento.lineaDe ? estadoDe.get(asiento.documento ?? '') : undefined
    return { ...asiento, vale: asiento.vale ?? estado?.vale, fecha: asiento.fecha ?? estado?.fecha ?? fecha }
  })

  const resto = new Map<string, DeltaLibro & { de: string }>()
  const propios: Asiento[] = []
  const cambiadas = new Set(deltas.length ? await cuentasCambiadas(base, asientos) : [])
  for (const delta of deltas) {
    const de = delta.de ?? (await buscarEnTabla(base, delta))
    const asiento = { usuario, fecha, ...delta, de, cantidad: delta.delta }
    if (delta.id) propios.push({ ...asiento, id: delta.id })
    else if (!cambiadas.has(delta.cuenta)) {
      const suma = resto.get(clave(asiento))?.delta ?? 0
      resto.set(clave(asiento), { ...asiento, delta: suma + delta.delta })
    }
  }
  const descontar = (asiento: Asiento) => {
    const dicho = resto.get(clave(asiento))
    if (dicho && asiento.vale !== false) dicho.delta -= asiento.cantidad ?? 0
  }
  nuevos.forEach(descontar)
  if (resto.size) {
    const conLineas = new Set(asientos.map(a => a.lineaDe && a.documento))
    const sinLineas = estados.filter(e => !conLineas.has(e.documento))
    for (const linea of await lineasDe(base, sinLineas)) descontar(linea)
  }
  const movimientos: CambioFila[] = []
  for (const [dueno, { delta, de, ...detalle }] of resto) {
    const cantidad = Math.round(delta * 1e6) / 1e6
    if (!cantidad) continue
    const id = uuidDeNombre(`libro:${opUuid}:${dueno}`)
    const tipo = detalle.tipo ?? (cantidad > 0 ? 'AJUSTE_MAS' : 'AJUSTE_MENOS')
    propios.push({ ...detalle, id, de, cantidad, tipo: detalle.cuenta === 'articulo' ? tipo : detalle.tipo })
    if (detalle.cuenta === 'articulo') {
      const { motivo = '', nota = descripcion, costo, sucursal } = detalle
      const campos = {
        id_producto: de,
        cantidad,
        motivo,
        nota,
        nombre_usuario: usuario ?? '',
        fecha_movimiento: fecha,
        ...(costo !== undefined && { costo_unitario: costo }),
        ...(sucursal && { id_sucursal: sucursal }),
      }
      movimientos.push({ tabla: 'movimientos_inventario', id, campos })
    }
  }

  return {
    movimientos,
    asentar(tx: Cambios) {
      const todos = [
        ...nuevos.filter(a => !propios.some(p => p.id === a.id && p.cuenta === a.cuenta)),
        ...propios,
      ]
      if (!seguirUniones(tx, filas) && !todos.length && !estados.length) return
      for (const asiento of todos) tx.sql(sentencia(asiento, false))
      for (const estado of estados) tx.sql(valenLineas(estado))
      tocadas(tx)
    },
  }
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

/** A list that hasn't been read yet knows no numbers; the rows do. */
async function buscarEnTabla(base: BaseAbierta, { cuenta, numero }: DeltaLibro): Promise<string> {
  const tabla = { articulo: 'articulo_cache', cliente: 'cliente_cache' }[cuenta]
  const filas = await base.consultar<{ id: string }>(
    tabla
      ? `SELECT localId id FROM ${tabla} WHERE serverId = ?`
      : 'SELECT localId id FROM id_map WHERE entityType = ? AND serverId = ?',
    tabla ? [numero] : [cuenta, numero],
  )
  return filas[0]?.id ?? String(numero)
}

/** Rows of the ledger that are changed, not added, tell alone what they change. */
async function cuentasCambiadas(base: BaseAbierta, asientos: readonly Asiento[]): Promise<string[]> {
  const incompletos = asientos.filter(a => a.de === undefined || a.cantidad === undefined).map(a => a.id)
  if (!incompletos.length) return []
  const filas = await base.consultar<{ cuenta: string }>(
    'SELECT DISTINCT cuenta FROM libro WHERE id IN (SELECT value FROM json_each(?))',
    [JSON.stringify(incompletos)],
  )
  return filas.map(fila => fila.cuenta)
}

/** What changes with the state of these documents. */
async function lineasDe(base: BaseAbierta, estados: readonly EstadoDocumento[]): Promise<Asiento[]> {
  const leidas = estados.map(async ({ documento, vale }) => {
    const filas = await base.consultar<{ id: string; cuenta: string; de: string; cantidad: number }>(
      'SELECT id, cuenta, COALESCE(fue, de) de, cantidad FROM libro WHERE documento = ? AND linea IN (1, 3)',
      [documento],
    )
    return filas.map(fila => ({ ...fila, cantidad: vale ? fila.cantidad : -fila.cantidad }))
  })
  return (await Promise.all(leidas)).flat()
}
