import type { RespuestaHttp, SolicitudHttp } from '#platform/Http'

// A business may live at an address that has a path of its own: what it is asked for begins with /v1 somewhere.

/** The account, its PIN and its sessions. That a device is in use may be told. */
const CUENTA = /\/v1\/(cuenta|registro|sesion|sesiones(?!\/pulso$))(\/|$)/
/** What the business has sent: the codes of consent, too. */
const ENVIADOS = /\/avisos\/historial/
/** Who works in the shop. */
const EQUIPO = /\/v1\/(empleados|personal)(\/|$)/
/** Where the money of the cards goes, who invoices, and with which keys: the cloud takes that from no cashier. */
const CONEXIONES = /\/v1\/(mercadopago\/(config|oauth|terminales)|facturacion|ia\/(config|probar))(\/|$)/

export const negada = (): RespuestaHttp => ({
  estado: 403,
  encabezados: { 'content-type': 'application/json' },
  cuerpo: new TextEncoder().encode('{"error":"sin_permiso","mensaje":"Sin permiso para esta operación"}'),
})

/**
 * Somebody else's session takes to the cloud what was sold, and changes nothing of his account; lent to a seller, neither
 * who works here nor what the shop is connected with.
 */
export function loPermite({ metodo, url }: SolicitudHttp, prestadaA: 'encargado' | 'vendedor'): boolean {
  const ruta = new URL(url).pathname.toLowerCase()
  if (metodo === 'GET') return prestadaA === 'encargado' || !(ENVIADOS.test(ruta) || ruta.includes('%'))
  // Servers don't agree on what such a path means.
  if (/%|\/\/|;/.test(ruta)) return false
  return !CUENTA.test(ruta) && !(prestadaA === 'vendedor' && (EQUIPO.test(ruta) || CONEXIONES.test(ruta)))
}
