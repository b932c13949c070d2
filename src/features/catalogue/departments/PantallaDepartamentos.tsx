/*
 * Draws the departments as a searchable list with a product count and a menu on each row. The
 * controller supplies the rows and the counts, while the changes go straight to the shared
 * taxonomy actions; the screen keeps no copy of its own. Opening a row and choosing Editar in its
 * menu lead to the same edit.
 */
import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { FilaLista } from '#ui/lists/FilaLista'
import { PaginaLista } from '#ui/lists/PaginaLista'
import type { Acciones } from '#ui/pages/accionesEncabezado'
import {
  crearNodo,
  editarNodo,
  eliminarNodo,
  mostrarNodo,
  ocultarDeUnaVez,
} from '../taxonomy/accionesTaxonomia'
import type { NodoTaxonomia } from '../taxonomy/NodoTaxonomia'
import { ControladorDepartamentos } from './ControladorDepartamentos'

/**
 * Shared by the button and F2, so that both start the same thing.
 */
const nuevo = () => crearNodo('departamento')

/** Whoever names one anew has a use for it. */
const editar = (departamento: NodoTaxonomia) => editarNodo(departamento, true)

/**
 * Built anew for the row being drawn, as the second entry depends on `oculto`: a hidden department
 * offers Mostrar, a visible one Ocultar, never both.
 */
const opcionesDe = (departamento: NodoTaxonomia): Acciones => [
  { icono: 'edit_outlined', etiqueta: 'Editar', alPresionar: () => editar(departamento) },
  departamento.oculto
    ? { icono: 'visibility', etiqueta: 'Mostrar', alPresionar: () => mostrarNodo(departamento) }
    : {
        icono: 'visibility_off_outlined',
        etiqueta: 'Ocultar',
        alPresionar: () => ocultarDeUnaVez(departamento),
      },
  {
    icono: 'delete_outline',
    etiqueta: 'Eliminar para siempre',
    separadorAntes: true,
    alPresionar: () => eliminarNodo(departamento),
  },
]

export default observer(function PantallaDepartamentos() {
  // Passed as a factory, not as an instance: building a controller here on each render would call
  // `adoptarDepartamentos` again every time.
  const departamentos = useControlador('ControladorDepartamentos', () => new ControladorDepartamentos())
  return (
    <PaginaLista
      lista={departamentos.lista}
      titulo="Departamentos"
      icono="apartment_outlined"
      registros={['departamento', 'departamentos']}
      pista="Buscar departamento"
      bajoBuscador={
        !departamentos.lista.sinNada && (
          <small>
            Organiza tus artículos por departamento. Agrega nuevos, cambia el nombre o quita los que ya no
            uses.
          </small>
        )
      }
      nombre={departamento => departamento.nombre}
      alto={44}
      dibujar={departamento => {
        // Read while the row is drawn. The word below follows the number: 1 gives 'artículo', 0
        // and 2 give 'artículos'.
        const articulos = departamentos.articulosDe(departamento)
        return (
          <FilaLista
            icono="apartment_outlined"
            titulo={departamento.nombre}
            datos={[departamento.oculto && 'Oculto']}
            cifra={articulos}
            estado={articulos === 1 ? 'artículo' : 'artículos'}
            final={
              <MenuMasOpciones
                etiqueta={`Opciones de ${departamento.nombre}`}
                opciones={opcionesDe(departamento)}
              />
            }
          />
        )
      }}
      alAbrir={editar}
      alta={{ etiqueta: 'Nuevo departamento', alPresionar: nuevo }}
      atajos={[{ tecla: 'F2', accion: nuevo, etiqueta: 'Nuevo departamento', enBarra: false }]}
      vacio={{
        icono: 'apartment_outlined',
        titulo: 'No hay departamentos',
        mensaje: 'Con ellos encuentras y cuentas tus artículos por lo que son.',
      }}
    />
  )
})
