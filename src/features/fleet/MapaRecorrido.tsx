import { useEffect, useMemo } from 'react'
import { useControlador } from '#nav/routes/pagina'
import { mostrarModalPantallaCompleta } from '#ui/dialogs/dialogos'
import { CENTRO_DE_SIEMPRE, type Punto } from '#ui/maps/lugar'
import { MandoMapa } from '#ui/maps/MandoMapa'
import { Mapa } from '#ui/maps/Mapa'
import { dibujoRecorrido } from './dibujoRecorrido'

interface PropsMapa {
  puntos: readonly Punto[]
  /** Names its map among others of the page. */
  clave: string
}

/** One way, all of it in sight, also while it grows, until somebody looks at a part of it. */
export function MapaRecorrido({ puntos, clave }: PropsMapa) {
  const vista = useControlador(`Recorrido-${clave}`, () => {
    const nueva = { mando: new MandoMapa(puntos[0] ?? CENTRO_DE_SIEMPRE, 14), movida: false }
    nueva.mando.alMover = () => {
      nueva.movida = true
    }
    return nueva
  })
  useEffect(() => {
    if (!vista.movida && !vista.mando.enMano) vista.mando.ajustar(puntos)
  }, [vista, puntos])
  const dibujo = useMemo(() => dibujoRecorrido(puntos), [puntos])
  return <Mapa mando={vista.mando} etiqueta="Mapa del recorrido" {...dibujo} enFormulario />
}

const LEYENDA = 'Flechas = dirección · Bandera inicio · Meta fin · Paradas largas = 1 punto'

/** The same on the whole screen. `de`: whose or which day's it is; `detalle`: who drove, and how far. */
export const ampliarRecorrido = (de: string, mapa: PropsMapa, detalle: string) =>
  mostrarModalPantallaCompleta<void>(
    `Trayecto · ${de}`,
    () => (
      <div style={{ display: 'flex', flexDirection: 'column', flex: 1, minHeight: 0 }}>
        <span style={{ padding: '8px 16px' }}>{detalle}</span>
        <MapaRecorrido {...mapa} />
        <small style={{ padding: '6px 16px', fontSize: 13 }}>{LEYENDA}</small>
      </div>
    ),
    { icono: 'route' },
  )
