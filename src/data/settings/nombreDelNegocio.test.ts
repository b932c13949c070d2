import { expect, it } from 'vitest'
import { registrar } from '#registry'
import { nombreDelNegocio } from './nombreDelNegocio'

it.each([
  ['Ferretería El Martillo', 'Abarrotes de ejemplo', 'Ferretería El Martillo'],
  ['Mi negocio', 'Abarrotes de ejemplo', 'Abarrotes de ejemplo'],
  ['Mi negocio', '', ''],
])('a shop named %j here and %j by its account is called %j', (empresaNombre, nombreNegocio, nombre) => {
  registrar('PreferenciasApp', { empresaNombre } as never)
  registrar('EstadoAcceso', { nombreNegocio } as never)
  expect(nombreDelNegocio()).toBe(nombre)
})
