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

export const enRango = (
  { anioDesde, anioHasta }: Pick<Vehiculo, 'anioDesde' | 'anioHasta'>,
  anio = 0,
): boolean => anioDesde <= anio && anio <= anioHasta

interface Palabras {
  /** Make and model; what a hyphen or a blank parts also joined: "crv", "mazda3". */
  readonly propias: readonly string[]
  /** The figures within them: an FT150 is "la Italika 150". */
  readonly cifras: readonly string[]
  readonly detalles: readonly string[]
}

const partir = (texto: string) =>
  sinAcentos(texto)
    .split(/[^a-z0-9.]+/)
    .filter(Boolean)
/** Each with the next one. */
const enPares = (palabras: readonly string[]) => palabras.slice(1).map((otra, i) => palabras[i]! + otra)

/** Words of a vehicle, in the form in which they are compared; a list has few vehicles, and each is read once. */
const leidas = new WeakMap<Vehiculo, Palabras>()
function palabrasDe(vehiculo: Vehiculo): Palabras {
  const vistas = leidas.get(vehiculo)
  if (vistas) return vistas
  const modelo = partir(vehiculo.modelo)
  const nuevas = {
    propias: [...partir(vehiculo.marca), ...modelo, ...enPares(modelo)],
    cifras: modelo.flatMap(palabra => palabra.match(/\d{3,}/g) ?? []),
    detalles: partir(`${vehiculo.motor} ${vehiculo.versionSubmodelo}`),
  }
  leidas.set(vehiculo, nuevas)
  return nuevas
}

/** "CR-V" as "crv". */
const juntar = (palabra: string) => sinAcentos(palabra).replace(/[^a-z0-9.]/g, '')

/** Which of the words written mean the vehicle; `deMarca`: its make is among them, and little more is needed then. */
function nombrados(escritas: readonly string[], { propias, cifras }: Palabras, deMarca: boolean): boolean[] {
  const empieza = (una: string) => una.length >= 3 && propias.some(palabra => palabra.startsWith(una))
  const pares = enPares(escritas).map(empieza)
  const hallados = escritas.map(
    (una, i) =>
      empieza(una) ||
      // A whole word of two signs is a model, too: "QX".
      (una.length >= (deMarca ? 1 : 2) && propias.includes(una)) ||
      // "np 300"
      pares[i] === true ||
      pares[i - 1] === true,
  )
  const seSabe = deMarca || hallados.includes(true)
  return hallados.map((hallado, i) => hallado || (seSabe && cifras.includes(escritas[i]!)))
}

/** Its make, too: a Chevy is a Chevrolet, and a model of its own. */
const palabrasEscritas = ({ texto, anio }: ConsultaClasificada) =>
  texto
    .split(/[\s/,]+/)
    .map(juntar)
    .filter(una => una !== String(anio))

/** Registered from a number, and nobody has said yet what model it is: it stands for that one car alone. */
const sinModelo = ({ modelo }: Vehiculo) => /^VIN \d{4}$/.test(modelo)

function porPalabras<V extends Vehiculo>(consulta: ConsultaClasificada, vehiculos: readonly V[]): V[] {
  const { marca, anio } = consulta
  const escritas = palabrasEscritas(consulta)
  const puntuados = vehiculos.flatMap(vehiculo => {
    if (sinModelo(vehiculo)) return []
    const palabras = palabrasDe(vehiculo)
    const deMarca =
      marca !== '' &&
      vehiculo.marca
        .toUpperCase()
        .replace(/[^A-Z]/g, '')
        .includes(marca.replace('-', ''))
    if (marca && !deMarca) return []
    const modelos = nombrados(escritas, palabras, deMarca).filter(Boolean).length
    if (!marca && modelos === 0) return []
    const detalles = escritas.filter(
      una => una.length >= 2 && palabras.detalles.some(palabra => palabra.startsWith(una)),
    ).length
    const puntos = modelos * 40 + detalles * 5 + (anio && enRango(vehiculo, anio) ? 20 : 0)
    return [{ vehiculo, puntos, modelos }]
  })
  // "nissan versa" is about the Versa alone, and "balata nissan" about any Nissan.
  const mejor = Math.max(0, ...puntuados.map(({ modelos }) => modelos))
  return puntuados
    .filter(({ modelos }) => modelos === mejor)
    .sort((a, b) => b.puntos - a.puntos)
    .map(({ vehiculo }) => vehiculo)
}

/**
 * The vehicles that may be the one of a number, and its model years as far as they tell them. One that was registered from this
 * very number is it, whatever else was put right there since.
 */
function porVin<V extends Vehiculo>({ vin, marca, anios }: ResultadoVin, vehiculos: readonly V[]) {
  const propios = vehiculos.filter(({ versionSubmodelo }) => versionSubmodelo.trim() === vin)
  const deMarca = vehiculos.filter(
    vehiculo => marca !== '' && vehiculo.marca.trim().toUpperCase() === marca && !sinModelo(vehiculo),
  )
  const posibles = propios.length > 0 ? propios : deMarca
  const conocidos = anios.filter(anio => posibles.some(vehiculo => enRango(vehiculo, anio)))
  return {
    // All of them where the list has it for several, or for none.
    anios: conocidos.length === 1 ? conocidos : anios,
    sugeridos:
      propios.length > 0
        ? propios
        : deMarca.filter(vehiculo => conocidos.some(anio => enRango(vehiculo, anio))),
  }
}

/** `esCodigo` knows whether a code begins so; models are found here. */
export function leerIntencion<V extends Vehiculo>(
  texto: string,
  vehiculos: readonly V[],
  esCodigo: (texto: string) => boolean,
): Intencion<V> {
  const compacto = (nombre: string) => sinAcentos(nombre).replace(/[^a-z0-9]/g, '')
  const esModelo = (escrito: string) => {
    const buscado = compacto(escrito)
    // A number alone is rather a code.
    const conLetras = buscado.length >= 3 && /[a-z]/.test(buscado)
    return vehiculos.some(
      vehiculo =>
        compacto(vehiculo.modelo).startsWith(buscado) ||
        (conLetras && palabrasDe(vehiculo).propias.some(palabra => palabra.startsWith(buscado))),
    )
  }
  const consulta = clasificarConsulta(texto, escrito => esModelo(escrito) || esCodigo(escrito))
  const { tipo, vin } = consulta
  if (tipo === 'vin') {
    const leido = decodificarVin(vin)
    const { anios, sugeridos } = porVin(leido, vehiculos)
    const rotulo = leido.valido
      ? ['VIN', leido.marca, anios.join(' o ')].filter(Boolean).join(' · ')
      : 'VIN no válido'
    const altas = sugeridos.length > 0 ? [] : anios
    return { ...consulta, leido, rotulo, sugeridos: sugeridos.slice(0, MAXIMO), altas }
  }
  const deVehiculo =
    tipo === 'vehiculoYmm' || tipo === 'textoLibre' || (tipo === 'codigoParte' && esModelo(texto))
  const sugeridos = deVehiculo ? porPalabras(consulta, vehiculos) : []
  return { ...consulta, rotulo: ROTULOS[tipo], sugeridos: sugeridos.slice(0, MAXIMO), altas: [] }
}

/** The one vehicle of the list that somebody calls so; nothing where it may be several, or only its make is the same. */
export function hallarVehiculo<V extends Vehiculo>(
  nombre: string,
  anio: number | undefined,
  vehiculos: readonly V[],
): V | undefined {
  const consulta = { ...clasificarConsulta(nombre, () => true), anio }
  const escritas = palabrasEscritas(consulta)
  const enteras = [...escritas, ...enPares(escritas)]
  // A search may guess from a beginning; here "ECO 7" is the seventh of a fleet, and no EcoSport.
  const llamados = porPalabras(consulta, vehiculos).filter(vehiculo => {
    const { propias, cifras } = palabrasDe(vehiculo)
    const marca = partir(vehiculo.marca)
    const suyas = consulta.marca ? [...propias, ...cifras] : propias.filter(una => /[a-z]/.test(una))
    return enteras.some(una => suyas.includes(una) && !marca.includes(una))
  })
  const [uno, otro] = anio ? llamados.filter(vehiculo => enRango(vehiculo, anio)) : llamados
  return otro ? undefined : uno
}

/** "balatas para un …" */
const COLGADAS = /(^|\s+)((para|de|del|un|una|el|la|mi|su)\s*)+$/i

/** What is left to search for once the vehicle is known: "balata" of "balata tsuru 2004". */
export function sinVehiculo({ tipo, texto, anio, marca }: ConsultaClasificada, vehiculo: Vehiculo): string {
  if (tipo === 'vin') return ''
  const palabras = palabrasDe(vehiculo)
  const escritas = texto.split(/\s+/)
  const suyas = nombrados(escritas.map(juntar), palabras, marca !== '')
  const deEl = (palabra: string, i: number) => {
    const escrita = sinAcentos(palabra)
    return (
      suyas[i] ||
      escrita === String(anio) ||
      (marca !== '' && clasificarConsulta(palabra).marca === marca) ||
      (escrita.length >= 2 && palabras.propias.some(propia => propia.startsWith(escrita)))
    )
  }
  return escritas
    .filter((palabra, i) => !deEl(palabra, i))
    .join(' ')
    .replace(COLGADAS, '')
}
