/*
 * Adapts ListaVirtual to keys: rows are told apart by the key itself and named by key and
 * description. A new array of keys restarts the list, so callers should pass the same array while
 * the findings are unchanged.
 */
import type { ReactNode, Ref } from 'react'
import type { ClaveSat } from '#business/sat/CatalogosSat'
import { ListaVirtual } from '#ui/lists/ListaVirtual'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { textoClaveSat } from './ClavesSat'

interface PropsClaves {
  claves: readonly ClaveSat[]
  alElegir: (clave: ClaveSat) => void
  /**
   * Has to fit a row of 46, the fixed height set below.
   */
  dibujar: (clave: ClaveSat) => ReactNode
  altoMaximo: number | string
  vacio?: ReactNode
  ref: Ref<ManejoLista>
}

/** The keys that were found; the field in which one types for them guides it. */
export const ListaClaves = ({ claves, alElegir, ...lista }: PropsClaves) => (
  <ListaVirtual
    {...lista}
    etiqueta="Claves SAT"
    guiada
    elementos={claves}
    clave={({ clave }) => clave}
    nombre={textoClaveSat}
    alto={46}
    separacion={0}
    reiniciarCon={claves}
    alAbrir={alElegir}
  />
)
