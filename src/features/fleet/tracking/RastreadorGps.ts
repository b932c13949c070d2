import { compareShallow, makeAutoObservable, reaction, runInAction } from 'mobx'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { mensajeDeError } from '#data/cloud/errores'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { type NubeSync, NubeSyncApi } from '#data/sync/NubeSync'
import { pedirUbicacionMonitoreo } from '#features/settings/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { equipoSeMueve } from '#platform/equipoSeMueve'
import { plataforma } from '#platform/Plataforma'
import type { EstadoVida } from '#platform/Sistema'
import { ErrorUbicacion, type FallaUbicacion, type Posicion } from '#platform/Ubicacion'
import { buscar, buscarOpcional, obtener } from '#registry'
import { mostrarAviso, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { ajustesMonitoreo, INTERVALO_USUAL, TIEMPO_REAL } from '../AjustesMonitoreo'
import { distancia } from '../distancias'
import { horaComun } from '../horaComun'
import { obtenerListaHojasDia } from '../ListaHojasDia'
import { estaCaliente } from './CalorEquipo'
import { diarioGps } from './DiarioGps'
import { FiltroGps, sigueAhi } from './FiltroGps'
import { FALLAS, QUE_HACER } from './fallasUbicacion'
import { gpsApagado } from './gpsApagado'
import { PrecisionGps } from './PrecisionGps'
import { subirUbicaciones } from './subirUbicaciones'

declare module '#registry' {
  interface Servicios {
    RastreadorGps: RastreadorGps
  }
}

const MINUTO = 60_000
/** How often a position is kept: in real time, and else while somebody moves. */
const RITMO = { denso: 4000, normal: 30_000 }
const PASO_M = 25
/** On a highway half a minute is so far that no map would join the two: whoever is fast is kept sooner. */
const PASO_MAXIMO_M = 500
/** How often the cloud hears of it. */
const ENVIO = { denso: 15_000, normal: MINUTO }
/** Whoever is followed in real time counts as gone after 90 s. */
const CALLADO = { denso: 45_000, normal: MINUTO }
const LIMITE_MS = 12_000

const APROXIMADA = {
  titulo: 'Ubicación aproximada',
  mensaje:
    'En Ajustes → Tiendora → Ubicación elige Precisa. Con Aproximada el punto puede errar cientos de metros.',
}

/** Keeps where this phone is, for those who run the shop, as long as its user works with it. */
export class RastreadorGps {
  activo = false
  /** The device has told where it is; until then nobody sees anything of it. */
  ubicado = false
  falla: FallaUbicacion | undefined
  caliente = false
  /** The user lets the program know only about where he is. */
  aproximada = false
  /** Why the cloud took nothing, in words. */
  sinSubir = ''

  #filtro = new FiltroGps()
  #precision = new PrecisionGps()
  #guardada: Posicion | undefined
  #guardadaEn = Number.NEGATIVE_INFINITY
  /** When the device told one last, or was asked. */
  #oidaEn = 0
  #soltar: (() => void)[] = []
  #alParar: (() => void)[] = []
  #dejarDeOir: (() => void) | undefined
  /** What the device said of its permission when it was last asked. */
  #permitida = false
  #turno: Promise<unknown> = Promise.resolve()
  #subiendo: Promise<void> | undefined
  #subidaEn = Number.NEGATIVE_INFINITY
  #quien = ''
  #fallaDesde = 0
  #avisadas = new Set<FallaUbicacion>()

  constructor(
    private nube: NubeSync = new NubeSyncApi(),
    private reloj: () => number = () => performance.now(),
  ) {
    makeAutoObservable<this, 'nube' | 'reloj'>(this, { nube: false, reloj: false }, { autoBind: true })
  }

  get debeSeguir(): boolean {
    if (!equipoSeMueve() || !buscar('EstadoSesion').tieneSesion || !baseLocalAbierta()) return false
    return (moduloEnUso('monitoreo') || this.conHoja) && !gpsApagado()
  }

  /** The user has taken a vehicle out: its way is recorded, whatever the monitoring says. */
  private get conHoja(): boolean {
    return moduloEnUso('flota') && obtenerListaHojasDia().abiertaDe(obtenerListaUsuarios().yo) !== undefined
  }

  get intervalo(): number {
    const lista = ajustesMonitoreo()
    return lista.cargada ? lista.ajusteDe(obtenerListaUsuarios().yo).intervalo : INTERVALO_USUAL
  }

  /** How it stands, in words. */
  get estado(): string {
    if (!this.activo && !this.debeSeguir) return 'Este equipo no comparte su ubicación.'
    if (this.falla) return FALLAS[this.falla].motivo
    // Its user may not even have been asked yet.
    if (!this.ubicado) return 'Buscando tu ubicación…'
    return [this.paraQue, this.aproximada && APROXIMADA.titulo, this.sinSubir].filter(Boolean).join(' · ')
  }

  /** Without an account there is nobody who could see it. */
  private get paraQue(): string {
    return buscar('EstadoSesion').usuarioActual.idCuenta
      ? 'Compartiendo ubicación con el equipo'
      : 'Tu recorrido se guarda en este equipo'
  }

  get tiempoReal(): boolean {
    return this.intervalo <= TIEMPO_REAL && !this.caliente
  }

  /** From now on it begins and ends by itself. */
  iniciar() {
    let encendida: (() => void) | undefined
    this.#soltar.push(
      reaction(
        // The same person in another business is somebody else's way.
        () => (this.debeSeguir ? [obtenerListaUsuarios().yo, buscar('BaseLocal').claveEmpresa] : []),
        ([quien = '']) => void this.cambiarDe(quien),
        { fireImmediately: true, equals: compareShallow },
      ),
      reaction(
        () => this.activo,
        enCamino => {
          const canal = buscarOpcional('CanalSyncVivo')
          if (canal) Object.assign(canal, { enCamino })
        },
        { fireImmediately: true },
      ),
      // A dark phone tells no position: while a vehicle is out, its driver's stays on.
      reaction(
        () => this.activo && this.conHoja,
        si => {
          encendida?.()
          encendida = si ? plataforma().sistema.mantenerEncendida?.() : undefined
        },
        { fireImmediately: true },
      ),
      () => encendida?.(),
      plataforma().red.alCambiar(() => void this.subir({ ya: true })),
      reaction(
        () => this.activo && ajustesMonitoreo().ajusteDe(this.#quien).limpiados,
        () => void this.obedecerLimpieza(),
      ),
    )
  }

  alCerrar() {
    for (const soltar of this.#soltar.splice(0)) soltar()
    this.parar()
  }

  /** Its user drives off: once the phone is in his pocket, he would answer no question any more. */
  async alSalirDeRuta(): Promise<void> {
    if (this.debeSeguir) await pedirUbicacionMonitoreo({ ya: true })
  }

  /** The end of the way, and that nobody need look for him: to be said as long as his account is open. */
  async despedirse(): Promise<void> {
    if (!this.activo) return
    this.parar()
    // What is on its way says that he is still there.
    await this.#subiendo
    await this.subir({ ya: true, compartiendo: false })
  }

  private async cambiarDe(quien: string) {
    await this.despedirse()
    this.#quien = quien
    if (quien) await this.empezar()
  }

  private async empezar() {
    this.activo = true
    // Who was told to have left a moment ago is back: the office hears of it with his first position.
    this.#subidaEn = Number.NEGATIVE_INFINITY
    await diarioGps.podar({ sinNube: !buscar('EstadoSesion').usuarioActual.idCuenta })
    const acepta = await pedirUbicacionMonitoreo()
    if (!this.activo) return
    // Somebody else may have come while he was asked: then both are here.
    for (const soltar of this.#alParar.splice(0)) soltar()
    const latido = setInterval(() => void this.latir(), ENVIO.denso)
    this.#alParar = [
      () => clearInterval(latido),
      () => this.#dejarDeOir?.(),
      plataforma().vida.alCambiar(estado => this.seguirVida(estado)),
    ]
    if (acepta) this.oir()
    else await this.alFallar(new ErrorUbicacion('negada'))
  }

  private oir() {
    this.#dejarDeOir?.()
    this.#dejarDeOir = plataforma().ubicacion.seguir(
      posicion => void this.recibir(posicion),
      error => void this.alFallar(error),
    )
  }

  /** In a pocket the phone is silent: the office gets what there is before, and hears of him as soon as he looks again. */
  private seguirVida(estado: EstadoVida) {
    if (estado === 'paused') void this.subir({ ya: true })
    // Some systems end it for good while nobody looks.
    if (estado === 'resumed' && this.falla !== 'negada') this.oir()
  }

  /** Whoever has refused may allow it later, in the settings: the device doesn't tell by itself. */
  private async oirDeNuevo() {
    if (this.falla !== 'negada') return
    const estado = await plataforma()
      .permisos.estado('ubicacion')
      .catch(() => 'negado')
    // Some systems keep it even from a browser that may know it: asked again and again, they would never be told of.
    const yaPodia = this.#permitida
    this.#permitida = estado === 'concedido'
    if (yaPodia || !this.#permitida || !this.activo) return
    runInAction(() => {
      this.falla = undefined
    })
    this.oir()
  }

  private parar() {
    for (const soltar of this.#alParar.splice(0)) soltar()
    this.activo = false
    this.ubicado = false
    this.#permitida = false
    this.falla = undefined
    this.aproximada = false
    this.#precision = new PrecisionGps()
    this.#filtro.olvidar()
    this.#guardada = undefined
    this.#guardadaEn = Number.NEGATIVE_INFINITY
  }

  /** One after the other: each is judged by the one before it. */
  recibir(posicion: Posicion): Promise<void> {
    const quien = this.#quien
    const guardar = async () => {
      if (!this.activo || quien !== this.#quien) return
      runInAction(() => {
        this.falla = undefined
        this.ubicado = true
      })
      const ahora = this.reloj()
      this.#oidaEn = ahora
      this.#precision.anotar(posicion.precision, ahora)
      await this.revisarPrecision()
      if (!this.toca(posicion, ahora)) return
      const { vale, lugar, motivo = '', kmh } = this.#filtro.juzgar(posicion, ahora)
      // Nobody is followed without seeing it.
      if (vale && !this.#guardada) mostrarAviso('GPS', this.paraQue)
      if (vale) {
        this.#guardada = lugar
        this.#guardadaEn = ahora
      }
      await diarioGps.anotar(quien, {
        ms: horaComun(posicion.ms),
        estado: vale ? 'capturado' : 'filtrado',
        motivo,
        latitud: lugar.latitud,
        longitud: lugar.longitud,
        exactitud: lugar.precision,
        kmh,
      })
    }
    const hecho = this.#turno.then(guardar).catch(this.anotarFalla)
    this.#turno = hecho
    return hecho.then(() => this.subir())
  }

  private toca(posicion: Posicion, ahora: number): boolean {
    const hace = ahora - this.#guardadaEn
    if (!this.#guardada || this.tiempoReal) return hace >= RITMO.denso
    const metros = sigueAhi(this.#guardada, posicion) ? 0 : distancia(this.#guardada, posicion)
    if (metros >= PASO_MAXIMO_M) return hace >= RITMO.denso
    return hace >= (metros >= PASO_M ? RITMO.normal : Math.max(this.intervalo * 1000, MINUTO))
  }

  private async alFallar({ falla }: ErrorUbicacion) {
    // A device without a signal says so again and again.
    if (this.falla === falla) return
    this.#fallaDesde = this.reloj()
    runInAction(() => {
      this.falla = falla
    })
    await diarioGps.anotar(this.#quien, { ms: horaComun(), ...FALLAS[falla] }).catch(this.anotarFalla)
  }

  private async revisarPrecision() {
    const aproximada = this.#precision.esAproximada(this.reloj())
    if (aproximada === this.aproximada) return
    runInAction(() => {
      this.aproximada = aproximada
    })
    if (!aproximada) return
    mostrarAviso(APROXIMADA.titulo, APROXIMADA.mensaje, { segundos: 7 })
    const motivo = 'Ubicación aproximada (no precisa)'
    await diarioGps.anotar(this.#quien, { ms: horaComun(), estado: 'permiso', motivo })
  }

  /** Once for each reason, and not in a tunnel: nobody is kept from his work. */
  private avisarFalla() {
    const { falla } = this
    if (!falla || this.#avisadas.has(falla) || this.reloj() - this.#fallaDesde < MINUTO) return
    this.#avisadas.add(falla)
    const aviso = QUE_HACER[falla]
    if (aviso) mostrarBannerAviso({ ...aviso, tono: 'aviso', segundos: 7 })
  }

  /** Some devices tell nothing new of who stands still: they are asked, or the office would take him for gone. */
  private async preguntar() {
    const ahora = this.reloj()
    const espera = this.tiempoReal ? CALLADO.denso : Math.max(this.intervalo * 1000, CALLADO.normal)
    if (!this.#guardada || this.falla === 'negada' || ahora - this.#oidaEn < espera) return
    this.#oidaEn = ahora
    const posicion = await plataforma()
      .ubicacion.actual(LIMITE_MS)
      .catch(() => undefined)
    if (posicion) await this.recibir(posicion)
  }

  /** Looks after itself, every so often. */
  async latir() {
    await this.oirDeNuevo()
    void this.preguntar()
    this.avisarFalla()
    await this.revisarPrecision().catch(this.anotarFalla)
    const temperatura = await plataforma().ubicacion.temperatura?.()
    const caliente = temperatura ? estaCaliente(this.caliente, temperatura) : this.caliente
    if (caliente !== this.caliente) {
      runInAction(() => {
        this.caliente = caliente
      })
      await diarioGps.anotar(this.#quien, {
        ms: horaComun(),
        estado: caliente ? 'calor' : 'enfriado',
        motivo: caliente ? 'Teléfono caliente: GPS sin tiempo real' : 'Teléfono enfriado: GPS normal',
      })
    }
    await this.subir()
  }

  /** At most so often; what was kept meanwhile goes along. */
  subir({ ya = false, compartiendo = true } = {}): Promise<void> {
    const espera = this.tiempoReal ? ENVIO.denso : ENVIO.normal
    if (this.#subiendo) return this.#subiendo
    if (!ya && this.reloj() - this.#subidaEn < espera) return Promise.resolve()
    this.#subidaEn = this.reloj()
    this.#subiendo = this.enviar(compartiendo).finally(() => {
      this.#subiendo = undefined
    })
    return this.#subiendo
  }

  private async enviar(compartiendo: boolean) {
    const { token, usuarioActual } = buscar('EstadoSesion')
    const sinRed = plataforma().red.tipos.every(tipo => tipo === 'ninguna')
    if (!this.#quien || !token || !usuarioActual.idCuenta || sinRed || !baseLocalAbierta()) return
    // By this the office reckons when he is gone: a hot phone tells of him less often.
    const intervalo = this.caliente ? Math.max(this.intervalo, MINUTO / 1000) : this.intervalo
    const persona = this.#quien
    let sinSubir = ''
    try {
      const datos = { persona, idCuenta: usuarioActual.idCuenta, intervalo, compartiendo }
      const rechazo = await subirUbicaciones(this.nube, datos)
      if (rechazo) sinSubir = `La nube no la aceptó (${rechazo})`
    } catch (error) {
      sinSubir = mensajeDeError(error)
    }
    runInAction(() => {
      this.sinSubir = sinSubir
    })
  }

  /** What the office has cleared goes here, too, and that day's row is written anew without it. */
  private async obedecerLimpieza() {
    if (!this.activo) return
    const quien = this.#quien
    for (const { dia, desde, hasta } of ajustesMonitoreo().ajusteDe(quien).limpiados)
      await diarioGps.borrar(quien, dia, desde, hasta)
  }

  private anotarFalla(traza: unknown) {
    buscar('ConsolaSistema').logError({ fuente: 'GPS', mensaje: 'No se pudo guardar la posición', traza })
  }
}

export const obtenerRastreadorGps = (): RastreadorGps => obtener('RastreadorGps', () => new RastreadorGps())
