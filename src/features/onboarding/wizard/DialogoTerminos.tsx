/*
 * Shows the terms text in a dialog frame that closes through the callback it is given.
 */
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { TextoTerminos } from '../TextoTerminos'

export const DialogoTerminos = ({ cerrar }: { cerrar: () => void }) => (
  <MarcoDialogo titulo="Términos y privacidad" icono="description_outlined" ancho={520} cerrar={cerrar}>
    <TextoTerminos />
  </MarcoDialogo>
)
