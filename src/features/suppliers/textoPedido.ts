export interface EntradaPedido {
  readonly cantidad: number
  readonly sku: string
  readonly skuProveedor: string
  /** What else the goods are known by, where they have neither. */
  readonly codigoBarras?: string
  readonly nombre?: string
  /** "M · ROJO" */
  readonly talla?: string
}

/** The supplier's own code counts where there is one. A grocery has little more than barcodes, and loose goods only a name. */
const comoSePide = ({ sku, skuProveedor, codigoBarras = '', nombre = '', talla = '' }: EntradaPedido) => {
  const codigo = [skuProveedor, sku, codigoBarras, nombre].map(uno => uno.trim()).find(Boolean)
  return codigo ? [codigo, talla].filter(Boolean).join(' ').toUpperCase() : ''
}

/** Whole, or with as many as two decimals. */
const cantidadPedidoTexto = (cantidad: number): string => String(Number(cantidad.toFixed(2)))

/** What to order, a line for each code: "4 X BUJ-12". */
export function agruparPedidoProveedor(entradas: readonly EntradaPedido[]): string {
  const totales = new Map<string, number>()
  for (const entrada of entradas) {
    const codigo = comoSePide(entrada)
    if (codigo) totales.set(codigo, (totales.get(codigo) ?? 0) + entrada.cantidad)
  }
  return [...totales]
    .filter(([, total]) => total > 0)
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([codigo, total]) => `${cantidadPedidoTexto(total)} X ${codigo}`)
    .join('\n')
}
