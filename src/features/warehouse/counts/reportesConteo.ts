/*
 * Builds two documents from a count and its lines: the sheet to fill in by hand and the list of
 * differences. Both are plain data in which the clave of a column names the property of a row that
 * fills it, except for the blank columns, which have none. Nothing is drawn or saved here. The
 * caller decides which lines go in and in what order, and whether costs may be seen.
 */
import { codigoEnLista } from '#business/article/codigoEnLista'
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { redondear2 } from '#data/database/valores'
import { formatearDinero, formatearFechaHora } from '#ui/text/formato'
import { alcanceConteo, type Conteo, diferenciaConteo, type LineaConteo } from './Conteo'

/** To print, carry along the shelves and fill in by hand. */
export const reporteHojaConteo = (conteo: Conteo, lineas: readonly LineaConteo[]): DocumentoReporte => ({
  titulo: 'HOJA DE CONTEO',
  subtitulo: `#${conteo.idConteo}`,
  nombreArchivo: `conteo_${conteo.idConteo}_hoja`,
  encabezados: [alcanceConteo(conteo), `Contó: ${'_'.repeat(22)}   Revisó: ${'_'.repeat(22)}`],
  secciones: [
    {
      columnas: [
        { etiqueta: 'Ubic.', clave: 'ubicacion', formato: 'texto', ancho: 0.8 },
        { etiqueta: 'SKU', clave: 'sku', formato: 'texto', ancho: 1.1 },
        { etiqueta: 'Artículo', clave: 'nombreArticulo', formato: 'texto', ancho: 3.2 },
        { etiqueta: 'Contado', clave: '_c', formato: 'enBlanco', ancho: 0.9 },
        { etiqueta: 'Notas', clave: '_n', formato: 'enBlanco', ancho: 1.4 },
      ],
      filas: lineas.map(linea => ({
        ubicacion: linea.ubicacion,
        sku: codigoEnLista(linea),
        nombreArticulo: linea.nombreArticulo,
      })),
    },
  ],
})

/**
 * Rounds once, after adding, so the steps between don't pile up rounding. An empty list gives 0.
 */
const sumar = (valores: readonly number[]) => redondear2(valores.reduce((suma, valor) => suma + valor, 0))

/** Where something else was found than there should have been and, for whoever may know costs, what that is worth. */
export function reporteDiferenciasConteo(
  conteo: Conteo,
  lineas: readonly LineaConteo[],
  { conCostos }: { conCostos: boolean },
): DocumentoReporte {
  // Compares with undefined because a line counted as 0 has been counted and has to stay in.
  const contadas = lineas.filter(({ stockContado }) => stockContado !== undefined)
  const filas = contadas.flatMap(linea => {
    const diferencia = diferenciaConteo(linea)
    // Drops a difference of 0, and undefined along with it. The empty array vanishes in flatMap,
    // so a matching line takes no row.
    if (!diferencia) return []
    // A difference of -3 at a purchase price of 12.50 gives a valor of -37.5, and the row is
    // highlighted because something is short.
    return {
      ubicacion: linea.ubicacion,
      sku: codigoEnLista(linea),
      nombre: linea.nombreArticulo,
      sistema: linea.stockSistema,
      contado: linea.stockContado,
      diferencia,
      valor: redondear2(diferencia * linea.precioCompra),
      _resaltar: diferencia < 0,
    }
  })
  const valores = filas.map(({ valor }) => valor)
  // Shortage and surplus are added up apart, since the net alone would hide both: -37.5 and 20
  // leave a net of only -17.5. The shortage keeps its minus, which is why the net is a sum and not
  // a subtraction.
  const faltante = sumar(valores.filter(valor => valor < 0))
  const sobrante = sumar(valores.filter(valor => valor > 0))
  // Costs show in two places, the three summary lines and the Valor column, and both depend on
  // conCostos. Another cost figure would need the same condition.
  return {
    titulo: `CONTEO #${conteo.idConteo}`,
    subtitulo: 'DIFERENCIAS',
    nombreArchivo: `conteo_${conteo.idConteo}_diferencias`,
    encabezados: [
      alcanceConteo(conteo),
      `Contados ${contadas.length} de ${lineas.length}`,
      `Creado ${conteo.creadoEn ? formatearFechaHora(conteo.creadoEn) : ''}`,
    ],
    resumen: [
      ['Artículos con diferencia', String(filas.length)],
      ...(conCostos
        ? ([
            ['Faltante (costo)', formatearDinero(faltante)],
            ['Sobrante (costo)', formatearDinero(sobrante)],
            ['Neto', formatearDinero(redondear2(faltante + sobrante))],
          ] as const)
        : []),
    ],
    secciones: [
      {
        columnas: [
          { etiqueta: 'Ubic.', clave: 'ubicacion', formato: 'texto', ancho: 0.8 },
          { etiqueta: 'SKU', clave: 'sku', formato: 'texto', ancho: 1.1 },
          { etiqueta: 'Artículo', clave: 'nombre', formato: 'texto', ancho: 3 },
          { etiqueta: 'Sistema', clave: 'sistema', formato: 'cantidad', ancho: 0.8 },
          { etiqueta: 'Contado', clave: 'contado', formato: 'cantidad', ancho: 0.8 },
          { etiqueta: 'Dif.', clave: 'diferencia', formato: 'cantidad', ancho: 0.7 },
          ...(conCostos ? [{ etiqueta: 'Valor', clave: 'valor', formato: 'moneda', ancho: 1 } as const] : []),
        ],
        filas,
      },
    ],
  }
}
