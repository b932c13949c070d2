import { observer } from 'mobx-react-lite'
import { type ComponentType, useEffect, useState } from 'react'
import { atajosShellDisponibles } from './atajosShell'

/** The place of the bottom bar under every page. Its code comes while the start page shows. */
export const BarraSeccionesInferior = observer(() => {
  const [Barra, setBarra] = useState<ComponentType>()
  useEffect(() => {
    void import('./bar/BarraSecciones').then(({ BarraSecciones }) => setBarra(() => BarraSecciones))
  }, [])
  return Barra && atajosShellDisponibles() ? <Barra /> : null
})
