/*
 * Gathers the same figures of one till from the different places where it tells them, each under
 * the name of its place, so that a caller can compare them with each other or with another till's.
 * leerCuentas reads the history first, then the business summary, the income statement and the
 * sums by line, and after these runs the warehouse reports and the stock ledger. It finds lists
 * and services through the registry, so a device must be open before it is called. sumarCortes
 * stands apart and needs no period.
 */
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { cuentaComoVendida } from '#business/document/DocumentoVenta'
import { ivaPagado } from '#business/document/desglose'
import { diaDeLineas, vendidoPorDia } from '#business/document/vendidoPorDia'
import { redondear2, redondear3 } from '#data/database/valores'
import { leerKardex } from '#data/ledger/leerLibro'
import { obtenerCascos } from '#features/autoparts/cores/ListaCascos'
import { leerEstadoResultados } from '#features/reports/income/estadoResultados'
import { leerResumenNegocio, porCobrar, porPagar } from '#features/reports/menu/resumenNegocio'
import { articulosMasVendidos } from '#features/reports/top-sellers/articulosMasVendidos'
import { ParametrosReporte } from '#features/reports/warehouse/ParametrosReporte'
import { tiposOfrecidos } from '#features/reports/warehouse/tiposReporte'
import { CIFRAS_CAJA } from '#features/sales/cash/resumirCaja'
import { obtenerLineasVendidas } from '#features/sales/LineasVendidas'
import { buscar } from '#registry'
import type { Periodo } from '#ui/dialogs/preguntas'
import { textoCelda } from '#ui/lists/celdas'
import { fechaIso } from '#ui/text/formato'

/** One figure, by where it can be read. */
type Lugares<T> = Record<string, T>
type PorArticulo = Record<string, number>

const GRUPOS = ['articulo', 'departamento', 'dia'] as const

/** By product; nothing of what comes to nothing. */
const porArticulo = (pares: readonly (readonly [uuid: unknown, cuanto: unknown])[]): PorArticulo =>
  Object.fromEntries(
    pares.map(([uuid, cuanto]) => [uuid, redondear3(Number(cuanto))]).filter(([, cuanto]) => cuanto),
  )

/** The sales of these days as the history shows them, and the VAT on their tickets. */
async function leerHistorial(desde: Date, fin: Date) {
  const lista = buscar('ListaVentas')
  await lista.traerPeriodo(desde, fin)
  const cuentan = lista.todos.filter(cuentaComoVendida)
  // ISO dates sort as text in the order of the calendar. The end is exclusive: the day of fin
  // itself doesn't count.
  const esDeEllos = (dia: string) => dia >= fechaIso(desde) && dia < fechaIso(fin)
  let iva = 0
  let total = 0
  // One sale may spread its amount over several days, so only the parts that fall in the period
  // are added, whatever day the document bears.
  for (const venta of cuentan)
    for (const [dia, monto] of vendidoPorDia(venta)) if (esDeEllos(dia)) total += monto
  // Those of other days may have got something in these.
  const tocadas = cuentan.filter(venta => [...vendidoPorDia(venta).keys()].some(esDeEllos))
  // The deposits given back are read from this list in the loop, so it has to be loaded before the
  // first ticket is looked at.
  await obtenerCascos().carga
  for (const { idUuid } of tocadas) {
    const venta = (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!
    // Its ticket still tells of a deposit that was given back.
    total -= obtenerCascos().devueltoDe(venta)
    const { yaVendido = [] } = venta
    // The ticket's own day gets its VAT less that of the lines in yaVendido, which goes to their
    // own days below. With 16 on the ticket and 6 of it in yaVendido, 10 count on its day and 6 on
    // the other; a period that holds both days gets 16.
    if (esDeEllos(diaDeLineas(venta)))
      iva += yaVendido.reduce((suma, renglon) => suma - renglon.iva, ivaPagado(venta))
    for (const renglon of yaVendido) if (renglon.dia && esDeEllos(renglon.dia)) iva += renglon.iva
  }
  // A document with unionDe isn't counted as one more sale, though its amounts are in the total
  // above. The count goes by the document's date, not by the days of its lines.
  const documentos = cuentan.filter(
    ({ unionDe, fechaDocumento }) => !unionDe && esDeEllos(fechaIso(fechaDocumento)),
  ).length
  return { documentos, total: redondear2(total), iva: redondear2(iva) }
}

/** Columns whose last row isn't what stands above it. */
const malSumadas = (secciones: DocumentoReporte['secciones']): string[] =>
  secciones.flatMap(({ filas, totales = {} }) =>
    Object.entries(totales)
      .filter(([columna, total]) => {
        // Text in a totals row can't be added up, and a margin isn't the sum of the margins above
        // it.
        if (typeof total !== 'number' || columna === 'margen') return false
        const deFilas = filas.reduce((suma, fila) => suma + Number(fila[columna] ?? 0), 0)
        // Adding decimals leaves tiny remainders, so only a difference above a thousandth is told.
        return Math.abs(deFilas - total) > 0.001
      })
      .map(([columna]) => columna),
  )

/** What this till tells of some days, wherever it tells it. */
export async function leerCuentas(dias: Periodo) {
  // Hour 24 rolls over to midnight of the next day in local time: any hour of 31 March gives 1
  // April at 00:00. The inner copy keeps setHours from changing the caller's dias.hasta.
  const fin = new Date(new Date(dias.hasta).setHours(24, 0, 0, 0))
  const historial = await leerHistorial(dias.desde, fin)
  const { total: inicio, utilidad } = await leerResumenNegocio(dias)
  const estado = await leerEstadoResultados(dias)
  const vendedores = await obtenerLineasVendidas().sumar(dias, 'vendedor')
  const suma = (de: readonly { pagado: number }[]) =>
    redondear2(de.reduce((total, { pagado }) => total + pagado, 0))

  const vendido: Lugares<number> = {
    historial: historial.total,
    inicio: inicio.pagado,
    estado: estado.vendido,
    dias: suma(estado.porDia),
    productos: suma(await obtenerLineasVendidas().sumar(dias, 'articulo')),
    vendedores: suma(vendedores),
  }
  /** Less what came back. */
  const ganancia: Lugares<number> = { inicio: utilidad, estado: estado.bruta }
  const costo: Lugares<number> = { inicio: inicio.costo, estado: estado.costo }
  const existencias: Lugares<PorArticulo> = {}
  let compras = ''
  /** What can be read on each paper, line by line. */
  const papeles: Record<string, string[]> = {}
  const malSumados: string[] = []
  // A report that can be grouped is made three times, once for each of GRUPOS; any other runs
  // once, under 'articulo', which then is just a part of its key.
  for (const { clave, hacer, filtros } of tiposOfrecidos())
    for (const agrupar of filtros.includes('agrupar') ? GRUPOS : GRUPOS.slice(0, 1)) {
      const de = { ...new ParametrosReporte(), dias, fecha: dias.hasta, agrupar, tope: 100 as const }
      const { secciones, resumen = [] } = await hacer(de)
      // The totals go in as one more row, and each row becomes the text of its cells as formatted,
      // so a difference in rounding or format shows as well as one in the figures.
      papeles[`${clave} ${agrupar}`] = secciones
        .flatMap(({ columnas, filas, totales = {} }) =>
          [...filas, totales].map(fila =>
            columnas.map(({ clave, formato }) => textoCelda(fila[clave], formato)).join(' | '),
          ),
        )
        // Equal ones stand in any order.
        .sort()
      malSumados.push(...malSumadas(secciones).map(columna => `${clave} ${agrupar} ${columna}`))
      const { filas = [], totales = {} } = secciones[0] ?? {}
      if (clave === 'utilidad') ganancia[agrupar] = redondear2(Number(totales.utilidad))
      if (clave === 'ventas') {
        vendido[`${clave} ${agrupar}`] = Number(totales.pagado)
        costo[`${clave} ${agrupar}`] = Number(totales.costo)
      }
      if (clave === 'a_fecha')
        existencias[clave] = porArticulo(filas.map(({ idUuid, stock }) => [idUuid, stock]))
      // It stays the text that the summary shows, and is '' where no such report or entry is
      // there.
      if (clave === 'ingresos') compras = Object.fromEntries(resumen)['Costo total'] ?? ''
    }

  const saldos: [string, number][] = []
  for (const { idUuid } of buscar('ListaArticulos').todos) {
    // A movement without a date takes fin as its own and so drops out. The balance of the last one
    // that remains is the stock at the end of the period, or 0 where nothing moved until then.
    const suyos = (await leerKardex(idUuid)).filter(({ fecha = fin }) => fecha < fin)
    saldos.push([idUuid, suyos.at(-1)?.saldo ?? 0])
  }
  existencias.kardex = porArticulo(saldos)
  const mas = (await articulosMasVendidos(dias, 1000)).filter(({ articulo }) => articulo)
  return {
    papeles,
    malSumados,
    ventas: { historial: historial.documentos, inicio: inicio.ventas } as Lugares<number>,
    vendido,
    costo,
    ganancia,
    iva: { inicio: inicio.iva, estado: estado.iva, tickets: historial.iva } as Lugares<number>,
    merma: { estado: estado.merma } as Lugares<number>,
    gastos: { estado: estado.gastos } as Lugares<number>,
    cintas: { estado: estado.cintas } as Lugares<number>,
    /** As they stand now. */
    porCobrar: { inicio: porCobrar().monto } as Lugares<number>,
    porPagar: { inicio: porPagar().monto } as Lugares<number>,
    compras: { ingresos: compras } as Lugares<string>,
    piezas: {
      masVendidos: porArticulo(mas.map(({ clave, cantidad }) => [clave, cantidad])),
    } as Lugares<PorArticulo>,
    existencias,
  }
}

/** What the drawer of this till has counted in all its cuts together. */
export function sumarCortes() {
  const { cortes } = buscar('ServicioCaja')
  // Rounded once, after all cuts are added, so the cents don't drift with their number.
  const suma = (cifra: (typeof CIFRAS_CAJA)[number]) =>
    redondear2(cortes.reduce((total, corte) => total + corte[cifra], 0))
  return Object.fromEntries(CIFRAS_CAJA.map(cifra => [cifra, suma(cifra)])) as Record<
    (typeof CIFRAS_CAJA)[number],
    number
  >
}
