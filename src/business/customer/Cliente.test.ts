/*
 * Checks how customers are read from loose JSON, what survives being stored and read again, and
 * how the legal name and the tax list's severity are judged. Most cases start from `deFabrica`,
 * the record that empty input gives, and change only the fields that matter to them.
 */
import { expect, test } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import {
  bloqueadoPorListaSat,
  type Cliente,
  clienteAJson,
  leerCliente,
  nombreFacturacionVisible,
} from './Cliente'

const deFabrica = leerCliente({})

test.each<[string, Record<string, unknown>, Partial<Cliente>]>([
  ['nothing', {}, { idCliente: 0, eliminadoCliente: 'N', severidadListaSat: 'limpio', deudaCliente: 0 }],
  [
    'numbers as text',
    { idCliente: '17', deudaCliente: '12.5', creditoCliente: 'abc' },
    { idCliente: 17, deudaCliente: 12.5, creditoCliente: 0 },
  ],
  ['an id of letters', { idCliente: 'x' }, { idCliente: 0 }],
  ['an e-mail', { emailCliente: ' Ana@X.mx ' }, { emailCliente: 'ana@x.mx' }],
  ['a telephone as a number', { telefonoCliente: 5512345678 }, { telefonoCliente: '5512345678' }],
  [
    'flags',
    { enviarFacturaEmail: ' y ', enviarCotizacionEmail: 'SI', enviarVentaEmail: 1 },
    { enviarFacturaEmail: true, enviarCotizacionEmail: false, enviarVentaEmail: true },
  ],
])('reads %s', (_, json, esperado) => {
  expect(leerCliente(json)).toMatchObject(esperado)
})

test('what this device keeps loses nothing but debt and credit balance, which the ledger has', () => {
  // Gives each field a value of its own, numbered by position and never empty or 0, so that a
  // field lost or mixed up with another shows. The text is in lower case, as reading an e-mail
  // would change capitals.
  const completo = Object.fromEntries(
    Object.entries(deFabrica).map(([clave, valor], i) => [
      clave,
      typeof valor === 'string' ? `texto ${i}` : typeof valor === 'boolean' ? true : i + 1,
    ]),
  ) as unknown as Cliente
  const fecha = new Date(1.7e12)
  const cliente = {
    ...completo,
    idUuid: nuevoUuid(),
    deudaCliente: 120,
    saldoFavor: 30,
    fechaChequeoListaSat: fecha,
    lastUpdate: fecha,
  }
  // Goes through real JSON text, so that dates must come back from strings.
  const leido = leerCliente(JSON.parse(JSON.stringify(clienteAJson(cliente))))
  expect(leido).toEqual({ ...cliente, deudaCliente: 0, saldoFavor: 0 })
})

test('the legal name shows where it tells more', () => {
  const visible = (campos: Partial<Cliente>) => nombreFacturacionVisible({ ...deFabrica, ...campos })
  expect(visible({ nombreFacturacion: ' ANA RUIZ', aliasCliente: 'Ana Ruiz' })).toBeUndefined()
  // An alias of blanks counts as none, so the comparison is with "Ana".
  expect(visible({ nombreFacturacion: 'Ruiz SA', aliasCliente: ' ', nombreCliente: 'Ana' })).toBe('Ruiz SA')
  expect(visible({ nombreFacturacion: 'Ruiz SA' })).toBe('Ruiz SA')
  expect(bloqueadoPorListaSat({ ...deFabrica, severidadListaSat: ' BLOQUEA' })).toBe(true)
})
