import { styled } from '@mui/material/styles'
import { useState } from 'react'
import { porTema } from '../porTema'
import { formatearDinero } from '../text/formato'

export interface Barra {
  /** As "12 mar". */
  readonly nombre: string
  /** The same under the bar, as "12". */
  readonly corto: string
  readonly valor: number
}

interface PropsGrafica {
  /** What it shows, for whoever can't see it. */
  etiqueta: string
  barras: readonly Barra[]
}

const ALTO = 150
/** How many of them are named below: more would run into each other on a phone. */
const NOMBRADAS = 8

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
    '& .barras': {
      position: 'relative',
      display: 'flex',
      alignItems: 'stretch',
      height: ALTO,
      gap: 'clamp(1px, 0.4vw, 6px)',
    },
    '& .barras > span': { position: 'relative', flex: '1 1 0', minWidth: 0 },
    // One control over all of them: a single day's bar is too thin for a finger.
    '& .barras input': {
      position: 'absolute',
      inset: 0,
      width: '100%',
      height: '100%',
      margin: 0,
      opacity: 0,
      cursor: 'pointer',
      touchAction: 'pan-y',
    },
    '& .barras:has(:focus-visible)': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: 2 },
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
    '& .pie': { position: 'relative', height: 20, marginTop: 5, fontSize: 13, color: palette.text.secondary },
    '& .pie > span': { position: 'absolute', transform: 'translateX(-50%)', whiteSpace: 'nowrap' },
    '& .cero': {
      position: 'absolute',
      left: 0,
      right: 0,
      borderTop: `1px solid ${palette.marca.contorno}`,
    },
  })),
)

const barraEn = (parte: number, cuantas: number): number =>
  Math.min(Math.max(Math.floor(parte * cuantas), 0), cuantas - 1)

/** Amounts side by side, losses below the line; pointer, finger and arrow keys lead along them, and the one they are at tells its figure. */
export function GraficaBarras({ etiqueta, barras }: PropsGrafica) {
  const [vista, setVista] = useState<number>()
  const [maximo, minimo] = [
    Math.max(0, ...barras.map(({ valor }) => valor)),
    Math.min(0, ...barras.map(({ valor }) => valor)),
  ]
  const total = maximo - minimo
  // Where nothing was earned nor lost the line lies at the bottom.
  const cero = total ? (maximo / total) * 100 : 100
  const cual = vista ?? barras.length - 1
  const dicha = barras[cual]
  const paso = Math.ceil(barras.length / NOMBRADAS)
  return (
    <Marco>
      <figcaption className="dicho">
        <span>{dicha?.nombre}</span>
        <strong>{dicha && formatearDinero(dicha.valor)}</strong>
      </figcaption>
      <div className="barras">
        {barras.map(({ nombre, valor }, i) => (
          <span key={nombre} className={`${valor < 0 ? 'pierde' : ''}${i === cual ? ' vista' : ''}`}>
            <i
              style={{
                top: `${valor < 0 ? cero : cero - (valor / total) * 100}%`,
                // One that is nearly nothing can still be seen.
                height: valor && `max(2px, ${(Math.abs(valor) / total) * 100}%)`,
              }}
            />
          </span>
        ))}
        <input
          type="range"
          aria-label={etiqueta}
          aria-valuetext={dicha && `${dicha.nombre}: ${formatearDinero(dicha.valor)}`}
          max={barras.length - 1}
          value={cual}
          onChange={({ target }) => setVista(Number(target.value))}
          onPointerMove={({ nativeEvent: { offsetX }, currentTarget }) =>
            setVista(barraEn(offsetX / currentTarget.clientWidth, barras.length))
          }
        />
        <div className="cero" style={{ top: `${cero}%` }} />
      </div>
      <div className="pie" aria-hidden="true">
        {barras.map(
          ({ nombre, corto }, i) =>
            i % paso === 0 && (
              <span key={nombre} style={{ left: `${((i + 0.5) / barras.length) * 100}%` }}>
                {corto}
              </span>
            ),
        )}
      </div>
    </Marco>
  )
}
