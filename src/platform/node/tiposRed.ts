import fs from 'node:fs'
import os from 'node:os'
import type { TipoRed } from '../Sistema'

const virtuales = /^(docker|br-|veth|virbr|vmnet|vboxnet|vethernet|tun|tap|utun|awdl|llw|bridge|loopback)/i

/** By what kinds of connection this machine is on a network now. */
export function tiposRed(interfaces = os.networkInterfaces()): TipoRed[] {
  const tipos = new Set<TipoRed>()
  for (const [nombre, direcciones = []] of Object.entries(interfaces)) {
    const conectada = direcciones.some(d => !d.internal && !/^(fe80:|169\.254\.)/i.test(d.address))
    if (conectada && !virtuales.test(nombre)) tipos.add(tipoDe(nombre))
  }
  return tipos.size ? [...tipos].sort() : ['ninguna']
}

function tipoDe(nombre: string): TipoRed {
  if (/^(ww|ppp|rmnet|pdp_ip)|cellular|celular|m[oó]vil/i.test(nombre)) return 'movil'
  if (/^wl|wi-?fi|wireless|inal[aá]mbric/i.test(nombre)) return 'wifi'
  return fs.existsSync(`/sys/class/net/${nombre}/wireless`) ? 'wifi' : 'ethernet'
}
