/*
 * Renders the shared import page for products, with the importer that useControlador hands out
 * under the key 'ImportacionProductos'.
 */
import { useControlador } from '#nav/routes/pagina'
import { PaginaImportar } from '#ui/files/PaginaImportar'
import { ImportacionProductos } from './ImportacionProductos'

export default function PantallaImportarProductos() {
  const importacion = useControlador('ImportacionProductos', () => new ImportacionProductos())
  return <PaginaImportar importacion={importacion} />
}
