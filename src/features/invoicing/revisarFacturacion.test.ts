/*
 * Runs the review of an invoice on a sale, customer and issuer that pass, with single values
 * changed, and compares what is found lacking. The helper `revisar` builds all three through the
 * readers of the program, so raw field names go in and the defaults of those readers take part.
 */
import { expect, it } from 'vitest'
import { leerCliente } from '#business/customer/Cliente'
import { leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { configuracionDesdeMapa } from './ConfiguracionFacturacion'
import { revisarFacturacion, soloFaltanClaves } from './revisarFacturacion'

const linea = { nombreArticulo: 'Jabón', claveProdServ: '53131608', cantidad: 1, precioUnitario: 100 }
/**
 * The lower-case "g03" is deliberate input for the normalizing: the first case of the table passes
 * only if the review raises it to "G03".
 */
const fiscales = {
  nombreFacturacion: 'CARLOS CORTES',
  rfcCliente: 'COSC8001137NA',
  regimenFiscalCliente: '612',
  codigoPostalFiscal: '52000',
  usoCfdiCliente: 'g03',
}

/**
 * Overrides are spread last and so win over the defaults. `items` is replaced as a whole, not
 * merged.
 */
const revisar = ({ venta = {}, cliente = {}, emisor = {} }: Record<string, object>) =>
  revisarFacturacion({
    venta: leerDocumentoVenta({
      tipoDocumento: 'VENTA',
      estadoDocumento: 'CERRADA',
      items: [linea],
      total: 116,
      ...venta,
    }),
    cliente: leerCliente({ ...fiscales, ...cliente }),
    publico: false,
    emisor: configuracionDesdeMapa({ configurada: true, serie: 'A', ...emisor }),
  })

// An expected text is a mere fragment of the message, but number and order count: document first,
// then customer, then issuer. One fault too many fails the case as well.
it.each<[Record<string, object>, string[]]>([
  [{}, []],
  [
    { venta: { tipoDocumento: 'COTIZACION', estadoDocumento: 'CANCELADA' } },
    ['está cancelado', 'solo se facturan ventas'],
  ],
  [{ venta: { items: [] } }, ['no tiene conceptos']],
  [{ cliente: { rfcCliente: 'COSC80', codigoPostalFiscal: '' } }, ['RFC inválido', 'falta código postal']],
  [{ cliente: { regimenFiscalCliente: '6012' } }, ['debe ser 3 dígitos']],
  [{ cliente: { regimenFiscalCliente: '616' } }, ['uso CFDI G03 no es compatible con régimen 616']],
  // Nobody asks for the data of somebody who is on his invoice as the general public.
  [{ cliente: { rfcCliente: 'xaxx010101000', regimenFiscalCliente: '', emailCliente: 'x' } }, ['email']],
  [{ emisor: { configurada: false } }, ['sube tu certificado']],
  [{ emisor: { configurada: false, servicio_estado: 'pendiente' } }, ['se está activando']],
])('%j lacks %j', (datos, esperadas) => {
  const { faltantes } = revisar(datos)
  expect(faltantes).toEqual(esperadas.map(texto => expect.stringContaining(texto)))
})

// A quantity of 0 is a fault that no key can mend, so that line isn't capturable and the answer
// turns false.
it('asks for the keys of a line on the spot, but not where more than that is wrong with it', () => {
  const sinClave = { ...linea, claveProdServ: '' }
  expect(soloFaltanClaves(revisar({ venta: { items: [linea, sinClave] } }))).toBe(true)
  expect(soloFaltanClaves(revisar({ venta: { items: [{ ...sinClave, cantidad: 0 }] } }))).toBe(false)
})
