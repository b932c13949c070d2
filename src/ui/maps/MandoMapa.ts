import type { LatLngBoundsExpression, Map as MapaLeaflet } from 'leaflet'
import type { Punto } from './lugar'

export const ZOOM_MINIMO = 4
export const ZOOM_MAXIMO = 16

interface Vista {
  centro: Punto
  zoom: number
}

/** A map lies on whole dots of the screen, so it is never quite where it was sent: what is off by less is that place. */
const MARGEN_PUNTOS = 2
const gradosPorPunto = (zoom: number) => 360 / (256 * 2 ** zoom)

const limitar = (zoom: number) => Math.min(Math.max(zoom, ZOOM_MINIMO), ZOOM_MAXIMO)

/** How a program moves a map, also before it is drawn. Its user is told apart: only he causes `alMover`. */
export class MandoMapa {
  mapa: MapaLeaflet | undefined
  /** After the user has moved the map. */
  alMover: (() => void) | undefined
  /** Its user is moving it right now: sent elsewhere, it would jump below his finger. */
  enMano = false
  private vista: Vista
  private porAjustar: readonly Punto[] | undefined
  private porCodigo = false

  constructor(centro: Punto, zoom: number) {
    this.vista = { centro, zoom: limitar(zoom) }
  }

  get centro(): Punto {
    const { centro } = this.vista
    const visto = this.mapa?.getCenter()
    if (!visto) return centro
    const margen = MARGEN_PUNTOS * gradosPorPunto(this.zoom)
    const sigueAhi =
      Math.abs(visto.lat - centro.latitud) < margen && Math.abs(visto.lng - centro.longitud) < margen
    return sigueAhi ? centro : { latitud: visto.lat, longitud: visto.lng }
  }

  get zoom(): number {
    return this.mapa?.getZoom() ?? this.vista.zoom
  }

  mover(centro: Punto, zoom = this.zoom) {
    this.vista = { centro, zoom: limitar(zoom) }
    this.porAjustar = undefined
    this.sinAvisar(mapa => mapa.setView([centro.latitud, centro.longitud], limitar(zoom), { animate: false }))
  }

  /** So that all of them are in sight. */
  ajustar(puntos: readonly Punto[], zoomMaximo = ZOOM_MAXIMO) {
    if (!puntos.length) return
    if (!this.mapa) {
      this.porAjustar = puntos
      return
    }
    const limites = puntos.map(({ latitud, longitud }) => [latitud, longitud]) as LatLngBoundsExpression
    this.sinAvisar(mapa =>
      mapa.fitBounds(limites, { padding: [40, 40], maxZoom: zoomMaximo, animate: false }),
    )
    this.recordar()
  }

  /** The map has been drawn, or is gone. */
  conectar(mapa: MapaLeaflet | undefined) {
    if (!mapa) this.recordar()
    this.mapa = mapa
    this.enMano = false
    if (!mapa) return
    const { centro, zoom } = this.vista
    this.sinAvisar(() => mapa.setView([centro.latitud, centro.longitud], zoom, { animate: false }))
    mapa.on('movestart', () => {
      this.enMano = !this.porCodigo
    })
    mapa.on('moveend', () => {
      this.enMano = false
      if (this.porCodigo) return
      this.recordar()
      this.alMover?.()
    })
    if (this.porAjustar) this.ajustar(this.porAjustar)
    this.porAjustar = undefined
  }

  /** The place on the screen has another size: what was in the middle stays there. */
  medir() {
    const { centro, zoom } = this
    this.sinAvisar(mapa => {
      mapa.invalidateSize({ animate: false, pan: false })
      mapa.setView([centro.latitud, centro.longitud], zoom, { animate: false })
    })
  }

  private recordar() {
    this.vista = { centro: this.centro, zoom: this.zoom }
  }

  private sinAvisar(hacer: (mapa: MapaLeaflet) => void) {
    if (!this.mapa) return
    this.porCodigo = true
    try {
      hacer(this.mapa)
    } finally {
      this.porCodigo = false
    }
  }
}
