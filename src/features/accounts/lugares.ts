import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/cobranza', pagina: () => import('./collections/PantallaCobranza'), titulo: 'Cobranza', icono: 'payments_outlined', abre: 'mod.cobranza pag.ventas.cobranza acc.ventas.cobrar', modulo: 'cobranza', claves: 'pag.ventas.cobranza mod.cobranza', banderas: ['cobra'], atajo: { tecla: 'F7', etiqueta: 'Cobranza' }, mosaico: { orden: 11 }, busqueda: { titulo: 'Cobranza y abonos', seccion: 'Ventas', palabras: 'cobrar abono credito cuentas cobrar cxc cinta recibo fiado me deben cartera pagos recibidos parcialidades' } },
  { ruta: '/cobranza/abonar', pagina: () => import('#features/sales/payments/PantallaCobroCliente'), titulo: 'Abonar cobranza', abre: 'mod.cobranza pag.ventas.cobranza acc.ventas.cobrar', modulo: 'cobranza' },
  { ruta: '/cobranza/cargos-auto', pagina: () => import('./charges/PantallaCargosAuto'), titulo: 'Cargos automáticos', icono: 'autorenew_outlined', abre: 'mod.cobranza pag.ventas.cobranza acc.ventas.cobrar', modulo: 'cobranza', claves: 'mod.cobranza', banderas: ['cobra'], busqueda: { titulo: 'Cargos automáticos de cobranza', seccion: 'Cobranza', palabras: 'intereses recargos mensualidad renta recurrente' } },
  { ruta: '/cobranza/cinta', pagina: () => import('./tape/PantallaCinta'), titulo: 'Cinta cobranza', abre: 'mod.cobranza pag.ventas.cobranza acc.ventas.cobrar', modulo: 'cobranza' },
  { ruta: '/deudas', pagina: () => import('./debts/PantallaDeudas'), titulo: 'Deudas', icono: 'account_balance_wallet_outlined', abre: 'mod.deudas pag.deudas.panel', modulo: 'deudas', mosaico: { orden: 12 }, busqueda: { titulo: 'Deudas (cuentas por pagar)', seccion: 'Finanzas', palabras: 'deudas pagar proveedores gastos acreedores cinta cxp' } },
  { ruta: '/deudas/cinta', pagina: () => import('./debts/PantallaCuentaDeuda'), titulo: 'Cinta deudas', abre: 'mod.deudas pag.deudas.panel', modulo: 'deudas' },
  { ruta: '/ahorros', pagina: () => import('./savings/PantallaAhorros'), titulo: 'Ahorros', icono: 'savings_outlined', abre: 'mod.ahorros pag.ahorros.panel', modulo: 'ahorros', mosaico: { orden: 13 }, busqueda: { titulo: 'Ahorros de caja', seccion: 'Finanzas', palabras: 'tanda guardar apartar dinero alcancia sobres metas' } },
  { ruta: '/ahorros/cinta', pagina: () => import('./savings/PantallaAhorro'), titulo: 'Cinta ahorros', abre: 'mod.ahorros pag.ahorros.panel', modulo: 'ahorros' },
]
