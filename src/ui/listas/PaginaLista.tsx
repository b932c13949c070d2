import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { type AtajoTeclado, useAtajos } from '#nav/keyboard/AmbitoAtajos'
import type { AccionEncabezado } from '#ui/paginas/accionesEncabezado'
import { EncabezadoPagina } from '#ui/paginas/EncabezadoPagina'
import { ANCHO_PAGINA } from '#ui/pantalla'
import { PanelLista, type PropsPanelLista } from './PanelLista'

interface Alta {
  /** "Nuevo cliente" */
  etiqueta: string
  icono?: string
  alPresionar: () => unknown
}

type PropsPagina<T extends object, O extends string> = PropsPanelLista<T, O> & {
  titulo: string
  icono?: string
  /** The way to a new one: first in the header, under F4, and in the list while it is empty. */
  alta?: Alta
  acciones?: readonly AccionEncabezado[]
  atajos?: readonly AtajoTeclado[]
}

const Area = styled('main')({
  display: 'flex',
  flexDirection: 'column',
  flex: '1 1 0',
  minHeight: 0,
  padding: '8px 10px 0',
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: { padding: '10px 16px 0' },
})

/** A page that is one list: search, filters, rows, and what can be done with them. */
export const PaginaLista = observer(function Pagina<T extends object, O extends string>({
  titulo,
  icono,
  alta,
  vacio,
  acciones = [],
  atajos = [],
  ...lista
}: PropsPagina<T, O>) {
  const f4 = alta && { tecla: 'F4', accion: alta.alPresionar, etiqueta: alta.etiqueta }
  useAtajos(10, f4 ? [f4, ...atajos] : atajos, { titulo })
  const nuevo = alta && ({ icono: 'add', ...alta, estilo: 'principal' } as const)
  const primero = alta && { textoBoton: alta.etiqueta, alPulsar: alta.alPresionar }
  return (
    <>
      <EncabezadoPagina titulo={titulo} icono={icono} acciones={nuevo ? [nuevo, ...acciones] : acciones} />
      <Area>
        <PanelLista {...(lista as PropsPanelLista<T, O>)} vacio={{ icono, ...primero, ...vacio }} />
      </Area>
    </>
  )
}) as <T extends object, O extends string>(props: PropsPagina<T, O>) => ReactNode
