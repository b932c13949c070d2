import { esDeLaNube } from './urls'

/** This machine and the shop's network, as a browser writes their addresses. */
const CIFRAS =
  /^(?=[\d.]+$|\[)((0|10|127)\.|100\.(6[4-9]|[7-9]\d|1[01]\d|12[0-7])\.|169\.254\.|172\.(1[6-9]|2\d|3[01])\.|192\.168\.|\[(::|f[cd]|fe[89a-f]))/
const NOMBRES = /^[^.[]+$|(^|\.)(localhost|local|lan|home|internal|intranet|home\.arpa)\.?$/

/**
 * Whether the address of a picture that came with somebody else's data leads into the shop: merely looking at it would press
 * buttons of the router there.
 */
export function llevaAdentro(url: string): boolean {
  if (!URL.canParse(url) || esDeLaNube(url)) return false
  const { protocol, hostname } = new URL(url)
  return /^https?:$/.test(protocol) && (CIFRAS.test(hostname) || NOMBRES.test(hostname))
}
