/*
 * Draws the results held by `Sugerencias` as a listbox, with the progress or message of the AI
 * search above them. The selected row is a position in that shared object and not the browser's
 * focus, which stays in the search field. A click only hands the command to `alElegir`; clearing
 * the text and running the action are up to the owner of the list.
 */
import CircularProgress from '@mui/material/CircularProgress'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useRef } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { Icono } from '#ui/text/Icono'
import { enUnRenglon } from '#ui/text/recorte'
import type { ComandoPaleta } from './comandosPaleta'
import type { Sugerencias } from './Sugerencias'

/**
 * The selected row's colours are repeated for hover, because the plain hover rule is more specific
 * than `[aria-selected=true]` alone and would win. `minWidth: 0` lets the texts shrink, so a long
 * title doesn't push the badge and key out of the row.
 */
const Lista = styled('div')(({ theme: { palette } }) => ({
  padding: 6,
  overflowY: 'auto',
  overscrollBehavior: 'contain',
  '& [role=option]': {
    display: 'flex',
    alignItems: 'center',
    gap: 12,
    width: '100%',
    minHeight: 50,
    padding: '5px 10px',
    borderRadius: 12,
    fontSize: 14,
    lineHeight: 1.25,
    textAlign: 'start',
  },
  '& [role=option]:hover': { background: palette.action.hover },
  '& [aria-selected=true], & [aria-selected=true]:hover': {
    background: palette.marca.suave,
    color: palette.marca.enSuave,
  },
  '& .icono': { color: palette.primary.main },
  '& .textos': { flex: 1, minWidth: 0 },
  '& .textos > *': {
    display: 'block',
    ...enUnRenglon,
  },
  '& .titulo': { fontWeight: 600 },
  '& small': { fontSize: 13, opacity: 0.8 },
  '& p': { margin: 0, padding: '18px 14px', textAlign: 'center' },
  '& p small': { display: 'block' },
  '& .ia': { display: 'flex', alignItems: 'center', gap: 10, padding: '8px 12px', fontSize: 13 },
  '& .insignia': {
    display: 'inline-flex',
    alignItems: 'center',
    flexShrink: 0,
    gap: 4,
    padding: '2px 8px',
    borderRadius: 10,
    background: palette.marca.suave,
    color: palette.marca.enSuave,
    fontSize: 13,
    fontWeight: 700,
  },
  '& .insignia .icono': { color: 'inherit' },
  '& kbd': {
    flexShrink: 0,
    padding: '2px 6px',
    border: '1px solid currentcolor',
    borderRadius: 6,
    font: '700 11px/1.3 Roboto, sans-serif',
    opacity: 0.75,
  },
}))

/**
 * The search field names its active row with this same function, so both sides have to agree on
 * the id: list "lista" and position 2 give "lista-2".
 */
export const idOpcion = (id: string, lugar: number) => `${id}-${lugar}`

interface PropsLista {
  id: string
  sugerencias: Sugerencias
  alElegir: (comando: ComandoPaleta) => void
}

/** What a search found. The field above keeps the cursor and moves through it. */
export const ListaSugerencias = observer(({ id, sugerencias, alElegir }: PropsLista) => {
  const { resultados, seleccion, texto, buscandoIa, mensajeIa } = sugerencias
  const lista = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new text starts at the top again
  useEffect(() => {
    // "nearest" scrolls only when the row is out of view. The text is a trigger as well, since the
    // selection may be 0 both before and after a new one. Without results no row matches, and
    // nothing happens.
    lista.current?.querySelector('[aria-selected=true]')?.scrollIntoView({ block: 'nearest' })
  }, [seleccion, texto])
  // Commands with `seQueda` don't count as matches: when only those are left, or none at all, the
  // list says that nothing fits directly, but not while the AI is still searching. Preventing the
  // default on mouse down keeps the focus in the field; otherwise its blur would close the list
  // before the click arrived. For the same reason the rows can't be reached with Tab.
  return (
    <Lista ref={lista} id={id} role="listbox" aria-label="Opciones">
      {(buscandoIa || mensajeIa) && (
        <div className="ia" role="status">
          {buscandoIa ? (
            <CircularProgress size={16} aria-hidden />
          ) : (
            <Icono nombre="auto_awesome" tamano={18} />
          )}
          {buscandoIa ? 'Buscando opciones con IA…' : mensajeIa}
        </div>
      )}
      {!buscandoIa && resultados.every(({ seQueda }) => seQueda) && (
        <p role="status">
          Sin coincidencias directas
          <small>
            {resultados.length > 0 ? 'Prueba otra palabra o busca con IA.' : 'Prueba otra palabra.'}
          </small>
        </p>
      )}
      {resultados.map((comando, lugar) => (
        <button
          // Two products may be called the same, and cost the same.
          key={idOpcion(id, lugar)}
          id={idOpcion(id, lugar)}
          type="button"
          role="option"
          aria-selected={lugar === seleccion}
          tabIndex={-1}
          {...marca('tarjeta', comando.titulo, comando.icono)}
          onMouseDown={evento => evento.preventDefault()}
          onClick={() => alElegir(comando)}
        >
          <Icono nombre={comando.icono} tamano={22} />
          <span className="textos">
            <span className="titulo">{comando.titulo}</span>
            <small>{comando.seccion}</small>
          </span>
          {comando.deIa && (
            <span className="insignia">
              <Icono nombre="auto_awesome" tamano={14} />
              IA
            </span>
          )}
          {comando.atajo && <kbd>{comando.atajo}</kbd>}
        </button>
      ))}
    </Lista>
  )
})
