/*
 * Shows the catalogue page and puts the shared list controller into the mode that the route asks
 * for: editing, deleting or plain. The effect writes the mode to the controller, and title and
 * header actions are then read back from there, so they also follow a mode that changes while the
 * page is open.
 */
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { leerObjeto } from '#data/database/valores'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { abrirRuta } from '#nav/routes/navegador'
import { useRuta } from '#nav/routes/pagina'
import { type AccionEncabezado, AYUDA } from '#ui/pages/accionesEncabezado'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { abrirEliminados } from './abrirEliminados'
import { obtenerListaArticulos } from './ControladorListaArticulos'
import { puedeEliminarArticulos } from './eliminarArticulos'
import { exportarArticulos } from './exportarArticulos'
import { VistaListaArticulos } from './VistaListaArticulos'

export default observer(function PantallaListarArticulos() {
  const articulos = obtenerListaArticulos()
  const { lista } = articulos
  // Whoever opens the page to edit or to delete finds it ready for that.
  const modo = String(leerObjeto(useRuta().argumentos).modo ?? '').trim()
  // The flags live in the controller and would outlast this page, so the cleanup takes both back
  // on leaving and before another mode is set. Asking for "eliminar" without the permission leaves
  // marking off.
  useEffect(() => {
    articulos.fijarEditando(modo === 'editar')
    lista.fijarMarcando(modo === 'eliminar' && puedeEliminarArticulos())
    return () => {
      articulos.fijarEditando(false)
      lista.fijarMarcando(false)
    }
  }, [articulos, lista, modo])
  // Marking wins over editing here, and it also hides the buttons for adding and importing.
  const titulo = lista.marcando
    ? 'Eliminar artículos'
    : articulos.editando
      ? 'Editar artículos'
      : 'Inventario de artículos'
  const acciones: AccionEncabezado[] = []
  if (!lista.marcando && puedeEditarArticulos())
    acciones.push(
      {
        icono: 'add',
        etiqueta: 'Agregar artículo',
        // An empty catalogue has this button in its middle.
        estilo: lista.sinNada ? 'destacado' : 'principal',
        alPresionar: articulos.agregar,
      },
      {
        icono: 'table_view_outlined',
        etiqueta: 'Importar desde Excel',
        alPresionar: () => void abrirRuta('/importar-productos'),
      },
    )
  // Offered in each mode; the help entry is pushed after it so that it stays last.
  acciones.push(...exportarArticulos(articulos))
  if (lista.marcando)
    acciones.push({
      icono: 'restore_from_trash',
      etiqueta: 'Recuperar eliminados',
      alPresionar: abrirEliminados,
    })
  acciones.push(AYUDA)
  return (
    <>
      <EncabezadoPagina titulo={titulo} icono="inventory_2_outlined" acciones={acciones} />
      <VistaListaArticulos paraEliminar={modo === 'eliminar'} />
    </>
  )
})
