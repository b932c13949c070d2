/*
 * Draws the toolbar of a Quill editor and turns its buttons into changes of format. One hook keeps
 * a copy of the formats at the selection, renewed when the editor changes and after the bar's own
 * changes. The buttons read that copy to light up and to decide whether a press sets a format or
 * takes it away. Colour, heading and link first ask in a dialog, where `undefined` for an answer
 * leaves the text as it is. Changes are made as 'user', and in the formats `false` means removal.
 */
import { styled } from '@mui/material/styles'
import type Quill from 'quill'
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react'
import { elegirOpcion, ingresarTexto } from '../dialogs/dialogos'
import { BotonIcono } from '../fields/BotonIcono'
import { DE_LETRA, DE_LINEA, enlaceValido } from './Documento'

interface BotonFormato {
  icono: string
  etiqueta: string
  formato: string
  /** What it sets; a format without values is on or off. */
  valor?: unknown
}

const LETRA: BotonFormato[] = [
  { icono: 'format_bold', etiqueta: 'Negrita (Ctrl+B)', formato: 'bold' },
  { icono: 'format_italic', etiqueta: 'Cursiva (Ctrl+I)', formato: 'italic' },
  { icono: 'format_underlined', etiqueta: 'Subrayado (Ctrl+U)', formato: 'underline' },
  { icono: 'strikethrough_s', etiqueta: 'Tachado', formato: 'strike' },
  { icono: 'code', etiqueta: 'Código', formato: 'code' },
]
/**
 * Left is the lack of any alignment, hence `false`: its button lights up where the text has no
 * `align`, and pressing it removes whichever is set.
 */
const ALINEACION: BotonFormato[] = [
  { icono: 'format_align_left', etiqueta: 'A la izquierda', formato: 'align', valor: false },
  { icono: 'format_align_center', etiqueta: 'Centrar', formato: 'align', valor: 'center' },
  { icono: 'format_align_right', etiqueta: 'A la derecha', formato: 'align', valor: 'right' },
  { icono: 'format_align_justify', etiqueta: 'Justificar', formato: 'align', valor: 'justify' },
]
const LISTAS: BotonFormato[] = [
  { icono: 'format_list_numbered', etiqueta: 'Lista numerada', formato: 'list', valor: 'ordered' },
  { icono: 'format_list_bulleted', etiqueta: 'Lista', formato: 'list', valor: 'bullet' },
  { icono: 'checklist', etiqueta: 'Lista por marcar', formato: 'list', valor: 'unchecked' },
  { icono: 'format_quote', etiqueta: 'Cita', formato: 'blockquote' },
]
const COLORES = {
  Negro: '',
  Rojo: '#c62828',
  Naranja: '#e65100',
  Verde: '#2e7d32',
  Azul: '#1565c0',
  Gris: '#616161',
}

const Barra = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  '& button': { padding: 6 },
  '@media (pointer: coarse)': { '& button': { minWidth: 40, minHeight: 40 } },
  '& hr': { width: 1, height: 20, margin: '0 4px', border: 0, background: palette.divider },
}))

/** One stop for Tab: within the bar the arrows lead from button to button. */
function moverFoco(evento: KeyboardEvent<HTMLElement>) {
  const salto = { ArrowRight: 1, ArrowLeft: -1 }[evento.key]
  if (!salto) return
  evento.preventDefault()
  const botones = [...evento.currentTarget.querySelectorAll<HTMLElement>('button')]
  // The row closes into a ring. From the first button to the left, (0 - 1) % n is -1, which `at`
  // reads as the last; from the last to the right, n % n is 0, the first.
  botones.at((botones.indexOf(document.activeElement as HTMLElement) + salto) % botones.length)?.focus()
}

const sinNada = (formatos: readonly string[]) => Object.fromEntries(formatos.map(uno => [uno, false]))

/** All of the link in which the cursor stands. */
function tramoDe(quill: Quill, lugar: number, url: string) {
  // Looks at the one character at `i`. In "ver sitio hoy" with "sitio" linked and the cursor at 6,
  // the loops below stop at 4 and 9, which gives index 4 and length 5. A neighbouring link to
  // another address ends the stretch.
  const esSuya = (i: number) => quill.getFormat(i, 1).link === url
  let [desde, hasta] = [lugar, lugar]
  while (desde > 0 && esSuya(desde - 1)) desde--
  while (hasta < quill.getLength() && esSuya(hasta)) hasta++
  return { index: desde, length: hasta - desde }
}

/** How the marked text looks, and what changes it. */
function useFormato(quill: Quill) {
  const [formato, setFormato] = useState<Record<string, unknown>>({})
  useEffect(() => {
    const alDia = () => {
      // `getFormat()` without a range puts the focus into the editor to learn the selection.
      // Without this check, a change made while another field has the focus would pull the cursor
      // away from it.
      if (quill.hasFocus()) setFormato(quill.getFormat())
    }
    quill.on('editor-change', alDia)
    return () => void quill.off('editor-change', alDia)
  }, [quill])

  // A button or a dialog may hold the focus by now, and Quill formats only what is selected in it,
  // so the focus goes back first. The copy is read again at the end, so that the buttons show the
  // result at once.
  const poner = (nombre: string, valor: unknown) => {
    quill.focus()
    quill.format(nombre, valor, 'user')
    setFormato(quill.getFormat())
  }
  const elegirColor = async () => {
    const opciones = Object.entries(COLORES).map(([etiqueta, valor]) => ({ etiqueta, valor }))
    const color = await elegirOpcion('Color del texto', opciones, (formato.color as string) ?? '')
    if (color !== undefined) poner('color', color || false)
  }
  const elegirTitulo = async () => {
    const opciones = [0, 1, 2, 3].map(n => ({ valor: n, etiqueta: n ? `Título ${n}` : 'Texto normal' }))
    const nivel = await elegirOpcion('Estilo', opciones, Number(formato.header ?? 0))
    // Level 0 is normal text and becomes `false`, which removes the heading; 2 stays 2.
    if (nivel !== undefined) poner('header', nivel || false)
  }
  const enlazar = async () => {
    // Taken before the dialog opens, because the dialog takes the focus. The same range is
    // selected again once it has answered.
    const marcado = quill.getSelection(true)
    const { link } = quill.getFormat(marcado)
    const actual = typeof link === 'string' ? link : ''
    const escrito = await ingresarTexto({
      titulo: 'Enlace',
      pista: 'https://',
      tipo: 'web',
      inicial: actual,
      // An empty field passes, since emptying it is how a link is removed: `direccion` then gives
      // `undefined`, which ends up as `false`.
      validar: texto =>
        texto && !direccion(texto) ? 'Escribe una dirección como https://ejemplo.mx' : undefined,
    })
    if (escrito === undefined) return
    quill.setSelection(marcado)
    const url = direccion(escrito)
    if (actual && marcado.length === 0) {
      const { index, length } = tramoDe(quill, marcado.index, actual)
      quill.formatText(index, length, 'link', url ?? false, 'user')
    } else if (url && marcado.length === 0) quill.insertText(marcado.index, escrito, 'link', url, 'user')
    else poner('link', url ?? false)
  }

  /** The editor's own way takes pictures away, too. */
  const limpiar = () => {
    const { index, length } = quill.getSelection(true)
    // Over a length of 0 `formatText` would change nothing, so with a bare cursor the formats are
    // switched off one by one for the letters typed next.
    if (length) quill.formatText(index, length, sinNada(DE_LETRA), 'user')
    else for (const uno of DE_LETRA) quill.format(uno, false, 'user')
    // Formats of lines belong to whole lines, so even a bare cursor clears the line it stands in.
    quill.formatLine(index, length, sinNada(DE_LINEA), 'user')
    setFormato(quill.getFormat())
  }

  return { formato, poner, elegirColor, elegirTitulo, enlazar, limpiar }
}

interface PropsBarra {
  quill: Quill
  /** What puts pictures into the text. */
  imagenes?: ReactNode
  /** More buttons, behind all others. */
  children?: ReactNode
}

/** How the marked text looks, and what the buttons make of it. */
export function BarraFormato({ quill, imagenes, children }: PropsBarra) {
  const { formato, poner, elegirColor, elegirTitulo, enlazar, limpiar } = useFormato(quill)
  const barra = useRef<HTMLDivElement>(null)
  useEffect(() => {
    // Only the first button can be reached by Tab; the others keep -1, which still lets
    // `moverFoco` focus them. Buttons handed in from outside count too if they are there when the
    // bar mounts.
    for (const [i, uno] of barra.current!.querySelectorAll('button').entries()) uno.tabIndex = i ? -1 : 0
  }, [])
  // A format that is absent counts as `false`, and one without values is compared with `true`.
  // With 'center' set, pressing Centrar again removes it, while pressing the button for 'right'
  // replaces it.
  const boton = ({ icono, etiqueta, formato: nombre, valor = true }: BotonFormato) => (
    <BotonIcono
      key={etiqueta}
      icono={icono}
      etiqueta={etiqueta}
      tamano={20}
      encendido={(formato[nombre] ?? false) === valor}
      alPresionar={() => poner(nombre, formato[nombre] === valor ? false : valor)}
    />
  )
  return (
    <Barra ref={barra} role="toolbar" aria-label="Formato" onKeyDown={moverFoco}>
      <BotonIcono icono="undo" etiqueta="Deshacer" tamano={20} alPresionar={() => quill.history.undo()} />
      <BotonIcono icono="redo" etiqueta="Rehacer" tamano={20} alPresionar={() => quill.history.redo()} />
      <hr />
      {LETRA.map(boton)}
      <BotonIcono
        icono="format_color_text"
        etiqueta="Color del texto"
        tamano={20}
        alPresionar={elegirColor}
      />
      <BotonIcono icono="format_clear" etiqueta="Quitar formato" tamano={20} alPresionar={limpiar} />
      {imagenes}
      <hr />
      {ALINEACION.map(boton)}
      <BotonIcono icono="title" etiqueta="Título" tamano={20} alPresionar={elegirTitulo} />
      <hr />
      {LISTAS.map(boton)}
      <BotonIcono
        icono="format_indent_increase"
        etiqueta="Más sangría"
        tamano={20}
        alPresionar={() => poner('indent', '+1')}
      />
      <BotonIcono
        icono="format_indent_decrease"
        etiqueta="Menos sangría"
        tamano={20}
        alPresionar={() => poner('indent', '-1')}
      />
      <hr />
      <BotonIcono
        icono="link"
        etiqueta="Enlace"
        tamano={20}
        encendido={Boolean(formato.link)}
        alPresionar={enlazar}
      />
      {children}
    </Barra>
  )
}

const direccion = (texto: string) =>
  enlaceValido(texto) ?? (/^[\w-]+(\.[\w-]+)+/.test(texto.trim()) ? `https://${texto.trim()}` : undefined)
