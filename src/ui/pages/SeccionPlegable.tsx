/*
 * Draws a card whose head is a button that shows or hides its body. Whether it is open belongs to
 * the caller: `expandida` comes in, a press calls `alAlternar`, and the card changes once it is
 * rendered with the new value. The press also leaves a mark in a ref, which the end of the opening
 * animation reads to decide whether to scroll the card into view.
 */
import ButtonBase from '@mui/material/ButtonBase'
import Card from '@mui/material/Card'
import Collapse from '@mui/material/Collapse'
import { styled } from '@mui/material/styles'
import { type ReactNode, useId, useRef } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { Icono } from '../text/Icono'
import { cuerpoSeccion } from './cuerpoSeccion'

interface PropsPlegable {
  titulo: string
  subtitulo?: string
  icono: string
  expandida: boolean
  alAlternar: () => void
  /** Tells in a word what is inside. */
  resumen?: ReactNode
  /**
   * Stands beside the button of the head, not inside it, so a press on a control here doesn't open
   * or close the section.
   */
  extra?: ReactNode
  children?: ReactNode
}

/**
 * The arrow turns by the `aria-expanded` of the button, so what is seen and what a screen reader
 * is told can't differ.
 */
const Marco = styled(Card)(({ theme: { palette } }) => ({
  flexShrink: 0,
  '& .cabeza': { display: 'flex', alignItems: 'center', gap: 4, paddingRight: 16 },
  '& .boton': {
    flex: '1 1 0',
    minWidth: 0,
    gap: 10,
    padding: '12px 0 12px 16px',
    justifyContent: 'start',
    textAlign: 'start',
    borderRadius: 'inherit',
    '&.Mui-focusVisible': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: -3 },
  },
  '& .signo': { color: palette.primary.main },
  '& .textos': { flex: '1 1 0', minWidth: 0 },
  '& .titulo': { fontSize: 15, fontWeight: 700 },
  '& .subtitulo': { fontSize: 13, color: palette.text.secondary },
  '& .resumen': { flexShrink: 1, minWidth: 0, marginLeft: 8 },
  '& .flecha': { marginLeft: 4, color: palette.text.secondary, transition: 'transform 180ms' },
  '& .boton[aria-expanded=true] .flecha': { transform: 'rotate(180deg)' },
  '& .cuerpo': {
    borderTop: `1px solid ${palette.divider}`,
    padding: 16,
    ...cuerpoSeccion,
  },
})) as typeof Card

/** A section that opens and closes by its head. */
export function SeccionPlegable({
  titulo,
  subtitulo,
  icono,
  expandida,
  alAlternar,
  resumen,
  extra,
  children,
}: PropsPlegable) {
  const id = useId()
  // A ref, since marking it needs no render. It starts as false, so a section that its page opens
  // before any press doesn't move the page.
  const porSuCabeza = useRef(false)
  return (
    <Marco component="section">
      <div className="cabeza">
        <ButtonBase
          {...marca('tarjeta', titulo, icono)}
          className="boton"
          aria-expanded={expandida}
          aria-controls={id}
          onClick={() => {
            // Set on closing as well; only `onEntered` reads it, and that runs after an opening.
            porSuCabeza.current = true
            alAlternar()
          }}
        >
          <Icono nombre={icono} tamano={18} className="signo" />
          <span className="textos">
            <div className="titulo">{titulo}</div>
            {subtitulo && <div className="subtitulo">{subtitulo}</div>}
          </span>
          {resumen && <span className="resumen">{resumen}</span>}
          <Icono nombre="keyboard_arrow_down" className="flecha" />
        </ButtonBase>
        {extra}
      </div>
      <Collapse
        in={expandida}
        id={id}
        timeout={180}
        unmountOnExit
        onEntered={cuerpo => {
          // At the foot of a page it would open out of sight; a page that opens it by itself begins at its top.
          if (porSuCabeza.current)
            cuerpo.parentElement?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
        }}
      >
        <div className="cuerpo">{children}</div>
      </Collapse>
    </Marco>
  )
}
