/*
 * Shows a record's attachments in a full-screen modal; the promise is the modal's own.
 */
import { observer } from 'mobx-react-lite'
import type { Adjuntos } from '#data/media/Adjuntos'
import { mostrarModalPantallaCompleta } from '../dialogs/dialogos'
import { TiraAdjuntos } from './TiraAdjuntos'

/**
 * An observer of its own, so the hint goes once either list gains an entry. Readers who can't edit
 * aren't asked to add anything.
 */
const SinNinguno = observer(({ de }: { de: Adjuntos }) =>
  de.todos.length + de.deOtros.length ? null : (
    <p style={{ margin: '0 0 12px' }}>Sin documentos todavía. Agrega una foto o un PDF.</p>
  ),
)

/** The photos and papers of a record on a page of their own. */
export const verAdjuntos = (titulo: string, de: Adjuntos, puedeEditar = true): Promise<void> =>
  mostrarModalPantallaCompleta<void>(
    titulo,
    () => (
      <div style={{ padding: '12px 16px', overflowY: 'auto' }}>
        {puedeEditar && <SinNinguno de={de} />}
        <TiraAdjuntos de={de} puedeEditar={puedeEditar} />
      </div>
    ),
    { icono: 'attach_file' },
  )
