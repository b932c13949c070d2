/*
 * Puts the supplier form in a full-screen dialog that is open for as long as it is mounted, so
 * whoever shows it must take it away through `cerrar`, which is required here.
 */
import Dialog from '@mui/material/Dialog'
import { FormularioProveedor } from './FormularioProveedor'

type PropsModal = Pick<Parameters<typeof FormularioProveedor>[0], 'inicial'> & {
  cerrar: NonNullable<Parameters<typeof FormularioProveedor>[0]['cerrar']>
}

export const ModalProveedor = ({ inicial, cerrar }: PropsModal) => (
  <Dialog open fullScreen aria-label="Nuevo proveedor">
    <FormularioProveedor inicial={inicial} cerrar={cerrar} />
  </Dialog>
)
