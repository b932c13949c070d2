/*
 * Puts two ways of working with long part lists under tabs: importing a catalogue, and updating
 * costs from a supplier's list or invoice.
 */
import { useControlador } from '#nav/routes/pagina'
import { PanelImportar } from '#ui/files/PaginaImportar'
import { Pestanas } from '#ui/pages/Pestanas'
import { nuevaImportacionCatalogo } from './importarCatalogo'
import { PanelMayorista } from './PanelMayorista'

/** Long lists of parts: a whole catalogue, and what suppliers ask from now on. */
export default function PantallaCatalogoMasivo() {
  // Fetched by the page and not inside the tab's content, so the import isn't bound to that tab
  // being drawn.
  const importacion = useControlador('ImportacionCatalogo', nuevaImportacionCatalogo)
  return (
    <Pestanas
      titulo="Catálogo masivo y mayoristas"
      icono="price_change_outlined"
      pestanas={[
        {
          clave: 'catalogo',
          etiqueta: 'Importar catálogo',
          icono: 'upload_file',
          contenido: () => <PanelImportar importacion={importacion} />,
        },
        {
          clave: 'lista',
          etiqueta: 'Actualizar lista mayorista / XML',
          icono: 'price_change_outlined',
          // Needs nothing handed in, since the panel fetches its own state.
          contenido: () => <PanelMayorista />,
        },
      ]}
    />
  )
}
