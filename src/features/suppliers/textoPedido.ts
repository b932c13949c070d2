export interface EntradaPedido {
  readonly cantidad: number
  readonly sku: string
  readonly skuProveedor: string
}

/** Whole, or with as many as two decimals. */
const cantidadPedidoTexto = (cantidad: number): string => String(Number(cantidad.toFixed(2)))

/** What to order, a line for each code: "4 X BUJ-12". The supplier's own code counts where there is one. */
export function agruparPedidoProveedor(entradas: readonly EntradaPedido[]): string {
  const totales = new Map<string, number>()
  for (const { cantidad, sku, skuProveedor } of entradas) {
    const codigo = (skuProveedor.trim() || sku.trim()).toUpperCase()
    if (codigo) totales.set(codigo, (totales.get(codigo) ?? 0) + cantidad)
  }
  return [...totales]
    .filter(([, total]) => total > 0)
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([codigo, total]) => `${cantidadPedidoTexto(total)} X ${codigo}`)
    .join('\n')
}
