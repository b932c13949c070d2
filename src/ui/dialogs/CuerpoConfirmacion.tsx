/*
 * Draws the body of a confirmation: an icon in a round medal, an optional title, the message and
 * an optional list of details. It holds no state and no buttons. The one switch, `destructiva`,
 * puts a class on the card, and the colours follow from there through CSS variables.
 */
import Card from '@mui/material/Card'
import { styled } from '@mui/material/styles'
import { Icono } from '../text/Icono'

interface PropsConfirmacion {
  mensaje: string
  icono: string
  titulo?: string
  /**
   * Each text is also the React key of its row, so no two may be the same. An empty list draws no
   * `ul`, just as a missing one does.
   */
  detalles?: readonly string[]
  /**
   * Besides the colours, it changes the icon before each detail from a check mark to a warning.
   */
  destructiva?: boolean
}

/**
 * Medal and row icons read their colours from `--suave` and `--sobre`, so `.destructiva` need only
 * set the variables anew. The gap alone keeps the parts apart, which is why headings, paragraphs
 * and lists lose their own margins.
 */
const Marco = styled(Card)(({ theme: { palette } }) => ({
  maxWidth: 560,
  margin: '12px auto 0',
  padding: '28px 20px 24px',
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  gap: 12,
  textAlign: 'center',
  '--acento': palette.marca.acento,
  '--suave': palette.marca.suave,
  '--sobre': palette.marca.enSuave,
  '&.destructiva': {
    '--acento': palette.error.main,
    '--suave': palette.marca.errorSuave,
    '--sobre': palette.marca.enErrorSuave,
  },
  '& .medalla': {
    display: 'grid',
    placeItems: 'center',
    width: 72,
    height: 72,
    borderRadius: '50%',
    background: 'var(--suave)',
    color: 'var(--sobre)',
    boxShadow: '0 6px 18px color-mix(in srgb, var(--acento) 24%, transparent)',
  },
  '& h2, & p, & ul': { margin: 0 },
  '& h2': { fontSize: 18, lineHeight: 1.3 },
  '& p': { fontSize: 15.5, whiteSpace: 'pre-line', overflowWrap: 'anywhere' },
  '& ul': { listStyle: 'none', padding: 0, alignSelf: 'stretch', textAlign: 'start' },
  '& li': { display: 'flex', alignItems: 'center', gap: 12, padding: '5px 0' },
  '& li span': {
    display: 'grid',
    placeItems: 'center',
    width: 28,
    height: 28,
    borderRadius: 8,
    background: 'var(--suave)',
    color: 'var(--sobre)',
  },
}))

/** What is asked, and what it will bring about. */
export const CuerpoConfirmacion = ({
  mensaje,
  icono,
  titulo,
  detalles = [],
  destructiva,
}: PropsConfirmacion) => (
  <Marco className={destructiva ? 'destructiva' : undefined}>
    <div className="medalla">
      <Icono nombre={icono} tamano={34} />
    </div>
    {titulo && <h2>{titulo}</h2>}
    <p>{mensaje}</p>
    {detalles.length > 0 && (
      <ul>
        {detalles.map(detalle => (
          <li key={detalle}>
            <span>
              <Icono nombre={destructiva ? 'warning_amber_rounded' : 'check_rounded'} tamano={17} />
            </span>
            {detalle}
          </li>
        ))}
      </ul>
    )}
  </Marco>
)
