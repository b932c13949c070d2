import { makeAutoObservable, observable, runInAction } from 'mobx'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { mensajeDeError } from '#data/cloud/errores'
import { leerRealFlexible } from '#data/database/valores'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import type { LineaMapa, MarcaMapa } from '#ui/maps/dibujos'
import { CENTRO_DE_SIEMPRE, type Punto } from '#ui/maps/lugar'
import { MandoMapa } from '#ui/maps/MandoMapa'
import { fechaCorta } from '#ui/text/formato'
import { ajustesMonitoreo, seLimpio, TIEMPO_REAL } from '../AjustesMonitoreo'
import { diaLocal, moverDia } from '../diaLocal'
import { dibujoRecorrido } from '../dibujoRecorrido'
import { distancia } from '../distancias'
import { horaComun } from '../horaComun'
import { obtenerListaAsignaciones } from '../ListaAsignaciones'
import { obtenerListaBitacoras } from '../ListaBitacoras'
import { obtenerListaUbicaciones } from '../ListaUbicaciones'
import { obtenerListaUnidades, type Unidad } from '../ListaUnidades'
import type { PuntoGps } from '../PuntoGps'
import { dividirTramos, kmRecorridos, litrosDe } from '../recorrido'
import { traerUbicaciones } from '../traerUbicaciones'
import type { Ubicacion } from '../Ubicacion'
import { coloresDe, equipoDe, estaEnLinea, textoPresencia, tienePosicion } from './presencia'
import { obtenerVigiaSenal } from './VigiaSenal'

const VISTA = ['monitoreo_mapa_lat', 'monitoreo_mapa_lng', 'monitoreo_mapa_zoom'] as const
const ESPERA = { normal: 5000, tiempoReal: 3000, oculta: 60_000 }
const AJUSTE_MS = 8000
/** Whoever has moved the map, or asked to see a whole way, wants to look there. */
const MIRANDO_MS = 80_000
const CERCA = 15
const RASTRO = { pasoM: 6, puntos: 700 }

const tramosPorRastro = new WeakMap<readonly Punto[], readonly Punto[][]>()

/** Only the trail of who has moved is another one: the map leaves the others as they are. */
function tramosDe(rastro: readonly Punto[]): readonly Punto[][] {
  const tramos = tramosPorRastro.get(rastro) ?? dividirTramos(rastro)
  tramosPorRastro.set(rastro, tramos)
  return tramos
}

/** With what has come of the way since: a position a minute alone would leave out every bend. Who stands still adds nothing. */
function crecerRastro(rastro: readonly PuntoGps[], camino: readonly PuntoGps[]): readonly PuntoGps[] {
  const hasta = rastro.at(-1)?.ms ?? 0
  const crecido = [...rastro]
  for (const punto of camino.slice(camino.findLastIndex(({ ms }) => ms <= hasta) + 1)) {
    const ultimo = crecido.at(-1)
    if (!ultimo || distancia(ultimo, punto) >= RASTRO.pasoM) crecido.push(punto)
  }
  return crecido.length > rastro.length ? crecido.slice(-RASTRO.puntos) : rastro
}

export interface Miembro {
  persona: string
  nombre: string
  color: string
  enLinea: boolean
  estado: string
  /** Where he is followed in real time. */
  velocidad: string
  /** What he drives, else what he carries. */
  con: string
  icono: string
  vivo: Ubicacion | undefined
}

/** Where everybody is, and what way somebody took. */
export class MonitorEquipo {
  elegida = ''
  /** Nothing: today, also after midnight. */
  private otroDia = ''
  /** The day beside it that is shown, as somebody has no way on that one: whoever is looked at next may have. */
  private vecino = ''
  private listo = false
  falla = ''
  conRastros = true
  private sinRuta = false
  readonly mando: MandoMapa

  private pulso = 0
  #rastros = observable.map<string, readonly PuntoGps[]>({}, { deep: false })
  #diaRastros = ''
  #ajustado = Number.NEGATIVE_INFINITY
  #relojes: ReturnType<typeof setTimeout>[] = []
  #abierto = false

  constructor() {
    const [latitud, longitud, zoom] = VISTA.map(clave =>
      leerRealFlexible(plataforma().preferencias.leer(clave)),
    )
    const centro = latitud && longitud ? { latitud, longitud } : CENTRO_DE_SIEMPRE
    this.mando = new MandoMapa(centro, zoom ?? 12)
    makeAutoObservable(this, { mando: false }, { autoBind: true })
    this.mando.alMover = () => void this.recordarVista()
  }

  /** While its page is in sight; answers how it ends. */
  abrir(): () => void {
    this.#abierto = true
    const latido = setInterval(this.latir, 1000)
    void this.refrescar({ ajustar: true })
    // Whoever comes back to it sees how things stand now.
    const soltar = plataforma().vida.alCambiar(estado => {
      if (estado === 'resumed' || estado === 'inactive') void this.refrescar()
    })
    return () => {
      this.#abierto = false
      soltar()
      clearInterval(latido)
      for (const reloj of this.#relojes.splice(0)) clearTimeout(reloj)
    }
  }

  private get colores() {
    return coloresDe(obtenerListaUsuarios().colegas.map(({ idUuid }) => idUuid))
  }

  private colorDe(persona: string): string {
    return this.colores.get(persona) ?? '#757575'
  }

  get miembros(): Miembro[] {
    void this.pulso
    const [ubicaciones, usuarios] = [obtenerListaUbicaciones(), obtenerListaUsuarios()]
    const ahora = horaComun()
    return usuarios.colegas
      .map(({ idUuid: persona, nombre }) => {
        const vivo = ubicaciones.vivoDe(persona)
        const enLinea = estaEnLinea(vivo, ahora)
        const unidad = this.unidadDe(persona)?.nombre
        const equipo = equipoDe(vivo)
        return {
          persona,
          nombre,
          color: this.colorDe(persona),
          enLinea,
          estado: textoPresencia(vivo, ahora),
          velocidad: vivo && enLinea && vivo.intervalo <= TIEMPO_REAL ? `${Math.round(vivo.kmh)} km/h` : '',
          con: unidad || (vivo ? equipo.nombre : ''),
          icono: unidad ? 'directions_car' : equipo.icono,
          vivo,
        }
      })
      .sort((a, b) => Number(tienePosicion(b.vivo)) - Number(tienePosicion(a.vivo)))
  }

  /** Whoever looks on is among them himself. */
  get hayEquipo(): boolean {
    return this.miembros.length > 1 || this.miembros.some(({ vivo }) => vivo)
  }

  /** Until the first answer nobody knows whether there is somebody to see. */
  get porLlegar(): boolean {
    return !this.listo && this.miembros.every(({ vivo }) => !vivo)
  }

  get miembro(): Miembro | undefined {
    return this.miembros.find(({ persona }) => persona === this.elegida)
  }

  get dia(): string {
    void this.pulso
    return this.vecino || this.otroDia || diaLocal()
  }

  get esHoy(): boolean {
    return this.dia === diaLocal()
  }

  private get delDia(): readonly PuntoGps[] {
    return this.elegida ? obtenerListaUbicaciones().recorrido(this.elegida, this.dia) : []
  }

  /** His way, as long as somebody wants to see it. */
  get recorrido(): readonly PuntoGps[] {
    return this.sinRuta ? [] : this.delDia
  }

  /** `consumo`: litres in 100 km, also where nobody drove any. */
  get cifras(): { puntos: number; km: number; litros: number; consumo: number } {
    const km = kmRecorridos(this.delDia)
    const suyo = this.unidadDe(this.elegida, this.dia)?.consumo
    return {
      puntos: this.delDia.length,
      km,
      litros: litrosDe(km, suyo),
      consumo: litrosDe(100, suyo),
    }
  }

  get guardada(): boolean {
    return Boolean(this.elegida && obtenerListaBitacoras().del(this.elegida, this.dia))
  }

  private get dibujo() {
    return dibujoRecorrido(this.recorrido, { abierto: this.esHoy })
  }

  /** What he drives that day. */
  private unidadDe(persona: string, dia = diaLocal()): Unidad | undefined {
    if (!moduloEnUso('flota')) return undefined
    return obtenerListaUnidades().porUuid(obtenerListaAsignaciones().unidadDe(persona, dia))
  }

  get marcas(): MarcaMapa[] {
    const personas = this.miembros.flatMap(
      ({ persona, nombre, color, enLinea, estado, velocidad, con, icono, vivo }) => {
        if (!tienePosicion(vivo)) return []
        const resaltada = persona === this.elegida
        return {
          clave: persona,
          punto: vivo,
          icono,
          color: enLinea ? color : '#757575',
          tamano: resaltada ? 32 : 26,
          titulo: nombre.split(' ')[0],
          detalle: [velocidad, estado, con].filter(Boolean).join(' · '),
          resaltada,
          alTocar: () => this.elegir(persona),
        }
      },
    )
    return [...this.dibujo.marcas, ...personas]
  }

  get lineas(): LineaMapa[] {
    const rastros = this.conRastros ? [...this.#rastros] : []
    return [
      ...rastros.flatMap(([persona, puntos]) => {
        if (persona === this.elegida && this.recorrido.length > 1) return []
        const fuerte = !this.elegida || persona === this.elegida
        return tramosDe(puntos).map((tramo, i) => ({
          clave: `rastro-${persona}-${i}`,
          puntos: tramo,
          color: this.colorDe(persona),
          ancho: fuerte ? 4 : 2.6,
          opacidad: fuerte ? 0.88 : 0.35,
        }))
      }),
      ...this.dibujo.lineas,
    ]
  }

  get cuantosRastros(): number {
    return [...this.#rastros.values()].filter(rastro => rastro.length > 1).length
  }

  /** The same person once more, or nobody, shows all. */
  elegir(persona: string) {
    this.elegida = persona === this.elegida ? '' : persona
    if (!this.elegida) this.otroDia = ''
    this.vecino = ''
    this.sinRuta = false
    const vivo = this.miembro?.vivo
    if (!this.esHoy || !tienePosicion(vivo)) return this.ajustar()
    // Where he is now comes first; "Ajustar vista" shows his whole way.
    this.#ajustado = performance.now()
    this.mando.mover(vivo, CERCA)
  }

  /** He stays chosen, with his trail of today. */
  quitarRuta() {
    this.sinRuta = true
    this.ajustar()
  }

  verRuta() {
    this.verDia(this.otroDia || diaLocal())
  }

  ajustar() {
    this.#ajustado = performance.now()
    const vivo = this.miembro?.vivo
    if (this.recorrido.length > 1) {
      this.#ajustado += MIRANDO_MS
      return this.mando.ajustar(this.recorrido, CERCA)
    }
    if (tienePosicion(vivo)) return this.mando.mover(vivo, CERCA)
    this.mando.ajustar(
      this.miembros.flatMap(uno => (tienePosicion(uno.vivo) ? [uno.vivo] : [])),
      CERCA,
    )
  }

  /** A day without points shows the one beside it that has more. */
  verDia(dia: string) {
    this.otroDia = dia === diaLocal() ? '' : dia
    this.vecino = ''
    this.sinRuta = false
    const puntosDe = (otro: string) => obtenerListaUbicaciones().recorrido(this.elegida, otro).length
    if (this.elegida && puntosDe(dia) < 2) {
      const [antes, despues] = [moverDia(dia, -1), moverDia(dia, 1)]
      const vecino = puntosDe(despues) > puntosDe(antes) ? despues : antes
      if (puntosDe(vecino) > 1) {
        this.vecino = vecino
        mostrarAviso('Bitácora', `Sin puntos en la fecha elegida; mostrando ${fechaCorta(vecino)}`)
      } else
        mostrarAviso(
          'Bitácora',
          puntosDe(dia) ? 'Solo hay 1 punto; no hay trayecto que dibujar' : 'Sin puntos GPS ese día',
        )
    }
    this.ajustar()
  }

  async generar(): Promise<void> {
    const { elegida: persona, dia } = this
    const { puntos, km, litros } = this.cifras
    await obtenerListaBitacoras().generar({ persona, dia, puntos, km, litros })
    avisarHecho(`Guardada: ${km.toFixed(2)} km · ${litros.toFixed(2)} L`, 'Bitácora')
  }

  /** Minutes; 0 is real time. */
  async fijarIntervalo(minutos: number): Promise<void> {
    await ajustesMonitoreo().fijarIntervalo(this.elegida, minutos ? minutos * 60 : TIEMPO_REAL)
  }

  verRastros(si: boolean) {
    this.conRastros = si
  }

  /** They begin anew where everybody is. */
  limpiarRastros() {
    for (const [persona, rastro] of this.#rastros) this.#rastros.set(persona, rastro.slice(-1))
  }

  async refrescar({ ajustar = false } = {}): Promise<void> {
    let falla = ''
    let hay = false
    try {
      await obtenerListaUbicaciones().carga
      hay = await traerUbicaciones()
      if (!hay && !buscar('EstadoSesion').token)
        falla = 'Sin una cuenta no se ve dónde anda el resto del equipo.'
    } catch (error) {
      falla = `No se pudo cargar el equipo: ${mensajeDeError(error)}`
    }
    if (!this.#abierto) return
    runInAction(() => {
      this.listo = true
      this.falla = falla
      this.crecerRastros()
    })
    // Without an answer nobody knows who is silent.
    if (hay) obtenerVigiaSenal().revisar()
    if (ajustar && !this.elegida) this.ajustar()
    else this.seguir()
    const enVivo = this.miembros.some(({ enLinea, vivo }) => enLinea && (vivo?.intervalo ?? 0) <= TIEMPO_REAL)
    // On a second screen it is looked at while its user types elsewhere.
    const oculta = ['paused', 'detached'].includes(plataforma().vida.estado)
    const espera = oculta ? ESPERA.oculta : enVivo ? ESPERA.tiempoReal : ESPERA.normal
    for (const reloj of this.#relojes.splice(0)) clearTimeout(reloj)
    this.#relojes.push(setTimeout(() => void this.refrescar(), espera))
  }

  private latir() {
    this.pulso++
  }

  /** The map goes along with whom somebody looks at, or keeps all in sight, unless he has just moved it himself. */
  private seguir() {
    if (this.mando.enMano || this.#ajustado > performance.now()) return
    const vivo = this.miembro?.vivo
    if (this.elegida) {
      if (this.esHoy && tienePosicion(vivo) && estaEnLinea(vivo)) this.mando.mover(vivo)
    } else if (performance.now() - this.#ajustado > AJUSTE_MS) this.ajustar()
  }

  private crecerRastros() {
    const hoy = diaLocal()
    if (this.#diaRastros !== hoy) this.#rastros.clear()
    this.#diaRastros = hoy
    for (const { persona, vivo } of this.miembros) {
      if (!tienePosicion(vivo) || diaLocal(vivo.ms) !== hoy) continue
      const camino = obtenerListaUbicaciones().recorrido(persona, hoy)
      const ajuste = ajustesMonitoreo().ajusteDe(persona)
      const rastro = this.#rastros.get(persona) ?? []
      // Somebody may have cleared where he was.
      const queda = rastro.some(({ ms }) => seLimpio(ajuste, ms))
        ? rastro.filter(({ ms }) => !seLimpio(ajuste, ms))
        : rastro
      this.#rastros.set(persona, crecerRastro(queda, camino))
    }
  }

  private async recordarVista() {
    this.#ajustado = performance.now() + MIRANDO_MS
    const { centro, zoom } = this.mando
    const valores = [centro.latitud, centro.longitud, zoom]
    for (const [i, clave] of VISTA.entries()) await plataforma().preferencias.guardar(clave, valores[i]!)
  }
}
