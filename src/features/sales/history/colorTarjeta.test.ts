/*
 * Each case turns a few raw fields into a document header through the same reader the application
 * uses, then checks which colour setting it gets.
 */
import { expect, it } from 'vitest'
import { leerCabeceraVenta } from '#business/document/DocumentoVenta'
import { colorTarjeta } from './colorTarjeta'

// Rows with two states show which one wins: a cancelled invoice beats a joined document, and an
// issued invoice beats credit. 'credito ' must count despite its small letters and trailing space.
it.each([
  [{ estadoCobro: 'PAGADO' }, 'colorVentaContado'],
  [{ estadoCobro: 'PENDIENTE', formaPago: 'credito ' }, 'colorVentaCredito'],
  [{ estadoCobro: 'PAGADO', formaPago: 'CREDITO' }, 'colorVentaContado'],
  [{ estadoCobro: 'PENDIENTE', formaPago: 'TARJETA' }, 'colorVentaContado'],
  [{ estadoFactura: 'TIMBRADA', formaPago: 'CREDITO' }, 'colorVentaFacturada'],
  [{ tipoDocumento: 'COTIZACION', estadoCobro: 'PAGADO' }, 'colorCotizacion'],
  [{ estadoDocumento: 'CANCELADA', estadoFactura: 'TIMBRADA' }, 'colorCancelada'],
  [{ tipoDocumento: 'COTIZACION', estadoCobro: 'CANCELADO' }, 'colorCancelada'],
  [{ estadoDocumento: 'CANCELADA', folioUnion: 'V-9' }, 'colorUnida'],
  [{ estadoDocumento: 'CANCELADA', estadoFactura: 'CANCELADA', idVentaUnion: 4 }, 'colorFacturaCancelada'],
])('%j has the colour %s', (campos, color) =>
  expect(colorTarjeta(leerCabeceraVenta({ tipoDocumento: 'VENTA', ...campos }))).toBe(color),
)
