/*
 * Shows the supplier form empty, for a new one.
 */
import { FormularioProveedor } from './FormularioProveedor'

export default function PantallaAgregarProveedor() {
  return <FormularioProveedor />
}
