/*
 * Checks the order of names: the shop's own unless it is still the default, then that of a linked
 * account, else empty.
 */
import { expect, it } from 'vitest'
import { registrar } from '#registry'
import { nombreDelNegocio } from './nombreDelNegocio'

it.each([
  ['Ferretería El Martillo', 'ana', 'Ferretería El Martillo'],
  ['Mi negocio', 'ana', 'Abarrotes Ana'],
  ['Mi negocio', '', ''],
])('a shop named %j here, with the account %j, is called %j', (empresaNombre, cuentaLigada, nombre) => {
  // Registered before the call, because the name is looked up each time.
  registrar('PreferenciasApp', { empresaNombre } as never)
  registrar('EstadoAcceso', { nombreNegocio: 'Abarrotes Ana', cuentaLigada } as never)
  expect(nombreDelNegocio()).toBe(nombre)
})
