/*
 * Checks which measures the product search and the printer connection report, and what they
 * contain. A spy on the registered queue collects them in `medidas` instead of storing or sending
 * them.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { buscarEscrito } from '#features/catalogue/search/buscarEscrito'
import { abrirCaja } from '#features/pos/pruebas'
import { medirConexion } from '#features/printing/puertosImpresora'
import type { Linea } from '#platform/Linea'
import { registrar } from '#registry'
import { ColaTelemetria } from './ColaTelemetria'

let medidas: unknown[]

beforeEach(async () => {
  await abrirCaja({ articulos: [{ nombre: 'Refresco de cola 600 ml' }] })
  const cola = new ColaTelemetria()
  medidas = []
  // Only name and props are kept: the duration differs from run to run and couldn't be compared.
  vi.spyOn(cola, 'encolarEvento').mockImplementation(
    ({ nombre, props }) => void medidas.push([nombre, props]),
  )
  registrar('ColaTelemetria', cola)
})

it('tells how long a search took, one of many, and never what was sought', () => {
  // Four calls leave one entry, which holds the number of hits and not the text.
  for (const texto of [' ', 'refresco', 'refresco cola', 'agua']) buscarEscrito(texto)
  expect(medidas).toEqual([['busqueda_articulo', { ok: true, resultados: 1 }]])
})

it('tells how a printer was reached, also where it was not', async () => {
  await medirConexion('red', async () => ({}) as Linea)
  // The error still reaches the caller, and the failed attempt is recorded with `ok: false`.
  await expect(medirConexion('bluetooth', () => Promise.reject(new Error('apagada')))).rejects.toThrow(
    'apagada',
  )
  expect(medidas).toEqual([
    ['conexion_hardware', { ok: true, dispositivo: 'impresora', transporte: 'red' }],
    ['conexion_hardware', { ok: false, dispositivo: 'impresora', transporte: 'bluetooth' }],
  ])
})
