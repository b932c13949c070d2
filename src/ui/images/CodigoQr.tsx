import { cuadrosQr } from './cuadrosQr'

/** Scanners want white around it. */
const ORILLA = 4

interface PropsQr {
  texto: string
  /** What it is for, for whoever can't see it. */
  etiqueta: string
  /** In pixels of the screen. */
  tamano?: number
}

/** A QR for the camera of a phone: black on white, also at night. */
export function CodigoQr({ texto, etiqueta, tamano = 190 }: PropsQr) {
  const { lado, tramos } = cuadrosQr(texto, 'M')
  const todo = lado + 2 * ORILLA
  return (
    <svg
      role="img"
      aria-label={etiqueta}
      viewBox={`${-ORILLA} ${-ORILLA} ${todo} ${todo}`}
      width={tamano}
      height={tamano}
      shapeRendering="crispEdges"
      style={{ background: '#fff', borderRadius: 8 }}
    >
      <path fill="#000" d={tramos.map(({ x, y, largo }) => `M${x} ${y}h${largo}v1h-${largo}z`).join('')} />
    </svg>
  )
}
