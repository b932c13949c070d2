/*
 * Lets the user pick a colour and hands it back as a number through cerrar. The text of the code
 * is the only thing kept: a swatch writes its digits there just as typing does, and the colour,
 * the pressed swatch and the small preview are all worked out from it on each render.
 * nombreDeColor goes the other way, from a stored number to words for a list.
 */
import { styled } from '@mui/material/styles'
import { useState } from 'react'
import { colorComoHex, colorCss, leerColorArgb } from '#data/settings/colorArgb'
import { marca } from '#nav/keyboard/marcas'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import type { Cerrar } from '#ui/dialogs/preguntas'
import { CampoTexto } from '#ui/fields/CampoTexto'

/**
 * Each hex must be unique and readable by leerColorArgb: it is the key of its button, and its
 * result is used without a check. The names serve as labels for screen readers too, and as what
 * nombreDeColor answers.
 */
const SUGERENCIAS = [
  { hex: 'FFE0E0E0', nombre: 'Gris' },
  { hex: 'FFF8BBD0', nombre: 'Rosa' },
  { hex: 'FF43A047', nombre: 'Verde' },
  { hex: 'FFFFF59D', nombre: 'Amarillo' },
  { hex: 'FFE53935', nombre: 'Rojo' },
  { hex: 'FF6A1B9A', nombre: 'Morado' },
  { hex: 'FFE8F5E9', nombre: 'Verde claro' },
  { hex: 'FFFFFDE7', nombre: 'Crema' },
  { hex: 'FFFFFFFF', nombre: 'Blanco' },
]

/** A colour as people call it, or by its digits. */
export const nombreDeColor = (color: number): string =>
  SUGERENCIAS.find(({ hex }) => leerColorArgb(hex) === color)?.nombre ?? `#${colorComoHex(color).slice(2)}`

/**
 * The preview in the field shares the class of the swatches, but its inline size of 22 wins over
 * both 36 and the 44 for touch.
 */
const Cuerpo = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 12,
  '& .sugerencias': { display: 'flex', flexWrap: 'wrap', gap: 8 },
  '& .muestra': {
    width: 36,
    height: 36,
    padding: 0,
    borderRadius: '50%',
    border: `1px solid ${palette.marca.contornoCampo}`,
    '&[aria-pressed=true]': { outline: `3px solid ${palette.primary.main}`, outlineOffset: 1 },
    '&:focus-visible': { outline: `3px solid ${palette.marca.acento}`, outlineOffset: 2 },
    '@media (pointer: coarse)': { width: 44, height: 44 },
  },
}))

interface PropsColor {
  titulo: string
  /**
   * Also what the field starts with, written out as digits.
   */
  inicial: number
  /**
   * Called with a colour on saving, and with nothing when the dialog is just closed, so the caller
   * can tell the two apart.
   */
  cerrar: Cerrar<number>
}

/** A colour out of a few, or any other by its digits. */
export function DialogoColor({ titulo, inicial, cerrar }: PropsColor) {
  const [texto, setTexto] = useState(colorComoHex(inicial))
  const [error, setError] = useState<string>()
  // undefined while the text is no colour, as it will often be halfway through typing; then the
  // preview is empty and no swatch is pressed.
  const color = leerColorArgb(texto)
  const escribir = (nuevo: string) => {
    setTexto(nuevo)
    // The complaint is about the text as it was on saving, so any change takes it away.
    setError(undefined)
  }
  // An unreadable code keeps the dialog open with the error under the field; only a readable one
  // closes it.
  const guardar = () =>
    color === undefined ? setError('No es un código de color: usa 6 u 8 caracteres') : cerrar(color)
  return (
    <MarcoDialogo
      titulo={titulo}
      icono="palette_outlined"
      cerrar={() => cerrar()}
      cancelar="Cerrar"
      principal={{ etiqueta: 'Guardar', alPresionar: guardar }}
    >
      <Cuerpo>
        <div>Sugerencias</div>
        <div className="sugerencias">
          {SUGERENCIAS.map(({ hex, nombre }) => (
            <button
              key={hex}
              type="button"
              className="muestra"
              {...marca('boton', nombre)}
              aria-label={nombre}
              aria-pressed={leerColorArgb(hex) === color}
              style={{ background: colorCss(leerColorArgb(hex)!) }}
              onClick={() => escribir(hex)}
            />
          ))}
        </div>
        <CampoTexto
          etiqueta="Código del color"
          pista="FFE3F2FD"
          ayuda="6 u 8 caracteres, del 0 al 9 y de la A a la F"
          valor={texto}
          alCambiar={escribir}
          maximo={10}
          error={error}
          mayusculas="todas"
          sinCorreccion
          inicio={
            <span
              className="muestra"
              style={{ width: 22, height: 22, background: color === undefined ? 'none' : colorCss(color) }}
            />
          }
        />
      </Cuerpo>
    </MarcoDialogo>
  )
}
