import { computed, makeObservable } from 'mobx'
import type { VehiculoVenta } from '#business/document/VehiculoVenta'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { mostrarAviso, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { obtenerRefacciones } from '../IndiceRefacciones'
import type { VehiculoCatalogo } from '../registrosRefacciones'
import { etiquetaVehiculo } from '../textos'
import { FitVehiculo } from './FitVehiculo'
import { guardarVehiculo } from './guardarVehiculo'
import { type Intencion, leerIntencion, sinVehiculo } from './leerIntencion'
import { iconoVehiculo } from './segmentos'

interface Campo {
  /** What is written there. */
  texto: () => string
  /** The vehicle that parts are looked for. */
  vehiculo: () => VehiculoVenta
  /** Takes another one over; `queda` is what is left to search for. */
  fijar: (vehiculo: VehiculoVenta, queda: string) => unknown
  /** Whether a code of the catalogue begins so. */
  esCodigo: (texto: string) => boolean
}

const enRango = ({ anioDesde, anioHasta }: VehiculoCatalogo, anio = 0) =>
  anio >= anioDesde && anio <= anioHasta

/** What a search for parts knows of vehicles: which one they are for, and which ones a text may mean. */
export class BusquedaVehiculo {
  readonly fit: FitVehiculo

  constructor(private readonly campo: Campo) {
    this.fit = new FitVehiculo(campo.vehiculo)
    makeObservable<this, 'vehiculos'>(this, { intencion: computed, vehiculos: computed })
  }

  get activa(): boolean {
    return moduloEnUso('compatibilidad')
  }

  private get vehiculos(): readonly VehiculoCatalogo[] {
    return obtenerRefacciones().vehiculos.activos
  }

  /** Nothing where the shop sells no auto parts. */
  get intencion(): Intencion<VehiculoCatalogo> | undefined {
    return this.activa ? leerIntencion(this.campo.texto(), this.vehiculos, this.campo.esCodigo) : undefined
  }

  get hayPistas(): boolean {
    const { tipo = 'vacia', sugeridos } = this.intencion ?? {}
    return tipo !== 'vacia' && (tipo !== 'textoLibre' || Boolean(sugeridos?.length))
  }

  /** One of the vehicles that the text may mean. */
  elegir = (vehiculo: VehiculoCatalogo) => {
    const { intencion } = this
    if (!intencion) return
    const actual = this.campo.vehiculo()
    const anios = [intencion.anio, ...(intencion.leido?.anios ?? []), actual.anio]
    const nuevo = {
      ...actual,
      idVehiculo: vehiculo.idUuid,
      etiquetaVehiculo: etiquetaVehiculo(vehiculo),
      anio: anios.find(anio => enRango(vehiculo, anio)),
      vin: intencion.vin || actual.vin,
    }
    return this.campo.fijar(nuevo, sinVehiculo(intencion, vehiculo))
  }

  /** The vehicle of an unknown VIN goes on the shop's list; what model it is can be told later. */
  darDeAlta = async (anio: number) => {
    const { marca = '', vin = '' } = this.intencion?.leido ?? {}
    if (!vin || !puedeEditarArticulos()) return
    const vehiculo = await guardarVehiculo(
      obtenerRefacciones().vehiculos.nuevo({
        marca: marca || 'POR CONFIRMAR',
        modelo: `VIN ${anio}`,
        anioDesde: anio,
        anioHasta: anio,
        versionSubmodelo: vin,
      }),
    )
    if (!vehiculo) return
    const datos = { idVehiculo: vehiculo.idUuid, etiquetaVehiculo: etiquetaVehiculo(vehiculo), anio, vin }
    return this.campo.fijar({ ...this.campo.vehiculo(), ...datos }, '')
  }

  /** Enter, or a touch: a plate or a VIN belongs to the vehicle. False where the text is neither. */
  identificar = async (): Promise<boolean> => {
    const { intencion } = this
    if (intencion?.tipo === 'placa') {
      await this.campo.fijar({ ...this.campo.vehiculo(), placa: intencion.placa }, '')
      mostrarAviso('Vehículo', `Placa ${intencion.placa} en el ticket`, { segundos: 2 })
      return true
    }
    if (!intencion?.leido) return false
    await this.fijarVin(intencion)
    return true
  }

  private async fijarVin(intencion: Intencion<VehiculoCatalogo>) {
    const { vin, leido, sugeridos } = intencion
    const { falla, dudoso, marca, anios } = leido!
    if (falla) mostrarBannerAviso({ titulo: 'VIN no válido', mensaje: falla, tono: 'aviso', segundos: 8 })
    if (falla && !dudoso) return
    const actual = this.campo.vehiculo()
    const suyo = sugeridos.find(({ idUuid }) => idUuid === actual.idVehiculo)
    const elegido = suyo ?? (sugeridos.length > 1 ? await preguntarVehiculo(sugeridos) : sugeridos[0])
    if (elegido === 'ninguno' || !elegido) {
      // Many were there to choose from, and he has left.
      if (sugeridos.length > 1 && !elegido) return
      const anio = anios.length > 1 ? await preguntarAnio(anios) : anios[0]
      if (anios.length > 1 && !anio) return
      const etiquetaVehiculo = marca || (anio ? '' : actual.etiquetaVehiculo)
      // Whatever vehicle stood there, this VIN is another one's.
      const otro = anio ? { idVehiculo: '', etiquetaVehiculo, anio } : {}
      return this.campo.fijar({ ...actual, ...otro, vin }, '')
    }
    return this.elegir(elegido)
  }
}

const preguntarVehiculo = (vehiculos: readonly VehiculoCatalogo[]) =>
  elegirOpcion<VehiculoCatalogo | 'ninguno'>('¿Qué vehículo es?', [
    ...vehiculos.map(uno => ({ valor: uno, etiqueta: etiquetaVehiculo(uno), icono: iconoVehiculo(uno) })),
    { valor: 'ninguno', etiqueta: 'Otro: solo poner el VIN', icono: 'pin_outlined' },
  ])

const preguntarAnio = (anios: readonly number[]) =>
  elegirOpcion<number>(
    '¿De qué año es?',
    anios.map(anio => ({ valor: anio, etiqueta: String(anio), icono: 'event' })),
  )
