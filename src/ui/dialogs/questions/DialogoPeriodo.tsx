/*
 * Asks for a period: the picker changes a local copy, and only the main button hands it to the
 * caller.
 */
import { useState } from 'react'
import { ElectorPeriodo } from '../../fields/ElectorPeriodo'
import { MarcoDialogo } from '../MarcoDialogo'
import { periodoUsual } from '../periodos'
import type { Cerrar, OpcionesPeriodo, Periodo } from '../preguntas'

interface PropsPeriodo extends OpcionesPeriodo {
  titulo: string
  cerrar: Cerrar<Periodo>
}

export function DialogoPeriodo({ titulo, inicial, aceptar = 'Ver', limites, cerrar }: PropsPeriodo) {
  // The function runs on the first render only, so a later change of inicial doesn't overwrite
  // what was picked.
  const [periodo, setPeriodo] = useState(() => inicial ?? periodoUsual(new Date()))
  return (
    <MarcoDialogo
      titulo={titulo}
      ancho={400}
      cerrar={cerrar}
      principal={{ etiqueta: aceptar, alPresionar: () => cerrar(periodo) }}
    >
      <ElectorPeriodo periodo={periodo} alCambiar={setPeriodo} limites={limites} />
    </MarcoDialogo>
  )
}
