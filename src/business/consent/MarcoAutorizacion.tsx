import type { ReactNode } from 'react'
import { MarcoDialogo, type PropsMarcoDialogo } from '#ui/dialogs/MarcoDialogo'

interface PropsMarco extends Pick<PropsMarcoDialogo, 'otras'> {
  titulo: string
  /** What is to be allowed: whoever does so reads it first. */
  lineas: readonly string[]
  principal: { etiqueta: string; alPresionar: () => unknown; deshabilitada?: boolean }
  cerrar: () => void
  children: ReactNode
}

/** The window in which somebody who may allows what somebody else is about to do. */
export const MarcoAutorizacion = ({ titulo, lineas, children, ...marco }: PropsMarco) => (
  <MarcoDialogo titulo={titulo} icono="verified_user_outlined" {...marco}>
    <div style={{ display: 'grid', gap: 12 }}>
      {lineas.map(linea => (
        <div key={linea} style={{ fontWeight: 600 }}>
          {linea}
        </div>
      ))}
      {children}
    </div>
  </MarcoDialogo>
)
