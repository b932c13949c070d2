import type { ReactNode } from 'react'

/** A control, or a section of them, to which a search leads by the name of its setting: see `senalarAjuste`. */
export const Ajuste = ({ nombre, children }: { nombre: string; children: ReactNode }) => (
  <div data-campo={nombre} style={{ scrollMarginTop: '12vh' }}>
    {children}
  </div>
)
