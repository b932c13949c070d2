import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { leerObjeto } from '#data/database/valores'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { useRuta } from '#nav/routes/pagina'
import { EncabezadoPagina } from '#ui/paginas/EncabezadoPagina'
import { abrirFormularioArticulo } from '../puertas'
import { type ModoLista, obtenerListaArticulos } from './ControladorListaArticulos'
import { VistaListaArticulos } from './VistaListaArticulos'

const TITULOS: Record<ModoLista, string> = {
  normal: 'Inventario de artículos',
  editar: 'Editar artículos',
  eliminar: 'Eliminar artículos',
}

const leerModo = (argumentos: unknown): ModoLista => {
  const modo = String(leerObjeto(argumentos).modo ?? '').trim()
  return modo === 'editar' || modo === 'eliminar' ? modo : 'normal'
}

export default observer(function PantallaListarArticulos() {
  const lista = obtenerListaArticulos()
  const modo = leerModo(useRuta().argumentos)
  useEffect(() => {
    lista.fijarModo(modo)
    return () => lista.fijarModo('normal')
  }, [lista, modo])
  const acciones =
    modo !== 'eliminar' && puedeEditarArticulos()
      ? [
          {
            icono: 'add',
            etiqueta: 'Agregar artículo',
            estilo: 'principal' as const,
            alPresionar: () => void abrirFormularioArticulo(),
          },
        ]
      : []
  return (
    <>
      <EncabezadoPagina titulo={TITULOS[modo]} icono="inventory_2_outlined" acciones={acciones} />
      <VistaListaArticulos />
    </>
  )
})
