/** Short folio of a document made on this device: the station's prefix and the end of its UUID. */
export function folioCortoOffline(uuid: string, prefijo = ''): string {
  const cifras = uuid.replaceAll('-', '').toUpperCase()
  const corto = cifras[12] === '7' ? cifras.slice(-8) : cifras.slice(0, 8)
  return `${prefijo.trim().toUpperCase() || 'OFF'}-${corto}`
}
