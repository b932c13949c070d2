/*
 * Measures the contrast of the colours in both themes and of the notices. pares gathers each text
 * colour with the surface behind it, and the tests hold text to 4.5 and the outlines of fields to
 * 3.
 */
import type { Theme } from '@mui/material/styles'
import { getContrastRatio } from '@mui/material/styles'
import { describe, expect, it } from 'vitest'
import { temaClaro, temaOscuro } from './temas'
import { SOBRE_TONO, TONOS_AVISO } from './tonos'

/** Text and what it stands on. */
const pares = ({ palette: { primary, error, success, warning, info, text, background, marca } }: Theme) => {
  const superficies = [background.default, background.paper, marca.entrada, marca.campo, marca.dialogo]
  const textos = [
    text.primary,
    text.secondary,
    primary.main,
    error.main,
    success.main,
    warning.main,
    info.main,
  ]
  // Every text on every surface makes 5 × 7 = 35 pairs; the five filled colours and four pairs of
  // marca bring them to 44.
  return [
    ...superficies.flatMap(fondo => textos.map(texto => [texto, fondo] as const)),
    ...[primary, error, success, warning, info].map(color => [color.contrastText, color.main] as const),
    [marca.enSuave, marca.suave],
    [marca.enErrorSuave, marca.errorSuave],
    [marca.etiquetaCampo, marca.campo],
    [marca.etiquetaCampo, marca.entrada],
  ] as const
}

describe.each([
  ['light', temaClaro()],
  ['dark', temaOscuro()],
])('%s theme', (_nombre, tema) => {
  it('has text that everybody can read', () => {
    // The pairs that fall short are kept, so that a failure shows which colours they are.
    const flojos = pares(tema).filter(([texto, fondo]) => getContrastRatio(texto, fondo) < 4.5)
    expect(flojos).toEqual([])
  })

  // A field may stand on a card or in a dialog, so its outline is measured against both.
  it('has fields that can be told from what they stand on', () => {
    const { contornoCampo, dialogo } = tema.palette.marca
    expect(getContrastRatio(contornoCampo, tema.palette.background.paper)).toBeGreaterThanOrEqual(3)
    expect(getContrastRatio(contornoCampo, dialogo)).toBeGreaterThanOrEqual(3)
  })
})

// These tones come from no theme, so one pass is enough.
it('has dark words on the button of every notice', () => {
  for (const { color } of Object.values(TONOS_AVISO))
    expect(getContrastRatio(SOBRE_TONO, color)).toBeGreaterThanOrEqual(4.5)
})
