import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/configuracion-mercadopago', titulo: 'Mercado Pago', icono: 'point_of_sale_outlined', abre: '', pagina: () => import('./connection/PantallaConexionMp'), ajustes: { orden: 14, titulo: 'Terminal Mercado Pago', icono: 'point_of_sale', color: '#1976D2', claves: '' }, busqueda: { titulo: 'Terminal Mercado Pago', seccion: 'Configuración', palabras: 'point smart cobrar tarjeta pos terminal conciliacion' } },
  { ruta: '/conciliacion-mercadopago', titulo: 'Conciliación MP', icono: 'account_balance_outlined', abre: 'pag.ventas.historial pag.ventas.crear pag.ventas.cobranza mod.cobranza', claves: '', pagina: () => import('./reconciliation/PantallaConciliacionMp'), busqueda: { titulo: 'Conciliación Mercado Pago', seccion: 'Configuración', palabras: 'mercado pago conciliacion terminal cobros' } },
]
