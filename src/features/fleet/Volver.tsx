import { useCallback, useLayoutEffect, useRef } from 'react'
import { useAlRegresar } from '#nav/routes/pagina'
import { Boton } from '#ui/fields/Boton'

interface PropsVolver {
  etiqueta: string
  alPresionar: () => void
}

/** From one sheet or vehicle to where it was chosen. Escape and a phone's own Back lead there, too. */
export function Volver({ etiqueta, alPresionar }: PropsVolver) {
  const vigente = useRef(alPresionar)
  useLayoutEffect(() => {
    vigente.current = alPresionar
  })
  useAlRegresar(
    useCallback(() => {
      vigente.current()
      return true
    }, []),
  )
  return (
    <div style={{ padding: '8px 16px 0' }}>
      <Boton variante="texto" icono="arrow_back" etiqueta={etiqueta} alPresionar={alPresionar} />
    </div>
  )
}
