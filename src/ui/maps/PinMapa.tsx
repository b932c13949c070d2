import { Icono } from '../text/Icono'

/** Its point is the middle of the map that it lies on. It takes no touch: the map below is dragged by it, too. */
export const PinMapa = ({ tamano }: { tamano: number }) => (
  <Icono
    nombre="location_on"
    tamano={tamano}
    color="#d32f2f"
    style={{
      position: 'absolute',
      left: '50%',
      top: '50%',
      zIndex: 1,
      // The sign leaves a twelfth of its box free below its point.
      transform: 'translate(-50%, -91.7%)',
      pointerEvents: 'none',
      textShadow: '0 1px 3px #0006',
    }}
  />
)
