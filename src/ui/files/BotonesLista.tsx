import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { Boton } from '../fields/Boton'

/** Whoever reads a list and writes it into the shop. */
interface DeLista {
  readonly ocupado: boolean
  readonly hayUltima: boolean
  elegirArchivo(): unknown
  pegar(): unknown
  deshacer(): unknown
}

interface PropsBotones {
  de: DeLista
  /** "Elegir archivo" */
  etiqueta: string
  /** There is something to look over already: another file isn't what comes next. */
  leida: boolean
  /** What was copied elsewhere does in place of a file. */
  sePega?: boolean
  /** How the list is read. */
  children?: ReactNode
}

/** Where a list comes from, and how it is taken back. */
export const BotonesLista = observer(({ de, etiqueta, leida, sePega, children }: PropsBotones) => (
  <>
    <Boton
      etiqueta={etiqueta}
      icono="upload_file"
      variante={leida ? 'contorno' : 'relleno'}
      deshabilitado={de.ocupado}
      alPresionar={de.elegirArchivo}
    />
    {sePega && (
      <Boton etiqueta="Pegar lista" icono="content_paste" deshabilitado={de.ocupado} alPresionar={de.pegar} />
    )}
    {children}
    {de.hayUltima && (
      <Boton
        etiqueta="Deshacer última"
        icono="undo"
        variante="texto"
        deshabilitado={de.ocupado}
        alPresionar={de.deshacer}
      />
    )}
  </>
))
