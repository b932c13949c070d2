import { computed, makeObservable } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import type { VehiculoVenta } from '#business/document/VehiculoVenta'
import { obtenerRefacciones } from '../IndiceRefacciones'
import type { AplicacionVehicular } from '../registrosRefacciones'

type EstadoFitPieza = 'compatible' | 'revisarNotas' | 'universal' | 'ajena'

export interface ResultadoFitPieza {
  /** Nothing when nobody knows. */
  readonly estado?: EstadoFitPieza
  /** What must be looked at before it is sold, or why it doesn't fit. */
  readonly notas: string
}

const NADA: ResultadoFitPieza = { notas: '' }
/** It is known what it fits, and this isn't among it. */
const ajena = (notas: string): ResultadoFitPieza => ({ estado: 'ajena', notas })
/** Nobody has said that it doesn't fit this one, too: it is offered as no substitute, and bears no mark. */
const DE_OTRO = ajena('')
const DE_OTROS_ANIOS = ajena('Para otros años')
const DE_OTRA_POSICION = ajena('Para otra posición')
const UNIVERSAL: ResultadoFitPieza = { estado: 'universal', notas: '' }

const ORDEN: readonly ResultadoFitPieza['estado'][] = ['compatible', 'revisarNotas', undefined, 'universal']

const OPUESTAS = [
  ['delantera', 'trasera'],
  ['izq', 'der'],
  ['superior', 'inferior'],
] as const

/** Of the front ones the left one is one, too: only what contradicts itself is another place. */
const mismaPosicion = ({ posicion }: AplicacionVehicular, buscada: string) =>
  !OPUESTAS.some(
    ([una, otra]) =>
      (posicion.includes(una) && buscada.includes(otra)) ||
      (posicion.includes(otra) && buscada.includes(una)),
  )

/** Which parts fit one vehicle: worked out once for each vehicle, and not for each row that shows it. */
export class FitVehiculo {
  constructor(private readonly vehiculo: () => VehiculoVenta) {
    makeObservable<this, 'aplicaciones' | 'universales'>(this, {
      aplicaciones: computed,
      universales: computed,
    })
  }

  /** Parts whose years and position don't speak against it, by the UUID of their product. */
  private get aplicaciones(): ReadonlyMap<string, readonly AplicacionVehicular[]> {
    const { idVehiculo, anio, posicion } = this.vehiculo()
    const suyas = new Map<string, AplicacionVehicular[]>()
    if (!idVehiculo) return suyas
    for (const aplicacion of obtenerRefacciones().aplicaciones.por('vehiculo', idVehiculo)) {
      const { idProducto, anioDesde = 0, anioHasta = Number.POSITIVE_INFINITY } = aplicacion
      if (!mismaPosicion(aplicacion, posicion) || (anio && (anio < anioDesde || anio > anioHasta))) continue
      const otras = suyas.get(idProducto)
      if (otras) otras.push(aplicacion)
      else suyas.set(idProducto, [aplicacion])
    }
    return suyas
  }

  /** UUIDs of those that somebody has noted for it. */
  get anotadas(): readonly string[] {
    return [...this.aplicaciones.keys()]
  }

  /** Where an application names no year, the vehicle's own holds. */
  private enSusAnios({ anioDesde, anioHasta }: AplicacionVehicular): boolean {
    const { idVehiculo, anio } = this.vehiculo()
    const propio = obtenerRefacciones().vehiculos.porUuid(idVehiculo)
    if (!anio || !propio) return true
    return anio >= (anioDesde ?? propio.anioDesde) && anio <= (anioHasta ?? propio.anioHasta)
  }

  private get universales(): ReadonlySet<string> {
    const fichas = obtenerRefacciones().fichas.todos.filter(ficha => ficha.es_universal)
    return new Set(fichas.map(ficha => ficha.id_producto))
  }

  /** What its mark says. */
  de(articulo: Articulo): ResultadoFitPieza {
    if (this.universales.has(articulo.idUuid)) return UNIVERSAL
    const sirven = this.aplicaciones.get(articulo.idUuid)?.filter(uno => this.enSusAnios(uno)) ?? []
    if (sirven.length === 0) return this.aplicaciones.has(articulo.idUuid) ? NADA : this.paraQuien(articulo)
    const notas = [...new Set(sirven.map(uno => uno.notas.trim()).filter(Boolean))].join(' · ')
    return { estado: notas ? 'revisarNotas' : 'compatible', notas }
  }

  private paraQuien(articulo: Articulo): ResultadoFitPieza {
    const { idVehiculo, posicion } = this.vehiculo()
    const refacciones = obtenerRefacciones()
    // Of one of which nobody has noted any part, nothing is known to be for another.
    const seConoce = idVehiculo && refacciones.aplicaciones.por('vehiculo', idVehiculo).length > 0
    const todas = seConoce ? refacciones.aplicacionesDe(articulo) : []
    if (todas.length === 0) return NADA
    const suyas = todas.filter(una => una.idVehiculo === idVehiculo)
    if (suyas.length === 0) return DE_OTRO
    return suyas.some(una => mismaPosicion(una, posicion)) ? DE_OTROS_ANIOS : DE_OTRA_POSICION
  }

  /** Whether a list for this vehicle keeps it: nobody has said that it doesn't fit those years. */
  admite(articulo: Articulo): boolean {
    return this.aplicaciones.has(articulo.idUuid) || this.universales.has(articulo.idUuid)
  }

  /** What a search found, for this vehicle: first what was made for it, then what fits any, then all else. */
  ordenar(hallados: readonly Articulo[]): readonly Articulo[] {
    if (!this.vehiculo().idVehiculo) return hallados
    const rango = (articulo: Articulo) => ORDEN.indexOf(this.de(articulo).estado)
    const leQuedan = hallados.filter(articulo => this.admite(articulo))
    const enOrden = leQuedan.map(articulo => ({ articulo, va: rango(articulo) })).sort((a, b) => a.va - b.va)
    return [...new Set([...enOrden.map(({ articulo }) => articulo), ...hallados])]
  }
}

/** "Revisar notas · Con aire acondicionado" */
export function textoFitPieza({ estado, notas }: ResultadoFitPieza): string {
  if (estado === 'compatible') return 'Compatible'
  if (estado === 'universal') return 'Universal'
  if (estado === 'ajena') return notas
  if (!estado) return ''
  return `Revisar notas · ${notas.length > 48 ? `${notas.slice(0, 45)}...` : notas}`
}
