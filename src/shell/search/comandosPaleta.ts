import { puedeCobrar } from '#business/drawer/puedeCobrar'
import { cerrarSesionOBloquear } from '#features/access/salir'
import { registrarGastoDialogo } from '#features/sales/cash/abrirCaja'
import { pedirModulo } from '#features/settings/puertas'
import { moduloDelCatalogo } from '#nav/access/modulos'
import { perfilActual, tienePermiso } from '#nav/access/permisos'
import { pestanasVentas, type VentasShellTab } from '#nav/routes/pestanasVentas'
import { buscar, buscarOpcional } from '#registry'
import { conCajaDePatio, pestanaPermitida } from '#shell/EstadoPestanasVentas'
import { abrirPantallasSegundoPlano } from '#shell/pendientes'
import { senalarAjuste } from '#ui/forms/senalarAjuste'
import { abrirLugar } from '#ui/pages/abrirLugar'
import { buscarEnPaleta, type TextosPaleta } from './buscarEnPaleta'
import { comandosCodigo } from './comandosCodigo'
import { comandosFolio } from './comandosFolio'
import { type EntradaPaleta, entradasPorEncender, entradasVisiblesPaleta } from './entradasPaleta'

/** Something that the searches offer, and what happens when it is chosen. */
export interface ComandoPaleta extends TextosPaleta {
  icono: string
  /** The key that does the same. */
  atajo?: string
  /** The place that it opens, and the setting there. */
  ruta?: string
  ajuste?: string
  /** Proposed by the cloud. */
  deIa?: boolean
  /** It changes what is listed: the search goes on. */
  seQueda?: boolean
  accion: () => unknown
}

/** What a text finds. */
export interface Hallazgo {
  comandos: readonly ComandoPaleta[]
  /** Nothing, or nothing that fits well. */
  debil: boolean
}

const irAPestana = (tab: VentasShellTab) =>
  buscar('EstadoPestanasVentas').cambiarSeccionShell(pestanasVentas.indexOf(tab))

// biome-ignore format: a table
const PESTANAS: readonly (Omit<ComandoPaleta, 'seccion' | 'accion'> & { tab: VentasShellTab })[] = [
  { tab: 'inicio', titulo: 'Inicio (Menú principal)', icono: 'home_outlined', atajo: 'Ctrl+1', palabrasClave: 'home inicio tarjetas' },
  { tab: 'venta', titulo: 'Historial de ventas y cortes', icono: 'point_of_sale_outlined', atajo: 'Ctrl+2', palabrasClave: 'historial ventas cortes' },
  { tab: 'productos', titulo: 'Productos e inventario', icono: 'inventory_2_outlined', atajo: 'Ctrl+3', palabrasClave: 'productos inventario catalogo' },
  { tab: 'crearVenta', titulo: 'Nueva Venta (Caja / POS)', icono: 'add_shopping_cart_outlined', atajo: 'Ctrl+4', palabrasClave: 'vender cobrar caja pos ticket' },
]

const SEGUNDO_PLANO: ComandoPaleta = {
  titulo: 'Pantallas en segundo plano',
  seccion: 'Navegación',
  icono: 'layers_outlined',
  atajo: 'F12',
  palabrasClave: 'pendientes abanico ventanas',
  accion: abrirPantallasSegundoPlano,
}

const comandosFijos = (): ComandoPaleta[] => [
  // The car park's till is found as the place that it is.
  ...PESTANAS.filter(
    ({ tab }) => pestanaPermitida(tab) === tab && !(tab === 'crearVenta' && conCajaDePatio()),
  ).map(({ tab, ...comando }) => ({
    ...comando,
    seccion: 'Navegación',
    accion: () => irAPestana(tab),
  })),
  SEGUNDO_PLANO,
]

const abrirEntradaPaleta = ({ ruta, tab, ajuste }: EntradaPaleta): unknown =>
  tab ? abrirPestana(tab, ajuste) : abrirLugar(ruta, ajuste)

/** Tabs have no address of their own that could name a setting. */
function abrirPestana(tab: VentasShellTab, ajuste?: string): unknown {
  const abierta = irAPestana(tab)
  if (ajuste) senalarAjuste(ajuste)
  return abierta
}

/** What is done in a dialog, and so has no place of its own. */
const GASTO: ComandoPaleta = {
  titulo: 'Gasto de caja',
  seccion: 'Ventas',
  icono: 'money_off',
  palabrasClave: 'gasto gastos retiro salida dinero efectivo pagar flete luz agua gasolina renta sueldo',
  accion: registrarGastoDialogo,
}

const INVENTARIO_PDF: ComandoPaleta = {
  titulo: 'Inventario en PDF',
  seccion: 'Productos',
  icono: 'picture_as_pdf_outlined',
  palabrasClave: 'imprimir compartir lista catalogo existencias precios',
  accion: async () => (await import('#features/catalogue/list/exportarInventario')).inventarioEnPdf(),
}

const BLOQUEAR: ComandoPaleta = {
  titulo: 'Bloquear o cambiar de usuario',
  seccion: 'Usuarios',
  icono: 'lock_outlined',
  palabrasClave: 'bloquear salir cerrar sesion relevo turno otra persona',
  accion: cerrarSesionOBloquear,
}

const comandoDe = (entrada: EntradaPaleta): ComandoPaleta => ({
  titulo: entrada.titulo,
  seccion: entrada.seccion,
  palabrasClave: entrada.palabrasClave,
  icono: entrada.icono,
  ruta: entrada.ruta,
  ajuste: entrada.ajuste,
  accion: () => abrirEntradaPaleta(entrada),
})

const interruptores = () => buscarOpcional('ServicioModulos')?.interruptores ?? {}

/** Every place that this user may open. */
export const comandosDeEntradas = (): ComandoPaleta[] => [
  ...entradasVisiblesPaleta(perfilActual(), interruptores()).map(comandoDe),
  ...(puedeCobrar() ? [GASTO] : []),
  ...(tienePermiso('pag.articulos.listar') ? [INVENTARIO_PDF] : []),
  BLOQUEAR,
]

async function encenderYAbrir(entrada: EntradaPaleta): Promise<void> {
  if (await pedirModulo(moduloDelCatalogo(entrada.modulo!)!.clave)) await abrirEntradaPaleta(entrada)
}

/** A shop begins with few modules: what it asks for may be there, and only be off. */
const comandosPorEncender = (): ComandoPaleta[] =>
  entradasPorEncender(perfilActual(), interruptores()).map(entrada => ({
    ...comandoDe(entrada),
    seccion: 'Está apagado: Enter lo enciende',
    accion: () => encenderYAbrir(entrada),
  }))

/** As many of what is on come first, however well something fits that is off. */
const ANTES_DE_LO_APAGADO = 2

function hallar(lugares: readonly ComandoPaleta[], texto: string, limite: number): Hallazgo {
  const codigos = [...comandosCodigo(texto), ...comandosFolio(texto)]
  const suyos = buscarEnPaleta(lugares, texto, limite)
  if (codigos.length > 0) return { comandos: [...codigos, ...suyos.entradas], debil: false }
  const todos = buscarEnPaleta([...lugares, ...comandosPorEncender()], texto, limite)
  if (suyos.debil) return { comandos: todos.entradas, debil: todos.debil }
  // "precio de la verdura" finds settings with the word, and means the prices of the day.
  const mejorApagado = todos.entradas.slice(0, 1).filter(lugar => lugar !== suyos.entradas[0])
  return { comandos: suyos.entradas.toSpliced(ANTES_DE_LO_APAGADO, 0, ...mejorApagado), debil: false }
}

/** For the search of the home screen: nothing until something is typed. */
export const opcionesBuscador = (texto: string): Hallazgo => hallar(comandosDeEntradas(), texto, 12)

/** For the palette: everything until something is typed. */
export function entradasPaletaComandos(texto: string): Hallazgo {
  const todos = [...comandosFijos(), ...comandosDeEntradas()]
  return texto.trim() ? hallar(todos, texto, 25) : { comandos: todos, debil: false }
}
