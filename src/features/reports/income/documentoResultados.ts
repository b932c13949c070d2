/*
 * Turns a statement that has already been read into a report for paper or a spreadsheet, in three
 * sections: the account, the expenses by category and the products. The account takes the lines of
 * the screen and adds some that the screen tells otherwise. The products are read here anew for
 * the days of the statement, and that section goes through sinLoReservado, which drops the cost
 * column for a user who may not see it.
 */
import { seVeCosto } from '#business/article/visibilidad'
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { obtenerLineasVendidas, utilidadDe } from '#features/sales/LineasVendidas'
import { contar } from '#ui/lists/NombreRegistros'
import { fechaIso } from '#ui/text/formato'
import { sinLoReservado, totalesDe } from '../warehouse/columnas'
import type { EstadoResultados } from './estadoResultados'
import { renglonesResultados } from './renglonesResultados'

/** Of thousands nobody would find the statement; all of them are in the report "Utilidad". */
const PRODUCTOS = 200

/**
 * The statement itself serves as the period, since it has "desde" and "hasta".
 */
async function leerProductos(estado: EstadoResultados) {
  // The profit is worked out per article before anything is cut or added up, because totalesDe
  // sums it by its key like the other columns.
  const todos = (await obtenerLineasVendidas().sumarNeto(estado, 'articulo')).map(suma => ({
    ...suma,
    utilidad: utilidadDe(suma),
  }))
  // Makes one row out of many. It serves for the line of the others and for the total, so both are
  // added up in the same way.
  const sumar = (suyos: typeof todos, nombre: string) =>
    totalesDe(suyos, nombre, ['cantidad', 'pagado', 'costo', 'utilidad'])
  // Relies on the articles arriving with those that sold most first. Up to 200 of them leave this
  // empty, and then there is no line for others.
  const otros = todos.slice(PRODUCTOS)
  // Of 203 articles the table has 201 rows, the last one "Otros (3 artículos)". The total is taken
  // from the whole list and not from the rows, so the cut can't change it.
  return {
    filas: [
      ...todos.slice(0, PRODUCTOS),
      ...(otros.length ? [sumar(otros, `Otros (${contar(otros.length, ['artículo', 'artículos'])})`)] : []),
    ],
    totales: sumar(todos, 'Total'),
  }
}

/** With what the screen leaves out. */
const renglonesDePapel = (estado: EstadoResultados): ReturnType<typeof renglonesResultados> => [
  ...renglonesResultados(estado),
  ['Vendido bajo el precio de lista', estado.descuentos],
  ['Vendido sin costo conocido', estado.sinCosto],
  ['Faltó en conteos (sin restar)', estado.faltoEnConteos],
  ['Deudas pagadas a otros (sin restar)', estado.deudasPagadas],
]

/** The statement on paper and in a spreadsheet. */
export const documentoResultados = async (estado: EstadoResultados): Promise<DocumentoReporte> => ({
  titulo: 'ESTADO DE RESULTADOS',
  subtitulo: `${fechaIso(estado.desde)} a ${fechaIso(estado.hasta)}`,
  nombreArchivo: 'estado_resultados',
  secciones: [
    {
      columnas: [
        { etiqueta: 'Concepto', clave: 'concepto', formato: 'texto', ancho: 1 },
        { etiqueta: 'Importe', clave: 'importe', formato: 'moneda', ancho: 1 },
      ],
      filas: renglonesDePapel(estado).map(([concepto, importe, suma]) => ({
        concepto,
        importe,
        // What is left isn't the last line here: it has to be found at a glance.
        _resaltar: suma !== undefined,
      })),
    },
    {
      titulo: 'Gastos por categoría',
      columnas: [
        { etiqueta: 'Categoría', clave: 'categoria', formato: 'texto', ancho: 1 },
        { etiqueta: 'Monto', clave: 'monto', formato: 'moneda', ancho: 1 },
      ],
      filas: estado.porCategoria.map(({ categoria, monto }) => ({ categoria, monto })),
      totales: { categoria: 'Total', monto: estado.gastos },
    },
    sinLoReservado({
      titulo: `Por producto (importes con IVA${seVeCosto() ? ', costos sin IVA' : ''})`,
      columnas: [
        { etiqueta: 'Artículo', clave: 'nombre', formato: 'texto', ancho: 3 },
        { etiqueta: 'Cant.', clave: 'cantidad', formato: 'cantidad', ancho: 1 },
        { etiqueta: 'Ventas', clave: 'pagado', formato: 'moneda', ancho: 1.3 },
        { etiqueta: 'Costo', clave: 'costo', formato: 'moneda', ancho: 1.3 },
        { etiqueta: 'Ganancia', clave: 'utilidad', formato: 'moneda', ancho: 1.3 },
      ],
      ...(await leerProductos(estado)),
    }),
  ],
})
