import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { useRuta } from '#nav/routes/pagina'
import type { PropsEncabezado } from './EncabezadoPagina'
import { PaginaSinRegistro } from './PaginaSinRegistro'
import { type ListaRegistros, useRegistro } from './useRegistro'

interface PropsRegistro<T> extends Pick<PropsEncabezado, 'titulo' | 'icono'> {
  lista: ListaRegistros<T>
  /** Where the page of a new one stands: there the address names none. */
  rutaNuevo?: string
  /** Where to go when there is nothing to go back to: mostly the list. */
  rutaAlterna?: string
  /** `copia`: the record that a new one begins like, where the address names one by that. */
  children: (registro: T | undefined, copia?: T) => ReactNode
}

/** The page of the record that the address names, or of a new one. */
export const PaginaRegistro = observer(function Pagina<T extends object>({
  lista,
  rutaNuevo,
  children,
  ...sinRegistro
}: PropsRegistro<T>) {
  const registro = useRegistro(lista)
  const copia = useRegistro(lista, 'copia')
  const { nombre } = useRuta()
  if (typeof registro === 'object') return children(registro)
  if (registro || nombre !== rutaNuevo) return <PaginaSinRegistro {...sinRegistro} estado={registro} />
  if (typeof copia === 'string') return <PaginaSinRegistro {...sinRegistro} estado={copia} />
  return children(undefined, copia)
}) as <T extends object>(props: PropsRegistro<T>) => ReactNode
