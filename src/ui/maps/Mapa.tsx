import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { plataforma } from '#platform/Plataforma'
import { BotonIcono } from '../fields/BotonIcono'
import { porTema } from '../porTema'
import { vistaPerezosa } from '../vistaPerezosa'
import type { LineaMapa, MarcaMapa } from './dibujos'
import type { Punto } from './lugar'
import type { MandoMapa } from './MandoMapa'

const LienzoMapa = vistaPerezosa(async () => (await import('./LienzoMapa')).LienzoMapa, { deFondo: true })

export interface PropsMapa {
  mando: MandoMapa
  /** What it shows, for who can't see it. */
  etiqueta: string
  alTocar?: (punto: Punto) => void
  /** Something in the middle stays there while the user comes closer. */
  centrado?: boolean
  /** Nobody moves it. */
  quieto?: boolean
  /** The wheel turns the page on, until somebody is in the map. */
  enFormulario?: boolean
  marcas?: readonly MarcaMapa[]
  /** Below the signs. */
  lineas?: readonly LineaMapa[]
  /** Over the map, in its upper right corner. */
  botones?: ReactNode
  /** Over the map, wherever they place themselves. */
  children?: ReactNode
}

const Marco = styled('div')(
  porTema(({ palette }) => ({
    position: 'relative',
    display: 'flex',
    flex: '1 1 0',
    minHeight: 0,
    overflow: 'hidden',
    // Nothing in a map lies over a dialog or a menu.
    isolation: 'isolate',
    // Names and routes are dark, as on streets: by night too they need light ground where there are none.
    backgroundColor: palette.mode === 'dark' ? '#a9b2ba' : '#e0e0e0',
    color: palette.text.primary,
    '& > .lienzo': { flex: 1, minWidth: 0, zIndex: 0, font: 'inherit', background: 'none' },
    '& > .lienzo:focus-visible': { outline: `3px solid ${palette.marca.acento}`, outlineOffset: -3 },
    '& .marca': {
      position: 'absolute',
      left: '50%',
      display: 'flex',
      flexDirection: 'column',
      alignItems: 'center',
      width: 116,
      transform: 'translateX(-50%)',
      color: '#212121',
      fontFamily: 'inherit',
      lineHeight: 1.15,
      textAlign: 'center',
      textShadow: '0 0 3px #fff, 0 0 3px #fff, 0 0 2px #fff',
    },
    '& .marca > b': { fontSize: 12, fontWeight: 500 },
    '& .marca.resaltada > b': { fontWeight: 800 },
    '& .marca > small': { fontSize: 12 },
    '& > .mandos': {
      position: 'absolute',
      top: 8,
      right: 8,
      zIndex: 1,
      display: 'flex',
      flexDirection: 'column',
      // On a low map they stand in two columns, the second one to the left.
      flexWrap: 'wrap-reverse',
      alignContent: 'flex-start',
      maxHeight: 'calc(100% - 16px)',
      gap: 6,
    },
    '& > .mandos > button': {
      backgroundColor: palette.background.paper,
      borderRadius: 10,
      boxShadow: '0 1px 4px #0005',
    },
    '& > .autor': {
      position: 'absolute',
      right: 0,
      bottom: 0,
      zIndex: 1,
      maxWidth: '100%',
      padding: '1px 6px',
      backgroundColor: '#fffc',
      color: '#333',
      fontSize: 11,
      pointerEvents: 'none',
    },
  })),
)

/** A map of streets; without a service that draws them, plain ground. Fills what it stands in. */
export function Mapa({ botones, children, ...lienzo }: PropsMapa) {
  const { mando } = lienzo
  const { autorMapa } = plataforma().nube.direcciones
  return (
    <Marco>
      <LienzoMapa {...lienzo} />
      {children}
      <div className="mandos">
        {botones}
        <BotonIcono
          icono="add"
          etiqueta="Acercar"
          tamano={22}
          alPresionar={() => mando.mapa?.setZoom(mando.zoom + 1)}
        />
        <BotonIcono
          icono="remove"
          etiqueta="Alejar"
          tamano={22}
          alPresionar={() => mando.mapa?.setZoom(mando.zoom - 1)}
        />
      </div>
      {autorMapa && <small className="autor">{autorMapa}</small>}
    </Marco>
  )
}
