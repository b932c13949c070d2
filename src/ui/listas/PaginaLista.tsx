import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { type AtajoTeclado, useAtajos } from '#nav/keyboard/AmbitoAtajos'
import type { AccionEncabezado } from '#ui/paginas/accionesEncabezado'
import { EncabezadoPagina } from '#ui/paginas/EncabezadoPagina'
import { ANCHO_PAGINA } from '#ui/pantalla'
import { PanelLista, type PropsPanelLista } from './PanelLista'

type PropsPagina<T extends object, O extends string> = PropsPanelLista<T, O> & {
  titulo: string
  icono?: string
  /** Of the page: the first one, mostly "Nuevo …", is `principal`. */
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
  acciones = [],
  atajos = [],
  ...lista
}: PropsPagina<T, O>) {
  useAtajos(10, atajos, { titulo })
  return (
    <>
      <EncabezadoPagina titulo={titulo} icono={icono} acciones={acciones} />
      <Area>
        <PanelLista {...(lista as PropsPanelLista<T, O>)} />
      </Area>
    </>
  )
}) as <T extends object, O extends string>(props: PropsPagina<T, O>) => ReactNode
