/*
 * Shows what can be done with the catalogue as a grid of sections, drawn from the fixed table
 * `SECCIONES`. Each entry carries its texts, a route or an action, and a `seVe` test of rights and
 * modules. The table is built once, when the module loads, so the tests are functions: they are
 * called at each render, inside the observer, which lets MobX draw the menu again when observable
 * state they read changes. The entries that pass go to `MenuCuadricula`, those with a `modo` under
 * an action made for them on the way.
 */
import { observer } from 'mobx-react-lite'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { puedeEditarArticulos, puedeVer, tienePermiso } from '#nav/access/permisos'
import { abrirRuta } from '#nav/routes/navegador'
import { MenuCuadricula, type OpcionMenuCuadricula } from '#ui/pages/MenuCuadricula'

/**
 * An entry of the grid with two fields of its own, both taken off before it reaches
 * `MenuCuadricula`. Whoever sets `modo` must set `ruta` as well, because the action is then built
 * from the route and replaces any `accion` given in the table.
 */
interface Entrada extends OpcionMenuCuadricula {
  /** The list opens ready for that. */
  modo?: 'editar' | 'eliminar'
  /**
   * Runs at every render, so it should be quick and change nothing. It decides only whether the
   * entry is shown.
   */
  seVe: () => boolean
}

/**
 * A function and not a constant, so that the right is looked up when the menu is drawn and not
 * when the module loads.
 */
const conMenu = () => tienePermiso('pag.articulos.menu')
/**
 * Needs both the right to the menu and the module. The entry for wholesalers asks for the right to
 * edit on top of this, so without the module it goes along with the other two.
 */
const conCompatibilidad = () => conMenu() && moduloEnUso('compatibilidad')

/** In their tab, where the search and the keys lead, too; whoever only adds products has none. */
const verArticulos = () => abrirRuta('/listar-articulos', { enPestana: puedeVer('articulos') })

// biome-ignore format: a table
const SECCIONES: readonly { titulo: string; entradas: readonly Entrada[] }[] = [
  {
    titulo: 'Catálogo',
    entradas: [
      { titulo: 'Ver artículos', icono: 'inventory_2_outlined', color: '#00897b', descripcion: 'Lista de todos los artículos registrados en el sistema', ruta: '/listar-articulos', accion: verArticulos, seVe: () => true, destacada: true },
      { titulo: 'Agregar artículo', icono: 'add_box_outlined', color: '#43a047', descripcion: 'Registra artículos nuevos en tu negocio', ruta: '/agregar-articulo', seVe: puedeEditarArticulos },
      { titulo: 'Editar artículo', icono: 'edit_note_outlined', color: '#1e88e5', descripcion: 'Actualiza precios, datos y existencias', ruta: '/listar-articulos', modo: 'editar', seVe: puedeEditarArticulos },
      { titulo: 'Importar desde Excel', icono: 'table_view_outlined', color: '#00897b', descripcion: 'Sube tus productos y stock con una plantilla .xlsx', ruta: '/importar-productos', seVe: puedeEditarArticulos },
      { titulo: 'Eliminar artículo', icono: 'delete_sweep_outlined', color: '#e53935', descripcion: 'Quita artículos que ya no usas', ruta: '/listar-articulos', modo: 'eliminar', seVe: () => tienePermiso('acc.articulos.eliminar') },
    ],
  },
  {
    titulo: 'Organización',
    entradas: [
      { titulo: 'Departamentos', icono: 'apartment_outlined', color: '#3949ab', descripcion: 'Crear y administrar departamentos para tus artículos', ruta: '/departamentos-articulos', seVe: () => tienePermiso('pag.articulos.departamentos') },
      { titulo: 'Etiquetas', icono: 'sell_outlined', color: '#8e24aa', descripcion: 'Marcas, resoluciones y filtros rápidos para productos', ruta: '/etiquetas-articulos', seVe: conMenu },
      { titulo: 'Compatibilidad', icono: 'hub_outlined', color: '#6d4c41', descripcion: 'Organiza en pestañas los productos compatibles', ruta: '/compatibilidad-articulos', seVe: conCompatibilidad },
      { titulo: 'Catálogo vehicular', icono: 'directions_car_outlined', color: '#546e7a', descripcion: 'Autos, motos y equipo pesado para aplicación de partes', ruta: '/catalogo-vehicular', seVe: conCompatibilidad },
      { titulo: 'Mayoristas y catálogo masivo', icono: 'price_change_outlined', color: '#ef6c00', descripcion: 'Importa listas de miles de artículos y actualiza sus precios', ruta: '/actualizador-mayoristas', seVe: () => conCompatibilidad() && puedeEditarArticulos() },
      { titulo: 'Precargas', icono: 'playlist_add_check_outlined', color: '#5e35b1', descripcion: 'Lo que siempre vendes junto, de una vez al ticket', ruta: '/precargas-ventas', seVe: conMenu },
      { titulo: 'Kits', icono: 'now_widgets_outlined', color: '#00838f', descripcion: 'Paquetes con SKU y SAT propios; una línea en cotización', ruta: '/kits-ventas', seVe: conMenu },
      { titulo: 'Tallas y colores', icono: 'palette_outlined', color: '#d81b60', descripcion: 'Tallas, colores y precios por combinación de artículo', ruta: '/variantes', seVe: () => true },
    ],
  },
  {
    titulo: 'Operación y reportes',
    entradas: [
      { titulo: 'Ingresar mercancía', icono: 'move_to_inbox_outlined', color: '#43a047', descripcion: 'Registrar entradas por proveedor y sumar stock', ruta: '/ingreso-mercancia', seVe: conMenu },
      { titulo: 'Demanda por sucursal', icono: 'trending_up_outlined', color: '#f4511e', descripcion: 'Qué se mueve, stock por punto y atajo a traspasar o pedir', ruta: '/demanda-sucursal', seVe: conMenu },
      { titulo: 'Links por revisar', icono: 'link_off', color: '#d81b60', descripcion: 'Páginas web de tus productos que ya no abren', ruta: '/articulos-links', seVe: () => conMenu() && tienePermiso('campo.articulos.url_web') },
      { titulo: 'Saldos / reinversión', icono: 'savings_outlined', color: '#00acc1', descripcion: 'Saldos del negocio y lista de compra CRECER/REPONER', ruta: '/panel-saldos-negocio', seVe: conMenu },
      { titulo: 'Inventario en PDF', icono: 'picture_as_pdf_outlined', color: '#c62828', descripcion: 'Orden, columnas del reporte y descarga en PDF', accion: async () => (await import('../list/exportarInventario')).inventarioEnPdf(), seVe: () => conMenu() || tienePermiso('pag.articulos.listar') },
    ],
  },
]

/** All that can be done with the catalogue. */
export default observer(function PantallaMenuArticulos() {
  // "Editar artículo" and "Eliminar artículo" lead to the same route and differ only in `modo`:
  // the first calls `abrirRuta('/listar-articulos', { argumentos: { modo: 'editar' } })`. Without
  // a `modo` the entry's own `accion` is kept, as for "Ver artículos"; if it has none, `accion` is
  // undefined and the grid is left with `ruta`. A section is passed on even when none of its
  // entries pass, then with an empty `opciones`.
  return (
    <MenuCuadricula
      titulo="Artículos"
      introduccion="Aquí podrás crear, editar, revisar y eliminar artículos de tu catálogo."
      secciones={SECCIONES.map(({ titulo, entradas }) => ({
        titulo,
        opciones: entradas
          .filter(({ seVe }) => seVe())
          .map(({ modo, seVe, ...opcion }) => ({
            ...opcion,
            accion: modo ? () => abrirRuta(opcion.ruta!, { argumentos: { modo } }) : opcion.accion,
          })),
      }))}
    />
  )
})
