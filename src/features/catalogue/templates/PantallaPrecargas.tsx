/*
 * Lists the sale templates with a search and gives each row a menu to edit it, use it as a base or
 * remove it. Editing and copying lead to the same form; a copy names its source in the query of
 * the route. The list comes from nuevaListaPrecargas, and a template made from a copy is pointed
 * out in it on return.
 */
import { observer } from 'mobx-react-lite'
import { useRef } from 'react'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { Depurador } from '#ui/lists/Depurador'
import { FilaLista } from '#ui/lists/FilaLista'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { mostrarHecho } from '#ui/lists/mostrarNuevo'
import { contar } from '#ui/lists/NombreRegistros'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { obtenerListaPrecargas } from '../ListaPrecargas'
import { nuevaListaPrecargas, type PrecargaGuardada } from './nuevaListaPrecargas'

/**
 * The list is passed as a function, so it is looked up when needed and not while this module
 * loads. Consent asks for the same permission as saving in the editor, with the template's name in
 * the question.
 */
const depurador = new Depurador<PrecargaGuardada>({
  uno: 'precarga',
  lista: obtenerListaPrecargas,
  nombre: ({ nombrePrecarga }) => nombrePrecarga,
  deDonde: 'de la venta y de este listado',
  consentir: ({ nombrePrecarga }) =>
    pedirPermiso('acc.articulos.mutar', { titulo: 'Precargas', lineas: [nombrePrecarga] }),
})

/**
 * Opening the form gives a promise that nobody here waits for; void says so, and the handler
 * returns nothing.
 */
const editar = (precarga: PrecargaGuardada) => void abrirRegistro('/precarga-formulario', precarga)

const acciones = (precarga: PrecargaGuardada, alVolver: (copia?: PrecargaGuardada) => unknown) => [
  { icono: 'edit_outlined', etiqueta: 'Editar', alPresionar: () => editar(precarga) },
  {
    icono: 'content_copy',
    etiqueta: 'Usar como base',
    // Waits until the form is left. alVolver is called even when no template comes back, so
    // whoever passes it has to check for undefined, as the row below does.
    alPresionar: async () =>
      alVolver(
        await abrirRuta<PrecargaGuardada>('/precarga-formulario', { consulta: { copia: precarga.idUuid } }),
      ),
  },
  ...depurador.menu(precarga),
]

/** Products that often go into a ticket together, each as its own line. */
export default observer(function PantallaPrecargas() {
  const lista = useControlador('PrecargasFiltradas', nuevaListaPrecargas)
  // Shared between the list, which fills it when drawn, and the menu of a row, which needs it
  // later to point out the new copy.
  const refLista = useRef<ManejoLista>(null)
  return (
    <PaginaLista
      lista={lista}
      refLista={refLista}
      titulo="Precargas de venta"
      icono="playlist_add_check_outlined"
      registros={['precarga', 'precargas']}
      pista="Buscar precarga"
      alta={{ etiqueta: 'Nueva precarga', ruta: '/precarga-formulario' }}
      nombre={({ nombrePrecarga }) => nombrePrecarga}
      dibujar={precarga => (
        <FilaLista
          icono="playlist_add_check_outlined"
          titulo={precarga.nombrePrecarga}
          datos={[
            precarga.oculto && 'Oculta',
            contar(precarga.items.length, ['artículo', 'artículos']),
            precarga.notas,
          ]}
          menu={acciones(precarga, copia => copia && mostrarHecho(copia, lista, refLista))}
        />
      )}
      alAbrir={editar}
      vacio={{
        titulo: 'No hay precargas',
        mensaje:
          'Guarda lo que siempre vendes junto, con sus cantidades y precios, y ponlo en el ticket de una vez.',
      }}
    />
  )
})
