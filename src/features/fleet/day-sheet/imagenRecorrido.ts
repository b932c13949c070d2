import { dibujarEnHilo } from '#business/paper/enHilo'
import { almacenTeselas } from '#data/maps/AlmacenTeselas'
import { teselasDe } from '#data/maps/teselas'
import { plataforma } from '#platform/Plataforma'
import type { Punto } from '#ui/maps/lugar'
import { muestrear } from '../dibujoRecorrido'
import { agruparParadas, dibujarRecorrido, flechasDireccion } from '../recorrido'
import type { PedidoMapa } from './mapaEnHilo'

const ANCHO = 1800
const LADO = 256
const MARGEN = 0.12
/** In degrees: who went around the corner sees more than his corner. */
const MINIMO = 0.004
const ZOOMS = { maximo: 16, minimo: 4 }
const LIMITE_MS = 20_000

/** Of the whole world, from 0 to 1 each way. */
const proyectar = ({ latitud, longitud }: Punto) => ({
  x: (longitud + 180) / 360,
  y: (1 - Math.asinh(Math.tan((latitud * Math.PI) / 180)) / Math.PI) / 2,
})

export interface MientrasSeHace {
  cancelado?: Promise<void>
  /** How far it is, from 0 to 1, and what it is about. */
  avanzar?: (fraccion: number, mensaje: string) => void
}

interface OpcionesImagen extends MientrasSeHace {
  /** Its height, as a part of its width. */
  proporcion?: number
}

/** A way on its streets, as JPEG; nothing where there is none to draw. */
export async function imagenRecorrido(
  puntos: readonly Punto[],
  { cancelado, avanzar, proporcion = 0.8 }: OpcionesImagen = {},
): Promise<Uint8Array | undefined> {
  // Whoever shows it smaller halves it: of an odd number the last row is lost, and the frame with it.
  const altoImagen = Math.floor((ANCHO * proporcion) / 8) * 8
  const vistos = muestrear(puntos)
  const { pausa, tramos, sueltos } = dibujarRecorrido(vistos)
  // Parked all day: the paper shows where.
  const lineas = pausa ? [agruparParadas(vistos)] : tramos.length ? tramos : [sueltos]
  const todos = lineas.flat()
  const [inicio, fin] = [todos[0], todos.at(-1)]
  if (!inicio || !fin) return undefined
  const [latitudes, longitudes] = [todos.map(p => p.latitud), todos.map(p => p.longitud)]
  const [sur, norte] = [Math.min(...latitudes), Math.max(...latitudes)]
  const [oeste, este] = [Math.min(...longitudes), Math.max(...longitudes)]
  const [alto, ancho] = [Math.max(norte - sur, MINIMO), Math.max(este - oeste, MINIMO)]
  const centro = proyectar({ latitud: (norte + sur) / 2, longitud: (este + oeste) / 2 })
  const esquinas = [
    { latitud: (norte + sur + alto) / 2, longitud: (este + oeste - ancho) / 2 },
    { latitud: (norte + sur - alto) / 2, longitud: (este + oeste + ancho) / 2 },
  ].map(proyectar)
  const [a, b] = esquinas as [Punto2, Punto2]
  // So many dots for the whole world.
  const escala = Math.min(ANCHO / (b.x - a.x), altoImagen / (b.y - a.y)) / (1 + 2 * MARGEN)
  const situar = (punto: Punto) => {
    const { x, y } = proyectar(punto)
    return { x: (x - centro.x) * escala + ANCHO / 2, y: (y - centro.y) * escala + altoImagen / 2 }
  }
  const pedido: PedidoMapa = {
    ancho: ANCHO,
    alto: altoImagen,
    calles: await calles(centro, escala, altoImagen, avanzar),
    tramos: lineas.map(linea => linea.map(situar)),
    supuesto: sueltos.length > 0,
    // Nobody can turn to the screen for the way of a shorter part.
    flechas: tramos.flatMap(flechasDireccion).map(({ punto, rumbo }) => ({ ...situar(punto), giro: rumbo })),
    inicio: situar(inicio),
    fin: situar(fin),
  }
  avanzar?.(0.88, 'Dibujando trayecto…')
  const hilo = new Worker(new URL('./mapaEnHilo.ts', import.meta.url), { type: 'module' })
  return dibujarEnHilo(hilo, pedido, cancelado)
}

interface Punto2 {
  x: number
  y: number
}

/** What there is of the streets within a while: a paper waits for none. */
async function calles(
  centro: Punto2,
  escala: number,
  altoImagen: number,
  avanzar: MientrasSeHace['avanzar'],
): Promise<PedidoMapa['calles']> {
  if (!plataforma().nube.direcciones.mapa) return []
  const z = Math.min(Math.max(Math.floor(Math.log2(escala / LADO)), ZOOMS.minimo), ZOOMS.maximo)
  const grados = ({ x, y }: Punto2): Punto => ({
    latitud: (Math.atan(Math.sinh(Math.PI * (1 - 2 * y))) * 180) / Math.PI,
    longitud: x * 360 - 180,
  })
  const [medioAncho, medioAlto] = [ANCHO / 2 / escala, altoImagen / 2 / escala]
  const arriba = grados({ x: centro.x - medioAncho, y: centro.y - medioAlto })
  const abajo = grados({ x: centro.x + medioAncho, y: centro.y + medioAlto })
  const limites = { norte: arriba.latitud, sur: abajo.latitud, oeste: arriba.longitud, este: abajo.longitud }
  const lado = escala / 2 ** z
  const cancelar = AbortSignal.timeout(LIMITE_MS)
  const teselas = teselasDe(limites, z)
  let hechas = 0
  const leidas = await Promise.all(
    teselas.map(async tesela => {
      const bytes = await almacenTeselas()
        .leer(tesela, cancelar)
        .catch(() => undefined)
      avanzar?.(0.1 + (0.75 * ++hechas) / teselas.length, 'Descargando mapa…')
      const x = (tesela.x / 2 ** z - centro.x) * escala + ANCHO / 2
      const y = (tesela.y / 2 ** z - centro.y) * escala + altoImagen / 2
      return bytes ? { x, y, lado, bytes } : []
    }),
  )
  return leidas.flat()
}
