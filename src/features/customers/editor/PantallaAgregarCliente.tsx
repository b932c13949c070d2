/*
 * Shows the customer editor without a customer, for adding a new one.
 */
import { EditorCliente } from './EditorCliente'

export default function PantallaAgregarCliente() {
  return <EditorCliente />
}
