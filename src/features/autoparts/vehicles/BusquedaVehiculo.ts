import { computed, makeObservable } from 'mobx'
import type { VehiculoVenta } from '#business/document/VehiculoVenta'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { mostrarAviso, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { sinAcentos } from '#ui/text/sinAcentos'
import { obtenerRefacciones } from '../IndiceRefacciones'
import type { VehiculoCatalogo } from '../registrosRefacciones'
import { etiquetaVehiculo } from '../textos'
import { vendeParaAutos } from '../vendeParaAutos'
import { type ConsultaClasificada, clasificarConsulta } from './clasificarConsulta'
import { FitVehiculo } from './FitVehiculo'
import { guardarVehiculo } from './guardarVehiculo'
import { enRango, type Intencion, leerIntencion, sinVehiculo } from './leerIntencion'
import { iconoVehiculo } from './segmentos'
import { decodificarVin, esDeOtraMarca } from './vin'

/** Where a vehicle is put. */
interface Destino {
  /** The one that parts are looked for. */
  vehiculo: () => VehiculoVenta
  /** Takes another one over; `queda` is what is left to search for, where that has changed. */
  fijar: (vehiculo: VehiculoVenta, queda?: string) => unknown
}

interface Campo extends Destino {
  /** What is written there. */
  texto: () => string
  /** Whether a code of the catalogue begins so. */
  esCodigo: (texto: string) => boolean
}

/** What a search for parts knows of vehicles: which one they are for, and which ones a text may mean. */
export class BusquedaVehiculo {
  readonly fit: FitVehiculo

  constructor(private readonly campo: Campo) {
    this.fit = new FitVehiculo(campo.vehiculo)
    makeObservable<this, 'vehiculos'>(this, { intencion: computed, vehiculos: computed })
  }

  get activa(): boolean {
    return vendeParaAutos()
  }

  private get vehiculos(): readonly VehiculoCatalogo[] {
    return obtenerRefacciones().vehiculos.activos
  }

  /** Nothing where the shop sells no auto parts. */
  get intencion(): Intencion<VehiculoCatalogo> | undefined {
    return this.activa ? this.leer(this.campo.texto()) : undefined
  }

  private leer(texto: string) {
    return leerIntencion(texto, this.vehiculos, this.campo.esCodigo)
  }

  get hayPistas(): boolean {
    const { tipo = 'vacia', sugeridos } = this.intencion ?? {}
    return tipo !== 'vacia' && (tipo !== 'textoLibre' || Boolean(sugeridos?.length))
  }

  /** One of the vehicles that the text may mean. */
  elegirVehiculoSugerido = (vehiculo: VehiculoCatalogo) => {
    const { intencion } = this
    return intencion && this.campo.fijar(this.con(vehiculo, intencion), sinVehiculo(intencion, vehiculo))
  }

  private con(
    vehiculo: VehiculoCatalogo,
    intencion: Intencion<VehiculoCatalogo>,
    antes = this.campo.vehiculo(),
  ): VehiculoVenta {
    const actual = delMismo(antes, intencion.vin, vehiculo.marca)
    const anios = [intencion.anio, ...(intencion.leido?.anios ?? []), actual.anio]
    const vin = intencion.vin || actual.vin
    return {
      ...actual,
      idVehiculo: vehiculo.idUuid,
      etiquetaVehiculo: conVin(vehiculo, vin),
      anio: anios.find(anio => enRango(vehiculo, anio)),
      vin,
    }
  }

  /** The vehicle of an unknown VIN goes on the shop's list; what model it is can be told later. */
  altaVehiculoPorVin = async (anio: number) => {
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
    const datos = { idVehiculo: vehiculo.idUuid, etiquetaVehiculo: conVin(vehiculo, vin), anio, vin }
    return this.campo.fijar({ ...delMismo(this.campo.vehiculo(), vin), ...datos }, '')
  }

  /** Whether this is a plate or a VIN, which belongs to the vehicle. */
  identifica(texto: string): boolean {
    return this.activa && esDeVehiculo(this.leer(texto))
  }

  /** The same for what nobody may know yet: ends at once for all that looks like nothing of the kind. */
  async loIdentifica(texto: string, codigosLeidos: () => Promise<unknown>): Promise<boolean> {
    if (!this.activa || !esDeVehiculo(clasificarConsulta(texto))) return false
    await Promise.all([codigosLeidos(), obtenerRefacciones().vehiculos.carga])
    return this.identifica(texto)
  }

  /** Enter, a scan or a touch puts it there. False where it is still to be put right, or meant for nothing. */
  identificar = async (texto: string, destino: Destino = this.campo): Promise<boolean> => {
    const intencion = this.leer(texto)
    const { tipo, placa } = intencion
    const actual = destino.vehiculo()
    const vehiculo = tipo === 'placa' ? { ...actual, placa } : await this.deVin(intencion, actual)
    if (!vehiculo) return false
    await destino.fijar(vehiculo)
    const que = tipo === 'placa' ? `Placa ${placa}` : `VIN ${vehiculo.vin}`
    mostrarAviso('Vehículo', `${que} en el ticket`, { segundos: 3 })
    return true
  }

  /** The same for "nissan versa 2015", where it can be but one and no part was asked for. */
  nombrar(texto: string, destino: Destino = this.campo): boolean {
    const intencion = this.activa ? this.leer(texto) : undefined
    const { tipo, anio, sugeridos = [] } = intencion ?? {}
    // "civic 2018" is none of the newer ones.
    const [vehiculo, otro] = tipo === 'vehiculoYmm' ? sugeridos.filter(uno => enRango(uno, anio)) : []
    if (!intencion || !vehiculo || otro || sinVehiculo(intencion, vehiculo)) return false
    void destino.fijar(this.con(vehiculo, intencion, destino.vehiculo()))
    mostrarAviso('Vehículo', `${vehiculo.marca} ${vehiculo.modelo} en el ticket`, { segundos: 3 })
    return true
  }

  identificarEscrito = async (): Promise<void> => {
    if (await this.identificar(this.campo.texto())) await this.campo.fijar(this.campo.vehiculo(), '')
  }

  /** Nothing where it can't be right, or the user has left. */
  private async deVin(
    intencion: Intencion<VehiculoCatalogo>,
    actual: VehiculoVenta,
  ): Promise<VehiculoVenta | undefined> {
    const { vin, leido, sugeridos } = intencion
    const { falla, dudoso, marca = '', anios = [] } = leido ?? {}
    if (falla) mostrarBannerAviso({ titulo: 'VIN no válido', mensaje: falla, tono: 'aviso', segundos: 8 })
    if (falla) return dudoso ? { ...actual, vin } : undefined
    const suyo = sugeridos.find(({ idUuid }) => idUuid === actual.idVehiculo)
    const elegido = suyo ?? (sugeridos.length > 1 ? await preguntarVehiculo(sugeridos) : sugeridos[0])
    if (elegido && elegido !== 'ninguno') return this.con(elegido, intencion, actual)
    if (!elegido && sugeridos.length > 1) return undefined
    const anio = anios.length > 1 ? await preguntarAnio(anios) : anios[0]
    // Whatever vehicle stood there, this number is another one's.
    return anio ? { ...delMismo(actual, vin), idVehiculo: '', etiquetaVehiculo: marca, anio, vin } : undefined
  }
}

/** Where number or make tell that another car has come, plate and number of the one before went with that. */
function delMismo(antes: VehiculoVenta, vin: string, marca = ''): VehiculoVenta {
  const suya = obtenerRefacciones().vehiculos.porUuid(antes.idVehiculo)?.marca ?? ''
  const otraMarca =
    (marca !== '' && suya !== '' && sinAcentos(marca) !== sinAcentos(suya)) || esDeOtraMarca(antes.vin, marca)
  const otroVin = vin !== '' && vin !== antes.vin && decodificarVin(antes.vin).valido
  return otraMarca || otroVin ? { ...antes, placa: '', vin: '' } : antes
}

/** What it is called beside its number: a ticket says that once. */
const conVin = (vehiculo: VehiculoCatalogo, vin: string) =>
  etiquetaVehiculo(
    vehiculo.versionSubmodelo.trim() === vin ? { ...vehiculo, versionSubmodelo: '' } : vehiculo,
  )

const esDeVehiculo = ({ tipo }: ConsultaClasificada) => tipo === 'vin' || tipo === 'placa'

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
