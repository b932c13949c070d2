import { observer } from 'mobx-react-lite'
import { FilaLista } from '#ui/lists/FilaLista'
import { fechaCorta, formatearHora } from '#ui/text/formato'
import { nombreEncargado } from '../exigirSuyo'
import { type Cita, contactoDe, lugarDe } from '../ListaCitas'
import { estadosCita } from './estadosCita'
import { abrirFormularioCita } from './FormularioCita'

const LARGO_NOTAS = 80

interface Props {
  cita: Cita
  senalada?: boolean
  /** Whose it is, where several people's are listed. */
  conPersona?: boolean
  /** Among those of one customer. */
  sinContacto?: boolean
  /** Among others of the same day. */
  sinFecha?: boolean
  /** In place of the form alone, where the page follows what was saved. */
  alEditar?: (cita: Cita) => unknown
}

/** One appointment: when, with whom, where, and what can be done with it. */
export const FilaCita = observer(({ cita, senalada, conPersona, sinContacto, sinFecha, alEditar }: Props) => {
  const destino = lugarDe(cita)
  return (
    <FilaLista
      {...estadosCita.fila(cita)}
      titulo={cita.titulo}
      datos={[
        !sinFecha && fechaCorta(cita.inicio),
        !sinContacto && (contactoDe(cita) || 'Sin contacto'),
        conPersona && nombreEncargado(cita.persona),
        destino && (destino.etiqueta || 'Marcado en mapa'),
        cita.notas.length > LARGO_NOTAS ? `${cita.notas.slice(0, LARGO_NOTAS)}…` : cita.notas,
      ]}
      cifra={formatearHora(cita.inicio)}
      elegida={senalada}
      // Where to go and what to bring is read without opening it, on a phone, too.
      completa
      menu={[
        {
          etiqueta: 'Editar / reagendar / anotar',
          icono: 'edit_outlined',
          alPresionar: () => (alEditar ? alEditar(cita) : abrirFormularioCita({ cita })),
        },
        ...estadosCita.acciones(cita),
      ]}
    />
  )
})
