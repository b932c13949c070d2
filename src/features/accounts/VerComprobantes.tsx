import { observer } from 'mobx-react-lite'
import { mostrarModalPantallaCompleta } from '#ui/dialogs/dialogos'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { TiraAdjuntos } from '#ui/files/TiraAdjuntos'
import { comprobantesDe } from './dialogoDinero'

/** Leads to the papers of a movement; nothing where it has none. */
export const VerComprobantes = observer(({ id }: { id: string }) => {
  const papeles = comprobantesDe(id)
  if (!papeles.todos.length) return null
  return (
    <BotonIcono
      icono="attach_file"
      etiqueta="Ver comprobante"
      alPresionar={() =>
        mostrarModalPantallaCompleta('Comprobante', () => <TiraAdjuntos de={papeles} puedeEditar={false} />)
      }
    />
  )
})
