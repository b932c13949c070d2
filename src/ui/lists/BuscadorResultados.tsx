import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type ReactNode, type Ref, useRef, useState } from 'react'
import { CampoBuscador } from '../fields/CampoBuscador'
import { conDedo } from '../pantalla'
import { ListaVirtual } from './ListaVirtual'
import type { ManejoLista } from './ManejoLista'

interface PropsBuscador<T> {
  pista: string
  /** The best ones for what was typed. */
  hallar: (texto: string) => readonly T[]
  clave: (registro: T) => string | number
  nombre: (registro: T) => string
  /** Draws one, mostly with `FilaLista`. */
  dibujar: (registro: T) => ReactNode
  /** Click or Enter; the field is empty again, ready for the next one. */
  alElegir: (registro: T) => unknown
  /** The way on where nothing is found. */
  sinResultados?: (texto: string) => ReactNode
  refCampo?: Ref<HTMLInputElement | HTMLTextAreaElement>
}

const Nada = styled('div')({ display: 'grid', justifyItems: 'start', gap: 8, padding: 10 })

/** A search field with what it finds right under it: to add one record after the other to something. */
export const BuscadorResultados = observer(function Buscador<T extends object>({
  pista,
  hallar,
  clave,
  nombre,
  dibujar,
  alElegir,
  sinResultados,
  refCampo,
}: PropsBuscador<T>) {
  const [texto, setTexto] = useState('')
  const manejo = useRef<ManejoLista>(null)
  const buscado = texto.trim()
  const elegir = (registro: T) => {
    setTexto('')
    return alElegir(registro)
  }
  return (
    <search data-enter-propio style={{ display: 'contents' }}>
      <CampoBuscador
        valor={texto}
        alCambiar={setTexto}
        pista={pista}
        lista={manejo}
        refCampo={refCampo}
        autoFocus={!conDedo()}
        compacto
      />
      {buscado && (
        <ListaVirtual
          ref={manejo}
          etiqueta={pista}
          guiada
          elementos={hallar(buscado)}
          clave={clave}
          nombre={nombre}
          alto={conDedo() ? 54 : 46}
          separacion={0}
          altoMaximo={340}
          reiniciarCon={buscado}
          alAbrir={elegir}
          dibujar={dibujar}
          vacio={
            <Nada>
              Sin coincidencias para «{buscado}»{sinResultados?.(buscado)}
            </Nada>
          }
        />
      )}
    </search>
  )
}) as <T extends object>(props: PropsBuscador<T>) => ReactNode
