import { observer } from 'mobx-react-lite'
import { type ReactNode, useEffect, useRef } from 'react'
import { leerObjeto } from '#data/database/valores'
import { type AtajoTeclado, useAtajos } from '#nav/keyboard/useAtajos'
import { abrirRuta } from '#nav/routes/navegador'
import { useEntrada } from '#nav/routes/pagina'
import type { Acciones } from '../pages/accionesEncabezado'
import { EncabezadoPagina } from '../pages/EncabezadoPagina'
import { AreaLista } from './AreaLista'
import type { ManejoLista } from './ManejoLista'
import { mostrarHecho } from './mostrarNuevo'
import { PanelLista, type PropsPanelLista } from './PanelLista'

/** The page on which a new one is made, or what else leads to it. */
type Alta = { etiqueta: string; icono?: string } & ({ ruta: string } | { alPresionar: () => unknown })

type PropsPagina<T extends object, O extends string> = PropsPanelLista<T, O> & {
  titulo: string
  icono?: string
  /** The way to a new one: first in the header, under F4, and in the list while it is empty. */
  alta?: Alta
  acciones?: Acciones
  atajos?: readonly AtajoTeclado[]
}

/** The form of a new one was opened from a menu, and has led here, see `volverA`. Once: later the list is opened for itself. */
function useRecienHecho(mostrar: (hecho: unknown) => void) {
  const entrada = useEntrada()
  // biome-ignore lint/correctness/useExhaustiveDependencies: it comes with the page
  useEffect(() => {
    const { hecho } = leerObjeto(entrada.argumentos)
    if (!hecho) return
    entrada.fijarDestino(entrada.consulta, undefined)
    mostrar(hecho)
  }, [entrada])
}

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
  const propia = useRef<ManejoLista>(null)
  const refLista = lista.refLista ?? propia
  const mostrar = (hecho: unknown) => {
    if (typeof hecho === 'object' && hecho) mostrarHecho(hecho as T, lista.lista, refLista)
  }
  useRecienHecho(mostrar)
  const nuevo = alta && {
    etiqueta: alta.etiqueta,
    alPresionar: async () => mostrar(await ('ruta' in alta ? abrirRuta(alta.ruta) : alta.alPresionar())),
  }
  const f4 = nuevo && { tecla: 'F4', accion: nuevo.alPresionar, etiqueta: nuevo.etiqueta }
  // While there is nothing, the same button stands in the middle of the page.
  const estilo = lista.lista.sinNada && !lista.lista.cargando ? 'destacado' : 'principal'
  const boton = nuevo && ({ ...nuevo, icono: alta.icono ?? 'add', estilo } as const)
  const primero = nuevo && { textoBoton: nuevo.etiqueta, alPulsar: nuevo.alPresionar }
  useAtajos(10, f4 ? [f4, ...atajos] : atajos, { titulo })
  return (
    <>
      <EncabezadoPagina titulo={titulo} icono={icono} acciones={boton ? [boton, ...acciones] : acciones} />
      <AreaLista>
        <PanelLista
          {...(lista as PropsPanelLista<T, O>)}
          refLista={refLista}
          vacio={{ icono, ...primero, ...vacio }}
        />
      </AreaLista>
    </>
  )
}) as <T extends object, O extends string>(props: PropsPagina<T, O>) => ReactNode
