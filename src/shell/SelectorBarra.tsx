import { styled } from '@mui/material/styles'
import { useState } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { MenuFlotante } from '#ui/dialogs/MenuMasOpciones'
import { usePantallaAncha } from '#ui/pantalla'
import { pista } from '#ui/pistas'
import { Icono } from '#ui/text/Icono'

interface PropsSelector<V> {
  /** What it changes: "Cambiar empresa". */
  etiqueta: string
  icono: string
  opciones: readonly { valor: V; nombre: string }[]
  actual: V
  alElegir: (valor: V) => unknown
}

/** So long a name stands there whole … */
const CABEN = { ancha: 37, angosta: 18 }
/** … and of a longer one so much. */
const LETRAS = 18

/** How many words of this name say no more than the other one does; its last always counts. */
function palabrasComunes(nombre: string, otro: string): number {
  const [suyas, ajenas] = [nombre.split(' '), otro.split(' ')]
  const distinta = suyas.findIndex((palabra, i) => palabra !== ajenas[i])
  return distinta < 0 ? suyas.length - 1 : distinta
}

/** "Sucursal Guadalajara Norte" is "…Norte" beside a "Sucursal Guadalajara Centro": by its beginning nobody could tell. */
export function recortarNombre(nombre: string, caben: number, nombres: readonly string[]): string {
  if (nombre.length <= caben) return nombre
  const inicio = nombre.slice(0, LETRAS)
  const parecidos = nombres.filter(otro => otro !== nombre && otro.startsWith(inicio))
  if (!parecidos.length) return `${inicio}…`
  const comunes = Math.max(...parecidos.map(otro => palabrasComunes(nombre, otro)))
  return `…${nombre.split(' ').slice(comunes).join(' ').slice(0, LETRAS)}`
}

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
  // Its room is worth more to the name of the shop.
  '@media (max-width: 519.95px)': { '& > .icono:first-of-type': { display: 'none' } },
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
  const caben = CABEN[usePantallaAncha() ? 'ancha' : 'angosta']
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
        {recortarNombre(
          elegida.nombre,
          caben,
          opciones.map(({ nombre }) => nombre),
        )}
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
              alPresionar: () => alElegir(valor),
            }
          })}
        />
      )}
    </>
  )
}
