import { useControlador } from '#nav/routes/pagina'
import { PaginaImportar } from '#ui/archivos/PaginaImportar'
import { ImportacionProductos } from './ImportacionProductos'

export default function PantallaImportarProductos() {
  const importacion = useControlador('ImportacionProductos', () => new ImportacionProductos())
  return <PaginaImportar importacion={importacion} />
}
