/*
 * Draws marks and lines on a Leaflet map from plain lists, and remembers by `clave` what it has
 * drawn. Each call brings the complete list: what is missing from it is removed, what is new is
 * added, and the rest is compared with its former state. Marks are drawn at once, while lines that
 * arrive during a move wait for its end.
 */
import {
  divIcon,
  type LatLngTuple,
  type Map as MapaLeaflet,
  type Marker,
  marker,
  type Polyline,
  polyline,
} from 'leaflet'
import type { LineaMapa, MarcaMapa } from './dibujos'
import type { Punto } from './lugar'

const lugar = ({ latitud, longitud }: Punto): LatLngTuple => [latitud, longitud]

function dibujarMarca({ icono, color, tamano = 26, giro, titulo, detalle, resaltada }: MarcaMapa) {
  const marco = document.createElement('div')
  marco.className = resaltada ? 'marca resaltada' : 'marca'
  const signo = document.createElement('span')
  // Splits the style off the icon's name: "place_outlined" gives "place" and "outlined", while
  // "location_on" has no such ending and stays whole. An empty name matches nothing, and the
  // default then takes `icono` itself.
  const [, nombre = icono, familia] = /^(.+?)(?:_(rounded|outlined))?$/.exec(icono) ?? []
  signo.className = `icono${familia === 'outlined' ? ' icono-contorno' : familia ? ' icono-redondo' : ''}`
  signo.dataset.icono = nombre
  Object.assign(signo.style, {
    color,
    fontSize: `${tamano}px`,
    ...(giro && { transform: `rotate(${giro}deg)` }),
  })
  marco.append(signo)
  for (const texto of [titulo, detalle]) {
    if (!texto) continue
    const linea = document.createElement(texto === titulo ? 'b' : 'small')
    // Names come from people: they are text, never markup.
    linea.textContent = texto
    marco.append(linea)
  }
  return marco
}

/**
 * `dashArray` is present even when undefined, so that `setStyle` overwrites the dashes of a line
 * that is no longer dotted.
 */
const estiloDe = ({ color, ancho, opacidad = 1, punteada }: LineaMapa) => ({
  color,
  weight: ancho,
  opacity: opacidad,
  dashArray: punteada ? '10 8' : undefined,
})

/**
 * What a mark looks like, as one string to compare. The point is left out because it is compared
 * by itself, and the callback because a click looks it up afresh.
 */
const aspecto = ({ punto: _, alTocar: __, ...marca }: MarcaMapa) => JSON.stringify(marca)

/** Keeps what is drawn on a map in line with what should be there; only what changed is touched. */
export class CapaDibujos {
  private marcas = new Map<string, { dibujo: Marker; aspecto: string; marca: MarcaMapa }>()
  private lineas = new Map<string, { dibujo: Polyline; linea: LineaMapa }>()
  private enMovimiento = false
  /**
   * The latest list that came during a move; a newer one replaces it, and undefined means that
   * nothing waits.
   */
  private porPoner: readonly LineaMapa[] | undefined

  constructor(private mapa: MapaLeaflet) {
    mapa.on('movestart', () => {
      this.enMovimiento = true
    })
    mapa.on('moveend', () => {
      // Has to come before `ponerLineas`, which would otherwise put the list back to wait.
      this.enMovimiento = false
      if (this.porPoner) this.ponerLineas(this.porPoner)
    })
  }

  ponerMarcas(marcas: readonly MarcaMapa[]) {
    this.quitarOtras(this.marcas, marcas)
    for (const marca of marcas) {
      const { clave, punto, tamano = 26, resaltada, titulo = '', alTocar } = marca
      const nuevo = aspecto(marca)
      const antes = this.marcas.get(clave)
      // A drawing is reused for as long as its `clave` stays. Its click handler reads the stored
      // mark, so it calls the `alTocar` of the latest list, not of the one it was made with.
      const dibujo =
        antes?.dibujo ??
        marker(lugar(punto), { interactive: Boolean(alTocar), keyboard: Boolean(alTocar) })
          .on('click', () => this.marcas.get(clave)?.marca.alTocar?.())
          .addTo(this.mapa)
      // Also true for a new mark, which has no former look. The label is set after the icon, on
      // the element that the icon has become.
      if (antes?.aspecto !== nuevo) {
        const icon = divIcon({ html: dibujarMarca(marca), className: '', iconSize: [tamano, tamano] })
        dibujo.setIcon(icon).setZIndexOffset(resaltada ? 1000 : 0)
        const elemento = dibujo.getElement()
        if (alTocar) elemento?.setAttribute('aria-label', titulo)
        else elemento?.setAttribute('aria-hidden', 'true')
      }
      if (
        antes &&
        (antes.marca.punto.latitud !== punto.latitud || antes.marca.punto.longitud !== punto.longitud)
      )
        dibujo.setLatLng(lugar(punto))
      // Stored even when nothing was redrawn, since the click handler finds its callback here.
      this.marcas.set(clave, { dibujo, aspecto: nuevo, marca })
    }
  }

  /** While somebody drags the map, its lines wait: they are what takes long. */
  ponerLineas(lineas: readonly LineaMapa[]) {
    // Set at each call, so a list drawn now also drops an older one that was waiting.
    this.porPoner = this.enMovimiento ? lineas : undefined
    if (this.enMovimiento) return
    this.quitarOtras(this.lineas, lineas)
    for (const linea of lineas) {
      const { clave, puntos } = linea
      const antes = this.lineas.get(clave)
      const dibujo = antes?.dibujo ?? polyline([], { interactive: false }).addTo(this.mapa)
      // Compared by identity: points changed inside the same array are not noticed, so a changed
      // route needs a new array.
      if (antes?.linea.puntos !== puntos) dibujo.setLatLngs(puntos.map(lugar))
      const estilo = estiloDe(linea)
      if (!antes || JSON.stringify(estilo) !== JSON.stringify(estiloDe(antes.linea))) dibujo.setStyle(estilo)
      this.lineas.set(clave, { dibujo, linea })
    }
  }

  private quitarOtras(
    dibujados: Map<string, { dibujo: Marker | Polyline }>,
    quedan: readonly { clave: string }[],
  ) {
    const claves = new Set(quedan.map(({ clave }) => clave))
    // A `Map` allows entries to be deleted while it is being walked through.
    for (const [clave, { dibujo }] of dibujados)
      if (!claves.has(clave)) {
        dibujo.remove()
        dibujados.delete(clave)
      }
  }
}
