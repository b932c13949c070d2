/*
 * Follows one product at 8 % and one at 16 % from catalogue price to document line, totals and
 * invoice. Both are stored as shelf price ÷ 1.16; `linea` derives the net price and the line's own
 * rate from that, and the amounts with VAT must end at the shelf prices again.
 */
import { expect, it } from 'vitest'
import { leerArticuloJson } from '../article/Articulo'
import { leerLineaDocumento } from '../document/LineaDocumento'
import { etiquetaIva } from '../document/textosDocumento'
import { calcularTotales, importesConIva } from '../document/totales'
import { importesDeVenta } from '../invoice/importesDeVenta'
import { ivaDeCompra, listaDeNeto, netoDeLista, precioSinIva, tasaPropia } from './precioConIva'

const pala = leerArticuloJson({ nombre: 'Pala', precioVenta: precioSinIva(324), tasaIva: '8' })
const clavo = leerArticuloJson({ nombre: 'Clavo', precioVenta: precioSinIva(116), tasaIva: '16' })
/**
 * `tasaPropia` gives 8 for `pala` and undefined for `clavo`, whose line then takes the 16 of the
 * document.
 */
const linea = (articulo: typeof pala) =>
  leerLineaDocumento({
    nombreArticulo: articulo.nombre,
    cantidad: 1,
    precioUnitario: netoDeLista(articulo.precioVenta, articulo),
    tasaIva: tasaPropia(articulo),
  })

/** Along the borders VAT is 8 %: the shelf price stays, and less of it is tax. */
it('charges the shelf price of goods at 8 %, also beside others, and invoices each rate by itself', () => {
  // 279.310345 × 1.16 is 324 once the rounding is removed, and 324 ÷ 1.08 is 300.
  expect([netoDeLista(pala.precioVenta, pala), ivaDeCompra(pala), tasaPropia(pala)]).toEqual([300, 0.08, 8])
  expect(listaDeNeto(300, pala)).toBe(pala.precioVenta)
  const sola = calcularTotales([linea(pala)], { aplicaIva: true, tasaIva: 16 })
  expect([sola.subtotal, sola.iva, sola.total]).toEqual([300, 24, 324])

  const items = [linea(pala), linea(clavo)]
  // 24 on 300 and 16 on 100 make 40; the document's 16 % on all 400 would be 64.
  const totales = calcularTotales(items, { aplicaIva: true, tasaIva: 16 })
  expect(totales).toMatchObject({ subtotal: 400, iva: 40, total: 440 })
  const documento = { ...totales, ivaMonto: totales.iva, ivaPorcentaje: 16 }
  expect(importesConIva(items, documento)).toEqual([324, 116])
  // Two rates leave no single figure to name. Alone, the line's 8 goes before the document's 16.
  expect([
    etiquetaIva({ ...documento, items }),
    etiquetaIva({ ...sola, ivaMonto: 24, ivaPorcentaje: 16, items: [linea(pala)] }),
  ]).toEqual(['IVA', 'IVA (8%)'])
  const venta = { ...documento, folio: 'V-1', items, descuentoMonto: 0, saldoPendiente: 0 }
  expect(importesDeVenta(venta).traslados).toEqual([
    { tasa: 16, base: 100, importe: 16 },
    { tasa: 8, base: 300, importe: 24 },
  ])
})
