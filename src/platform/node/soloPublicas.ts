import dns from 'node:dns'
import net from 'node:net'

/** This machine, the shop's network, and what stands for either. */
const PRIVADAS: readonly (readonly [red: string, bits: number])[] = [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.0.0.0', 24],
  ['192.168.0.0', 16],
  ['198.18.0.0', 15],
  ['224.0.0.0', 3],
  ['::', 127],
  ['64:ff9b::', 32],
  ['2002::', 16],
  ['fc00::', 7],
  ['fe80::', 9],
  ['ff00::', 8],
]

const tipo = (direccion: string) => (net.isIPv6(direccion) ? 'ipv6' : 'ipv4')
const lista = new net.BlockList()
for (const [red, bits] of PRIVADAS) lista.addSubnet(red, bits, tipo(red))

export const esPrivada = (direccion: string): boolean => lista.check(direccion, tipo(direccion))

/** Finds a host as always, and fails where any of its addresses is private: checked here, it is the one that is asked. */
export const buscarPublica =
  (privada: (direccion: string) => boolean): net.LookupFunction =>
  (nombre, opciones, hecho) =>
    dns.lookup(nombre, opciones, (error, direccion, familia) => {
      const todas = Array.isArray(direccion) ? direccion.map(({ address }) => address) : [direccion]
      const falla = error ?? (todas.some(privada) ? new Error('Dirección privada') : null)
      hecho(falla, direccion, familia)
    })
