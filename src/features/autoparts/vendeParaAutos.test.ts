/*
 * Checks against a test database that selling for cars follows the line of business and, in a
 * hardware store, also the vehicles kept. The steps share one ServicioModulos and build on each
 * other.
 */
import { expect, test } from 'vitest'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { registrar } from '#registry'
import { obtenerRefacciones } from './IndiceRefacciones'
import { vehiculoDePrueba } from './pruebas'
import { vendeParaAutos } from './vendeParaAutos'

test('a hardware store reads nothing of cars until it keeps one', async () => {
  await abrirBaseDePrueba()
  const modulos = registrar('ServicioModulos', new ServicioModulos())
  await modulos.aplicarGiro('abarrotes')
  expect(vendeParaAutos()).toBe(false)
  await modulos.aplicarGiro('refaccionaria')
  expect(vendeParaAutos()).toBe(true)
  await modulos.aplicarGiro('ferreteria')
  // The hardware store's answer rests on the count of active vehicles, so the index is loaded
  // before it is asked.
  await obtenerRefacciones().cargar()
  expect(vendeParaAutos()).toBe(false)
  await vehiculoDePrueba({ marca: 'NISSAN', modelo: 'TSURU' })
  expect(vendeParaAutos()).toBe(true)
})
