import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { ListaVirtual } from '#ui/lists/ListaVirtual'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { conDedo } from '#ui/pantalla'
import { Icono } from '#ui/text/Icono'
import { EntradaRenglones } from './EntradaRenglones'
import { FilaRenglon, type PropsRenglon } from './FilaRenglon'
import type { Renglon } from './Renglon'
import type { Renglones } from './Renglones'

const Marco = styled('div')(({ theme: { palette } }) => ({
  '--redondeo': '0',
  display: 'flex',
  flexDirection: 'column',
  flex: '1 1 0',
  gap: 8,
  minWidth: 0,
  minHeight: 0,
  '& .vacio': {
    display: 'grid',
    justifyItems: 'center',
    gap: 8,
    padding: '56px 16px',
    color: palette.text.secondary,
    textAlign: 'center',
  },
  '& .vacio.falla': { color: palette.error.main, fontWeight: 600 },
  '& > .pie': {
    display: 'flex',
    justifyContent: 'space-between',
    gap: 16,
    padding: '0 4px',
    fontSize: 14,
    fontVariantNumeric: 'tabular-nums',
  },
}))

export interface PropsCaptura<R extends Renglon> extends PropsRenglon<R> {
  de: Renglones<R>
  /** What it is lines of, over their keys in the guide: "Devolución". */
  titulo: string
  /** Beside the fields for the next line. */
  juntoAEntrada?: ReactNode
  /** Scrolls along with the lines: on a phone the rest of the form. */
  encabezado?: ReactNode
  /** Where there are none yet. */
  vacio?: string
  /** They are missing, and somebody wanted to save. */
  falla?: string
  /** Sums at their foot. */
  pie?: ReactNode
  /** A heading over the first line of each group; the lines come in that order. */
  grupos?: { de: (renglon: R) => unknown; dibujar: (renglon: R) => ReactNode }
  /** A tap on a line, outside of its controls. */
  alAbrir?: (renglon: R) => unknown
}

/** Keeps in view the line that matters now, and gives the cursor to the search where there is none. */
function useLineaALaVista<R extends Renglon>(de: Renglones<R>, falla?: string) {
  const buscador = useRef<HTMLInputElement>(null)
  const lista = useRef<ManejoLista>(null)
  const { todos, enfocado } = de
  // Far from what is in view it isn't drawn yet; once it is, its quantity takes the cursor.
  useLayoutEffect(() => {
    if (enfocado && todos.length) lista.current?.mostrar(enfocado)
  }, [enfocado, todos.length])
  // The line that had the cursor is gone, taken away or saved: the next one begins.
  useLayoutEffect(() => {
    if (!todos.length && document.activeElement === document.body && !conDedo()) buscador.current?.focus()
  }, [todos.length])
  useLayoutEffect(() => {
    if (falla && de.defectuoso) lista.current?.mostrar(de.defectuoso.clave)
  }, [falla, de])
  return { buscador, lista }
}

/**
 * The lines of a document, however many, and the way to the next one. What is scanned or chosen is a line at once, with the
 * cursor in its quantity; Enter leads on to its price and back to the search.
 */
export const CapturaRenglones = observer(function Captura<R extends Renglon>({
  de,
  titulo,
  juntoAEntrada,
  encabezado,
  vacio = 'Busca o escanea el primer artículo',
  falla,
  pie,
  grupos,
  alAbrir,
  ...deRenglon
}: PropsCaptura<R>) {
  const { buscador, lista } = useLineaALaVista(de, falla)
  const [arrastrado, setArrastrado] = useState<string>()
  const { todos } = de
  const cabeza = (renglon: R, lugar: number) =>
    grupos &&
    (lugar === 0 || grupos.de(todos[lugar - 1]!) !== grupos.de(renglon)) && (
      // biome-ignore lint/a11y/noStaticElementInteractions: only so that a click there opens no line
      // biome-ignore lint/a11y/useKeyWithClickEvents: only so that a click there opens no line
      <div onClick={evento => evento.stopPropagation()}>{grupos.dibujar(renglon)}</div>
    )
  const soltarSobre = (renglon: R) => (evento: React.DragEvent) => {
    if (!arrastrado) return
    evento.preventDefault()
    if (arrastrado !== renglon.clave) void de.mover(arrastrado, renglon.clave)
  }
  return (
    <Marco data-campo="lineas">
      {!deRenglon.soloLectura && (
        <EntradaRenglones de={de} titulo={titulo} precio={deRenglon.precio} refBuscador={buscador}>
          {juntoAEntrada}
        </EntradaRenglones>
      )}
      <ListaVirtual
        ref={lista}
        etiqueta={`Líneas: ${titulo}`}
        elementos={todos}
        clave={({ clave }) => clave}
        nombre={de.nombreDe}
        alto={49}
        medir
        separacion={0}
        encabezado={encabezado}
        alAbrir={alAbrir}
        vacio={
          <div className={falla ? 'vacio falla' : 'vacio'}>
            <Icono nombre="barcode_reader" tamano={44} />
            {falla ?? vacio}
          </div>
        }
        dibujar={(renglon, _, lugar) => (
          // biome-ignore lint/a11y/noStaticElementInteractions: for the mouse; the order is only for the eye
          <div data-enter-propio data-renglon onDragOver={soltarSobre(renglon)}>
            {cabeza(renglon, lugar)}
            <FilaRenglon
              {...deRenglon}
              de={de}
              renglon={renglon}
              alTerminar={() => buscador.current?.select()}
              alArrastrar={grupos ? undefined : setArrastrado}
            />
          </div>
        )}
      />
      {pie && <div className="pie">{pie}</div>}
    </Marco>
  )
}) as <R extends Renglon>(props: PropsCaptura<R>) => ReactNode
