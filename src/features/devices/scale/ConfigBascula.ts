import {
  type ConfigEtiquetaBascula,
  escribirConfigEtiqueta,
  leerConfigEtiqueta,
} from '#business/article/codigoBascula'
import { leerDecimalOpcional, leerLista, leerObjeto, leerTexto } from '#data/database/valores'

/** `usb` and `bluetooth` are a phone's; here the system shows such scales as serial ports. */
export const TIPOS_CONEXION = ['ninguna', 'manual', 'serial', 'usb', 'bluetooth', 'ble', 'red'] as const
export type TipoConexionBascula = (typeof TIPOS_CONEXION)[number]

/** Only Torrey's, and whatever wants a command of its own, must be asked for each weight. */
export const PROTOCOLOS = ['continuo', 'torrey', 'rhino', 'pedirPeso'] as const

export const BAUDIOS = [1200, 2400, 4800, 9600, 19200, 38400, 57600, 115200] as const

export const TARAS_MAXIMAS = 12

/** A container whose weight is taken off what lies on the scale. */
export interface TaraEnvase {
  readonly nombre: string
  readonly kilos: number
}

type Lector<T> = (valor: unknown) => T

const unoDe =
  <const T extends string>(valores: readonly [T, ...T[]]): Lector<T> =>
  valor =>
    valores.find(uno => uno === leerTexto(valor).trim()) ?? valores[0]

const texto =
  (largo: number, porDefecto = ''): Lector<string> =>
  valor => {
    const limpio = leerTexto(valor).trim()
    return limpio && limpio.length <= largo ? limpio : porDefecto
  }

/** A number outside is none: nothing is moved to the nearest border. */
const entero =
  (minimo: number, maximo: number, porDefecto: number): Lector<number> =>
  valor => {
    const numero = typeof valor === 'string' && /^\s*\d+\s*$/.test(valor) ? Number(valor) : valor
    const vale = Number.isInteger(numero) && Number(numero) >= minimo && Number(numero) <= maximo
    return vale ? Number(numero) : porDefecto
  }

const uuid =
  (porDefecto: string): Lector<string> =>
  valor => {
    const limpio = leerTexto(valor).trim().toLowerCase()
    return /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/.test(limpio) ? limpio : porDefecto
  }

/** Nothing where it has no name, or weighs nothing or too much. */
export function leerTara(valor: unknown): TaraEnvase | undefined {
  const { nombre, kilos } = leerObjeto(valor)
  const limpio = leerTexto(nombre).trim()
  const peso = leerDecimalOpcional(kilos) ?? 0
  return limpio && limpio.length <= 30 && peso > 0 && peso <= 100
    ? { nombre: limpio, kilos: peso }
    : undefined
}

const baudios = entero(0, 115200, 9600)

/** All that is kept of this device's scale, by the names under which it is stored. */
const LECTORES = {
  tipo: unoDe(TIPOS_CONEXION),
  protocolo: unoDe(PROTOCOLOS),
  puerto_serial: texto(64),
  baudios: (valor: unknown) => BAUDIOS.find(uno => uno === baudios(valor)) ?? 9600,
  bits_datos: (valor: unknown): 7 | 8 => (entero(7, 7, 8)(valor) === 7 ? 7 : 8),
  paridad: (valor: unknown) => unoDe(['N', 'E', 'O'])(leerTexto(valor).toUpperCase()),
  bits_parada: (valor: unknown): 1 | 2 => (entero(2, 2, 1)(valor) === 2 ? 2 : 1),
  host: texto(253),
  puerto_tcp: entero(1, 65535, 4001),
  dispositivo: texto(120),
  nombre_dispositivo: texto(80),
  ble_servicio: uuid('6e400001-b5a3-f393-e0a9-e50e24dcca9e'),
  ble_caracteristica: uuid('6e400003-b5a3-f393-e0a9-e50e24dcca9e'),
  comando: texto(20, 'P'),
  intervalo_peticion_ms: entero(100, 5000, 300),
  lecturas_estables: entero(1, 20, 3),
  tolerancia_kg: (valor: unknown) => {
    const kilos = leerDecimalOpcional(valor) ?? -1
    return kilos >= 0 && kilos <= 1 ? kilos : 0.002
  },
  taras: (valor: unknown): readonly TaraEnvase[] =>
    leerLista(valor)
      .slice(0, TARAS_MAXIMAS)
      .flatMap(una => leerTara(una) ?? []),
  etiqueta: (valor: unknown): ConfigEtiquetaBascula => leerConfigEtiqueta(valor),
} satisfies Record<string, Lector<unknown>>

export type ConfigBascula = { readonly [C in keyof typeof LECTORES]: ReturnType<(typeof LECTORES)[C]> }

/** What is missing or odd is as it comes from the factory. */
export function leerConfigBascula(valor: unknown): ConfigBascula {
  const json = leerObjeto(valor)
  return Object.fromEntries(
    Object.entries(LECTORES).map(([clave, leer]) => [clave, leer(json[clave])]),
  ) as unknown as ConfigBascula
}

export const escribirConfigBascula = (config: ConfigBascula): Record<string, unknown> => ({
  ...config,
  etiqueta: escribirConfigEtiqueta(config.etiqueta),
})

/** Whether there is a scale to listen to. */
export const conBascula = ({ tipo }: Pick<ConfigBascula, 'tipo'>) => tipo !== 'ninguna' && tipo !== 'manual'

/** An address that another device of the network can have. */
export const esHostBascula = (host: string) => /^[A-Za-z0-9.\-:[\]]{1,253}$/.test(host.trim())
