import type { CSSProperties } from 'react'

interface PropsIcono {
  /** "check_rounded", "inventory_2_outlined", "add": the sign and its family in one word. */
  nombre: string
  tamano?: number
  color?: string
  className?: string
  style?: CSSProperties
}

const FAMILIAS = { rounded: ' icono-redondo', outlined: ' icono-contorno' } as const

/** Names that the font knows by another word. */
const ALIAS: Record<string, string> = { eco: 'energy_savings_leaf', now_widgets: 'widgets' }

/** A Material icon. It is decoration: the control around it says what it does. */
export function Icono({ nombre, tamano, color, className = '', style }: PropsIcono) {
  const [, signo = nombre, familia] = /^(.+?)(?:_(rounded|outlined))?$/.exec(nombre) ?? []
  return (
    <span
      className={`icono${familia ? FAMILIAS[familia as keyof typeof FAMILIAS] : ''} ${className}`}
      data-icono={ALIAS[signo] ?? signo}
      aria-hidden
      style={{ fontSize: tamano, color, ...style }}
    />
  )
}
