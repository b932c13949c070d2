/*
 * Checks by example how a typed telephone is split into country and local number, and which
 * customer data count as the general public.
 */
import { expect, it } from 'vitest'
import { leerCliente } from '#business/customer/Cliente'
import { esClientePublicoGeneral } from '#business/customer/publicoGeneral'
import { separarTelefono } from '#business/customer/telefono'

// Prefixes 52 and 521 both leave the ten local digits. A short number stays as it is, and of
// fourteen digits the last ten remain.
it.each([
  ['+1 (555) 123-4567', 'usa', '5551234567'],
  ['52 555 123 4567', 'mexico', '5551234567'],
  ['5215551234567', 'mexico', '5551234567'],
  ['12345', 'mexico', '12345'],
  ['12345678901234', 'mexico', '5678901234'],
  ['', 'mexico', ''],
])('takes the telephone %s apart', (telefono, pais, local) => {
  expect(separarTelefono(telefono)).toEqual({ pais, local })
})

// Number 0 is enough, and so is the alias or the legal name, whatever the spacing, accents or RFC.
// The generic RFC beside a person's own name is not.
it.each([
  [undefined, true],
  [{ idCliente: 0, nombreCliente: 'Ana' }, true],
  [{ idCliente: 4, nombreCliente: 'Ana' }, false],
  [{ idCliente: 4, nombreCliente: 'Ana', aliasCliente: ' público  en general' }, true],
  [{ idCliente: 4, nombreCliente: 'Juan', rfcCliente: 'XAXX010101000' }, false],
  [{ idCliente: 4, rfcCliente: 'xexx010101000' }, true],
  [{ idCliente: 4, nombreFacturacion: 'PUBLICO EN GENERAL', rfcCliente: 'AAA010101AAA' }, true],
])('knows the general public: %o', (json, esPublico) => {
  expect(esClientePublicoGeneral(json && leerCliente(json))).toBe(esPublico)
})
