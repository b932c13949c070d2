/*
 * Shows the menu of supplier tasks by handing a fixed table of sections to `MenuCuadricula`. The
 * screen holds no state and loads no data, so a change to the options is a change to the constant
 * alone.
 */
import { MenuCuadricula } from '#ui/pages/MenuCuadricula'

/**
 * Kept outside the component so that each render passes the same array. The paths are plain
 * strings: a route renamed in its `Lugar` entry has to be renamed here as well. Goods entry, its
 * history, the suggested order and lost sales aren't among the suppliers' own `lugares`.
 */
const SECCIONES = [
  {
    titulo: 'Proveedores',
    opciones: [
      {
        ruta: '/listar-proveedores',
        titulo: 'Lista de proveedores',
        icono: 'local_shipping_outlined',
        color: '#009688',
        descripcion: 'Consultar, agregar, modificar y ocultar o eliminar',
        destacada: true,
      },
    ],
  },
  {
    titulo: 'Compras y pagos',
    opciones: [
      {
        ruta: '/deuda-proveedor',
        titulo: 'Deuda a proveedores',
        icono: 'request_quote_outlined',
        color: '#ff8f00',
        descripcion: 'Ajustar deuda o registrar pagos',
      },
      {
        ruta: '/pedidos-proveedor',
        titulo: 'Hacer pedido',
        icono: 'playlist_add_check_outlined',
        color: '#3f51b5',
        descripcion: 'Lista por proveedor con palomitas y TXT',
      },
      {
        ruta: '/ingreso-mercancia',
        titulo: 'Ingresar mercancía',
        icono: 'move_to_inbox',
        color: '#43a047',
        descripcion: 'Capturar entrada y sumar stock al guardar',
      },
      {
        ruta: '/historial-ingresos-mercancia',
        titulo: 'Historial de ingresos',
        icono: 'history_edu_outlined',
        color: '#0097a7',
        descripcion: 'Ver movimientos de entrada y su detalle',
      },
      {
        ruta: '/pedido-sugerido',
        titulo: 'Pedido sugerido (Mín/Máx)',
        icono: 'shopping_bag_outlined',
        color: '#6d4c41',
        descripcion: 'Lo que falta, por marca, y cuánto cuesta',
      },
      {
        ruta: '/ventas-perdidas',
        titulo: 'Tablero de ventas perdidas',
        icono: 'playlist_remove',
        color: '#c0392b',
        descripcion: 'Lo que pidieron y no había, para pedirlo',
      },
    ],
  },
]

/**
 * The suppliers' `lugares` import this module on demand, so it must stay at that path.
 */
export default function PantallaMenuProveedores() {
  return (
    <MenuCuadricula
      titulo="Proveedores"
      introduccion="Consulta, crea y actualiza proveedores, además de controlar deuda y pagos pendientes."
      secciones={SECCIONES}
    />
  )
}
