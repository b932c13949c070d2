import { folioDeUuid } from '#data/database/ids'
import { hoy } from '#ui/hoy'
import { DIAS_CORTOS } from '#ui/text/diasSemana'
import { fechaCorta, fechaIso, formatearHora } from '#ui/text/formato'
import { lugarDe } from '../ListaCitas'
import { type Hoja, obtenerListaHojas } from '../ListaHojas'
import { diasDe, type SerieTareas } from '../ListaSeriesTareas'
import { momentoDe, type Tarea } from '../ListaTareas'

type ConMomento = Pick<Tarea, 'dia' | 'hora'>

/** When it reminds of itself; a debt has only its day. */
export function horaTexto(tarea: ConMomento): string {
  const momento = momentoDe(tarea)
  return momento && tarea.hora ? formatearHora(momento) : ''
}

/** How it stands, as its row says it: one of a day that is over is late. */
export function estadoTarea({ estado, dia }: Pick<Tarea, 'estado' | 'dia'>) {
  if (estado !== 'PENDIENTE') return { estado: 'Liquidada', tono: 'exito' } as const
  const tarde = dia !== '' && dia < fechaIso(hoy())
  return tarde
    ? ({ estado: 'Atrasada', tono: 'aviso' } as const)
    : ({ estado: 'Pendiente', tono: 'normal' } as const)
}

export const diaTexto = (tarea: ConMomento): string =>
  tarea.dia === fechaIso(hoy()) ? 'Hoy' : fechaCorta(momentoDe(tarea))

export const cuandoTexto = (tarea: ConMomento): string =>
  [fechaCorta(momentoDe(tarea)), horaTexto(tarea)].filter(Boolean).join(' · ')

const enHoja = ({ titulo, idUuid }: Hoja) =>
  titulo.trim() ? `Hoja: ${titulo}` : `Hoja #${folioDeUuid(idUuid)}`

/** About four lines of a phone. */
const LARGO_DESCRIPCION = 160

/** What else there is to know of it in a list. */
export function datosTarea(tarea: Tarea): string[] {
  // One that was deleted is none any more.
  const hoja = tarea.hoja && obtenerListaHojas().porUuid(tarea.hoja)
  const { descripcion, completadaEn, dia } = tarea
  return [
    // Its own day may still be to come.
    completadaEn && fechaIso(completadaEn) !== dia ? `Liquidada el ${fechaCorta(completadaEn)}` : '',
    hoja ? enHoja(hoja) : '',
    lugarDe(tarea) ? 'Con ubicación en mapa' : '',
    descripcion.length > LARGO_DESCRIPCION ? `${descripcion.slice(0, LARGO_DESCRIPCION)}…` : descripcion,
  ].filter(Boolean)
}

export const diasTexto = (serie: SerieTareas): string =>
  diasDe(serie)
    .map(dia => DIAS_CORTOS[dia - 1])
    .join(', ') || 'Sin días'

export function limiteTexto({ limite, fin, hechas, veces }: SerieTareas): string {
  if (limite === 'FECHA') return fin ? `Hasta ${fechaCorta(fin)}` : 'Hasta fecha'
  return limite === 'REPETICIONES' ? `Repeticiones: ${hechas} / ${veces}` : 'Indefinido'
}
