import type { IndiceRefacciones } from '#features/autoparts/IndiceRefacciones'
import type { VehiculoCatalogo } from '#features/autoparts/registrosRefacciones'
import { LUGAR } from './FormaArticulo'
import { leerPalabras } from './leerPalabras'
import { puntosDeNivel, type TablaBusqueda } from './TablaBusqueda'
import type { TerminoBuscado, Vocabulario } from './Vocabulario'

/** What people call a maker besides his name. */
const NOMBRES_CORTOS: Readonly<Record<string, string>> = {
  VOLKSWAGEN: 'vw',
  'MERCEDES-BENZ': 'mb mercedes',
  KENWORTH: 'kw',
  'GENERAL MOTORS': 'gm',
  'HARLEY-DAVIDSON': 'hd harley',
}

/** "MAZDA 3" as "mazda3", and the 4 of the "rav 4". */
const comoSeEscribe = (modelo: string): readonly string[] => [
  ...modelo.split('/').map(nombre => nombre.replace(/\s+/g, '')),
  ...(modelo.match(/\d+/g) ?? []),
]

/** The years that a number of a search may mean, also while it is being typed: "2", "20", "200", "2004", "04". */
function aniosDe(clave: string): readonly [desde: number, hasta: number] | undefined {
  if (!/^\d{1,4}$/.test(clave)) return undefined
  if (clave.length === 2 && clave !== '19' && clave !== '20') {
    const anio = Number(clave) + (Number(clave) < 50 ? 2000 : 1900)
    return [anio, anio]
  }
  const [desde, hasta] = [Number(clave.padEnd(4, '0')), Number(clave.padEnd(4, '9'))]
  return hasta >= 1950 && desde < 2100 ? [desde, hasta] : undefined
}

/** Parts of one vehicle: where they stand in the list, and the years in which they fit. */
interface Piezas {
  readonly lugares: readonly number[]
  readonly desde: readonly number[]
  readonly hasta: readonly number[]
}

/** Which parts a search means that names a vehicle: "balata tsuru 2004". Good as long as nothing in it changes. */
export class VehiculosBuscados {
  private readonly vehiculos: readonly { vehiculo: VehiculoCatalogo; palabras: readonly number[] }[]
  private readonly piezas = new Map<string, Piezas>()

  constructor(
    private readonly refacciones: IndiceRefacciones,
    private readonly tabla: TablaBusqueda,
    vocabulario: Vocabulario,
  ) {
    this.vehiculos = refacciones.vehiculos.todos.map(vehiculo => {
      const { marca, modelo, motor, versionSubmodelo } = vehiculo
      const texto = [
        marca,
        NOMBRES_CORTOS[marca],
        modelo,
        motor,
        versionSubmodelo,
        ...comoSeEscribe(modelo),
      ].join(' ')
      const palabras = leerPalabras(texto).flatMap(({ clave, partes }) => [clave, ...partes])
      return { vehiculo, palabras: [...new Set(palabras)].map(palabra => vocabulario.numero(palabra)) }
    })
  }

  /**
   * Tells `alHallar` the products that have each term, in their own words (`propios`: the points of each term for each
   * product) or in those of one vehicle that they fit. The year is one in which they fit it.
   */
  sumar(
    terminos: readonly TerminoBuscado[],
    propios: readonly Uint8Array[],
    alHallar: (lugar: number, puntos: number) => void,
  ) {
    const anios = terminos.map(({ clave }) => aniosDe(clave))
    const deAnio = puntosDeNivel(7, LUGAR.OTRO)
    for (const { vehiculo, palabras } of this.vehiculos) {
      const suyos = terminos.map(({ niveles }) => {
        const nivel = palabras.reduce((mejor, palabra) => Math.max(mejor, niveles.get(palabra) ?? 0), 0)
        return puntosDeNivel(nivel, LUGAR.OTRO)
      })
      // A year alone says nothing: every number may be one.
      if (!suyos.some(Boolean)) continue
      const { lugares, desde, hasta } = this.piezasDe(vehiculo)
      // What neither the vehicle nor a year may be is asked first: most parts of the vehicle are something else.
      const ajenos = propios.filter((_, t) => !suyos[t] && !anios[t])
      for (let j = 0; j < lugares.length; j++) {
        const lugar = lugares[j]!
        if (ajenos.some(puntos => puntos[lugar] === 0)) continue
        let suma = 0
        for (let t = 0; t < terminos.length; t++) {
          const anio = anios[t]
          const enAnio = anio && anio[0] <= hasta[j]! && anio[1] >= desde[j]! ? deAnio : 0
          const puntos = Math.max(propios[t]![lugar]!, suyos[t]!, enAnio)
          if (puntos === 0) {
            suma = 0
            break
          }
          suma += puntos
        }
        if (suma > 0) alHallar(lugar, suma)
      }
    }
  }

  /** The words that tell a vehicle and its year; none where no vehicle is among them. */
  nombrados(terminos: readonly TerminoBuscado[]): ReadonlySet<string> {
    const suyas = new Set(this.vehiculos.flatMap(({ palabras }) => palabras))
    const deVehiculo = terminos.filter(({ niveles }) => [...niveles.keys()].some(una => suyas.has(una)))
    const anios = deVehiculo.length ? terminos.filter(({ clave }) => aniosDe(clave)) : []
    return new Set([...deVehiculo, ...anios].map(({ clave }) => clave))
  }

  private piezasDe(vehiculo: VehiculoCatalogo): Piezas {
    const conocidas = this.piezas.get(vehiculo.idUuid)
    if (conocidas) return conocidas
    const piezas = { lugares: [] as number[], desde: [] as number[], hasta: [] as number[] }
    for (const aplicacion of this.refacciones.aplicaciones.por('vehiculo', vehiculo.idUuid)) {
      const lugar = this.tabla.lugarDe(aplicacion.idProducto)
      if (lugar === undefined) continue
      piezas.lugares.push(lugar)
      piezas.desde.push(aplicacion.anioDesde ?? vehiculo.anioDesde)
      piezas.hasta.push(aplicacion.anioHasta ?? vehiculo.anioHasta)
    }
    this.piezas.set(vehiculo.idUuid, piezas)
    return piezas
  }
}
