import type { Adjuntos } from '#data/media/Adjuntos'
import { mostrarModalPantallaCompleta } from '../dialogs/dialogos'
import { TiraAdjuntos } from './TiraAdjuntos'

/** The photos and papers of a record on a page of their own. */
export const verAdjuntos = (titulo: string, de: Adjuntos, puedeEditar = true): Promise<void> =>
  mostrarModalPantallaCompleta<void>(
    titulo,
    () => (
      <div style={{ padding: '12px 16px', overflowY: 'auto' }}>
        <TiraAdjuntos de={de} puedeEditar={puedeEditar} />
      </div>
    ),
    { icono: 'attach_file' },
  )
