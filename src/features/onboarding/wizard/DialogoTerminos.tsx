import { Boton } from '#ui/campos/Boton'
import { abrirDialogo } from '#ui/dialogos/dialogos'
import { MarcoDialogo } from '#ui/dialogos/MarcoDialogo'
import { TextoTerminos } from '../TextoTerminos'

const DialogoTerminos = ({ cerrar }: { cerrar: () => void }) => (
  <MarcoDialogo titulo="Términos y privacidad" icono="description_outlined" ancho={520} cerrar={cerrar}>
    <TextoTerminos />
  </MarcoDialogo>
)

export const mostrarTerminos = () =>
  abrirDialogo<void>(cerrar => <DialogoTerminos cerrar={cerrar} />, 'terminos')

/** The way to what one agrees to. */
export const BotonTerminos = () => (
  <Boton
    variante="texto"
    icono="description_outlined"
    etiqueta="Ver términos y aviso de privacidad"
    alPresionar={() => void mostrarTerminos()}
  />
)
