/*
 * Two chips toggle independently while the parent owns both flags: a tap reports the pair, with
 * the touched flag's new value and the other one as it was received.
 */
import { styled } from '@mui/material/styles'
import { FichaFiltro } from '#ui/lists/FichaFiltro'

const Fila = styled('div')({ display: 'flex', flexShrink: 0, gap: 8 })

interface PropsFiltro {
  bascula: boolean
  perecedero: boolean
  alCambiar: (bascula: boolean, perecedero: boolean) => unknown
}

export const FiltroBasculaPerecedero = ({ bascula, perecedero, alCambiar }: PropsFiltro) => (
  <Fila>
    <FichaFiltro etiqueta="Báscula" activo={bascula} alCambiar={valor => alCambiar(valor, perecedero)} />
    <FichaFiltro etiqueta="Perecedero" activo={perecedero} alCambiar={valor => alCambiar(bascula, valor)} />
  </Fila>
)
