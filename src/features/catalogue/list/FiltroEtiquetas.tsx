/*
 * A chip shows how many tags narrow the list and opens the place to choose them. On a wide screen
 * it only toggles the controller's side menu, whose taps change the list directly. On a narrow one
 * it awaits a modal panel and hands its result to the controller.
 */
import { observer } from 'mobx-react-lite'
import { abrirModal } from '#ui/dialogs/abrirDialogo'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { usePantallaAngosta } from '#ui/pantalla'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import { seccionesEtiquetas } from '../taxonomy/seccionesEtiquetas'
import type { EtiquetasElegidas } from './ArbolFiltroEtiquetas'
import type { ControladorListaArticulos } from './ControladorListaArticulos'

const PanelFiltroEtiquetas = vistaPerezosa(
  async () => (await import('./PanelFiltroEtiquetas')).PanelFiltroEtiquetas,
)

/** Opens all tags of the catalogue, to narrow the list by some of them: beside it where there is room. */
export const FiltroEtiquetas = observer(({ lista }: { lista: ControladorListaArticulos }) => {
  const { etiquetas, nombreDepartamento } = lista
  const { arbol, cargada } = obtenerListaTaxonomia()
  const angosta = usePantallaAngosta()
  // Chosen tags keep the chip on screen even if the taxonomy has no sections left, so the filter
  // can still be undone.
  if (!cargada || (etiquetas.size === 0 && seccionesEtiquetas(arbol).length === 0)) return null
  const abrir = async () => {
    if (!angosta) return lista.alternarMenuEtiquetas()
    const elegidas = await abrirModal<EtiquetasElegidas>(cerrar => (
      <PanelFiltroEtiquetas inicial={etiquetas} departamento={nombreDepartamento} cerrar={cerrar} />
    ))
    // Dismissing the panel gives undefined and changes nothing; an empty Map is truthy, so
    // applying no tags clears the filter.
    if (elegidas) lista.fijarEtiquetas(elegidas)
  }
  return (
    <FichaFiltro
      etiqueta="Etiquetas"
      icono="sell_outlined"
      cuenta={etiquetas.size || undefined}
      activo={etiquetas.size > 0}
      alCambiar={abrir}
    />
  )
})
