/**
 * Requests that never wait in the queue: they carry a secret, move money, or mean nothing later. What a business
 * changes travels as rows; this list stands before the filter of secrets, which only looks at names.
 */
const NUNCA = [
  'abonos',
  'auth',
  'avisos',
  'ayuda',
  'busqueda-ia',
  'cuenta',
  'empleados',
  'facturacion',
  'facturas',
  'ia',
  'instalacion',
  'legal',
  'medios',
  'mercadopago',
  'negocio',
  'nube',
  'nube-ligera',
  'registro',
  'respaldo-ligero',
  'sesion',
  'sesiones',
  'sistema',
  'sync',
  'telemetria',
  'ventas',
]

export function esRutaSinCola(ruta: string): boolean {
  const [primera = ''] = ruta
    .trim()
    .toLowerCase()
    .replace(/^\/?(v1\/)?/, '')
    .split(/[/?]/)
  return NUNCA.includes(primera)
}
