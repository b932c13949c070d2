import type { Linea } from '#platform/Linea'
import { plataforma } from '#platform/Plataforma'
import { type ConfigBascula, esHostBascula, TIPOS_CONEXION, type TipoConexionBascula } from './ConfigBascula'

const MS_CONECTAR = 4000

/** What this device can reach a scale by: a phone has neither serial ports nor the shop's network. */
export function tiposDisponibles(): TipoConexionBascula[] {
  const { ble, sinRedLocal } = plataforma()
  const no: readonly TipoConexionBascula[] = [
    'usb',
    'bluetooth',
    ...(ble ? [] : ['ble' as const]),
    ...(sinRedLocal ? ['serial' as const, 'red' as const] : []),
  ]
  return TIPOS_CONEXION.filter(tipo => !no.includes(tipo))
}

/** Two links to the same one would take the bytes from each other. */
export const destinoDe = ({ tipo, puerto_serial, dispositivo, host, puerto_tcp }: ConfigBascula): string =>
  `${tipo} ${{ serial: puerto_serial, red: `${host}:${puerto_tcp}` }[tipo as string] ?? dispositivo}`

/** The line to the scale of these settings. What goes wrong is told in words. */
export async function abrirBascula(config: ConfigBascula): Promise<Linea> {
  const { serie, tcp, ble } = plataforma()
  const { tipo, host, puerto_tcp, dispositivo } = config
  if (tipo === 'serial') {
    if (!config.puerto_serial) throw new Error('Elige el puerto COM de la báscula.')
    return serie.abrir(config.puerto_serial, {
      baudios: config.baudios,
      bitsDatos: config.bits_datos,
      paridad: config.paridad,
      bitsParada: config.bits_parada,
    })
  }
  if (tipo === 'red') {
    if (!esHostBascula(host)) throw new Error('Revisa la IP y el puerto de la báscula.')
    return tcp.conectar(host, puerto_tcp, MS_CONECTAR)
  }
  if (tipo === 'ble' && ble) {
    if (!dispositivo) throw new Error('Elige la báscula Bluetooth LE.')
    return ble.conectar(dispositivo, {
      servicio: config.ble_servicio,
      caracteristica: config.ble_caracteristica,
    })
  }
  throw new Error('Este equipo no puede usar esa conexión de báscula.')
}
