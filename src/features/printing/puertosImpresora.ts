import { medir } from '#data/medir'
import type { Linea } from '#platform/Linea'
import { plataforma } from '#platform/Plataforma'
import type { PuertoHallado } from '#platform/PuertoSerie'

/** What most printers on a cable speak at; those on Bluetooth and USB don't care. */
const BAUDIOS = 9600

const DE_LE = /^ble (\S+) (.+)$/

/** A port that speaks at another speed has it in its address: "COM4@19200". */
export function partirDireccion(direccion: string) {
  const [, puerto = direccion, baudios = BAUDIOS] = /^(.+)@(\d+)$/.exec(direccion.trim()) ?? []
  return { puerto: puerto.trim(), baudios: Number(baudios), conCable: !DE_LE.test(direccion) }
}

export const aVelocidad = (direccion: string, baudios: number): string => {
  const { puerto } = partirDireccion(direccion)
  return baudios === BAUDIOS ? puerto : `${puerto}@${baudios}`
}

/** However fast it speaks. */
export const mismoPuerto = (uno: string, otro: string): boolean =>
  partirDireccion(uno).puerto.toUpperCase() === partirDireccion(otro).puerto.toUpperCase()

const corto = (numero: string) => `0000${numero}-0000-1000-8000-00805f9b34fb`

/** By one of these a thermal printer takes what it is to print, the most usual first. */
const SERVICIOS_LE = [
  corto('18f0'),
  corto('ff00'),
  corto('ffe0'),
  'e7810a71-73ae-499d-8c15-faa9aef0c3f2',
  '49535343-fe7d-4ae5-8fa9-9fafd205e455',
]

/** Printers on a cable, in the network or installed: only a program on the machine itself reaches them. */
export const alcanzaImpresoras = (): boolean => !plataforma().sinRedLocal
/** Those that the browser itself finds, as on a phone. */
export const hayBluetoothLe = (): boolean => plataforma().ble !== undefined

export const medirConexion = (transporte: 'red' | 'bluetooth', abrir: () => Promise<Linea>): Promise<Linea> =>
  medir('conexion_hardware', abrir, { dispositivo: 'impresora', transporte })

/** The line to a printer by the address that is kept of it. */
export async function abrirPuerto(direccion: string): Promise<Linea> {
  const { serie, ble } = plataforma()
  const [, servicio, id] = DE_LE.exec(direccion) ?? []
  const { puerto, baudios } = partirDireccion(direccion)
  if (!servicio || !id) return serie.abrir(puerto, { baudios })
  if (!ble) throw new Error('Este navegador no usa Bluetooth. Elige otra impresora.')
  return ble.conectar(id, { servicio })
}

/** The browser asks which one it is; nothing when the user went back. */
export async function elegirImpresoraLe(): Promise<PuertoHallado | undefined> {
  const ble = plataforma().ble!
  const elegida = await ble.elegir(SERVICIOS_LE)
  if (!elegida) return undefined
  let falla: unknown
  for (const servicio of SERVICIOS_LE)
    try {
      await (await ble.conectar(elegida.id, { servicio })).cerrar()
      return { id: `ble ${servicio} ${elegida.id}`, nombre: elegida.nombre }
    } catch (error) {
      falla = error
    }
  throw new Error(`${elegida.nombre} no recibe tickets por Bluetooth, o está apagada.`, { cause: falla })
}
