import { fechaCorta, formatearHora } from '#ui/text/formato'
import { diasDe, type SerieTareas } from '../ListaSeriesTareas'
import { momentoDe, type Tarea } from '../ListaTareas'

export const DIAS_SEMANA = ['Lun', 'Mar', 'Mié', 'Jue', 'Vie', 'Sáb', 'Dom']

/** Nobody chose eight in the morning: it is what a task has that was given no hour. */
export function cuandoTexto(tarea: Pick<Tarea, 'dia' | 'hora' | 'serie'>): string {
  const momento = momentoDe(tarea)
  if (!momento) return ''
  const conHora = tarea.serie !== '' || !tarea.hora.startsWith('08:00')
  return [fechaCorta(momento), conHora && formatearHora(momento)].filter(Boolean).join(' · ')
}

export const diasTexto = (serie: SerieTareas): string =>
  diasDe(serie)
    .map(dia => DIAS_SEMANA[dia - 1])
    .join(', ') || 'Sin días'

export function limiteTexto({ limite, fin, hechas, veces }: SerieTareas): string {
  if (limite === 'FECHA') return fin ? `Hasta ${fechaCorta(fin)}` : 'Hasta fecha'
  return limite === 'REPETICIONES' ? `Repeticiones: ${hechas} / ${veces}` : 'Indefinido'
}
