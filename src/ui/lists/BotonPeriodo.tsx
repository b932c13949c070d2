import { elegirPeriodo } from '../dialogs/dialogos'
import { textoPeriodo } from '../dialogs/periodos'
import type { OpcionesPeriodo, Periodo } from '../dialogs/preguntas'
import { Boton } from '../fields/Boton'
import { hoy } from '../hoy'

interface PropsPeriodo extends Omit<OpcionesPeriodo, 'inicial'> {
  dias: Periodo
  /** What is asked, as in "Mensajes de qué días". */
  titulo: string
  alElegir: (dias: Periodo) => unknown
}

/** Which days are listed, where each choice is asked of the cloud. */
export function BotonPeriodo({ dias, titulo, alElegir, ...opciones }: PropsPeriodo) {
  const elegir = async () => {
    const elegidos = await elegirPeriodo(titulo, { ...opciones, inicial: dias })
    if (elegidos) await alElegir(elegidos)
  }
  return <Boton icono="date_range" etiqueta={textoPeriodo(dias, hoy())} alPresionar={elegir} />
}
