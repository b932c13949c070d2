import type { FichaRefaccion } from '#business/article/FichaRefaccion'
import { leerTexto } from '#data/database/valores'
import { sinAcentos } from '#ui/text/sinAcentos'
import type { VehiculoCatalogo } from './registrosRefacciones'

/** A part number in the one form in which codes are compared: capitals and digits. */
export const normalizarCodigo = (codigo: unknown): string =>
  leerTexto(codigo)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')

export const normalizarTextoRefaccion = (texto: string): string => sinAcentos(texto).trim()

/** What customers call the same part, a line for each. */
export const NOMBRES_DE_PIEZAS = `
balata, balatas, pastilla, pastillas
acumulador, acumuladores, bateria, baterias, pila
reten, retenes, sello, sellos
horquilla, horquillas, brazo, brazos
bieleta, bieletas, cacahuate, tornillo estabilizador
terminal, terminales, bieleta direccion
rotula, rotulas, munon
maza, mazas, balero, baleros, rodamiento, rodamientos
marcha, arranque, motor arranque
banda, bandas, correa, correas, faja
chicote, chicotes, cable mando
bulbo, bulbos, interruptor, switch
bobina, bobinas, modulo encendido
anticongelante, refrigerante, coolant
junta, juntas, empaque, empaques
clutch, embrague, kit embrague
flecha, semieje, homocinetica, espiga
calavera, mica trasera, stop
faro, unidad principal, optico
amortiguador, amortiguadores, strut, struts
bujia, bujias
bomba gasolina, repuesto gasolina, modulo combustible`
  .trim()
  .split('\n')
  .map(linea => linea.split(', '))

/** A word with all that it may be called; several words of a name also stand for it one by one. */
export function variantesPalabra(palabra: string): Set<string> {
  const limpia = normalizarTextoRefaccion(palabra)
  if (!limpia) return new Set()
  const aplican = NOMBRES_DE_PIEZAS.filter(grupo =>
    grupo.some(nombre => nombre === limpia || nombre.split(' ').includes(limpia)),
  )
  const nombres = aplican.flat()
  const piezas = nombres.flatMap(nombre => nombre.split(' ')).filter(pieza => pieza.length >= 3)
  return new Set([limpia, ...nombres, ...piezas])
}

/** "NISSAN VERSA 2012-2019 · 1.6L HR16DE (SENSE)" */
export function etiquetaVehiculo(vehiculo: VehiculoCatalogo): string {
  const { marca, modelo, anioDesde, anioHasta, motor, versionSubmodelo } = vehiculo
  const anios = anioDesde === anioHasta ? anioDesde : `${anioDesde}-${anioHasta}`
  const detalle = motor.trim() && ` · ${motor}`
  const version = versionSubmodelo.trim()
  return `${marca} ${modelo} ${anios}${detalle}${version && ` (${version})`}`
}

const UNIDADES: Record<string, string> = {
  pines: 'pines',
  dientes: 'dientes',
  diametro_mm: 'Ø mm',
  espesor_mm: 'esp. mm',
  amperaje_cca: 'CCA',
  viscosidad: 'visc.',
  sistema_freno: 'sist.',
}

/** "4 pines · 600 CCA" */
export const textoMedidasCriticas = ({ especificaciones_tecnicas }: FichaRefaccion): string =>
  Object.entries(especificaciones_tecnicas)
    .map(([clave, medida]) => `${medida} ${UNIDADES[clave] ?? clave}`)
    .join(' · ')
