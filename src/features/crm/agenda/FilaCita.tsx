import { observer } from 'mobx-react-lite'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { FilaLista } from '#ui/lists/FilaLista'
import { fechaCorta, formatearHora } from '#ui/text/formato'
import { type Cita, contactoDe, lugarDe } from '../ListaCitas'
import { estadosCita } from './estadosCita'

interface Props {
  cita: Cita
  senalada?: boolean
  /** Whose it is, where several people's are listed. */
  conPersona?: boolean
  /** Among others of the same day. */
  sinFecha?: boolean
}

/** One appointment: when, with whom, where, and what can be done with it. */
export const FilaCita = observer(({ cita, senalada, conPersona, sinFecha }: Props) => {
  const destino = lugarDe(cita)
  return (
    <FilaLista
      {...estadosCita.fila(cita)}
      titulo={cita.titulo}
      datos={[
        !sinFecha && fechaCorta(cita.inicio),
        contactoDe(cita) || 'Sin contacto',
        conPersona && (cita.persona ? obtenerListaUsuarios().nombreDe(cita.persona) : 'Todos'),
        destino && (destino.etiqueta || 'Marcado en mapa'),
        cita.notas,
      ]}
      cifra={formatearHora(cita.inicio)}
      elegida={senalada}
      menu={estadosCita.acciones(cita)}
    />
  )
})
