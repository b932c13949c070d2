import { styled, useTheme } from '@mui/material/styles'
import { Tira } from '#ui/lists/BarraFiltros'
import { Icono } from '#ui/text/Icono'
import { NIVELES, type NivelArbol } from '../NodoTaxonomia'
import { DENTRO_DE, TEXTOS } from '../textosTaxonomia'

/** The colour that marks a level in the theme of now. */
export function useColorNivel(): (nivel: NivelArbol) => string {
  const noche = useTheme().palette.mode === 'dark'
  return nivel => TEXTOS[nivel].color[noche ? 1 : 0]
}

const Marco = styled(Tira)({
  minHeight: 28,
  '& > span': { display: 'flex', alignItems: 'center', gap: 4, fontWeight: 600 },
})

/** What hangs in what, each level as it is marked in the tree. */
export function LeyendaNiveles() {
  const colorDe = useColorNivel()
  return (
    <Marco role="note" aria-label="Niveles">
      {NIVELES.flatMap((nivel, i) => [
        i > 0 && <Icono key={`tras ${nivel}`} nombre="chevron_right" tamano={16} />,
        <span key={nivel} title={DENTRO_DE[nivel]} style={{ color: colorDe(nivel) }}>
          <Icono nombre={TEXTOS[nivel].icono} tamano={16} />
          {TEXTOS[nivel].etiqueta}
        </span>,
      ])}
    </Marco>
  )
}
