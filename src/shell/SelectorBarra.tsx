import { styled } from '@mui/material/styles'
import { useState } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { pista } from '#ui/pistas'
import { Icono } from '#ui/text/Icono'
import { vistaPerezosa } from '#ui/vistaPerezosa'

const MenuFlotante = vistaPerezosa(async () => (await import('#ui/dialogs/MenuFlotante')).MenuFlotante)

interface PropsSelector<V> {
  /** What it changes: "Cambiar empresa". */
  etiqueta: string
  icono: string
  opciones: readonly { valor: V; nombre: string }[]
  actual: V
  alElegir: (valor: V) => unknown
}

const LETRAS = 18

const recortarNombre = (nombre: string) => (nombre.length > LETRAS ? `${nombre.slice(0, LETRAS)}…` : nombre)

const Ficha = styled('button')(({ theme: { palette } }) => ({
  display: 'flex',
  alignItems: 'center',
  gap: 5,
  minHeight: 32,
  padding: '3px 6px 3px 9px',
  border: `1px solid ${palette.marca.contorno}`,
  borderRadius: 20,
  background: palette.background.paper,
  color: palette.text.primary,
  fontSize: 13,
  fontWeight: 600,
  whiteSpace: 'nowrap',
  '&:focus-visible': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: 1 },
  '@media (pointer: coarse)': { minHeight: 44 },
}))

/** A small choice in the top bar. With a single option there is nothing to choose, and nothing shows. */
export function SelectorBarra<V extends string | number>({
  etiqueta,
  icono,
  opciones,
  actual,
  alElegir,
}: PropsSelector<V>) {
  const [ancla, setAncla] = useState<HTMLElement>()
  if (opciones.length < 2) return null
  const elegida = opciones.find(({ valor }) => valor === actual) ?? opciones[0]!
  return (
    <>
      <Ficha
        type="button"
        {...marca('desplegable', etiqueta, icono)}
        {...pista(etiqueta)}
        aria-label={`${etiqueta}: ${elegida.nombre}`}
        aria-haspopup="menu"
        onClick={evento => setAncla(evento.currentTarget)}
      >
        <Icono nombre={icono} tamano={16} />
        {recortarNombre(elegida.nombre)}
        <Icono nombre="arrow_drop_down" tamano={18} />
      </Ficha>
      {ancla && (
        <MenuFlotante
          lugar={ancla}
          cerrar={() => setAncla(undefined)}
          opciones={opciones.map(({ valor, nombre }) => {
            const esta = valor === elegida.valor
            return {
              icono: esta ? 'radio_button_checked' : 'radio_button_unchecked',
              etiqueta: nombre,
              elegida: esta,
              alPresionar: () => (valor === actual ? undefined : alElegir(valor)),
            }
          })}
        />
      )}
    </>
  )
}
