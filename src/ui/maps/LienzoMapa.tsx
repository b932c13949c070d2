/*
 * Makes the Leaflet map once its `div` exists, lends it to `mando`, and takes it down when `mando`
 * changes or the component goes. Further effects carry the properties over: gestures to the map,
 * lines and marks to `CapaDibujos`. They run in written order, so the one that creates the map has
 * to stay first.
 */
import 'leaflet/dist/leaflet.css'
import { map } from 'leaflet'
import { useEffect, useRef } from 'react'
import { plataforma } from '#platform/Plataforma'
import { CapaDibujos } from './CapaDibujos'
import { capaCalles } from './capaCalles'
import { ZOOM_MAXIMO, ZOOM_MINIMO } from './MandoMapa'
import type { PropsMapa } from './Mapa'

type PropsLienzo = Omit<PropsMapa, 'botones' | 'children'>

/**
 * One shared list: a fresh `[]` at each render would run the effects that depend on it again.
 */
const NADA: readonly never[] = []

/** What the library draws. */
export function LienzoMapa({
  mando,
  etiqueta,
  alTocar,
  centrado,
  quieto,
  enFormulario,
  marcas = NADA,
  lineas = NADA,
}: PropsLienzo) {
  const dibujos = useRef<CapaDibujos>(undefined)
  const marco = useRef<HTMLDivElement>(null)
  // The click handler is registered once per map and finds the current `alTocar` here.
  const tocar = useRef(alTocar)
  useEffect(() => {
    tocar.current = alTocar
  })
  useEffect(() => {
    const mapa = map(marco.current!, {
      minZoom: ZOOM_MINIMO,
      maxZoom: ZOOM_MAXIMO,
      zoomControl: false,
      attributionControl: false,
      trackResize: false,
    })
    const calles = plataforma().nube.direcciones.mapa ? capaCalles().addTo(mapa) : undefined
    mapa.on('moveend', () => void calles?.adelantar(mapa))
    mapa.on('click', ({ latlng }) => {
      // Brings a point from a repeated world back into range: longitude 190 becomes -170.
      const { lat, lng } = latlng.wrap()
      tocar.current?.({ latitud: lat, longitud: lng })
    })
    mando.conectar(mapa)
    dibujos.current = new CapaDibujos(mapa)
    const medidor = new ResizeObserver(() => mando.medir())
    medidor.observe(marco.current!)
    return () => {
      medidor.disconnect()
      // Before `remove`, because `mando` still reads centre and zoom from the map to keep them for
      // the next one.
      mando.conectar(undefined)
      mapa.remove()
    }
  }, [mando])
  useEffect(() => {
    const { mapa } = mando
    if (!mapa) return
    // 'center' zooms about the middle instead of the pointer or the fingers, so what lies below a
    // pin stays there.
    const manera = centrado ? 'center' : true
    Object.assign(mapa.options, { scrollWheelZoom: manera, touchZoom: manera, doubleClickZoom: manera })
    for (const gesto of [mapa.dragging, mapa.keyboard, mapa.touchZoom, mapa.doubleClickZoom])
      if (quieto) gesto.disable()
      else gesto.enable()
  }, [mando, centrado, quieto])
  useEffect(() => dibujos.current?.ponerLineas(lineas), [lineas])
  useEffect(() => dibujos.current?.ponerMarcas(marcas), [marcas])
  const conRueda = (si: boolean) => {
    const rueda = mando.mapa?.scrollWheelZoom
    if (si && !quieto) rueda?.enable()
    else rueda?.disable()
  }
  useEffect(() => conRueda(!enFormulario))
  return (
    <div
      ref={marco}
      className="lienzo"
      role="application"
      aria-label={etiqueta}
      tabIndex={quieto ? -1 : 0}
      onFocus={() => conRueda(true)}
      onBlur={() => conRueda(!enFormulario)}
    />
  )
}
