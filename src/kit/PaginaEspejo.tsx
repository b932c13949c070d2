/*
 * Shows either one group of pieces under an index of links, or one whole page alone in the window,
 * as the query string says. The query is read once on mount, and the links are plain anchors, so
 * following one loads the document again with a new query. The theme wraps both views, and so do
 * the layers for dialogs and notices, which stand beside the content and not inside it. The theme
 * switch changes state without touching the address, but the links carry its current value on to
 * the next load.
 */
import CssBaseline from '@mui/material/CssBaseline'
import { styled, ThemeProvider } from '@mui/material/styles'
import { useState } from 'react'
import { ContextoEntrada } from '#nav/routes/pagina'
import { CapaAvisos } from '#ui/dialogs/CapaAvisos'
import '#ui/fuentes.css'
import { Emergentes } from '#ui/dialogs/Emergentes'
import { Interruptor } from '#ui/fields/Interruptor'
import { temaClaro, temaOscuro } from '#ui/temas'
import { Botones } from './Botones'
import { Campos } from './Campos'
import { Clientes } from './Clientes'
import { Dialogos } from './Dialogos'
import { Imagenes } from './Imagenes'
import { Listas } from './Listas'
import { Mapas } from './Mapas'
import { Medidas } from './Medidas'
import { PAGINAS } from './Paginas'
import { pagina } from './pagina'
import { Tablas } from './Tablas'
import { Textos } from './Textos'

/** One file a group of pieces; each shows them in all their states. */
const GRUPOS = {
  botones: Botones,
  campos: Campos,
  clientes: Clientes,
  listas: Listas,
  tablas: Tablas,
  dialogos: Dialogos,
  imagenes: Imagenes,
  textos: Textos,
  mapas: Mapas,
  medidas: Medidas,
}
/**
 * Derived from the table, so a new group needs just its entry there: the link and the type follow.
 */
type Grupo = keyof typeof GRUPOS

/**
 * The frame is as tall as the window and only the group scrolls, which keeps the index in view.
 * The minHeight of 0 lets the group be smaller than its content, and pieces with a height of 100%
 * get a bounded box to fill.
 */
const Pagina = styled('div')(({ theme: { palette } }) => ({
  height: '100dvh',
  display: 'flex',
  flexDirection: 'column',
  '& > .indice': {
    display: 'flex',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: '4px 16px',
    padding: '4px 16px',
    borderBottom: `1px solid ${palette.divider}`,
  },
  '& > .indice a': { color: palette.primary.main, padding: '8px 0' },
  '& > .indice a[aria-current]': { fontWeight: 700, color: palette.text.primary },
  '& > .indice label': { marginLeft: 'auto' },
  '& > .grupo': { flex: 1, minHeight: 0, overflow: 'auto', padding: 16 },
}))

/** What to show stands in the address: `kit.html?grupo=campos&tema=oscuro`, `kit.html?pagina=ajustes`. */
export function PaginaEspejo() {
  // Kept in state so that the query is parsed once, not on every render.
  const [consulta] = useState(() => new URLSearchParams(location.search))
  // Only the exact word 'oscuro' starts dark; a missing or different value starts light.
  const [oscuro, setOscuro] = useState(consulta.get('tema') === 'oscuro')
  const pedido = consulta.get('grupo') ?? 'botones'
  // A group that is not in the table falls back to 'botones', so ?grupo=nada shows the buttons and
  // marks their link as the current one.
  const grupo = (pedido in GRUPOS ? pedido : 'botones') as Grupo
  const Grupo = GRUPOS[grupo]
  // Without a pagina in the query, get returns null, the lookup finds nothing and the index is
  // shown. With a known one the page wins, even if a grupo is given too. The capital letter makes
  // JSX treat it as a component and not as an HTML tag.
  const Sola = PAGINAS[consulta.get('pagina') as keyof typeof PAGINAS]
  return (
    <ThemeProvider theme={oscuro ? temaOscuro() : temaClaro()}>
      <CssBaseline />
      <Emergentes />
      <CapaAvisos />
      <Pagina>
        {Sola ? (
          <ContextoEntrada value={pagina}>
            <Sola />
          </ContextoEntrada>
        ) : (
          <>
            <header className="indice">
              {Object.keys(GRUPOS).map(otro => (
                <a
                  key={otro}
                  href={`?grupo=${otro}&tema=${oscuro ? 'oscuro' : 'claro'}`}
                  aria-current={otro === grupo ? 'page' : undefined}
                >
                  {otro}
                </a>
              ))}
              {Object.keys(PAGINAS).map(pagina => (
                <a key={pagina} href={`?pagina=${pagina}&tema=${oscuro ? 'oscuro' : 'claro'}`}>
                  {pagina}
                </a>
              ))}
              <Interruptor etiqueta="Tema oscuro" valor={oscuro} alCambiar={setOscuro} />
            </header>
            <main className="grupo">
              <Grupo />
            </main>
          </>
        )}
      </Pagina>
    </ThemeProvider>
  )
}
