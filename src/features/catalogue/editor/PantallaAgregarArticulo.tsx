/*
 * Shows the full-page form for a product, new or existing. The outer component waits until the
 * record and the lists that the form draws on are ready, and only then mounts the inner one, which
 * creates the editor. That split matters because the editor takes its starting values when it is
 * built. After saving, a changed product leads back, while a new one makes room for the next.
 */
import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { seUsanFichas } from '#features/autoparts/DatosFicha'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { regresar } from '#nav/routes/navegador'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { enfocarCampo } from '#ui/fields/enfocarSiguiente'
import { useFormulario } from '#ui/forms/useFormulario'
import { BarraGuardar } from '#ui/pages/BarraGuardar'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { useRegistro } from '#ui/pages/useRegistro'
import { obtenerListaVariantes } from '../ListaVariantes'
import { listasRelaciones } from '../relations/relaciones'
import { obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import { ColumnaFicha, ColumnaVenta } from './columnasArticulo'
import { EditorArticulo } from './EditorArticulo'

/** A product with all that is kept of it; `?id=` names the one to change. */
export default observer(function PantallaAgregarArticulo() {
  const articulo = useRegistro(buscar('ListaArticulos'))
  // The form begins with what these know.
  const listas = [obtenerListaTaxonomia(), obtenerListaVariantes(), ...listasRelaciones()]
  // A list that failed counts as done, or the page would wait for it forever. Using filter visits
  // each list, so the observer follows them all, where a loop that stops early would not.
  const leidas = listas.filter(lista => lista.cargada || lista.falla).length === listas.length
  // The index of parts is asked for only where those sheets are in use; otherwise nothing waits
  // for it.
  const conFicha = !seUsanFichas() || obtenerRefacciones().cargado
  const estado = leidas && conFicha ? articulo : 'cargando'
  // A string is a state to report, such as 'cargando'; anything else, undefined included, opens
  // the form.
  if (typeof estado === 'string')
    return <PaginaSinRegistro titulo="Artículo" estado={estado} rutaAlterna="/listar-articulos" />
  return <Pagina articulo={estado} />
})

const Pagina = observer(({ articulo }: { articulo?: Articulo }) => {
  const { consulta } = useRuta()
  // The whole query of the address goes in as what is already known of the product.
  const editor = useControlador(
    'EditorArticulo',
    () => new EditorArticulo(articulo, consulta, { completo: true }),
  )
  const { marco, guardar, salir } = useFormulario(editor.formulario, {
    alGuardar: () => {
      if (editor.articulo) return regresar(true, { rutaAlterna: '/listar-articulos' })
      // The editor moves on to the next product before the cursor goes to its name, so one can
      // keep typing.
      editor.otro()
      enfocarCampo(marco.current, 'nombre')
    },
  })
  const limpiar = () => {
    editor.limpiar()
    enfocarCampo(marco.current, 'nombre')
  }
  return (
    <PaginaColumnas
      titulo={editor.titulo}
      icono="inventory_2_outlined"
      marco={marco}
      acciones={
        editor.sePuedeLimpiar ? [{ icono: 'refresh', etiqueta: 'Limpiar campos', alPresionar: limpiar }] : []
      }
      columna1={<ColumnaVenta editor={editor} marco={marco} />}
      columna2={<ColumnaFicha editor={editor} />}
      barra={
        <BarraGuardar
          guardar={guardar}
          salir={salir}
          puedeEditar={editor.formulario.puedeEditar}
          etiqueta={editor.articulo ? 'Guardar' : 'Guardar y seguir con otro'}
        />
      }
    />
  )
})
