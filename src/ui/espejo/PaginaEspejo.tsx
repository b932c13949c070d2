/*
 * Draws the page that shows the kit, one group of pieces at a time, in the light or dark theme.
 * The address decides what is shown first; the header then offers a link for each group and a
 * switch for the theme. The links load the page anew and carry the current theme along, so it
 * survives a change of group.
 */
import CssBaseline from '@mui/material/CssBaseline'
import { styled, ThemeProvider } from '@mui/material/styles'
import { useState } from 'react'
import '../fuentes.css'
import { Interruptor } from '../Interruptor'
import { temaClaro, temaOscuro } from '../temas'
import { Botones } from './Botones'
import { Campos } from './Campos'
import { Listas } from './Listas'
import { Tablas } from './Tablas'

/** One file a group of pieces; each shows them in all their states. */
const GRUPOS = { botones: Botones, campos: Campos, listas: Listas, tablas: Tablas }
type Grupo = keyof typeof GRUPOS

/**
 * The page is as high as the window and only main scrolls; without its minHeight of 0 it couldn't
 * shrink below its content.
 */
const Pagina = styled('div')(({ theme: { palette } }) => ({
  height: '100dvh',
  display: 'flex',
  flexDirection: 'column',
  '& > header': {
    display: 'flex',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: '4px 16px',
    padding: '4px 16px',
    borderBottom: `1px solid ${palette.divider}`,
  },
  '& > header a': { color: palette.primary.main, padding: '8px 0' },
  '& > header a[aria-current]': { fontWeight: 700, color: palette.text.primary },
  '& > header label': { marginLeft: 'auto' },
  '& > main': { flex: 1, minHeight: 0, overflow: 'auto', padding: 16 },
}))

/** What to show stands in the address: `kit.html?grupo=campos&tema=oscuro`. */
export function PaginaEspejo() {
  const [consulta] = useState(() => new URLSearchParams(location.search))
  // The address gives only the starting value: the switch changes the state and the links, not the
  // address itself.
  const [oscuro, setOscuro] = useState(consulta.get('tema') === 'oscuro')
  const pedido = consulta.get('grupo') ?? 'botones'
  // A missing or unknown group falls back to the buttons: "campos" shows the fields, "mesas" shows
  // Botones.
  const grupo = (pedido in GRUPOS ? pedido : 'botones') as Grupo
  // The capital letter makes JSX take it for a component. It may share its name with the type, as
  // types and values live apart.
  const Grupo = GRUPOS[grupo]
  return (
    <ThemeProvider theme={oscuro ? temaOscuro() : temaClaro()}>
      <CssBaseline />
      <Pagina>
        <header>
          {Object.keys(GRUPOS).map(otro => (
            <a
              key={otro}
              href={`?grupo=${otro}&tema=${oscuro ? 'oscuro' : 'claro'}`}
              aria-current={otro === grupo ? 'page' : undefined}
            >
              {otro}
            </a>
          ))}
          <Interruptor etiqueta="Tema oscuro" valor={oscuro} alCambiar={setOscuro} />
        </header>
        <main>
          <Grupo />
        </main>
      </Pagina>
    </ThemeProvider>
  )
}
