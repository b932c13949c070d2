import { useMemo } from 'react'
import { useControlador } from '#nav/routes/pagina'
import { mostrarModalPantallaCompleta } from '#ui/dialogs/dialogos'
import { CENTRO_DE_SIEMPRE, type Punto } from '#ui/maps/lugar'
import { MandoMapa } from '#ui/maps/MandoMapa'
import { Mapa } from '#ui/maps/Mapa'
import { dibujoRecorrido } from './dibujoRecorrido'

interface PropsMapa {
  puntos: readonly Punto[]
  /** The day isn't over. */
  abierto?: boolean
  /** Names its map among others of the page. */
  clave: string
}

/** One way, all of it in sight. */
export function MapaRecorrido({ puntos, abierto, clave }: PropsMapa) {
  const mando = useControlador(`Recorrido-${clave}`, () => {
    const nuevo = new MandoMapa(puntos[0] ?? CENTRO_DE_SIEMPRE, 14)
    nuevo.ajustar(puntos, 15)
    return nuevo
  })
  const dibujo = useMemo(() => dibujoRecorrido(puntos, { abierto }), [puntos, abierto])
  return <Mapa mando={mando} etiqueta="Mapa del recorrido" {...dibujo} enFormulario />
}

/** The same on the whole screen. `de`: whose or which day's it is. */
export const ampliarRecorrido = (de: string, mapa: PropsMapa) =>
  mostrarModalPantallaCompleta<void>(`Trayecto · ${de}`, () => <MapaRecorrido {...mapa} />, {
    icono: 'route',
  })
