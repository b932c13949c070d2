import { observer } from 'mobx-react-lite'
import { leerObjeto, textoONulo } from '#data/database/valores'
import { useAtajos } from '#nav/keyboard/AmbitoAtajos'
import { regresar } from '#nav/routes/navegador'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { Boton } from '#ui/campos/Boton'
import { BarraAccionesInferior } from '#ui/paginas/BarraAccionesInferior'
import { PaginaFormulario } from '#ui/paginas/PaginaFormulario'
import type { Articulo } from '../Articulo'
import { CamposArticulo, useCamposArticulo } from './CamposArticulo'
import { ControladorFormularioArticulo } from './ControladorFormularioArticulo'

/** The same form as a page, for menus and links. */
export default observer(function PantallaAgregarArticulo() {
  const { argumentos } = useRuta()
  const formulario = useControlador('ControladorFormularioArticulo', () => {
    const { articulo, codigoBarras, sku, nombre } = leerObjeto(argumentos)
    return new ControladorFormularioArticulo(articulo as Articulo | undefined, {
      codigoBarras: textoONulo(codigoBarras),
      sku: textoONulo(sku),
      nombre: textoONulo(nombre),
    })
  })
  const { campos, guardar } = useCamposArticulo(formulario, () =>
    regresar(true, { rutaAlterna: '/listar-articulos' }),
  )
  useAtajos(10, [
    { tecla: 'F2', accion: guardar, etiqueta: 'Guardar' },
    { tecla: 'Enter', accion: guardar, etiqueta: 'Guardar', alEscribir: true, enBarra: false },
  ])
  return (
    <PaginaFormulario
      titulo={formulario.titulo}
      icono="inventory_2_outlined"
      barra={
        <BarraAccionesInferior>
          <Boton variante="relleno" icono="check" etiqueta="Guardar" alPresionar={guardar} />
        </BarraAccionesInferior>
      }
    >
      <CamposArticulo formulario={formulario} campos={campos} />
    </PaginaFormulario>
  )
})
