import { css, type SerializedStyles } from '@emotion/react'
import type { CSSObject, Theme } from '@mui/material/styles'

/**
 * The style of a piece that lists show by the hundred: worked out once for each theme, not for each piece.
 *
 *     const Ficha = styled('span')(porTema(({ palette }) => ({ color: palette.text.secondary })))
 */
export function porTema(hacer: (tema: Theme) => CSSObject) {
  const hechos = new WeakMap<Theme, SerializedStyles>()
  return ({ theme }: { theme: Theme }): SerializedStyles => {
    const hecho = hechos.get(theme) ?? css(hacer(theme) as Parameters<typeof css>[0])
    hechos.set(theme, hecho)
    return hecho
  }
}
