import type { FichaRefaccion } from '#business/article/FichaRefaccion'
import type { AplicacionVehicular, CodigoEquivalente, VehiculoCatalogo } from './registrosRefacciones'
import { etiquetaDe, MEDIDAS, POSICIONES } from './vocabulario'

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

/** "NISSAN VERSA 2012-2019 · 1.6L HR16DE (SENSE)" */
export function etiquetaVehiculo(vehiculo: Omit<VehiculoCatalogo, 'idUuid'>): string {
  const { marca, modelo, anioDesde, anioHasta, motor, versionSubmodelo } = vehiculo
  const anios = anioDesde === anioHasta ? `${anioDesde}` : `${anioDesde}-${anioHasta}`
  // One that was registered from its number is a "VIN 2015" until somebody says more.
  const nombre = modelo.endsWith(` ${anios}`) ? modelo : `${modelo} ${anios}`
  const detalle = motor.trim() && ` · ${motor}`
  const version = versionSubmodelo.trim()
  return `${marca} ${nombre}${detalle}${version && ` (${version})`}`
}

const MAS_ANIOS = 150

/** By what a list of vehicles finds one: "crv" and "versa 2015" are the CR-V and the Versa of 2012 to 2019. */
export function textosVehiculo(vehiculo: Omit<VehiculoCatalogo, 'idUuid'>): string[] {
  const { marca, modelo, anioDesde, anioHasta, motor, versionSubmodelo } = vehiculo
  const cuantos = Math.min(Math.max(anioHasta - anioDesde, 0), MAS_ANIOS) + 1
  const anios = Array.from({ length: cuantos }, (_, i) => anioDesde + i)
  return [marca, modelo, modelo.replace(/[\s-]+/g, ''), anios.join(' '), motor, versionSubmodelo]
}

/** By make and model, and of one model the newest first: most customers drive that one. */
export const ordenVehiculo = ({ marca, modelo, anioDesde }: Omit<VehiculoCatalogo, 'idUuid'>): string =>
  `${marca} ${modelo} ${9999 - anioDesde}`

/** "4 pines · 600 CCA" */
export const textoMedidasCriticas = ({ especificaciones_tecnicas }: FichaRefaccion): string =>
  Object.entries(especificaciones_tecnicas)
    .map(([clave, medida]) => `${medida} ${MEDIDAS.find(({ valor }) => valor === clave)?.corta ?? clave}`)
    .join(' · ')

/** By what people ask for a part besides its codes. */
export const textoBuscado = (ficha: FichaRefaccion): string =>
  [
    ficha.marca_pieza,
    ficha.medida_pieza,
    ficha.posicion_pieza && ficha.posicion_pieza !== 'unica' && etiquetaDe(POSICIONES, ficha.posicion_pieza),
    textoMedidasCriticas(ficha),
  ]
    .filter(Boolean)
    .join(' ')

/** "2012-2015 · Delantera · Con ABS": what it tells beyond the vehicle itself. */
export function textoAplicacion({
  posicion,
  anioDesde,
  anioHasta,
  notas,
}: Omit<AplicacionVehicular, 'idUuid' | 'idProducto'>): string {
  const anios = [...new Set([anioDesde, anioHasta].filter(Boolean))].join('-')
  return [anios, posicion !== 'unica' && etiquetaDe(POSICIONES, posicion), notas].filter(Boolean).join(' · ')
}

/** "NISSAN D1060-1HA0A", or by its kind where nobody noted the maker. */
export const textoEquivalente = ({
  marcaReferencia,
  tipo,
  codigo,
}: Omit<CodigoEquivalente, 'idUuid' | 'idProducto'>) => `${marcaReferencia || tipo.toUpperCase()} ${codigo}`
