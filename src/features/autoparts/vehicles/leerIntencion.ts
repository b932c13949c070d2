import { sinAcentos } from '#ui/text/sinAcentos'
import { type ConsultaClasificada, clasificarConsulta } from './clasificarConsulta'
import { decodificarVin, type ResultadoVin } from './vin'

/** What is asked of a vehicle of the shop's list. */
interface Vehiculo {
  readonly marca: string
  readonly modelo: string
  readonly anioDesde: number
  readonly anioHasta: number
  readonly motor: string
  readonly versionSubmodelo: string
}

/** How a search was understood, and the vehicles that it may be about. */
export interface Intencion<V> extends ConsultaClasificada {
  readonly leido?: ResultadoVin
  /** "VIN · NISSAN · 2015" */
  readonly rotulo: string
  readonly sugeridos: readonly V[]
  /** The model years with which the vehicle of an unknown VIN may be registered. */
  readonly altas: readonly number[]
}

const ROTULOS = {
  vacia: '',
  vin: 'VIN detectado',
  placa: 'Placa detectada',
  codigoParte: 'Número de parte',
  vehiculoYmm: 'Vehículo (marca/año)',
  textoLibre: 'Búsqueda de pieza',
}
const MAXIMO = 6

const enRango = ({ anioDesde, anioHasta }: Vehiculo, anio: number) => anioDesde <= anio && anio <= anioHasta

/** Words of a vehicle, in the form in which they are compared; a list has few vehicles, and each is read once. */
const leidas = new WeakMap<Vehiculo, { propias: string[]; detalles: string[] }>()
function palabrasDe(vehiculo: Vehiculo) {
  const vistas = leidas.get(vehiculo)
  if (vistas) return vistas
  const partir = (texto: string) =>
    sinAcentos(texto)
      .split(/[^a-z0-9.]+/)
      .filter(Boolean)
  const nuevas = {
    propias: partir(`${vehiculo.marca} ${vehiculo.modelo}`),
    detalles: partir(`${vehiculo.motor} ${vehiculo.versionSubmodelo}`),
  }
  leidas.set(vehiculo, nuevas)
  return nuevas
}

function porPalabras<V extends Vehiculo>(consulta: ConsultaClasificada, vehiculos: readonly V[]): V[] {
  const { marca, modelo, codigoParte, anio } = consulta
  const escritas = sinAcentos(modelo || codigoParte)
    .split(/\s+/)
    .filter(palabra => palabra.length >= 2)
  const puntuados = vehiculos.flatMap(vehiculo => {
    const { propias, detalles } = palabrasDe(vehiculo)
    const enEl = (palabras: string[], minimo: number) =>
      escritas.filter(una => una.length >= minimo && palabras.some(palabra => palabra.startsWith(una))).length
    const deMarca =
      marca !== '' &&
      vehiculo.marca
        .toUpperCase()
        .replace(/[^A-Z]/g, '')
        .includes(marca.replace('-', ''))
    if (marca && !deMarca) return []
    // A whole word of two signs is a model, too: "QX".
    const modelos = enEl(propias, 3) || escritas.filter(una => propias.includes(una)).length
    if (!marca && modelos === 0) return []
    const puntos = modelos * 40 + enEl(detalles, 2) * 5 + (anio && enRango(vehiculo, anio) ? 20 : 0)
    return [{ vehiculo, puntos, modelos }]
  })
  // "nissan versa" is about the Versa alone, and "balata nissan" about any Nissan.
  const mejor = Math.max(0, ...puntuados.map(({ modelos }) => modelos))
  return puntuados
    .filter(({ modelos }) => modelos === mejor)
    .sort((a, b) => b.puntos - a.puntos)
    .map(({ vehiculo }) => vehiculo)
}

type DeVin = Pick<ResultadoVin, 'marca' | 'anios'>

function porVin<V extends Vehiculo>({ marca, anios }: DeVin, vehiculos: readonly V[]): V[] {
  if (!marca) return []
  return vehiculos.filter(
    vehiculo => vehiculo.marca.trim().toUpperCase() === marca && anios.some(anio => enRango(vehiculo, anio)),
  )
}

/** The years for which the shop's list has that make; all of them where it has it for several, or for none. */
function aniosPosibles({ marca, anios }: DeVin, vehiculos: readonly Vehiculo[]): readonly number[] {
  const conocidos = anios.filter(anio => porVin({ marca, anios: [anio] }, vehiculos).length > 0)
  return conocidos.length === 1 ? conocidos : anios
}

/** `esCodigo` knows whether a code begins so; models are found here. */
export function leerIntencion<V extends Vehiculo>(
  texto: string,
  vehiculos: readonly V[],
  esCodigo: (texto: string) => boolean,
): Intencion<V> {
  const compacto = (nombre: string) => sinAcentos(nombre).replace(/[^a-z0-9]/g, '')
  const esModelo = (escrito: string) =>
    vehiculos.some(({ modelo }) => compacto(modelo).startsWith(compacto(escrito)))
  const consulta = clasificarConsulta(texto, escrito => esModelo(escrito) || esCodigo(escrito))
  const { tipo, vin } = consulta
  if (tipo === 'vin') {
    const leido = decodificarVin(vin)
    const anios = aniosPosibles(leido, vehiculos)
    const sugeridos = porVin({ ...leido, anios }, vehiculos).slice(0, MAXIMO)
    const rotulo = leido.valido
      ? ['VIN', leido.marca, anios.join(' o ')].filter(Boolean).join(' · ')
      : 'VIN no válido'
    return { ...consulta, leido, rotulo, sugeridos, altas: sugeridos.length > 0 ? [] : anios }
  }
  const deVehiculo =
    tipo === 'vehiculoYmm' || tipo === 'textoLibre' || (tipo === 'codigoParte' && esModelo(texto))
  const sugeridos = deVehiculo ? porPalabras(consulta, vehiculos) : []
  return { ...consulta, rotulo: ROTULOS[tipo], sugeridos: sugeridos.slice(0, MAXIMO), altas: [] }
}

/** The one vehicle of the list that somebody calls so; nothing where it may be several. */
export function hallarVehiculo<V extends Vehiculo>(
  nombre: string,
  anio: number | undefined,
  vehiculos: readonly V[],
): V | undefined {
  const llamados = porPalabras({ ...clasificarConsulta(nombre, () => true), anio }, vehiculos)
  const [uno, otro] = anio ? llamados.filter(vehiculo => enRango(vehiculo, anio)) : llamados
  return otro ? undefined : uno
}

/** "balatas para un …" */
const COLGADAS = /(^|\s+)((para|de|del|un|una|el|la|mi|su)\s*)+$/i

/** What is left to search for once the vehicle is known: "balata" of "balata tsuru 2004". */
export function sinVehiculo({ tipo, texto, anio, marca }: ConsultaClasificada, vehiculo: Vehiculo): string {
  if (tipo === 'vin') return ''
  const { propias } = palabrasDe(vehiculo)
  const deEl = (palabra: string) => {
    const escrita = sinAcentos(palabra)
    return (
      escrita === String(anio) ||
      (marca !== '' && clasificarConsulta(palabra).marca === marca) ||
      (escrita.length >= 2 && propias.some(propia => propia.startsWith(escrita)))
    )
  }
  return texto
    .split(/\s+/)
    .filter(palabra => !deEl(palabra))
    .join(' ')
    .replace(COLGADAS, '')
}
