/*
 * Checks the rules of the quick form without drawing it: first which field is reported for a given
 * input, then how the typed text becomes a customer.
 */
import { expect, it } from 'vitest'
import { clienteDeAltaRapida, type DatosAltaRapida, revisarAltaRapida } from './altaRapida'

/**
 * Valid as it stands, so each case names just the fields it is about and a fault can come from
 * nothing else.
 */
const forma = (datos: Partial<DatosAltaRapida>): DatosAltaRapida => ({
  alias: 'ANA',
  titulo: '',
  nombre: '',
  pais: 'mexico',
  telefono: '',
  credito: '0',
  nombreFacturacion: '',
  rfc: '',
  codigoPostal: '',
  ...datos,
})

// A name can stand in for the alias, a title can't. An empty credit is a fault while "0" isn't,
// and "1,5" is read with a decimal comma.
it.each<[Partial<DatosAltaRapida>, string | undefined]>([
  [{}, undefined],
  [{ alias: ' ', nombre: 'ANA LOPEZ' }, undefined],
  [{ alias: ' ', titulo: 'Ing.' }, 'alias'],
  [{ credito: '' }, 'credito'],
  [{ credito: '-1' }, 'credito'],
  [{ credito: '10%' }, 'credito'],
  [{ credito: '1,5' }, undefined],
  [{ telefono: '55512' }, 'telefono'],
  [{ rfc: 'AAA010101AA' }, 'rfc'],
  [{ rfc: 'aaa010101aaa' }, undefined],
  [{ codigoPostal: '123' }, 'codigoPostal'],
  // Of several faults the first one is told.
  [{ credito: '', telefono: '1', rfc: 'X', codigoPostal: '1' }, 'credito'],
  [{ rfc: 'X', codigoPostal: '1' }, 'rfc'],
])('checks %o', (datos, campo) => {
  expect(revisarAltaRapida(forma(datos))?.campo).toBe(campo)
})

it('makes the customer out of what was typed', () => {
  const cliente = clienteDeAltaRapida(
    forma({
      alias: ' la güera',
      titulo: 'Ing.',
      nombre: ' ana lopez ',
      credito: '1,5',
      rfc: ' xaxx010101000',
    }),
  )
  expect(cliente).toMatchObject({
    aliasCliente: 'LA GÜERA',
    nombreCliente: 'ING. ANA LOPEZ',
    creditoCliente: 1.5,
    rfcCliente: 'XAXX010101000',
    regimenFiscalCliente: '616',
    usoCfdiCliente: 'S01',
  })
  // A title without a name leaves the name empty. A number of the USA is saved with its 1 in
  // front.
  expect(clienteDeAltaRapida(forma({ titulo: 'Dr.' })).nombreCliente).toBe('')
  expect(clienteDeAltaRapida(forma({ pais: 'usa', telefono: '(555) 123-4567' })).telefonoCliente).toBe(
    '15551234567',
  )
})
