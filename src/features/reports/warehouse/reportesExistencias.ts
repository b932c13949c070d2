/** Reports on what there is on the shelves, and was. */

import { codigoEnLista } from '#business/article/codigoEnLista'
import { nombreConVariante } from '#business/article/VarianteProducto'
import { seVeCosto } from '#business/article/visibilidad'
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { hayLotes } from '#business/goods/tomarDeLotes'
import { redondear2 } from '#data/database/valores'
import { negativosEnOtras } from '#data/ledger/existencias'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { cambiosDePrecio } from '#features/catalogue/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { ceder } from '#platform/ceder'
import { buscar } from '#registry'
import { contar } from '#ui/lists/NombreRegistros'
import { compararNombres } from '#ui/text/compararNombres'
import { fechaCorta, formatearCantidad, formatearDinero } from '#ui/text/formato'
import { sinAcentos } from '#ui/text/sinAcentos'
import { C, hoja, sumarDe, totalesDe } from './columnas'
import { deQueSucursal } from './deQueSucursal'
import {
  agruparPor,
  existenciasAl,
  type FilaArticulo,
  filaArticulo,
  leerEliminados,
  leerLotes,
  mercancia,
  valorDeTallas,
  valorizadas,
} from './fuentes'
import { encabezadosDe, type Preguntado } from './ParametrosReporte'

/**
 * These keys drive the totals of three reports, and the parameter type of resumenValor is derived
 * from them. A key added here must exist as a number on the rows, and resumenValor then asks for
 * it too.
 */
const VALORES = ['stock', 'valorCosto', 'valorVenta'] as const
const contados = (filas: readonly unknown[]) => contar(filas.length, ['artículo', 'artículos'])

/** What producers left here belongs to them: it is in no other value. */
const resumenConsignado = (filas: readonly FilaArticulo[]) => {
  // A sum of zero gives an empty list, so the callers can spread the result and no line appears.
  const valor = sumarDe(filas, 'valorConsignado')
  return valor ? ([['En consignación, aparte', formatearDinero(valor), 'costo']] as const) : []
}

/**
 * Each article becomes one row at its present stock. Lots are read first, because both the row and
 * the refinement by sizes need them.
 */
export async function inventarioGeneral(de: Preguntado): Promise<DocumentoReporte> {
  const lotesDe = await leerLotes()
  // Once the question names a size or a colour, conTallas stays undefined and the rows keep what
  // filaArticulo worked out.
  const conTallas = de.talla || de.color ? undefined : await valorDeTallas(({ stock }) => stock)
  const filas = mercancia(de).map(uno => {
    const fila = filaArticulo(uno, uno.stock, lotesDe)
    // The last argument tells whether any lots cover this stock. Where there is no conTallas, or
    // it returns nothing for the article, the plain row is used.
    return conTallas?.(fila, uno, lotesDe(uno, uno.stock).length > 0) ?? fila
  })
  return hoja({
    titulo: 'INVENTARIO',
    subtitulo: 'GENERAL',
    nombreArchivo: 'inventario_general',
    encabezados: encabezadosDe(['departamento', 'talla'], de),
    resumen: [...deQueSucursal(), ...resumenConsignado(filas)],
    compacto: true,
    secciones: [
      {
        columnas: [
          ...[C.sku, C.nombre, C.departamento, C.ubicacion, C.stock, C.minimo],
          ...[C.costo, C.precio, C.valorCosto, C.valorVenta],
        ],
        filas,
        totales: totalesDe(filas, contados(filas), VALORES),
      },
    ],
  })
}

/**
 * Only the groups are sorted here, by department name. The spread makes an array of pairs, which
 * can be sorted without touching the grouping itself.
 */
const porDepartamento = (filas: readonly FilaArticulo[]) =>
  [...agruparPor(filas, ({ departamento }) => departamento)].sort(([uno], [otro]) =>
    compararNombres(uno, otro),
  )

/**
 * The label of the last line can be replaced because inventarioAFecha combines the stock of a past
 * day with the prices of today.
 */
const resumenValor = (
  cuantos: number,
  total: Readonly<Record<(typeof VALORES)[number], number>>,
  aPrecio = 'Valor a precio de venta',
) =>
  [
    ['Artículos con stock', String(cuantos)],
    ['Unidades', formatearCantidad(total.stock)],
    ['Valor a costo', formatearDinero(total.valorCosto), 'costo'],
    [aPrecio, formatearDinero(total.valorVenta)],
  ] as const

/**
 * Splits the valued stock into what is owned and what is on consignment, so that neither amount
 * enters the totals of the other.
 */
export async function existenciasValorizadas(de: Preguntado): Promise<DocumentoReporte> {
  const todas = await valorizadas(de)
  // An article with 3 pieces of its own and 2 consigned shows a stock of 3 here and 2 in the
  // section of the producers. One that is wholly consigned drops out of this list. The row is
  // copied rather than changed, since todas is read again below.
  const filas = todas
    .filter(({ propias }) => propias > 0)
    .map(fila => (fila.consignadas ? { ...fila, stock: fila.propias } : fila))
  const deProductores = todas.filter(({ consignadas }) => consignadas > 0)
  // Summary and detail are both built from these groups, which keeps their departments in the same
  // order.
  const departamentos = porDepartamento(filas)
  // Added up after stock was replaced by the owned pieces, so the units leave out the consigned
  // ones. The number of articles is not among the summed keys and is put in separately, for each
  // department and for the total.
  const total = totalesDe(filas, 'TOTAL', VALORES)
  return hoja({
    titulo: 'EXISTENCIAS',
    subtitulo: 'VALORIZADAS',
    nombreArchivo: 'existencias_valorizadas',
    encabezados: encabezadosDe(['departamento', 'talla'], de),
    resumen: [...deQueSucursal('todas'), ...resumenValor(filas.length, total)],
    secciones: [
      {
        titulo: 'Resumen por departamento',
        columnas: [
          C.otra('Departamento', 'nombre', 'texto', 3),
          C.otra('Artículos', 'articulos', 'entero', 1),
          C.otra('Unidades', 'stock', 'cantidad', 1),
          C.valorCosto,
          C.valorVenta,
        ],
        filas: departamentos.map(([nombre, suyas]) => ({
          ...totalesDe(suyas, nombre, VALORES),
          articulos: suyas.length,
        })),
        totales: { ...total, articulos: filas.length },
      },
      {
        titulo: 'Detalle',
        columnas: [C.departamento, C.sku, C.nombre, C.stock, C.costo, C.valorCosto, C.valorVenta],
        // As the summary above it has them.
        filas: departamentos.flatMap(([, suyas]) => suyas),
      },
      ...(deProductores.length
        ? [
            {
              titulo: 'En consignación: de sus productores',
              columnas: [
                C.departamento,
                C.sku,
                C.nombre,
                C.otra('Stock', 'consignadas', 'cantidad', 0.8),
                C.otra('Para el productor', 'valorConsignado', 'moneda', 1.3),
              ],
              filas: deProductores,
              totales: totalesDe(deProductores, 'TOTAL', ['consignadas', 'valorConsignado']),
            },
          ]
        : []),
    ],
  })
}

/**
 * Only the department of the question is applied; a size or a colour in it changes nothing here.
 */
export function bajoStock(de: Preguntado): DocumentoReporte {
  // A minimum of zero keeps an article out, even with negative stock. Reaching the minimum is
  // enough to be listed: with stock 5 and minimum 5 the row appears with 0 missing.
  const filas = mercancia({ departamento: de.departamento })
    .filter(({ stock, stockMinimo }) => stockMinimo > 0 && stock <= stockMinimo)
    .map(uno => {
      // Negative stock raises the need: with minimum 5 and stock -2, 7 are missing, and at a
      // purchase price of 10 restocking costs 70.
      const faltan = Math.max(0, uno.stockMinimo - uno.stock)
      // An article whose preferred supplier is not found gets an empty cell instead of failing.
      return {
        ...filaArticulo(uno),
        faltan,
        reposicion: redondear2(faltan * uno.precioCompra),
        proveedor: buscar('ListaProveedores').porNumero(uno.idProveedorPreferido ?? 0)?.nombre ?? '',
      }
    })
  return hoja({
    titulo: 'EXISTENCIAS',
    subtitulo: 'BAJO STOCK',
    nombreArchivo: 'bajo_stock',
    encabezados: encabezadosDe(['departamento'], de),
    resumen: [
      ...deQueSucursal(),
      ['Artículos por surtir', String(filas.length)],
      ['Costo aprox. de reposición', formatearDinero(sumarDe(filas, 'reposicion')), 'costo'],
    ],
    secciones: [
      {
        columnas: [
          ...[C.sku, C.nombre, C.otra('Proveedor', 'proveedor', 'texto', 1.4), C.stock, C.minimo],
          ...[C.otra('Faltan', 'faltan', 'cantidad', 0.8), C.costo],
          C.otra('Reposición', 'reposicion', 'moneda', 1.1),
        ],
        filas,
      },
    ],
  })
}

/** Whoever runs several branches from here would never hear of what is missing elsewhere. */
async function faltantesEnOtras(de: Preguntado) {
  // Indexed by uuid, so that each shortage finds its article directly. It holds only what the
  // question covers, and shortages of other articles are dropped below.
  const mios = new Map(mercancia(de).map(uno => [uno.idUuid, uno]))
  return (await negativosEnOtras()).flatMap(({ articulo: uuid, sucursal, stock }) => {
    const articulo = mios.get(uuid)
    // The stock comes after the spread on purpose: it replaces the local figure from filaArticulo
    // with that of the other branch. The empty list makes flatMap skip the entry.
    return articulo
      ? { ...filaArticulo(articulo), stock, sucursal: buscar('ListaSucursales').nombreDe(sucursal) }
      : []
  })
}

export async function sinExistencia(de: Preguntado): Promise<DocumentoReporte> {
  const enOtras = await faltantesEnOtras(de)
  // Zero and negative stock share one list, and only the negative rows are highlighted.
  const filas = mercancia(de)
    .filter(({ stock }) => stock <= 0)
    .map(uno => ({ ...filaArticulo(uno), _resaltar: uno.stock < 0 }))
  // The filter above left nothing over zero, so the rest are exact zeros: 10 rows with 3 negatives
  // give 7 at zero. Shortages in other branches have their own section and are not counted here.
  const negativos = filas.filter(({ stock }) => stock < 0).length
  return hoja({
    titulo: 'EXISTENCIAS',
    subtitulo: 'SIN STOCK',
    nombreArchivo: 'sin_existencia',
    encabezados: encabezadosDe(['departamento', 'talla'], de),
    resumen: [
      ...deQueSucursal(),
      ['En cero', String(filas.length - negativos)],
      ['Negativos', String(negativos)],
    ],
    secciones: [
      { columnas: [C.sku, C.nombre, C.departamento, C.ubicacion, C.stock, C.minimo, C.precio], filas },
      ...(enOtras.length
        ? [
            {
              titulo: 'Negativos en otras sucursales',
              columnas: [C.sku, C.nombre, C.otra('Sucursal', 'sucursal', 'texto', 1.4), C.stock],
              filas: enOtras,
            },
          ]
        : []),
    ],
  })
}

/** To carry along the shelves: in their order, and what has no place at the end. */
export function hojaConteo(de: Preguntado): DocumentoReporte {
  // Places whose names differ only in their accents fall into one group, so a shelf is not split
  // in two on the sheet.
  const enEstantes = agruparPor(mercancia(de), ({ ubicacion }) => sinAcentos(ubicacion))
  // The first term is 1 when only the left place is empty and -1 when only the right one is, which
  // sends the empty place last. Otherwise it is 0 and the names decide.
  const filas = [...enEstantes]
    .sort(([uno], [otro]) => Number(!uno) - Number(!otro) || compararNombres(uno, otro))
    .flatMap(([, suyos]) => suyos.map(uno => filaArticulo(uno)))
  // With ciego set, the stock column is left out and the sheet does not reveal the expected
  // quantity. The last three columns are blanks to be written on by hand.
  return hoja({
    titulo: 'HOJA DE CONTEO',
    subtitulo: de.departamento.toUpperCase() || 'TODO EL ALMACÉN',
    nombreArchivo: 'hoja_conteo',
    resumen: deQueSucursal(),
    encabezados: [
      ...encabezadosDe(['departamento', 'talla'], de),
      `Contó: ${'_'.repeat(22)}   Revisó: ${'_'.repeat(22)}`,
    ],
    secciones: [
      {
        columnas: [
          ...[C.ubicacion, C.sku, C.nombre, ...(de.ciego ? [] : [C.stock])],
          C.otra('Contado', '_contado', 'enBlanco', 0.9),
          C.otra('Dif.', '_dif', 'enBlanco', 0.7),
          C.otra('Notas', '_notas', 'enBlanco', 1.4),
        ],
        filas,
      },
    ],
  })
}

/**
 * Rebuilds the stock of a past day and values it with the articles as they are now.
 */
export async function inventarioAFecha(de: Preguntado): Promise<DocumentoReporte> {
  // The four parts are started together. Sizes and lots are queried only where they are in use;
  // otherwise their place holds undefined, and the steps below pass over them.
  const [habia, deTalla, lotesDe, articulos] = await Promise.all([
    existenciasAl(de.fecha),
    moduloEnUso('variantes') ? existenciasAl(de.fecha, 'variante') : undefined,
    hayLotes() ? existenciasAl(de.fecha, 'lote').then(leerLotes) : undefined,
    // The question is on its way before the goods are put in order.
    ceder().then(() => mercancia({ departamento: de.departamento })),
  ])
  // A variant without an entry for that day counts as zero, not as its present stock.
  const conTallas = deTalla && (await valorDeTallas(({ idUuid }) => deTalla.get(idUuid) ?? 0))
  const filas: FilaArticulo[] = []
  for (const uno of articulos) {
    // Articles with no entry or exactly zero are skipped, while negative stock passes and lowers
    // the totals.
    const stock = habia.get(uno.idUuid)
    if (!stock) continue
    const fila = filaArticulo(uno, stock, lotesDe)
    filas.push(conTallas?.(fila, uno, Boolean(lotesDe?.(uno, stock).length)) ?? fila)
  }
  const total = totalesDe(filas, contados(filas), VALORES)
  return hoja({
    titulo: 'INVENTARIO',
    subtitulo: `AL ${fechaCorta(de.fecha)}`,
    nombreArchivo: 'inventario_al',
    dias: [de.fecha],
    encabezados: encabezadosDe(['fecha', 'departamento'], de),
    resumen: [
      ...deQueSucursal('todas'),
      ...resumenValor(filas.length, total, 'Valor a precio actual'),
      ...resumenConsignado(filas),
    ],
    secciones: [
      {
        columnas: [C.departamento, C.sku, C.nombre, C.stock, C.costo, C.valorCosto, C.valorVenta],
        filas,
        totales: total,
      },
    ],
  })
}

export async function historialPrecios(de: Preguntado): Promise<DocumentoReporte> {
  // These reads run one after the other: the second starts when the first has finished.
  const [cambios, eliminados] = [await cambiosDePrecio({ dias: de.dias }), await leerEliminados()]
  const articulos = buscar('ListaArticulos')
  const filas = cambios.map(({ articulo, variante, ...cambio }) => {
    // A deleted article is still found by its uuid in eliminados. If it is in neither place, the
    // row stays, with a general name and no code.
    const suyo = articulos.porUuid(articulo) ?? eliminados.get(articulo)
    const sku = suyo ? codigoEnLista(suyo) : ''
    const nombre = nombreConVariante(
      suyo?.nombre ?? 'Artículo eliminado',
      variante ? obtenerListaVariantes().porUuid(variante) : undefined,
    )
    // Both prices are rounded before subtracting, so that the printed change agrees with the
    // printed prices: 10.004 and 12.006 show as 10.00 and 12.01, and the change as 2.01 rather
    // than 2.00.
    const antes = redondear2(cambio.antes)
    const ahora = redondear2(cambio.ahora)
    const diferencia = redondear2(ahora - antes)
    // From 80 to 60 gives -25. With an earlier price of zero there is nothing to divide by, and
    // the cell has no value.
    const porcentaje = antes ? (diferencia / antes) * 100 : undefined
    return { ...cambio, antes, ahora, sku, nombre, diferencia, porcentaje }
  })
  // This one answer governs the subtitle, the note and the rows: without the right to see costs,
  // changes of type Costo are filtered out before the sheet is made.
  const ve = seVeCosto()
  return hoja({
    titulo: 'HISTORIAL',
    subtitulo: ve ? 'COSTOS Y PRECIOS' : 'PRECIOS',
    nombreArchivo: 'historial_precios',
    dias: [de.dias.desde, de.dias.hasta],
    encabezados: encabezadosDe(['dias'], de),
    notas: [`Precios con IVA${ve ? ', costos sin IVA' : ''}`],
    secciones: [
      {
        columnas: [
          C.otra('Fecha', 'fecha', 'fechaHora', 1.2),
          C.otra('Tipo', 'tipo', 'texto', 0.9),
          C.sku,
          C.nombre,
          C.otra('Antes', 'antes', 'moneda', 0.9),
          C.otra('Ahora', 'ahora', 'moneda', 0.9),
          C.otra('Cambio', 'diferencia', 'moneda', 0.9),
          C.otra('%', 'porcentaje', 'porcentaje', 0.6),
        ],
        filas: filas.filter(({ tipo }) => ve || tipo !== 'Costo'),
      },
    ],
  })
}
