/*
 * Opens a dialog with the history of one label: a row per event, with who, when, how many copies,
 * on which printer and what was changed. The heading takes the label's creator and date from the
 * earliest event.
 */
import { observer } from 'mobx-react-lite'
import { nacimientoDe } from '#data/database/ids'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { FilaLista } from '#ui/lists/FilaLista'
import { contar } from '#ui/lists/NombreRegistros'
import { fechaConHora } from '#ui/text/formato'
import { obtenerEventosRotulo } from '../ListaRotulos'
import { type EventoRotulo, type Rotulo, textosDeCambios, tituloRotulo } from '../Rotulo'

/**
 * Typed by the event's tipo, so a new kind there won't compile until it has a name and an icon
 * here.
 */
const TIPOS: Record<EventoRotulo['tipo'], [nombre: string, icono: string]> = {
  IMPRESION: ['Impresión', 'print'],
  REIMPRESION: ['Reimpresión', 'replay'],
  EDICION: ['Edición', 'edit'],
  OTRO: ['Evento', 'circle'],
}

const Bitacora = observer(({ rotulo, cerrar }: { rotulo: Rotulo; cerrar: () => void }) => {
  const eventos = obtenerEventosRotulo().deRotulo(rotulo)
  // The events stand newest first, so the last one is the creation.
  const primero = eventos.at(-1)
  // A label without events has no user to show, but its id still yields a date. If that comes out
  // empty, the heading leaves out the "el" as well.
  const creada = fechaConHora(primero?.fecha ?? nacimientoDe(rotulo.idUuid))
  return (
    <MarcoDialogo
      titulo={tituloRotulo(rotulo)}
      subtitulo={`Creada por ${primero?.usuario || '—'}${creada && ` el ${creada}`}`}
      icono="history"
      ancho={520}
      cerrar={cerrar}
    >
      {eventos.map(evento => {
        const [nombre, icono] = TIPOS[evento.tipo]
        return (
          <FilaLista
            key={evento.idUuid}
            completa
            icono={icono}
            titulo={nombre}
            datos={[
              evento.usuario,
              fechaConHora(evento.fecha),
              evento.copias > 0 && contar(evento.copias, ['copia', 'copias']),
              evento.impresora,
              ...textosDeCambios(evento),
            ]}
          />
        )
      })}
    </MarcoDialogo>
  )
})

/** Who printed or changed a label, when, and what. */
export const abrirBitacora = (rotulo: Rotulo): Promise<void> =>
  abrirDialogo<void>(cerrar => <Bitacora rotulo={rotulo} cerrar={() => cerrar()} />, 'bitacora-etiqueta')
