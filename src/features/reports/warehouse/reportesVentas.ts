/** Reports on what went over the counter, and on what came in. */

import { codigoEnLista } from '#business/article/codigoEnLista'
import { obtenerUniones } from '#business/article/ListaUniones'
import { seVeCosto } from '#business/article/visibilidad'
import { devueltoEnDias } from '#business/document/conVentas'
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { codigoDeLinea } from '#business/document/LineaDocumento'
import { proveedorDe } from '#business/supplier/proveedorDe'
import { folioDeUuid } from '#data/database/ids'
import { sumarDias } from '#data/database/tiempo'
import { redondear2, redondear6 } from '#data/database/valores'
import { existenciasDeEstos } from '#data/ledger/existenciasDeTodas'
import { nombreConClave } from '#features/autoparts/nombreConClave'
import {
  type LineasVendidas,
  obtenerLineasVendidas,
  type SumaVendida,
  utilidadDe,
} from '#features/sales/LineasVendidas'
import { piezasAparte } from '#features/sales/vendidoAparte'
import { comprasDe, costoSinIva } from '#features/warehouse/receipts/puertas'
import { leerDevoluciones } from '#features/warehouse/returns/puertas'
import { ceder } from '#platform/ceder'
import { buscar } from '#registry'
import { fechaCorta, formatearCantidad, formatearDinero } from '#ui/text/formato'
import { articulosMasVendidos, deQuien } from '../top-sellers/articulosMasVendidos'
import { C, hoja, sumarDe, totalesDe } from './columnas'
import { deQueSucursal } from './deQueSucursal'
import {
  deAnaquel,
  departamentoDe,
  type Eliminados,
  existenciasAl,
  type FilaArticulo,
  filaArticulo,
  leerEliminados,
  MS_DIA,
  SIN_DEPARTAMENTO,
  valorizadas,
} from './fuentes'
import { encabezadosDe, GRUPOS, type Grupo, type Preguntado } from './ParametrosReporte'

/** Of what was sold: where more came back than that there is none. */
const margenDe = (utilidad: number, neto: number) => (neto > 0 ? (utilidad / neto) * 100 : undefined)

/**
 * Looks the key up among the present articles and then the deleted ones. When sales are summed by
 * department or by day the key is no article, so the row falls back on the data of the sum, and
 * filasDe then puts its own name on it.
 */
const filaVenta = (suma: SumaVendida, eliminados: Eliminados) => {
  const articulo = buscar('ListaArticulos').porUuid(suma.clave) ?? eliminados.get(suma.clave)
  const utilidad = utilidadDe(suma)
  // The margin is measured against the amount without tax: with 116 paid, 16 of it tax, and a
  // profit of 30, it is 30 percent.
  const neto = suma.pagado - suma.iva
  return {
    ...suma,
    nombre: articulo ? nombreConClave(articulo) : suma.nombre,
    // A kit has the one on its ticket.
    sku: articulo ? codigoEnLista(articulo) : codigoDeLinea(suma),
    departamento: articulo ? departamentoDe(articulo) : SIN_DEPARTAMENTO,
    utilidad,
    margen: margenDe(utilidad, neto),
  }
}
type FilaVenta = ReturnType<typeof filaVenta>

/** Whoever may not see what the others sold reads whose sales these are. */
const soloSuyas = () => {
  // No seller means that there is no restriction, and then no note is printed.
  const vendedor = deQuien()
  return vendedor === undefined ? [] : [`Ventas de ${vendedor}`]
}

/**
 * The margin is missing here because percentages cannot be added; totalDe works it out again from
 * the sums.
 */
const SUMADAS = ['cantidad', 'pagado', 'iva', 'costo', 'utilidad', 'sinCosto'] as const

/** With the margin of all together. */
function totalDe(filas: readonly FilaVenta[]) {
  const suma = totalesDe(filas, 'TOTAL', SUMADAS) as Pick<FilaVenta, 'nombre' | (typeof SUMADAS)[number]>
  // Taken from the totals, not averaged over the rows: a profit of 50 on 100 and one of 90 on 900
  // give 14 percent together, where the mean of both margins would say 30.
  const neto = suma.pagado - suma.iva
  return { ...suma, margen: margenDe(suma.utilidad, neto) }
}

/** The department of each product that has one. */
function departamentos(eliminados: Eliminados) {
  const uniones = obtenerUniones()
  // What was joined to another one is that one's.
  const sueltos = [...eliminados.values()].filter(({ idUuid }) => uniones.quedaDe(idUuid) === idUuid)
  // The present articles come after the deleted ones, so on a repeated uuid the present department
  // wins in the Map.
  return new Map(
    [...sueltos, ...buscar('ListaArticulos').todos].flatMap(articulo => {
      const suyo = departamentoDe(articulo)
      // Products without a department get no entry at all. filasDe relies on this when it asks for
      // them.
      return suyo === SIN_DEPARTAMENTO ? [] : [[articulo.idUuid, suyo] as const]
    }),
  )
}

/**
 * Which sum is used is left to the caller: ventas passes in one with or without returns, and the
 * grouping and filtering here serve both.
 */
async function filasDe({ dias, departamento, agrupar }: Preguntado, sumar: LineasVendidas['sumar']) {
  const vendedor = deQuien()
  const eliminados = await leerEliminados()
  const fila = (suma: SumaVendida) => filaVenta(suma, eliminados)
  // By article, the department is filtered after the rows are built, since each row already knows
  // its own. An empty department lets everything through.
  if (agrupar === 'articulo')
    return (await sumar(dias, 'articulo', { vendedor }))
      .map(fila)
      .filter(una => !departamento || una.departamento === departamento)
  // SIN_DEPARTAMENTO is a label for the reader and matches nothing in the map of departments, so
  // it is turned into a blank before the query. With no department asked, nothing is spread into
  // the options.
  const deUno = departamento && { departamento: departamento === SIN_DEPARTAMENTO ? '' : departamento }
  // The map of departments goes over all articles, so it is built only when filtering or grouping
  // needs it.
  const cuales =
    deUno || agrupar === 'departamento'
      ? { ...deUno, vendedor, departamentos: departamentos(eliminados) }
      : { vendedor }
  const filas = await sumar(dias, agrupar, cuales)
  // The group without a department has a blank key, and gets its label back here.
  if (agrupar === 'departamento')
    return filas.map(suma => ({ ...fila(suma), nombre: suma.clave || SIN_DEPARTAMENTO }))
  // The keys are days with the year first, so sorting them as text is sorting them by date. Noon
  // is added because a bare date would be read as UTC, and west of it would print as the day
  // before.
  return filas
    .sort((uno, otro) => uno.clave.localeCompare(otro.clave))
    .map(suma => ({ ...fila(suma), nombre: fechaCorta(new Date(`${suma.clave}T12:00`)) }))
}

/**
 * The day and department tables show nombre as their only leading column, which is why filasDe
 * overwrites that field for them.
 */
const COLUMNAS: Readonly<Record<Grupo, readonly (typeof C.sku)[]>> = {
  articulo: [C.sku, C.nombre, C.departamento],
  departamento: [C.otra('Departamento', 'nombre', 'texto', 2)],
  dia: [C.otra('Día', 'nombre', 'texto', 2)],
}

/**
 * Makes both sales reports. The flag decides whether returns are taken off, how the rows are
 * ordered and which note about returns is printed.
 */
const ventas = (titulo: string, porUtilidad: boolean) => async (de: Preguntado) => {
  const lineas = obtenerLineasVendidas()
  // Used only to decide whether the note about returns is needed; no amount is taken from it.
  const devuelto = await devueltoEnDias(de.dias)
  // Sales come to what the history says; what came back earned nothing.
  const filas = (
    await filasDe(de, (...que) => (porUtilidad ? lineas.sumarNeto(...que) : lineas.sumar(...que)))
  ).filter(({ cantidad, pagado, costo }) => cantidad || pagado || costo)
  // Largest profit first. This also applies when grouping by day, where it replaces the order of
  // the dates.
  if (porUtilidad) filas.sort((una, otra) => otra.utilidad - una.utilidad)
  // Computed after the filter, which drops a row only if quantity, amount and cost are all zero. A
  // row with no pieces but some money left still counts.
  const total = totalDe(filas)
  // The margin shows a dash if there is a profit or loss but no positive net amount, and 0.0% if
  // there is no profit either. The line for sales of unknown cost appears only above 0.009, so a
  // tiny remainder from adding decimals does not bring it up.
  return hoja({
    titulo,
    subtitulo: `POR ${GRUPOS[de.agrupar].toUpperCase()}`,
    nombreArchivo: `${titulo.toLowerCase()}_${de.agrupar}`,
    dias: [de.dias.desde, de.dias.hasta],
    encabezados: encabezadosDe(['dias', 'departamento'], de),
    notas: [
      ...soloSuyas(),
      `Importes con IVA${seVeCosto() ? ', costos sin IVA' : ''}`,
      ...(devuelto.length
        ? [porUtilidad ? 'Sin lo que se devolvió en estos días' : 'Incluye lo que después se devolvió']
        : []),
    ],
    compacto: de.agrupar === 'articulo',
    resumen: [
      ['Importe vendido', formatearDinero(total.pagado)],
      ['Costo de lo vendido', formatearDinero(total.costo), 'costo'],
      ['Utilidad', formatearDinero(total.utilidad), 'utilidad'],
      // Where more came back than was sold there is a profit or a loss, and nothing that it is a part of.
      [
        'Margen',
        total.margen === undefined && total.utilidad ? '—' : `${(total.margen ?? 0).toFixed(1)}%`,
        'utilidad',
      ],
      // All of it looks like profit.
      ...(total.sinCosto > 0.009
        ? [['Vendido sin costo conocido', formatearDinero(total.sinCosto), 'utilidad'] as const]
        : []),
    ],
    secciones: [
      {
        columnas: [
          ...COLUMNAS[de.agrupar],
          ...[C.otra('Docs', 'ventas', 'entero', 0.7), C.cantidad, C.pagado],
          ...[C.otra('Costo', 'costo', 'moneda', 1.1), C.utilidad, C.margen],
        ],
        filas,
        totales: total,
      },
    ],
  })
}

export const ventasPorPeriodo = ventas('VENTAS', false)
export const utilidad = ventas('UTILIDAD', true)

export async function masVendidos(de: Preguntado): Promise<DocumentoReporte> {
  const vendidos = await articulosMasVendidos(de.dias, de.tope)
  // Stock is requested only for the articles that made the list, so this has to wait for the
  // ranking.
  const hay = await existenciasDeEstos(vendidos.map(({ clave }) => clave))
  const eliminados = await leerEliminados()
  // The position is the place in the order received, so the list must not be sorted again after
  // this. Services get no stock, which leaves their cell without a value instead of showing zero.
  const filas = vendidos.map((suma, n) => ({
    ...filaVenta(suma, eliminados),
    posicion: n + 1,
    stock: suma.articulo?.esServicio ? undefined : hay.get(suma.clave),
  }))
  return hoja({
    titulo: 'MÁS VENDIDOS',
    subtitulo: `TOP ${de.tope}`,
    nombreArchivo: 'mas_vendidos',
    dias: [de.dias.desde, de.dias.hasta],
    encabezados: encabezadosDe(['dias'], de),
    notas: soloSuyas(),
    resumen: deQueSucursal('todas'),
    secciones: [
      {
        columnas: [
          C.otra('#', 'posicion', 'entero', 0.5),
          ...[C.sku, C.nombre, C.departamento, C.otra('Vendido', 'cantidad', 'cantidad', 0.9), C.pagado],
          C.otra('Stock hoy', 'stock', 'cantidad', 0.9),
        ],
        filas,
        totales: totalesDe(filas, 'TOTAL', ['cantidad', 'pagado']),
      },
    ],
  })
}

export async function sinMovimiento(de: Preguntado): Promise<DocumentoReporte> {
  // What no branch sold, wherever it lies.
  const [ultimas, todas] = await Promise.all([
    obtenerLineasVendidas().ultimasVentas(de.dias),
    // The question is on its way before the goods are valued.
    ceder().then(() => valorizadas()),
  ])
  const filas: FilaArticulo[] = []
  // The date of the last sale is written onto the valued row itself, where its column reads it. A
  // product with no entry in ultimas gets undefined, passes the test and is listed.
  for (const uno of todas) {
    uno.ultima = ultimas.get(uno.idUuid)
    if (uno.ultima !== '') filas.push(uno)
  }
  // Equal ones stay in the order of their names.
  filas.sort((uno, otro) => otro.valorCosto - uno.valorCosto)
  // The number of articles and the money come from the rows that remained, not from the whole
  // stock.
  return hoja({
    titulo: 'SIN MOVIMIENTO',
    subtitulo: 'SIN VENTAS',
    nombreArchivo: 'sin_movimiento',
    dias: [de.dias.desde, de.dias.hasta],
    encabezados: encabezadosDe(['dias'], de),
    resumen: [
      ...deQueSucursal('todas'),
      ['Artículos detenidos', String(filas.length)],
      ['Dinero detenido (costo)', formatearDinero(sumarDe(filas, 'valorCosto')), 'costo'],
    ],
    secciones: [
      {
        columnas: [
          ...[C.sku, C.nombre, C.departamento, C.ubicacion, C.stock, C.valorCosto],
          C.otra('Última venta', 'ultima', 'fecha', 1.1),
        ],
        filas,
      },
    ],
  })
}

/**
 * Compares the cost of what was sold with the mean value of the stock at both ends of the period,
 * for each article and for all together.
 */
export async function rotacion(de: Preguntado): Promise<DocumentoReporte> {
  const { desde, hasta } = de.dias
  // The opening stock is that of the day before the period, so movements of the first day fall
  // inside it. These reads do not depend on each other and run together.
  const [antes, despues, vendidos, aparte] = await Promise.all([
    existenciasAl(sumarDias(desde, -1)),
    existenciasAl(hasta),
    obtenerLineasVendidas().sumarNeto(de.dias, 'articulo'),
    piezasAparte(de.dias),
  ])
  const ventas = new Map(vendidos.map(una => [una.clave, una]))
  // Both end days count: two midnights 29 days apart make 30 days. Rounding absorbs the hour that
  // a clock change adds or removes.
  const dias = Math.round((hasta.getTime() - desde.getTime()) / MS_DIA) + 1
  // A cost sold of 3000 over a mean stock of 1000 is 3 turns, and in a period of 30 days that is
  // 10 days of inventory. No mean stock, or more returned than sold, gives 0 turns and no number
  // of days. The days use the unrounded turns, so a very slow article can show 0 turns and still
  // have days.
  const medir = (costoVendido: number, promedio: number) => {
    const veces = promedio > 0 ? Math.max(0, costoVendido / promedio) : 0
    return { rotacion: redondear2(veces), diasInventario: veces ? dias / veces : undefined }
  }
  // Starts from the articles and not from the sales, so goods that lay still are included. Those
  // with neither pieces sold nor a mean stock are dropped, and the fastest come first.
  const filas = deAnaquel(de.departamento)
    .map(uno => {
      const suelto = ventas.get(uno.idUuid)
      const otras = aparte.get(uno.idUuid) ?? 0
      const cantidad = redondear6((suelto?.cantidad ?? 0) + otras)
      // Pieces from piezasAparte bring no cost with them, so they are valued at the present
      // purchase price: 4 pieces that cost 40, plus 2 apart at 11, make 62.
      const costo = redondear2((suelto?.costo ?? 0) + otras * uno.precioCompra)
      const [habia, hay] = [antes.get(uno.idUuid) ?? 0, despues.get(uno.idUuid) ?? 0]
      // Both ends are valued at the present purchase price, so a change of price does not look
      // like a movement: 10 and 6 pieces average 8, which at 5 each is 40. A negative sum counts
      // as zero.
      const promedio = redondear2((Math.max(0, habia + hay) / 2) * uno.precioCompra)
      return {
        ...filaArticulo(uno, hay),
        cantidad,
        costoVendido: costo,
        promedio,
        ...medir(costo, promedio),
      }
    })
    .filter(({ cantidad, promedio }) => cantidad || promedio)
    .sort((uno, otro) => otro.rotacion - uno.rotacion)
  const total = { costoVendido: sumarDe(filas, 'costoVendido'), promedio: sumarDe(filas, 'promedio') }
  // The overall figure is measured on the sums with the same rule as the rows; it is not a mean of
  // their turns.
  const { rotacion: veces, diasInventario } = medir(total.costoVendido, total.promedio)
  return hoja({
    titulo: 'ROTACIÓN',
    subtitulo: 'DE INVENTARIO',
    nombreArchivo: 'rotacion',
    dias: [de.dias.desde, de.dias.hasta],
    encabezados: encabezadosDe(['dias', 'departamento'], de),
    compacto: true,
    resumen: [
      ...deQueSucursal('todas'),
      ['Días del periodo', String(dias)],
      ['Costo vendido', formatearDinero(total.costoVendido), 'costo'],
      ['Inventario promedio', formatearDinero(total.promedio), 'costo'],
      ['Rotación', `${veces.toFixed(2)} veces`],
      ['Días de inventario', diasInventario ? `${Math.round(diasInventario)} días` : 'Sin ventas'],
    ],
    secciones: [
      {
        columnas: [
          ...[C.sku, C.nombre, C.departamento, C.otra('Vendido', 'cantidad', 'cantidad', 0.9)],
          C.otra('Costo vendido', 'costoVendido', 'moneda', 1.1),
          C.otra('Inv. promedio', 'promedio', 'moneda', 1.1),
          C.otra('Stock final', 'stock', 'cantidad', 0.9),
          C.otra('Rotación', 'rotacion', 'cantidad', 0.9),
          C.otra('Días inv.', 'diasInventario', 'entero', 0.8),
        ],
        filas,
      },
    ],
  })
}

export async function ingresos(de: Preguntado): Promise<DocumentoReporte> {
  // Without a supplier in the question everything matches. Receipts and returns go through the
  // same test, so both cover the same supplier.
  const esSuyo = ({ idProveedor }: { idProveedor: string }) => !de.proveedor || idProveedor === de.proveedor
  const compras = (await comprasDe(de.dias)).filter(({ ingreso }) => esSuyo(ingreso))
  const recibidos = compras.map(({ ingreso }) => ingreso)
  // Hour 24 is the midnight that ends the last day, in local time. The date is copied first
  // because setHours changes the object it is called on, and the heading still needs the original.
  const fin = new Date(de.dias.hasta).setHours(24, 0, 0, 0)
  // Returns without a date are left out. The range includes its start and excludes fin, so one
  // made late on the last day still counts.
  const devueltos = (await leerDevoluciones()).filter(
    devolucion =>
      esSuyo(devolucion) &&
      devolucion.fecha &&
      +devolucion.fecha >= +de.dias.desde &&
      +devolucion.fecha < fin,
  )
  const devuelto = sumarDe(devueltos, 'totalCosto')
  // Each receipt gives one row, followed by its lines when detail is asked for. The receipt rows
  // are then highlighted to stand out from the lines below them.
  const filas = compras.flatMap(({ ingreso, lineas, neto, iva }) => [
    {
      fecha: ingreso.fecha,
      documento: `#${folioDeUuid(ingreso.idUuid)} ${ingreso.folioProveedor || ingreso.referencia}`.trim(),
      nombre: proveedorDe(ingreso),
      piezas: ingreso.totalPiezas,
      costo: neto,
      ivaCompra: iva,
      totalCompra: ingreso.totalCosto,
      _resaltar: de.detalle,
    },
    ...(de.detalle ? lineas : []).map(linea => {
      // These names hide those of the receipt on purpose: the split into net and tax is done again
      // for this single line.
      const { neto, iva } = costoSinIva([linea], ingreso)
      // Lines carry no date or document, so those cells stay without a value under their receipt.
      return {
        nombre: `   ${linea.sku} ${linea.nombre}`,
        piezas: linea.cantidad,
        costo: neto,
        ivaCompra: iva,
        totalCompra: redondear2(neto + iva),
      }
    }),
  ])
  // The summary adds up recibidos and not the rows, because with detail the rows hold every amount
  // twice, in the receipt and in its lines. What was returned is shown as a negative amount of its
  // own and is not taken off the total cost.
  return hoja({
    titulo: 'INGRESOS',
    subtitulo: 'DE MERCANCÍA',
    nombreArchivo: 'ingresos',
    dias: [de.dias.desde, de.dias.hasta],
    encabezados: encabezadosDe(['dias', 'proveedor'], de),
    resumen: [
      ['Ingresos', String(recibidos.length)],
      ['Piezas', formatearCantidad(sumarDe(recibidos, 'totalPiezas'))],
      ['Costo total', formatearDinero(sumarDe(recibidos, 'totalCosto')), 'costo'],
      ...(devuelto ? [['Devuelto a proveedores', formatearDinero(-devuelto), 'costo'] as const] : []),
    ],
    secciones: [
      {
        columnas: [
          C.otra('Fecha', 'fecha', 'fecha', 0.9),
          C.otra('Documento', 'documento', 'texto', 1.4),
          C.otra(de.detalle ? 'Proveedor / artículo' : 'Proveedor', 'nombre', 'texto', 3),
          C.otra('Piezas', 'piezas', 'cantidad', 0.9),
          C.costo,
          C.otra('IVA', 'ivaCompra', 'moneda', 0.9),
          C.otra('Total', 'totalCompra', 'moneda', 1.1),
        ],
        filas,
      },
    ],
  })
}
