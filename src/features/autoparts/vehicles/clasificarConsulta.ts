import { pareceVin } from './vin'

/** What somebody typed into the search of an auto-parts counter. */
type TipoIntencionBusquedaRefaccion = 'vacia' | 'vin' | 'placa' | 'codigoParte' | 'vehiculoYmm' | 'textoLibre'

export interface ConsultaClasificada {
  readonly tipo: TipoIntencionBusquedaRefaccion
  readonly texto: string
  readonly vin: string
  readonly placa: string
  readonly codigoParte: string
  readonly anio?: number
  /** By its full name, whatever it was called. */
  readonly marca: string
  /** All that is neither make nor year, in capitals: the model, and maybe the part. */
  readonly modelo: string
}

const marcasConocidas =
  `NISSAN CHEVROLET VOLKSWAGEN TOYOTA HONDA MAZDA FORD KIA HYUNDAI JEEP DODGE SUZUKI ITALIKA BAJAJ YAMAHA VENTO DINAMO
  SEAT MG ISUZU HINO KENWORTH FREIGHTLINER INTERNATIONAL MERCEDES-BENZ`.split(/\s+/)
const APODOS: Record<string, string> = { CHEVY: 'CHEVROLET', VW: 'VOLKSWAGEN', MERCEDES: 'MERCEDES-BENZ' }

const ANIO = /\b(19[5-9]\d|20\d\d|2100)\b/
const CODIGO_PARTE = /^[A-Z0-9][A-Z0-9.\-/]{2,}$/
/** As plates are given out in Mexico: cars, lorries, buses, motorcycles. */
const PLACA =
  /^([A-Z]{3}\d{3,4}|[A-Z]{3}\d{3}[A-Z]|\d{3}[A-Z]{3}|[A-Z]\d\d[A-Z]{3}|[A-Z]{2}\d{5}|[A-Z]{2}\d{4}[A-Z]|\d\d[A-Z]{2}\d[A-Z])$/

const sinGuiones = (texto: string) => texto.replace(/-/g, '')

function detectarMarca(palabras: readonly string[]): string {
  for (const palabra of palabras) {
    const marca =
      APODOS[palabra] ??
      marcasConocidas.find(una => una === palabra || sinGuiones(una) === sinGuiones(palabra))
    if (marca) return marca
  }
  return ''
}

function extraerModelo(palabras: readonly string[], marca: string): string {
  const deMarca = new Set([...marca.split('-'), marca, sinGuiones(marca), ...Object.keys(APODOS)])
  return palabras.filter(palabra => !deMarca.has(palabra) && !ANIO.test(palabra)).join(' ')
}

/**
 * Tells a VIN, a plate, a part number, a vehicle and the name of a part from one another. `esCodigo` knows whether a code
 * or a model begins so: FT150 is a motorcycle, and no plate.
 */
export function clasificarConsulta(
  escrito: string,
  esCodigo: (texto: string) => boolean = () => false,
): ConsultaClasificada {
  const texto = escrito.trim()
  const nada = { texto, vin: '', placa: '', codigoParte: '', marca: '', modelo: '' }
  if (!texto) return { ...nada, tipo: 'vacia' }
  const palabras = texto.toUpperCase().split(/\s+/)
  const [primera = ''] = palabras
  const sola = palabras.length === 1
  if (pareceVin(texto) && !(sola && esCodigo(texto))) return { ...nada, tipo: 'vin', vin: palabras.join('') }
  if (sola && PLACA.test(sinGuiones(primera)) && !esCodigo(texto))
    return { ...nada, tipo: 'placa', placa: primera }
  const anio = ANIO.exec(texto)?.[0]
  const marca = detectarMarca(palabras)
  const modelo = extraerModelo(palabras, marca)
  if (anio && (marca || modelo)) return { ...nada, tipo: 'vehiculoYmm', anio: Number(anio), marca, modelo }
  if (sola && /\d/.test(primera) && sinGuiones(primera).length >= 3 && CODIGO_PARTE.test(primera))
    return { ...nada, tipo: 'codigoParte', codigoParte: primera }
  return { ...nada, tipo: 'textoLibre', marca, modelo }
}

/** What a search in vain tells of the vehicle that is to be added: "honda odyssey 2015". */
export function vehiculoEscrito(texto: string) {
  const { marca, modelo, codigoParte, anio } = clasificarConsulta(texto, () => true)
  return { marca, modelo: modelo || codigoParte, ...(anio && { anioDesde: anio, anioHasta: anio }) }
}
