/*
 * A switch whose label and detail are fixed; the type keeps callers from passing their own.
 */
import { Interruptor, type PropsInterruptor } from '#ui/fields/Interruptor'

export const InterruptorSerie = (campo: Omit<PropsInterruptor, 'etiqueta' | 'detalle'>) => (
  <Interruptor
    {...campo}
    etiqueta="Controla número de serie"
    detalle="Cada pieza lleva su serie (garantías, devoluciones al proveedor)"
  />
)
