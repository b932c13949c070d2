import fs from 'node:fs'
import os from 'node:os'
import type { TipoRed } from '../Sistema'

const virtuales = /^(docker|br-|veth|virbr|vmnet|vboxnet|vethernet|tun|tap|utun|awdl|llw|bridge|loopback)/i

/** By what kinds of connection this machine is on a network now. */
export function tiposRed(interfaces = os.networkInterfaces()): TipoRed[] {
  const conectadas = Object.entries(interfaces)
    .filter(([, direcciones = []]) =>
      direcciones.some(d => !d.internal && !/^(fe80:|169\.254\.)/i.test(d.address)),
    )
    .map(([nombre]) => nombre)
  const propias = conectadas.filter(nombre => !virtuales.test(nombre))
  // A machine that has nothing but a virtual adapter reaches the world through it.
  const tipos = new Set((propias.length ? propias : conectadas).map(tipoDe))
  return tipos.size ? [...tipos].sort() : ['ninguna']
}

function tipoDe(nombre: string): TipoRed {
  if (/^(ww|ppp|rmnet|pdp_ip)|cellular|celular|m[oó]vil/i.test(nombre)) return 'movil'
  if (/^wl|wi-?fi|wireless|inal[aá]mbric/i.test(nombre)) return 'wifi'
  return fs.existsSync(`/sys/class/net/${nombre}/wireless`) ? 'wifi' : 'ethernet'
}
