/*
 * Checks what `ControladorFactura` proposes for invoicing a sale, and how those proposals follow
 * the user's choices. `abrir` makes a controller from one standard sale and customer, and each
 * case overrides only what it is about. Most tests read `eleccion`; others hand the `preajuste` of
 * a first controller to a second one, as when the invoice is to go to somebody else. The last two
 * look at the amounts and the place of issue.
 */
import { expect, it } from 'vitest'
import { type Cliente, leerCliente } from '#business/customer/Cliente'
import { leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { registrar } from '#registry'
import { ControladorFactura, type DatosFactura } from './ControladorFactura'
import { sinUsoAjeno } from './PreajusteFactura'

/**
 * The use G03 here is what most cases expect back, because the proposal takes it from the
 * customer's record.
 */
const datosFiscales = {
  nombreFacturacion: 'CARLOS CORTES',
  rfcCliente: 'COSC8001137NA',
  regimenFiscalCliente: '612',
  codigoPostalFiscal: '52000',
  usoCfdiCliente: 'G03',
}

/** Soap at $100.00 and its VAT, paid by debit card. */
const abrir = (venta: object = {}, datos: Partial<DatosFactura> = {}) =>
  new ControladorFactura({
    venta: leerDocumentoVenta({
      tipoDocumento: 'VENTA',
      estadoDocumento: 'CERRADA',
      items: [{ nombreArticulo: 'Jabón', claveProdServ: '53131608', cantidad: 1, precioUnitario: 100 }],
      ivaPorcentaje: 16,
      total: 116,
      formaPago: 'CONTADO',
      formaPagoSat: '28',
      ...venta,
    }),
    cliente: leerCliente(datosFiscales),
    ...datos,
  })

/**
 * Names no form of payment and still owes the full 116. A case that sets `saldoPendiente` to 0
 * turns it into a debt already settled.
 */
const fiada = { formaPago: 'CREDITO', formaPagoSat: '', saldoPendiente: 116 }
const cotizada = { tipoDocumento: 'COTIZACION', estadoDocumento: 'ABIERTA', formaPagoSat: '' }
/**
 * The total equals the price, so no VAT was charged; that is what makes the controller propose a
 * `modoIva`.
 */
const sinIva = { ivaPorcentaje: 0, total: 100 }
/**
 * Written in lower case with a space behind it, and still to be recognised as the generic RFC.
 */
const generico = leerCliente({ ...datosFiscales, rfcCliente: 'xaxx010101000 ' })

// What is owed gives PPD with 99, what is paid gives PUE with a real form of payment. For a
// settled debt that form comes from its payments, 01 for EFECTIVO, and is 03 where none is
// recorded.
it.each<[string, ControladorFactura, [metodo: string, forma: string, uso: string, iva?: string]]>([
  ['was paid at the till', abrir(), ['PUE', '28', 'G03']],
  [
    'was paid by card, whose row only says so',
    abrir({ formaPago: 'TARJETA', formaPagoSat: '' }),
    ['PUE', '04', 'G03'],
  ],
  ['is still owed', abrir(fiada), ['PPD', '99', 'G03']],
  ['was on credit and is paid', abrir({ ...fiada, saldoPendiente: 0 }), ['PUE', '03', 'G03']],
  [
    'was on credit and was paid in cash',
    abrir({ ...fiada, saldoPendiente: 0, abonos: [{ montoAbono: 116, metodoPago: 'EFECTIVO' }] }),
    ['PUE', '01', 'G03'],
  ],
  ['is only quoted', abrir(cotizada), ['PUE', '03', 'G03']],
  ['is quoted on credit', abrir({ ...cotizada, formaPago: 'CREDITO' }), ['PPD', '99', 'G03']],
  ['names nobody', abrir({}, { cliente: undefined }), ['PUE', '28', 'S01']],
  [
    'goes to a customer with the generic RFC, whatever a caller wants',
    abrir(fiada, { cliente: generico, preajuste: { metodoPagoSat: 'PPD', usoCfdi: 'G01' } }),
    ['PUE', '03', 'S01'],
  ],
  ['was charged without VAT', abrir(sinIva), ['PUE', '28', 'G03', 'DESGLOSAR']],
  [
    'is owed without VAT',
    abrir({ ...fiada, ...sinIva, saldoPendiente: 100 }),
    ['PPD', '99', 'G03', 'AGREGAR'],
  ],
])('proposes what fits a sale that %s', (_caso, { eleccion }, esperada) => {
  const { metodoPago, formaPago, usoCfdi, modoIva } = eleccion
  // The VAT mode is only compared where there is one, so rows with three values also prove that
  // none was proposed.
  expect([metodoPago, formaPago, usoCfdi, ...(modoIva ? [modoIva] : [])]).toEqual(esperada)
})

it('keeps what was chosen when somebody else is to get the invoice, but for his own use of it', () => {
  const primera = abrir(sinIva)
  primera.elegirForma('04')
  primera.elegirIva('SIN_IVA')
  primera.elegirUso('G01')
  // Form of payment and VAT mode carry over, but the chosen G01 doesn't: the second controller
  // takes G03 from its customer's record.
  expect(abrir(sinIva, { preajuste: primera.preajuste }).eleccion).toEqual({
    metodoPago: 'PUE',
    formaPago: '04',
    usoCfdi: 'G03',
    modoIva: 'SIN_IVA',
  })
})

it('pays later what is still owed on a tape, though the general public was chosen first', () => {
  const enCinta = 116
  // Without a customer the first controller is bound to payment at once. That must not travel in
  // its `preajuste`, or the named customer would get PUE for 116 that are still open.
  const { preajuste } = abrir({ tipoDocumento: 'CINTA' }, { cliente: undefined, enCinta })
  expect(abrir({ tipoDocumento: 'CINTA' }, { enCinta, preajuste }).metodoPago).toBe('PPD')
})

it('asks for the use of whoever gets it now, or that was put right in his record', () => {
  // A chosen use survives a new postal code, but gives way when the record's own use changes or
  // when the record is another one. The form of payment stays as chosen.
  const elegido = { formaPagoSat: '04', usoCfdi: 'G01' }
  const cliente = leerCliente(datosFiscales)
  const usoCon = (ahora: Cliente) =>
    abrir({}, { cliente: ahora, preajuste: sinUsoAjeno(elegido, cliente, ahora) }).eleccion
  expect(usoCon({ ...cliente, codigoPostalFiscal: '72000' })).toMatchObject({ usoCfdi: 'G01' })
  expect(usoCon({ ...cliente, usoCfdiCliente: 'S01' })).toMatchObject({ usoCfdi: 'S01', formaPago: '04' })
  expect(usoCon({ ...cliente, idUuid: 'otro' })).toMatchObject({ usoCfdi: 'G03', formaPago: '04' })
})

it('asks what is invoiced of a sale that was paid in part, and tells what that comes to', () => {
  // 100 without VAT, of which 50 are paid and 50 owed, so it has to be asked whether the invoice
  // is for the whole sale or for the debt.
  const factura = abrir({ ...fiada, ...sinIva, saldoPendiente: 50 })
  expect(factura.faltaMonto).toBe(true)
  factura.elegirMonto(false)
  // For the whole sale, 16% of 100 comes on top, and the 16 raise the debt from 50 to 66.
  expect(factura.pistaIva).toContain('La deuda pasa de $50.00 a $66.00.')
  factura.elegirMonto(true)
  // For the debt alone, 50 plus 16% makes 58.
  expect([factura.faltaMonto, factura.modoIva, factura.importes.total]).toEqual([false, 'AGREGAR_SALDO', 58])
  factura.elegirIva('SIN_IVA')
  // Choosing no VAT leaves the debt-only mode, so the total is the whole sale of 100 again.
  expect([factura.modoIva, factura.importes.total]).toEqual(['SIN_IVA', 100])
})

it('is issued where the shop lies, also before the tax authority’s data were given', () => {
  // Only the address is needed, hence the cast of a partial object. The postal code is taken out
  // of its text, and isn't the customer's 52000.
  registrar('PreferenciasApp', { empresaDireccion: 'Juárez 1200, Centro, 06000 CDMX' } as never)
  expect(abrir().solicitud.lugarExpedicion).toBe('06000')
})
