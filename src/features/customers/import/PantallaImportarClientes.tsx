/*
 * Shows the shared import page with the controller for customers, which is created through
 * `useControlador` under its own name.
 */
import { useControlador } from '#nav/routes/pagina'
import { PaginaImportar } from '#ui/files/PaginaImportar'
import { ImportacionClientes } from './importacionClientes'

export default function PantallaImportarClientes() {
  const importacion = useControlador('ImportacionClientes', () => new ImportacionClientes())
  return <PaginaImportar importacion={importacion} />
}
