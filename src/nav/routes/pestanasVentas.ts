/** The tabs of the sales shell, in their order on screen. */
export const pestanasVentas = ['inicio', 'venta', 'productos', 'crearVenta'] as const
export type VentasShellTab = (typeof pestanasVentas)[number]
