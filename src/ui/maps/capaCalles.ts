import { type Coords, DomUtil, GridLayer, type Map as MapaLeaflet, type TileEvent } from 'leaflet'
import { almacenTeselas } from '#data/maps/AlmacenTeselas'
import { type Tesela, teselasDe, urlTesela } from '#data/maps/teselas'
import { ZOOM_MAXIMO, ZOOM_MINIMO } from './MandoMapa'

const CALMA_MS = 280
const POR_DELANTE = 24
const PAUSA_MS = 120
const OTRA_VEZ_MS = 5000

/** Ends when the picture can be seen. */
async function dibujar(imagen: HTMLImageElement, tesela: Tesela): Promise<void> {
  const sinLeer = Symbol()
  const bytes = await almacenTeselas()
    .leer(tesela)
    .catch(() => sinLeer)
  if (!bytes) throw new Error('Sin tesela')
  // A browser alone may show pictures that it lets nobody read.
  const url =
    typeof bytes === 'symbol'
      ? urlTesela(tesela)
      : URL.createObjectURL(new Blob([bytes as Uint8Array<ArrayBuffer>]))
  await new Promise((bien, mal) => {
    imagen.onload = bien
    imagen.onerror = () => mal(new Error('Tesela ilegible'))
    imagen.src = url
  }).finally(() => URL.revokeObjectURL(url))
}

/** Streets out of the device's own store; what it lacks comes from the service, and stays. */
class CapaCalles extends GridLayer {
  private turno = 0
  private reloj: ReturnType<typeof setInterval> | undefined
  /** Squares that are empty, as there was no network, and how to ask for each again. */
  private faltan = new Map<HTMLElement, () => Promise<void>>()

  override createTile({ x, y, z }: Coords, listo: (error?: Error, tesela?: HTMLElement) => void) {
    const imagen = document.createElement('img')
    imagen.alt = ''
    const traer = () => dibujar(imagen, { x, y, z }).then(() => listo(undefined, imagen))
    traer().catch(error => {
      this.faltan.set(imagen, traer)
      listo(error, imagen)
    })
    return imagen
  }

  override onAdd(mapa: MapaLeaflet) {
    this.reloj = setInterval(() => void this.completar(), OTRA_VEZ_MS)
    return super.onAdd(mapa)
  }

  override onRemove(mapa: MapaLeaflet) {
    this.turno++
    clearInterval(this.reloj)
    return super.onRemove(mapa)
  }

  /** One tells whether there is a network by now; those behind it wait for its answer. */
  private async completar(): Promise<void> {
    for (const [imagen, traer] of [...this.faltan]) {
      if (!this.faltan.delete(imagen) || !imagen.isConnected) continue
      try {
        await traer()
      } catch {
        this.faltan.set(imagen, traer)
        return
      }
    }
  }

  /** What lies around the view is fetched while its user looks, until he moves on. */
  async adelantar(mapa: MapaLeaflet): Promise<void> {
    const turno = ++this.turno
    const esperar = (ms: number) => new Promise(seguir => setTimeout(seguir, ms))
    const sigue = () => turno === this.turno
    await esperar(CALMA_MS)
    if (!sigue()) return
    const [vista, zoom] = [mapa.getBounds(), Math.round(mapa.getZoom())]
    const limites = {
      norte: vista.getNorth(),
      sur: vista.getSouth(),
      este: vista.getEast(),
      oeste: vista.getWest(),
    }
    const zooms = [zoom, zoom - 1, zoom + 1].filter(z => z >= ZOOM_MINIMO && z <= ZOOM_MAXIMO)
    const almacen = almacenTeselas()
    let traidas = 0
    for (const tesela of zooms.flatMap(z => teselasDe(limites, z, 1))) {
      if (!sigue() || traidas >= POR_DELANTE || (await almacen.lleno())) return
      if (await almacen.tiene(tesela)) continue
      if (!(await almacen.leer(tesela).catch(() => undefined))) return
      traidas++
      await esperar(PAUSA_MS)
    }
  }
}

/**
 * A tile that is moved by a transform is a layer of its own for the browser, and thirty of them under way halve the pictures
 * a second: each lies still in the one that moves.
 */
function aplanar({ tile }: TileEvent) {
  const { x, y } = DomUtil.getPosition(tile)
  Object.assign(tile.style, { transform: 'none', left: `${x}px`, top: `${y}px`, willChange: 'auto' })
}

export const capaCalles = () =>
  new CapaCalles({ minZoom: ZOOM_MINIMO, maxZoom: ZOOM_MAXIMO, keepBuffer: 2 }).on('tileloadstart', aplanar)
