import { estaCancelada, esVenta, seDebe } from '#business/document/DocumentoVenta'
import { idsConUnidas } from '#business/document/notasUnidas'
import { exigirBase } from '#data/database/BaseLocal'
import { redondear2 } from '#data/database/valores'
import { obtenerLineasVendidas } from '#features/sales/LineasVendidas'
import type { FilaSql } from '#platform/BaseSqlite'
import { buscar } from '#registry'

/**
 * What is still owed on tapes, charge by charge: what somebody paid went to the older ones. Each with the sale (UUID) that it
 * came from, or with what the goods had cost that left with it.
 */
const EN_CINTAS = `SELECT a.debido, coalesce(d.json ->> '$.id_origen', '') venta, a.debido / a.cantidad * (
    SELECT sum(-m.cantidad * m.costo) FROM libro m WHERE m.cuenta = 'articulo' AND m.cantidad < 0
      AND (m.id = d.json ->> '$.id_salida' OR m.documento = d.json ->> '$.id_salida')) costo
  FROM (SELECT id, cantidad, min(cantidad, debe - cargado + cantidad) debido FROM (
    SELECT id, cantidad, SUM(cantidad) OVER (PARTITION BY de) debe,
      SUM(max(cantidad, 0)) OVER (PARTITION BY de ORDER BY fecha DESC, rowid DESC) cargado
    FROM libro WHERE de IN (SELECT value FROM json_each(?)) AND cuenta = 'cliente' AND vale = 1 AND documento IS NULL)
    WHERE cantidad > 0) a
  JOIN sync_hecho d ON d.tabla = 'abonos' AND d.id = a.id WHERE a.debido > 0.009`

interface Debido {
  debido: number
  /** Several where they were joined. */
  ventas: readonly string[]
}

/** Of the goods that customers have and haven't paid for, what they had cost. */
export async function costoEnCalle(): Promise<number> {
  const [clientes, ventas] = [buscar('ListaClientes'), buscar('ListaVentas')]
  await Promise.all([clientes.carga, ventas.traerPorCobrar()])
  const deudores = clientes.todos.filter(({ deudaCliente }) => deudaCliente > 0.009)
  const enCintas = await exigirBase().resumir<
    { debido: number; venta: string; costo: number | null } & FilaSql
  >(EN_CINTAS, [JSON.stringify(deudores.map(({ idUuid }) => idUuid))])
  const notas: Debido[] = [
    ...ventas.todos
      .filter(venta => esVenta(venta) && seDebe(venta) && !estaCancelada(venta))
      .map(venta => ({ debido: venta.saldoPendiente, ventas: idsConUnidas(venta) })),
    ...enCintas.flatMap(({ debido, venta }) => (venta ? { debido, ventas: [venta] } : [])),
  ]
  const importes = await obtenerLineasVendidas().importesDe(notas.flatMap(nota => nota.ventas))
  const suCosto = ({ debido, ventas }: Debido) => {
    const suyos = ventas.flatMap(venta => importes.get(venta) ?? [])
    const pagado = suyos.reduce((suma, uno) => suma + uno.pagado, 0)
    return pagado > 0.009 ? (debido * suyos.reduce((suma, uno) => suma + uno.costo, 0)) / pagado : 0
  }
  return redondear2(
    notas.reduce((suma, nota) => suma + suCosto(nota), 0) +
      enCintas.reduce((suma, { costo }) => suma + (costo ?? 0), 0),
  )
}
