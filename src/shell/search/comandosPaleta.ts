import { pedirModulo } from '#features/settings/puertas'
import { moduloDelCatalogo } from '#nav/access/modulos'
import { perfilActual } from '#nav/access/permisos'
import { pestanasVentas, type VentasShellTab } from '#nav/routes/pestanasVentas'
import { buscar, buscarOpcional } from '#registry'
import { conCajaDePatio, pestanaPermitida } from '#shell/EstadoPestanasVentas'
import { abrirPantallasSegundoPlano } from '#shell/pendientes'
import { abrirLugar } from '#ui/pages/abrirLugar'
import { actos } from './actos'
import { buscarEnPaleta, type TextosPaleta } from './buscarEnPaleta'
import { codigoDesconocido, comandosCodigo } from './comandosCodigo'
import { comandosCorte, comandosFolio } from './comandosFolio'
import { comandosNombre, nombreEn } from './comandosNombre'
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

const VENDER = 'Nueva Venta (Caja / POS)'
// biome-ignore format: a table
const PESTANAS: readonly (Omit<ComandoPaleta, 'seccion' | 'accion'> & { tab: VentasShellTab })[] = [
  { tab: 'inicio', titulo: 'Inicio (Menú principal)', icono: 'home_outlined', atajo: 'Ctrl+1', palabrasClave: 'home inicio tarjetas' },
  { tab: 'venta', titulo: 'Historial de ventas y cortes', icono: 'point_of_sale_outlined', atajo: 'Ctrl+2', palabrasClave: 'historial ventas cortes' },
  { tab: 'productos', titulo: 'Productos e inventario', icono: 'inventory_2_outlined', atajo: 'Ctrl+3', palabrasClave: 'productos inventario catalogo' },
  { tab: 'crearVenta', titulo: VENDER, icono: 'add_shopping_cart_outlined', atajo: 'Ctrl+4', palabrasClave: 'vender cobrar caja pos ticket' },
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

const abrirEntradaPaleta = ({ ruta, ajuste }: EntradaPaleta): unknown =>
  abrirLugar(ruta, ajuste, { enPestana: true })

const comandoDe = (entrada: EntradaPaleta): ComandoPaleta => ({
  titulo: entrada.titulo,
  seccion: entrada.seccion,
  palabrasClave: entrada.palabrasClave,
  icono: entrada.icono,
  atajo: entrada.ajuste ? undefined : PESTANAS.find(({ tab }) => tab === entrada.tab)?.atajo,
  ruta: entrada.ruta,
  ajuste: entrada.ajuste,
  accion: () => abrirEntradaPaleta(entrada),
})

const interruptores = () => buscarOpcional('ServicioModulos')?.interruptores ?? {}

/** Every place that this user may open. */
export const comandosDeEntradas = (): ComandoPaleta[] => [
  ...entradasVisiblesPaleta(perfilActual(), interruptores()).map(comandoDe),
  ...actos(),
]

async function encenderYAbrir(entrada: EntradaPaleta): Promise<void> {
  if (await pedirModulo(moduloDelCatalogo(entrada.modulo!)!.clave)) await abrirEntradaPaleta(entrada)
}

/** A shop begins with few modules: what it asks for may be there, and only be off. */
const comandosPorEncender = (): ComandoPaleta[] =>
  entradasPorEncender(perfilActual(), interruptores()).map(entrada => ({
    ...comandoDe(entrada),
    seccion: 'Está apagado: se enciende al elegirlo',
    accion: () => encenderYAbrir(entrada),
  }))

/** As many of what is on come first, unless something that is off fits so much better … */
const ANTES_DE_LO_APAGADO = 2
const MUCHO_MEJOR = 1.2
/** … and as many places before people and products whose name has the words, too, where people say it just so. */
const ANTES_DE_LOS_NOMBRES = 3
const SEGURO = 0.8
const LISTAS = ['/listar-articulos', '/listar-clientes', '/listar-proveedores']

function hallarLugares(lugares: readonly ComandoPaleta[], texto: string, limite: number) {
  const suyos = buscarEnPaleta(lugares, texto, limite)
  const todos = buscarEnPaleta([...lugares, ...comandosPorEncender()], texto, limite)
  if (suyos.debil) return todos
  // "precio de la verdura" finds settings with the word, and means the prices of the day.
  const mejorApagado = todos.entradas
    .slice(0, ANTES_DE_LO_APAGADO + 1)
    .filter(uno => !lugares.includes(uno))
    .slice(0, 1)
  const lugar = todos.puntos > suyos.puntos * MUCHO_MEJOR ? 0 : ANTES_DE_LO_APAGADO
  return { ...suyos, entradas: suyos.entradas.toSpliced(lugar, 0, ...mejorApagado) }
}

function hallar(lugares: readonly ComandoPaleta[], texto: string, limite: number): Hallazgo {
  const { entradas, debil, puntos } = hallarLugares(lugares, texto, limite)
  const numerados = [...comandosCodigo(texto), ...comandosCorte(texto), ...comandosFolio(texto)]
  const nombre = nombreEn(texto)
  const nombrados = numerados.length > 0 ? [] : comandosNombre(nombre)
  const registros = [...numerados, ...nombrados]
  if (registros.length === 0) {
    const desconocido = codigoDesconocido(texto)
    return { comandos: [...desconocido, ...entradas], debil: debil && desconocido.length === 0 }
  }
  // "cuánto debe Lupe" is said of all who owe, and only Lupe says which; "leche" is one of the products, not their list.
  const delNombre = buscarEnPaleta(lugares, nombre, 1)
  const seguro =
    puntos >= SEGURO && delNombre.puntos >= SEGURO && !LISTAS.includes(delNombre.entradas[0]?.ruta ?? '')
  const comandos =
    numerados.length > 0 || !seguro
      ? [...registros, ...entradas]
      : entradas.toSpliced(ANTES_DE_LOS_NOMBRES, 0, ...nombrados)
  return { comandos, debil: false }
}

/** For the search of the home screen: nothing until something is typed. */
export const opcionesBuscador = (texto: string): Hallazgo => hallar(comandosDeEntradas(), texto, 12)

/** For the palette: everything until something is typed. Of the sale, which is a place of the same name, one is enough. */
export function entradasPaletaComandos(texto: string): Hallazgo {
  const fijos = comandosFijos()
  const lugares = comandosDeEntradas()
  if (!texto.trim()) return { comandos: [...fijos, ...lugares], debil: false }
  return hallar([...fijos.filter(({ titulo }) => titulo !== VENDER), ...lugares], texto, 25)
}
