/*
 * Answers questions about the goods themselves with finished Spanish text: what to reorder, open
 * orders to suppliers, stock, purchases and batches near their date. Each exported function waits
 * for its data, returns early with a sentence of its own when there is nothing to tell, and
 * otherwise writes a heading or total, in most cases with a list made by enumerar. Costs hang on
 * seVeCosto: reorden and existencia leave the amount out without it, while compras refuses to
 * answer. Nothing is kept here between calls.
 */
import type { Articulo } from '#business/article/Articulo'
import { seVeCosto } from '#business/article/visibilidad'
import { caducidadDe } from '#business/goods/frescura'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { redondear2 } from '#data/database/valores'
import { existenciasPorSucursal } from '#data/ledger/existencias'
import { textoExistencias } from '#features/catalogue/etiquetasArticulo'
import { enExistencia } from '#features/reports/puertas'
import { textoYaPedido } from '#features/suppliers/orders/puertas'
import { comprasDe } from '#features/warehouse/receipts/puertas'
import { buscar, buscarOpcional } from '#registry'
import { hoy } from '#ui/hoy'
import { contar } from '#ui/lists/NombreRegistros'
import { fechaConDia, formatearCantidad, formatearDinero } from '#ui/text/formato'
import type { PreguntaEntendida } from './entenderPregunta'
import { leerVendidas } from './leerVendidas'
import { proyectarReorden } from './proyectarReorden'
import { articulosDe, enumerar, MUESTRA, NO_SE_VE, sinNombre, textoDias, tieneTodas } from './redactar'

export async function reorden({ de }: PreguntaEntendida): Promise<string> {
  const articulos = de ? articulosDe(de) : buscar('ListaArticulos').todos
  if (de && !articulos.length) return sinNombre(de)
  // Only the sales are taken from the result. The supplier orders are merely waited for, so that
  // they are loaded before the lines below ask what is already ordered. Where that service isn't
  // registered the entry is undefined, which Promise.all lets through.
  const [vendidas] = await Promise.all([leerVendidas(), buscarOpcional('ServicioPedidosProveedor')?.carga])
  const lineas = proyectarReorden(articulos, vendidas)
  if (!lineas.length) return 'Nada por pedir: lo que tienes alcanza.'
  const costo = redondear2(lineas.reduce((suma, linea) => suma + linea.costo, 0))
  // The brackets after a quantity appear only if there is something to put in them: an urgent line
  // with nothing ordered ends in "(urgente)", and one that is neither gets no brackets at all.
  return `Hay que pedir ${contar(lineas.length, ['artículo', 'artículos'])}${seVeCosto() ? `, unos ${formatearDinero(costo)}` : ''}. Todos están en «Reorden».\n${enumerar(
    lineas,
    ({ articulo, cantidad, urgente }) => {
      const como = [urgente && 'urgente', textoYaPedido(articulo).toLowerCase()].filter(Boolean).join(', ')
      return `${articulo.nombre}: ${formatearCantidad(cantidad)}${como && ` (${como})`}`
    },
  )}`
}

export async function pedidos(): Promise<string> {
  const servicio = buscar('ServicioPedidosProveedor')
  // The open orders are read after the load has ended; read earlier, a list still empty would be
  // told as no orders.
  await servicio.carga
  const { abiertos } = servicio
  if (!abiertos.length) return 'No hay pedidos abiertos a proveedores.'
  return `${contar(abiertos.length, ['pedido abierto', 'pedidos abiertos'])} a proveedores:\n${enumerar(
    abiertos,
    pedido =>
      `${pedido.titulo || 'Sin título'}: ${contar(servicio.lineasDe(pedido).length, ['artículo', 'artículos'])}`,
  )}`
}

/** What lies here; with several branches, what each of them has. */
async function dondeHay(articulos: readonly Articulo[]): Promise<(articulo: Articulo) => string> {
  const { activas } = buscar('ListaSucursales')
  // With fewer than two active branches the article's own stock is the answer, and the ledger
  // isn't read.
  if (activas.length < 2) return ({ stock }) => formatearCantidad(stock)
  // One read covers all the articles, and the function returned below only looks figures up, so
  // the caller can use it while writing each line.
  const hay = await existenciasPorSucursal(articulos.map(({ idUuid }) => idUuid))
  return ({ idUuid }) =>
    textoExistencias(activas.map(una => ({ nombre: una.nombre, existencia: hay(idUuid, una.idUuid) })))
}

export async function existencia({ de }: PreguntaEntendida): Promise<string> {
  if (!de) {
    const { monto, cuantos } = await enExistencia()
    const costo = seVeCosto() ? `, con un costo de ${formatearDinero(monto)}` : ''
    // Services have no stock to run out of and are left out; a stock below zero counts as sold out
    // too.
    const agotados = buscar('ListaArticulos').todos.filter(uno => !uno.esServicio && uno.stock <= 0).length
    return `Tienes existencia de ${contar(cuantos, ['artículo', 'artículos'])}${costo}. Agotados: ${agotados}.`
  }
  const suyos = articulosDe(de).filter(({ esServicio }) => !esServicio)
  if (!suyos.length) return sinNombre(de)
  // A negative stock counts as zero, so that it doesn't eat up the pieces of another article: 5,
  // -2 and 3 make 8, not 6.
  const piezas = suyos.reduce((suma, { stock }) => suma + Math.max(0, stock), 0)
  const cuantos =
    suyos.length > 1
      ? `Stock de «${de}»${buscar('ListaSucursales').activas.length > 1 ? ' aquí' : ''}: ${formatearCantidad(piezas)} en ${contar(suyos.length, ['artículo', 'artículos'])}\n`
      : ''
  // Stock by branch is read for the first MUESTRA articles only, although the whole list goes to
  // enumerar.
  const hay = await dondeHay(suyos.slice(0, MUESTRA))
  return `${cuantos}${enumerar(suyos, uno => `${uno.nombre}: ${hay(uno)}`)}`
}

/** What was received, and of whom. */
export async function compras({ de, dias }: PreguntaEntendida): Promise<string> {
  if (!seVeCosto()) return NO_SE_VE
  // Undefined means that no supplier was named and every receipt counts; an empty list means that
  // the name fits none, which gets its own answer below.
  const deProveedores = de
    ? buscar('ListaProveedores').todos.filter(({ nombre }) => tieneTodas(nombre, de))
    : undefined
  if (deProveedores && !deProveedores.length) return `No encontré «${de}» entre tus proveedores.`
  // Receipts are matched by the supplier's id. If the name fits several suppliers, their receipts
  // are added together.
  const suyas = (await comprasDe(dias)).filter(
    ({ ingreso }) => !deProveedores || deProveedores.some(({ idUuid }) => idUuid === ingreso.idProveedor),
  )
  const costo = redondear2(suyas.reduce((suma, { ingreso }) => suma + ingreso.totalCosto, 0))
  return `Compraste ${formatearDinero(costo)} ${de && `a «${de}» `}${textoDias(dias)}, en ${contar(suyas.length, ['ingreso de mercancía', 'ingresos de mercancía'])}.`
}

const DIAS_POR_CADUCAR = 7

/** What there is still time to sell, and what there is none for any more. */
export async function caducidades(): Promise<string> {
  await obtenerLotes().carga
  // Hours beyond 24 carry over into the following days, so this is midnight at the end of the
  // seventh day from today. Asked on 1 March it gives 9 March at 0:00, and a batch that expires at
  // any hour of 8 March is still in.
  const hasta = new Date(hoy().setHours(24 * (DIAS_POR_CADUCAR + 1), 0, 0, 0))
  // An article with several batches must come up once here, since quedan is asked for all its
  // batches at once and they would otherwise be listed repeatedly.
  const articulos = new Set(obtenerLotes().todos.map(({ articulo }) => articulo))
  const pronto = [...articulos]
    .flatMap(uuid => buscar('ListaArticulos').porUuid(uuid) ?? [])
    .flatMap(articulo =>
      obtenerLotes()
        .quedan(articulo)
        .flatMap(({ existencia, ...lote }) => {
          const caduca = caducidadDe(lote, articulo.vidaUtilDias)
          // There is no lower limit: a batch whose date has passed stays in, and the sort by date
          // puts it first. One without a date is dropped.
          return caduca && caduca < hasta ? { articulo, existencia, caduca } : []
        }),
    )
    .sort((uno, otro) => Number(uno.caduca) - Number(otro.caduca))
  if (!pronto.length) return `Ningún lote con fecha caduca en los próximos ${DIAS_POR_CADUCAR} días.`
  return `Por caducar en los próximos ${DIAS_POR_CADUCAR} días:\n${enumerar(
    pronto,
    ({ articulo, existencia, caduca }) =>
      `${articulo.nombre}: ${formatearCantidad(existencia)} · ${fechaConDia(caduca)}`,
  )}`
}
