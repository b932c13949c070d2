import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import type { ControladorListaArticulos } from './ControladorListaArticulos'

const Fila = styled('div')({ display: 'flex', flexWrap: 'wrap', gap: 6 })

interface PropsFichas {
  articulo: Articulo
  lista: ControladorListaArticulos
  alTocar?: () => void
}

/** The tags of a product; a tap leaves only products with that tag in the list, or lets the others back. */
export const FichasEtiquetas = observer(({ articulo, lista, alTocar }: PropsFichas) => {
  const etiquetas = articulo.etiquetas.filter(etiqueta => !etiqueta.oculta)
  return etiquetas.length === 0 ? null : (
    <Fila>
      {etiquetas.map(etiqueta => (
        <FichaFiltro
          key={etiqueta.idEtiqueta}
          etiqueta={etiqueta.nombreEtiqueta}
          activo={lista.etiquetas.has(etiqueta.idEtiqueta)}
          alCambiar={() => {
            lista.alternarEtiqueta(etiqueta, articulo)
            alTocar?.()
          }}
        />
      ))}
    </Fila>
  )
})
