/*
 * Draws the menu of the customers' area: one section of a grid of tiles that lead to listing,
 * adding, importing, updating and deleting customers, and to the CRM agenda. The tiles are built
 * by `opciones()` on each render and handed to `MenuCuadricula`. One of them brings its own
 * action; the others need just their route.
 */
import { observer } from 'mobx-react-lite'
import { paginaLista } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { MenuCuadricula, type OpcionMenuCuadricula } from '#ui/pages/MenuCuadricula'

/**
 * A function, not a constant, since the first description depends on what
 * `paginaLista('/crm-expediente')` answers while the menu is drawn. A constant would keep the
 * answer from when the module was loaded.
 */
const opciones = (): readonly OpcionMenuCuadricula[] => [
  {
    ruta: '/listar-clientes',
    titulo: 'Ver clientes',
    icono: 'groups_rounded',
    color: '#00796b',
    descripcion: paginaLista('/crm-expediente')
      ? 'Lista clientes y abre expediente CRM (toque o icono carpeta).'
      : 'Lista clientes: quién debe, cómo llamarle y su estado de cuenta.',
    destacada: true,
  },
  {
    ruta: '/crm-agenda',
    titulo: 'Mi agenda CRM',
    icono: 'event_note_outlined',
    color: '#3f51b5',
    descripcion: 'Citas de hoy, vencidas y recordatorios.',
  },
  {
    ruta: '/agregar-cliente',
    titulo: 'Agregar cliente',
    icono: 'person_add_outlined',
    color: '#388e3c',
    descripcion: 'Registra un cliente nuevo. Usa el mismo formulario que al editar.',
  },
  {
    ruta: '/importar-clientes',
    titulo: 'Importar desde Excel',
    icono: 'table_view_outlined',
    color: '#00796b',
    descripcion: 'Sube tus clientes con una plantilla .xlsx o CSV',
  },
  {
    ruta: '/listar-clientes',
    // This tile shares its route with "Ver clientes", so `ruta` alone doesn't tell two tiles
    // apart. The notice goes out before the list opens, so that the user knows why he lands there.
    accion() {
      mostrarAviso('Actualizar cliente', 'Primero elige un cliente en el listado.')
      return abrirRuta('/listar-clientes')
    },
    titulo: 'Actualizar cliente',
    icono: 'edit_note_outlined',
    color: '#1976d2',
    descripcion: 'Elige un cliente en el listado y edítalo en el mismo formulario.',
  },
  {
    ruta: '/eliminar-cliente',
    titulo: 'Eliminar cliente',
    icono: 'delete_sweep_outlined',
    color: '#d32f2f',
    descripcion: 'Elige un cliente y elimínalo del catálogo.',
  },
]

export default observer(function PantallaMenuClientes() {
  return (
    <MenuCuadricula
      titulo="Clientes"
      introduccion="Administra tus clientes desde un solo lugar: alta, consulta, edición y eliminación."
      secciones={[{ opciones: opciones() }]}
    />
  )
})
