import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { Seccion } from '#ui/pages/Seccion'
import type { Fallo } from '../ListaHojasDia'
import type { Unidad } from '../ListaUnidades'
import { FilaFallo } from './FilaFallo'

interface PropsFallos {
  fallos: readonly Fallo[]
  unidad: Unidad
  /** What can be done about them. */
  accesorio?: ReactNode
}

/** What went wrong with a vehicle on a day. */
export const SeccionFallos = observer(({ fallos, unidad, accesorio }: PropsFallos) => (
  <Seccion titulo="Fallos del día" icono="report_problem_outlined" accesorio={accesorio}>
    {fallos.map(fallo => (
      <FilaFallo key={fallo.idUuid} fallo={fallo} unidad={unidad} />
    ))}
    {!fallos.length && <span>Sin fallos reportados.</span>}
  </Seccion>
))
