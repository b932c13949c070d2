/*
 * Shows the short product form as a page of its own. The outer component looks up the record and
 * mounts Editor unless it gets a state text instead; Editor then builds the form, ties it to the
 * save bar and goes back once it is saved.
 */
import { observer } from 'mobx-react-lite'
import { regresar } from '#nav/routes/navegador'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { useFormulario } from '#ui/campos/useFormulario'
import { BarraGuardar } from '#ui/paginas/BarraGuardar'
import { PaginaColumnas } from '#ui/paginas/PaginaColumnas'
import { PaginaSinRegistro } from '#ui/paginas/PaginaSinRegistro'
import { Seccion } from '#ui/paginas/Seccion'
import { useRegistro } from '#ui/paginas/useRegistro'
import type { Articulo } from '../Articulo'
import { CamposArticulo } from './CamposArticulo'
import { nuevoFormularioArticulo, tituloFormulario } from './formularioArticulo'

const Editor = observer(({ articulo }: { articulo?: Articulo }) => {
  const { consulta } = useRuta()
  // The route's consulta serves as precarga: it fills a field only where the product has no value
  // for it, and never the price or the stock.
  const de = useControlador('FormularioArticulo', () => nuevoFormularioArticulo(articulo, consulta))
  const { marco, guardar, salir } = useFormulario(de, {
    alGuardar: () => regresar(true, { rutaAlterna: '/listar-articulos' }),
  })
  return (
    <PaginaColumnas
      titulo={tituloFormulario(articulo)}
      icono="inventory_2_outlined"
      columna1={
        <Seccion titulo="Datos para vender" icono="sell_outlined">
          <CamposArticulo de={de} marco={marco} articulo={articulo} />
        </Seccion>
      }
      barra={<BarraGuardar guardar={guardar} salir={salir} />}
    />
  )
})

/** The same form as a page, for menus and links. */
export default observer(function PantallaAgregarArticulo() {
  const articulo = useRegistro(buscar('ListaArticulos'))
  // A string is a state and not a product, so no form is built from it; undefined goes on to
  // Editor as a new product.
  if (typeof articulo === 'string') return <PaginaSinRegistro titulo="Editar artículo" estado={articulo} />
  return <Editor articulo={articulo} />
})
