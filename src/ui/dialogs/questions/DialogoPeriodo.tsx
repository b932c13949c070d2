import { useState } from 'react'
import { ElectorPeriodo } from '../../fields/ElectorPeriodo'
import { MarcoDialogo } from '../MarcoDialogo'
import { ANIO_EN_CURSO, periodosRapidos } from '../periodos'
import type { Cerrar, OpcionesPeriodo, Periodo } from '../preguntas'

interface PropsPeriodo extends OpcionesPeriodo {
  titulo: string
  cerrar: Cerrar<Periodo>
}

export function DialogoPeriodo({ titulo, inicial, aceptar = 'Ver', limites, cerrar }: PropsPeriodo) {
  const [periodo, setPeriodo] = useState(() => inicial ?? periodosRapidos(new Date())[ANIO_EN_CURSO]!)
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
