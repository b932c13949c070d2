import type { IndiceRefacciones } from '#features/autoparts/IndiceRefacciones'
import type { AplicacionVehicular, VehiculoCatalogo } from '#features/autoparts/registrosRefacciones'
import { etiquetaDe, POSICIONES } from '#features/autoparts/vocabulario'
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
  /** Number of what is noted besides: "Trasera, con ABS". */
  readonly detalles: readonly number[]
}

/** What is noted of how parts fit, each once: thousands of them are "Delantera". */
class DetallesAplicacion {
  private readonly numeros = new Map<string, Map<string, number>>()
  /** The words of each. The first is of those of which nothing is noted. */
  private readonly palabras: (readonly number[])[] = [[]]
  private readonly puntos = new WeakMap<TerminoBuscado, Uint8Array>()

  constructor(aplicaciones: readonly AplicacionVehicular[], vocabulario: Vocabulario) {
    for (const { posicion, notas } of aplicaciones) {
      if ((posicion === 'unica' && !notas) || this.numeros.get(notas)?.has(posicion)) continue
      const deNota = this.numeros.get(notas) ?? new Map<string, number>()
      this.numeros.set(notas, deNota.set(posicion, this.palabras.length))
      const lugar = posicion === 'unica' ? '' : etiquetaDe(POSICIONES, posicion)
      const palabras = leerPalabras(`${lugar} ${notas}`).flatMap(({ clave, partes }) => [clave, ...partes])
      this.palabras.push(palabras.map(palabra => vocabulario.numero(palabra)))
    }
  }

  numeroDe({ posicion, notas }: AplicacionVehicular): number {
    return this.numeros.get(notas)?.get(posicion) ?? 0
  }

  /** How well each has the term. */
  puntosDe(termino: TerminoBuscado): Uint8Array {
    const conocidos = this.puntos.get(termino)
    if (conocidos) return conocidos
    const puntos = Uint8Array.from(this.palabras, palabras => puntosEn(palabras, termino))
    this.puntos.set(termino, puntos)
    return puntos
  }
}

/** Whoever puts a product's name right has changed nothing in them. */
let ultimos: { clave: readonly unknown[]; detalles: DetallesAplicacion } | undefined

function detallesDe(aplicaciones: readonly AplicacionVehicular[], vocabulario: Vocabulario) {
  if (ultimos?.clave[0] !== aplicaciones || ultimos.clave[1] !== vocabulario)
    ultimos = {
      clave: [aplicaciones, vocabulario],
      detalles: new DetallesAplicacion(aplicaciones, vocabulario),
    }
  return ultimos.detalles
}

const puntosEn = (palabras: readonly number[], { niveles }: TerminoBuscado) =>
  puntosDeNivel(
    palabras.reduce((mejor, palabra) => Math.max(mejor, niveles.get(palabra) ?? 0), 0),
    LUGAR.OTRO,
  )

/** Which parts a search means that names a vehicle: "balata tsuru 2004". Good as long as nothing in it changes. */
export class VehiculosBuscados {
  private readonly vehiculos: readonly { vehiculo: VehiculoCatalogo; palabras: readonly number[] }[]
  private readonly piezas = new Map<string, Piezas>()
  private readonly detalles: DetallesAplicacion

  constructor(
    private readonly refacciones: IndiceRefacciones,
    private readonly tabla: TablaBusqueda,
    vocabulario: Vocabulario,
  ) {
    this.detalles = detallesDe(refacciones.aplicaciones.todos, vocabulario)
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
   * product), in those of one vehicle that they fit, or in what is noted of how they fit it. The year is one in which they do.
   */
  sumar(
    terminos: readonly TerminoBuscado[],
    propios: readonly Uint8Array[],
    alHallar: (lugar: number, puntos: number) => void,
  ) {
    const anios = terminos.map(({ clave }) => aniosDe(clave))
    const deAnio = puntosDeNivel(7, LUGAR.OTRO)
    const notados = terminos.map(termino => this.detalles.puntosDe(termino))
    const seNota = notados.map(puntos => puntos.some(Boolean))
    for (const { vehiculo, palabras } of this.vehiculos) {
      const suyos = terminos.map(termino => puntosEn(palabras, termino))
      // A year alone says nothing: every number may be one.
      if (!suyos.some(Boolean)) continue
      const { lugares, desde, hasta, detalles } = this.piezasDe(vehiculo)
      // What neither the vehicle, a year nor a note may be is asked first: most parts of the vehicle are something else.
      const ajenos = propios.filter((_, t) => !suyos[t] && !anios[t] && !seNota[t])
      for (let j = 0; j < lugares.length; j++) {
        const lugar = lugares[j]!
        if (ajenos.some(puntos => puntos[lugar] === 0)) continue
        let suma = 0
        for (let t = 0; t < terminos.length; t++) {
          const anio = anios[t]
          const enAnio = anio && anio[0] <= hasta[j]! && anio[1] >= desde[j]! ? deAnio : 0
          const puntos = Math.max(propios[t]![lugar]!, suyos[t]!, enAnio, notados[t]![detalles[j]!]!)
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
    const piezas = { lugares: [], desde: [], hasta: [], detalles: [] } as Record<keyof Piezas, number[]>
    for (const aplicacion of this.refacciones.aplicaciones.por('vehiculo', vehiculo.idUuid)) {
      const lugar = this.tabla.lugarDe(aplicacion.idProducto)
      if (lugar === undefined) continue
      piezas.lugares.push(lugar)
      piezas.desde.push(aplicacion.anioDesde ?? vehiculo.anioDesde)
      piezas.hasta.push(aplicacion.anioHasta ?? vehiculo.anioHasta)
      piezas.detalles.push(this.detalles.numeroDe(aplicacion))
    }
    this.piezas.set(vehiculo.idUuid, piezas)
    return piezas
  }
}
