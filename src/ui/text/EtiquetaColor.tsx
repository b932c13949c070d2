import { styled } from '@mui/material/styles'
import { porTema } from '../porTema'
import { Icono } from './Icono'

const Etiqueta = styled('span')(
  porTema(({ palette }) => ({
    display: 'inline-flex',
    alignItems: 'center',
    // Its letters stand on the line of the text around it.
    verticalAlign: 'middle',
    gap: 3,
    padding: '1px 7px 1px 5px',
    borderRadius: 20,
    fontSize: 13,
    fontWeight: 600,
    lineHeight: '18px',
    whiteSpace: 'nowrap',
    backgroundColor: 'color-mix(in srgb, var(--tono) 15%, transparent)',
    // The pure colour is for the sign: as small text nobody could read it.
    color: `color-mix(in srgb, var(--tono) 45%, ${palette.text.primary})`,
    '& .icono': { color: 'var(--tono)' },
  })),
)

interface PropsEtiqueta {
  texto: string
  color: string
  icono: string
  /** All of it, where the text is cut. */
  titulo?: string
  /** Where a line has room for its sign alone: the text is read out. */
  soloSigno?: boolean
  /** Leads to what can be done about it. */
  alPresionar?: () => unknown
}

/** One fact about a record in a tinted pill. */
export const EtiquetaColor = ({ texto, color, icono, titulo, soloSigno, alPresionar }: PropsEtiqueta) => (
  <Etiqueta
    className="etiqueta-color"
    title={soloSigno ? texto : titulo}
    style={{ '--tono': color } as object}
    {...(soloSigno && { role: 'img', 'aria-label': texto })}
    {...(alPresionar && { as: 'button', type: 'button', tabIndex: -1, onClick: () => void alPresionar() })}
  >
    <Icono nombre={icono} tamano={14} />
    {!soloSigno && texto}
  </Etiqueta>
)
