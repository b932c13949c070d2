/*
 * Works out a shop's figures in plain SQL over the rows of the simulated cloud: sales, costs,
 * debts and stock losses for a range of days, or its money over all time. Both exported functions
 * first have `completar` rebuild the temp table `completas`, which their queries read. For a range
 * of days, product costs and the corrections from `costosDeAntes` then go into two more temp
 * tables, and the SQL pieces declared as constants are pasted into queries that look them up.
 * These tables stay on the cloud's one database between calls, so they must be built anew, and in
 * this order, before any sum is taken.
 */
import { fechaDeUuid } from '#data/database/ids'
import { fechaIso, formatearDinero } from '#ui/text/formato'
import type { NubeInsegura } from './NubeInsegura'

/** Of a row: what a piece had cost, or costs today where nobody knew. */
const costoDe = (fila: string) =>
  `coalesce(${fila}.json ->> '$.costo_unitario',
     (SELECT costo FROM costos WHERE id = ${fila}.json ->> '$.id_producto'), 0)`

/** What products cost: their own rows have whole cents, the row beside each the rest. */
const COSTOS = `CREATE TEMP TABLE costos AS SELECT p.id, coalesce(
    (SELECT f.json ->> '$.costo' FROM completas f WHERE f.tabla = 'configuracion' AND f.json ->> '$.id_producto' = p.id
       AND f.json ->> '$.clave' LIKE 'catalogo.articulo.%'
       AND abs((f.json ->> '$.costo') - (p.json ->> '$.costo')) < 0.005001),
    p.json ->> '$.costo') costo
  FROM completas p WHERE p.tabla = 'productos'`

/** A receipt is saved in one go: its lines, and what its goods cost from then on. */
const GUARDAR_MS = 5000

/** What was sold at the cost of a receipt that was cancelled later had cost what it did before that; not where more came at that cost. */
function costosDeAntes(nube: NubeInsegura) {
  // Half a cent of tolerance: 10 and 10.004 are the same cost, 10 and 10.01 are not. A missing
  // value becomes NaN and equals nothing, but null counts as 0.
  const igual = (uno: unknown, otro: unknown) => Math.abs(Number(uno) - Number(otro)) < 0.005
  // The time of a row is read from its id, so ids must carry their time. That is also why sorting
  // by id below puts rows in the order they were made.
  const ms = ({ id }: Record<string, unknown>) => fechaDeUuid(String(id)).getTime()
  /** Joined later, each had a cost of its own. */
  const de = ({ era_producto, id_producto }: Record<string, unknown>) => era_producto ?? id_producto
  // A line whose purchase is not among these rows finds nothing here and so counts as not
  // cancelled.
  const compras = new Map(nube.vivas('compras').map(compra => [compra.id, compra]))
  const cancelada = (linea: Record<string, unknown>) => compras.get(linea.id_compra)?.cancelada_en
  // Lines with no cost, or a cost of 0, are left out. The order matters: the loop at the end looks
  // only at earlier entries to find what a cost was before.
  const lineas = nube
    .vivas('compra_detalle')
    .filter(({ costo_unitario }) => costo_unitario)
    .sort((a, b) => (String(a.id) < String(b.id) ? -1 : 1))
  const historial = nube.vivas('historial_precios')
  // Each line gives one correction or none: `mal` is the cost its cancelled receipt set, `bien`
  // the cost before it, and the two days bound the sales it applies to.
  const costos = lineas.flatMap(linea => {
    const { costo_unitario: mal, id_compra } = linea
    const producto = de(linea)
    const hasta = cancelada(linea)
    const guardada = ms(linea) + GUARDAR_MS
    // Looks for another line of the same product at the same cost, on a receipt that still holds,
    // made after this one was saved and no later than its cancellation. Then the cost was real
    // after all and nothing is corrected. Without a cancellation `Date.parse` gives NaN and no
    // line matches, but the next check ends that case anyway.
    const vinoMas = lineas.some(
      otra =>
        de(otra) === producto &&
        igual(otra.costo_unitario, mal) &&
        !cancelada(otra) &&
        ms(otra) >= guardada &&
        ms(otra) <= Date.parse(String(hasta)),
    )
    if (!hasta || vinoMas) return []
    // The purchase is surely found here, since `hasta` was read from it. Both days count as inside
    // the range when sales are matched.
    const dias = [compras.get(id_compra)!.fecha_compra, hasta].map(dia => fechaIso(new Date(String(dia))))
    // Only price changes made after the line and within the saving time are taken as the receipt's
    // own. A later change of the price by hand must not be mistaken for it.
    const cambios = historial
      .filter(otra => de(otra) === producto && String(otra.id) > String(linea.id) && ms(otra) <= guardada)
      .sort((a, b) => (String(a.id) < String(b.id) ? -1 : 1))
    // The first change that led to the receipt's cost. If the history goes from 8 to 10 and the
    // line cost 10, this is the one, and its `costo_anterior` of 8 becomes `bien`.
    const suyo = cambios.findIndex(cambio => igual(cambio.costo, mal))
    // It may have cost as much before.
    if (suyo < 0 || cambios.slice(0, suyo).some(cambio => igual(cambio.costo_anterior, mal))) return []
    return [{ producto, mal, bien: Number(cambios[suyo]!.costo_anterior), desde: dias[0], hasta: dias[1] }]
  })
  // What one before it had brought is no cost, either: that one's is right by now.
  for (const [i, costo] of costos.entries())
    costo.bien =
      costos.slice(0, i).findLast(otro => otro.producto === costo.producto && igual(otro.mal, costo.bien))
        ?.bien ?? costo.bien
  // Take one receipt that raised a cost from 8 to 10 and a next one from 10 to 12, both cancelled:
  // the loop gives the second a `bien` of 8 instead of 10. Where no earlier cost is known, `bien`
  // is 0 or NaN and the entry is dropped, so those sales keep the cost they were saved with.
  return costos.filter(({ bien }) => bien > 0)
}

/**
 * Sales that hold: also those that were joined, each on its day; less those that a joined one stands for, on its own. What a note
 * had sold before it got other lines on a later day stays on its day. `dias` are those of its versions.
 */
const vendido = (dias: string) => `WITH v AS (
    SELECT id, json, json ->> '$.folio' folio, json ->> '$.total' total, json ->> '$.edicion' edicion,
      date(json ->> '$.fecha_venta', 'localtime') suyo,
      iif(json ->> '$.ya_vendido' IS NULL, date(json ->> '$.fecha_venta', 'localtime'),
        '${dias}' ->> ('$."' || (json ->> '$.edicion') || '"')) dia,
      coalesce(json ->> '$.folio_union', '') unida
    FROM completas WHERE tabla = 'ventas' AND (json ->> '$.estado' = 'cerrada' OR coalesce(json ->> '$.folio_union', '') <> '')),
  ventas AS (
    SELECT v.*, 1 signo, dia cuando FROM v UNION ALL
    SELECT otra.*, -1, v.dia FROM v otra JOIN v ON v.folio = otra.unida),
  antes AS (
    SELECT value ->> '$.dia' dia, v.dia luego, value FROM v, json_each(v.json ->> '$.ya_vendido') WHERE value ->> '$.dia' IS NOT NULL),
  movidos AS (SELECT dia cuando, 1 signo, value FROM antes UNION ALL SELECT luego, -1, value FROM antes),
  sueltos AS (
    SELECT cuando, nullif(value ->> '$.articulo', '') producto, value ->> '$.articulo' suyo, signo * (value ->> '$.cantidad') cantidad, signo * (value ->> '$.costo') costo, 1 sabido
    FROM movidos UNION ALL
    SELECT cuando, json_extract(d.json, '$.id_producto') producto,
      coalesce(d.json ->> '$.era_producto', d.json ->> '$.id_producto') suyo, signo * (d.json ->> '$.cantidad') cantidad,
      signo * round((d.json ->> '$.cantidad') * ${costoDe('d')} * 100) / 100 costo,
      (d.json ->> '$.costo_unitario') IS NOT NULL sabido
    FROM completas d JOIN ventas ON ventas.id = d.json ->> '$.id_venta'
    WHERE d.tabla = 'venta_detalle' AND d.json ->> '$.borrado_en' IS NULL AND d.json ->> '$.edicion' IS edicion),
  renglones AS (
    SELECT cuando, producto, cantidad, coalesce((SELECT round(cantidad * bien * 100) / 100 FROM corregidos c
      WHERE sabido AND c.producto = suyo AND cuando BETWEEN desde AND hasta AND abs(costo - cantidad * mal) < 0.01
      ORDER BY c.rowid DESC LIMIT 1), costo) costo FROM sueltos s)`

/** Of each who owes something; what he has paid too much is nobody else's. */
const DEBEN = `SELECT round(total(debe), 2) suma FROM (SELECT quien, max(0, round(sum(monto), 2)) debe FROM`

/**
 * Builds a query with two placeholders, the first and last day, both included; days are local
 * ones. The amount and the condition are pasted in as SQL, so they must be valid expressions over
 * `completas`. With no matching rows `total` gives 0, not null.
 */
const sumaDe = (tabla: string, fecha: string, monto: string, cuales: string) =>
  `SELECT round(total(${monto}) * 100) / 100 suma FROM completas
   WHERE tabla = '${tabla}' AND date(json ->> '$.${fecha}', 'localtime') BETWEEN ? AND ? AND ${cuales}`

/** The same days in plain sums over the rows of the cloud. */
export function cuentasNube(nube: NubeInsegura, desde: string, hasta: string) {
  const { almacen } = nube
  // Must come before `COSTOS`, which copies from `completas`; a table left from an earlier call
  // would lack newer rows.
  nube.completar()
  // The tables of an earlier call are still there, and creating them again would fail.
  for (const tabla of ['costos', 'corregidos']) almacen.hacer(`DROP TABLE IF EXISTS temp.${tabla}`)
  // A product row with 3.33 and a row beside it with 3.3333 give 3.3333. One that differs by more
  // than about half a cent is passed over, and 3.33 stays.
  almacen.hacer(COSTOS)
  // Rows keep the order of the array, and where several corrections fit a sale, `renglones` takes
  // the last by `rowid`. Three pieces sold for a cost of 30 with `mal` 10 and `bien` 8 then cost
  // 24, if the day lies in the range.
  almacen.hacer(
    `CREATE TEMP TABLE corregidos AS SELECT value ->> 'producto' producto, value ->> 'mal' mal, value ->> 'bien' bien,
       value ->> 'desde' desde, value ->> 'hasta' hasta FROM json_each(?)`,
    JSON.stringify(costosDeAntes(nube)),
  )
  const versiones = almacen.todas<{ edicion: string }>(
    "SELECT json ->> '$.edicion' edicion FROM completas WHERE tabla = 'ventas' AND json ->> '$.edicion' IS NOT NULL",
  )
  // The days go into the SQL as quoted text, so they must hold no single quote. Say a note sold
  // for 10 on Monday becomes one of 15 on Tuesday: its 15 count on Tuesday, the 10 in `ya_vendido`
  // are added on Monday and taken off on Tuesday, which leaves 10 and 5.
  const VENDIDO = vendido(
    JSON.stringify(
      Object.fromEntries(versiones.map(({ edicion }) => [edicion, fechaIso(fechaDeUuid(edicion))])),
    ),
  )
  // Every query passed here needs exactly two placeholders, first day and last day. An aggregate
  // without grouping returns one row even when nothing matches, so the `!` holds.
  const sumar = (sql: string) => almacen.una<{ suma: number }>(sql, desde, hasta)!.suma
  // Signed rows can cancel out: 3 pieces sold and 3 taken off leave 0, and `HAVING` drops that
  // product instead of listing it with nothing.
  const piezas = almacen.todas<{ producto: string; suma: number }>(
    `${VENDIDO} SELECT producto, round(sum(cantidad), 3) suma FROM renglones
     WHERE cuando BETWEEN ? AND ? AND producto IS NOT NULL GROUP BY 1 HAVING sum(cantidad) > 0.0005`,
    desde,
    hasta,
  )
  // Takes no days: a debt is the balance of all rows up to now. It closes the brackets that
  // `DEBEN` opens, so the two only work together. With one customer owing 50 and another 20 ahead,
  // the result is 50, not 30. Whoever has been deleted is left out.
  const debido = (filas: string) =>
    almacen.una<{ suma: number }>(`${DEBEN} (${filas}) GROUP BY quien)
     WHERE quien IN (SELECT id FROM completas WHERE json ->> '$.borrado_en' IS NULL)`)!.suma
  // In `cintas`, outgoing stock has a negative quantity, so adding it times the cost subtracts:
  // 116 paid at a rate of 16 for a piece that cost 60 earns 100 - 60 = 40. `merma` turns the sign
  // round for the same reason. `compras` is formatted text, unlike the other sums, so it has to be
  // compared as text.
  return {
    // Each product's of each day to the cent, as what a ticket sells is.
    cintas: sumar(
      `SELECT round(total(ganado), 2) suma FROM (
         SELECT round(total((a.json ->> '$.monto') / iif(p.json ->> '$.tasa_iva' = '16', 1.16, 1)
             + (SELECT sum((m.json ->> '$.cantidad') * ${costoDe('m')}) FROM completas m WHERE m.tabla = 'movimientos_inventario'
               AND m.json ->> '$.id_documento' = a.json ->> '$.id_salida' AND m.json ->> '$.cantidad' < 0)), 2) ganado
           FROM completas a JOIN completas p ON p.tabla = 'productos' AND p.id = a.json ->> '$.id_producto'
           WHERE a.tabla = 'abonos' AND a.json ->> '$.borrado_en' IS NULL AND a.json ->> '$.id_salida' IS NOT NULL
             AND date(a.json ->> '$.fecha_abono', 'localtime') BETWEEN ? AND ?
           GROUP BY date(a.json ->> '$.fecha_abono', 'localtime'), p.id)`,
    ),
    porCobrar: debido(
      `SELECT json ->> '$.id_cliente' quien, json ->> '$.pago_credito' monto FROM completas
         WHERE tabla = 'ventas' AND json ->> '$.estado' = 'cerrada'
       UNION ALL SELECT json ->> '$.id_cliente', iif(json ->> '$.tipo' = 'cargo', 1, -1) * (json ->> '$.monto') FROM completas
         WHERE tabla = 'abonos' AND json ->> '$.borrado_en' IS NULL
       -- What two tills have each spent of the same balance.
       UNION ALL SELECT json ->> '$.id_titular', max(0, -total(iif(json ->> '$.tipo' IN ('pago', 'abono'), -1, 1) * (json ->> '$.monto')))
         FROM completas WHERE tabla = 'movimientos_deuda' AND json ->> '$.tipo_titular' = 'CLIENTE' AND json ->> '$.borrado_en' IS NULL
         GROUP BY 1`,
    ),
    porPagar: debido(
      `SELECT json ->> '$.id_proveedor' quien, json ->> '$.monto_credito' monto FROM completas
         WHERE tabla = 'compras' AND json ->> '$.estado' = 'recibida'
       UNION ALL SELECT json ->> '$.id_titular', iif(json ->> '$.tipo' IN ('pago', 'abono'), -1, 1) * (json ->> '$.monto') FROM completas
         WHERE tabla = 'movimientos_deuda' AND json ->> '$.tipo_titular' = 'PROVEEDOR' AND json ->> '$.borrado_en' IS NULL`,
    ),
    ventas: sumar(
      `${VENDIDO} SELECT count(*) suma FROM ventas WHERE suyo BETWEEN ? AND ? AND signo = 1 AND json ->> '$.union_de' IS NULL`,
    ),
    vendido: sumar(
      `${VENDIDO} SELECT round(total(monto), 2) suma FROM (
         SELECT cuando, signo * total monto FROM ventas UNION ALL SELECT cuando, signo * (value ->> '$.pagado') FROM movidos)
       WHERE cuando BETWEEN ? AND ?`,
    ),
    costo: sumar(`${VENDIDO} SELECT round(total(costo), 2) suma FROM renglones WHERE cuando BETWEEN ? AND ?`),
    merma: sumar(
      sumaDe(
        'movimientos_inventario',
        'fecha_movimiento',
        `-(json ->> '$.cantidad') * ${costoDe('completas')}`,
        "json ->> '$.motivo' IN ('MERMA', 'ROBO_HORMIGA', 'DESECHO', 'NO_SIRVE')",
      ),
    ),
    gastos: sumar(
      sumaDe(
        'movimientos_caja',
        'fecha_movimiento',
        "json ->> '$.monto'",
        "json ->> '$.categoria' IN ('Hielo', 'Luz')",
      ),
    ),
    compras: formatearDinero(
      sumar(sumaDe('compras', 'fecha_compra', "json ->> '$.total'", "json ->> '$.estado' = 'recibida'")),
    ),
    piezas: Object.fromEntries(piezas.map(({ producto, suma }) => [producto, suma])),
  }
}

/** What came in by all sales that hold and all payments, and what of them is credit. */
export function dineroNube(nube: NubeInsegura) {
  const { almacen } = nube
  // Done here too, as this function may be called alone or after rows have changed.
  nube.completar()
  // Each piece of SQL starts inside `round(total(` and must close both brackets itself and name
  // the result `suma`. No days are passed, so it can hold no placeholders.
  const sumar = (sql: string) => almacen.una<{ suma: number }>(`SELECT round(total(${sql}`)!.suma
  const ventas = "FROM completas WHERE tabla = 'ventas' AND json ->> '$.estado' = 'cerrada'"
  const vivas = "AND json ->> '$.borrado_en' IS NULL"
  // A closed sale of 100 with 30 on credit adds 70 to `ventas` and 30 to `credito`. In
  // `pagosDeuda`, `AND` binds tighter than `OR`, so each table keeps its own conditions; 100 of
  // debts and 50 of goods paid, with 20 given back, make 130.
  return {
    // For goods, too, less what was given back of it.
    pagosDeuda: sumar(
      `CASE tabla WHEN 'compras' THEN json ->> '$.total' WHEN 'movimientos_deuda' THEN json ->> '$.monto'
         ELSE -(json ->> '$.devuelto_efectivo') END), 2) suma FROM completas WHERE
         tabla = 'movimientos_deuda' ${vivas} AND json ->> '$.fuente' = 'CAJA'
         OR tabla = 'compras' AND json ->> '$.pagado_de' = 'CAJA' AND json ->> '$.estado' = 'recibida'
         OR tabla = 'devoluciones_proveedor' AND json ->> '$.cancelada_en' IS NULL`,
    ),
    credito: sumar(`json ->> '$.pago_credito'), 2) suma ${ventas}`),
    ventas: sumar(`(json ->> '$.total') - (json ->> '$.pago_credito')), 2) suma ${ventas}`),
    abonos: sumar(
      `json ->> '$.monto'), 2) suma FROM completas WHERE tabla = 'abonos' ${vivas} AND json ->> '$.tipo' IN ('abono', 'liquidacion')
         AND json ->> '$.forma_pago' <> 'saldo_favor'`,
    ),
    anticipos: sumar(
      `json ->> '$.monto'), 2) suma FROM completas WHERE tabla = 'movimientos_deuda' ${vivas} AND json ->> '$.tipo' IN ('deposito', 'reembolso')`,
    ),
  }
}
