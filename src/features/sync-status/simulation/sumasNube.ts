import type { NubeInsegura } from './NubeInsegura'

type Fila = Record<string, unknown>

const numero = (valor: unknown) => Number(valor) || 0
const texto = (valor: unknown) => String(valor ?? '')

/** Which products were joined to which. */
function unionesNube(nube: NubeInsegura) {
  const unidos = new Map(
    nube
      .vivas('configuracion')
      .flatMap(({ id, clave, queda }: Fila) =>
        texto(clave).startsWith('catalogo.union.') ? [[texto(id), texto(queda)] as const] : [],
      ),
  )
  const ahora = (id: string): string => (unidos.has(id) ? ahora(unidos.get(id)!) : id)
  return { unidos, ahora }
}

/** Names the product that stayed in all rows of the joined ones, and which it was: for plain sums, once nobody reads them any more. */
export function nombrarUnidos(nube: NubeInsegura) {
  const { unidos, ahora } = unionesNube(nube)
  // Also in what travels beside them; but what is told of a joined product itself says nothing of the one that stayed.
  const como = (id: string) => `"id_producto":"${id}"`
  for (const id of unidos.keys())
    nube.almacen.hacer(
      "UPDATE filas SET json = replace(json, ?, ?) WHERE json NOT LIKE '%catalogo.articulo.%'",
      como(id),
      `${como(ahora(id))},"era_producto":"${id}"`,
    )
}

/** Stock, debts and sales added up afresh from all rows of the cloud, in the plainest way. */
export function sumasNube(nube: NubeInsegura) {
  const [stock, deudas] = [new Map<string, number>(), new Map<string, number>()]
  const { unidos, ahora } = unionesNube(nube)
  const sumar = (mapa: Map<string, number>, id: unknown, cuanto: number) =>
    texto(id) && mapa.set(texto(id), (mapa.get(texto(id)) ?? 0) + cuanto)
  const cerradas = new Map(
    nube.vivas('ventas').flatMap((v: Fila) => (texto(v.estado) === 'cerrada' ? [[v.id, v] as const] : [])),
  )
  for (const m of nube.vivas('movimientos_inventario')) sumar(stock, m.id_producto, numero(m.cantidad))
  for (const l of nube.vivas('venta_detalle'))
    if (cerradas.has(l.id_venta)) sumar(stock, l.id_producto, -numero(l.cantidad))
  const recibidas = new Set(
    nube.vivas('compras').flatMap((c: Fila) => (c.estado === 'recibida' ? [c.id] : [])),
  )
  for (const l of nube.vivas('compra_detalle'))
    if (recibidas.has(l.id_compra)) sumar(stock, l.id_producto, numero(l.cantidad))
  for (const d of nube.vivas('devoluciones_proveedor')) sumar(stock, d.id_producto, -numero(d.cantidad))
  for (const v of cerradas.values()) sumar(deudas, v.id_cliente, numero(v.pago_credito))
  for (const a of nube.vivas('abonos'))
    sumar(deudas, a.id_cliente, a.tipo === 'cargo' ? numero(a.monto) : -numero(a.monto))
  for (const m of nube.vivas('movimientos_deuda')) sumar(deudas, m.id_titular, -numero(m.monto))
  for (const [id, cuanto] of [...stock])
    if (unidos.has(id)) {
      stock.delete(id)
      sumar(stock, ahora(id), cuanto)
    }
  const vendido = [...cerradas.values()].reduce((suma, { total }) => suma + numero(total), 0)
  return { stock, deudas, vendido }
}

/** Sales whose lines aren't those that add up to their total before its discount. */
export function ventasRevueltas(nube: NubeInsegura) {
  const importes = new Map<string, number>()
  for (const { id_venta, importe } of nube.vivas('venta_detalle'))
    importes.set(texto(id_venta), (importes.get(texto(id_venta)) ?? 0) + numero(importe))
  return nube
    .vivas('ventas')
    .map(
      ({ id, total, descuento }) =>
        [texto(id), numero(total) + numero(descuento), importes.get(texto(id)) ?? 0] as const,
    )
    .filter(([, total, deLineas]) => Math.abs(total - deLineas) > 0.05)
}
