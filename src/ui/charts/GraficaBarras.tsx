import { styled } from '@mui/material/styles'
import { useState } from 'react'
import { porTema } from '../porTema'
import { formatearDinero } from '../text/formato'

interface Barra {
  /** As "12 mar". */
  readonly nombre: string
  readonly valor: number
}

interface PropsGrafica {
  /** What it shows, for whoever can't see it. */
  etiqueta: string
  barras: readonly Barra[]
  alto?: number
}

const Marco = styled('figure')(
  porTema(({ palette }) => ({
    margin: 0,
    '& .dicho': {
      display: 'flex',
      justifyContent: 'space-between',
      gap: 12,
      minHeight: 22,
      fontSize: 13,
      color: palette.text.secondary,
    },
    '& .dicho strong': { color: palette.text.primary, fontVariantNumeric: 'tabular-nums' },
    '& .barras': { display: 'flex', alignItems: 'stretch', gap: 'clamp(1px, 0.4vw, 6px)' },
    '& button': {
      position: 'relative',
      flex: '1 1 0',
      minWidth: 0,
      padding: 0,
      border: 0,
      background: 'none',
      cursor: 'pointer',
    },
    '& button:focus-visible': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: 1 },
    '& i': {
      position: 'absolute',
      left: 0,
      right: 0,
      maxWidth: 28,
      margin: '0 auto',
      borderRadius: '3px 3px 0 0',
      background: palette.marca.acento,
      opacity: 0.75,
    },
    '& .pierde i': { borderRadius: '0 0 3px 3px', background: palette.error.main },
    '& .vista i': { opacity: 1 },
    '& .cero': { position: 'relative', borderTop: `1px solid ${palette.marca.contorno}` },
  })),
)

/** Amounts side by side, losses below the line; the one under the pointer, the finger or the keyboard tells its figure. */
export function GraficaBarras({ etiqueta, barras, alto = 180 }: PropsGrafica) {
  const [vista, setVista] = useState<number>()
  const [maximo, minimo] = [
    Math.max(0, ...barras.map(({ valor }) => valor)),
    Math.min(0, ...barras.map(({ valor }) => valor)),
  ]
  const total = maximo - minimo || 1
  const cero = (maximo / total) * 100
  const dicha = barras[vista ?? barras.length - 1]
  return (
    <Marco aria-label={etiqueta}>
      <figcaption className="dicho">
        <span>{dicha?.nombre}</span>
        <strong>{dicha && formatearDinero(dicha.valor)}</strong>
      </figcaption>
      <div className="barras" style={{ height: alto }}>
        {barras.map(({ nombre, valor }, i) => (
          <button
            key={nombre}
            type="button"
            aria-label={`${nombre}: ${formatearDinero(valor)}`}
            className={`${valor < 0 ? 'pierde' : ''}${i === vista ? ' vista' : ''}`}
            onPointerEnter={() => setVista(i)}
            onFocus={() => setVista(i)}
            onClick={() => setVista(i)}
          >
            <i
              style={{
                top: `${valor < 0 ? cero : cero - (valor / total) * 100}%`,
                // One that is nearly nothing can still be seen.
                height: valor && `max(2px, ${(Math.abs(valor) / total) * 100}%)`,
              }}
            />
          </button>
        ))}
      </div>
      <div className="cero" style={{ top: `${-alto * (1 - cero / 100)}px` }} />
    </Marco>
  )
}
