/*
 * Runs limpiarGpsDelDia twice over one point and reads the notices: the first run counts it, the
 * second finds nothing left to count.
 */
import { expect, test, vi } from 'vitest'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { abrirCaja, ultimoAviso } from '#features/pos/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { navegador } from '#nav/routes/navegador'
import { registrar } from '#registry'
import { diaLocal } from '../diaLocal'
import { obtenerListaHojasDia } from '../ListaHojasDia'
import { obtenerListaUnidades } from '../ListaUnidades'
import { diarioGps } from '../tracking/DiarioGps'
import { limpiarGpsDelDia } from './limpiarGps'

test('a driver who clears his own way reads how much it was, though only his phone knew of it', async () => {
  await abrirCaja()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const [unidades, hojas] = [obtenerListaUnidades(), obtenerListaHojasDia()]
  await Promise.all([unidades.carga, hojas.carga])
  const unidad = await unidades.guardar(unidades.nuevo({ nombre: 'Van' }))
  const [dia, chofer, ms] = [diaLocal(), obtenerListaUsuarios().yo, Date.now()]
  // The sheet is what ties the driver to the vehicle here; with no turn the function would stop at
  // its first notice.
  await hojas.guardar(hojas.nuevo({ unidad: unidad.idUuid, dia, chofer }))
  const lugar = { latitud: 19, longitud: -99, exactitud: 5, kmh: 30 }
  // Written to the phone's diary alone, so the count of 1 has to come from there.
  await diarioGps.anotar(chofer, { ms, estado: 'capturado', motivo: '', ...lugar })
  const limpiar = async () => {
    // Not awaited yet, because it waits for the confirmation, which the next lines find on top and
    // accept.
    const hecho = limpiarGpsDelDia(unidad, dia)
    await vi.waitUntil(() => navegador.tope, { interval: 1, timeout: 10_000 })
    navegador.cerrarEntrada(navegador.tope!, true)
    await hecho
  }
  await limpiar()
  await vi.waitUntil(() => ultimoAviso()?.includes('limpiado (1 punto)'))
  await limpiar()
  await vi.waitUntil(() => ultimoAviso()?.includes('No había puntos GPS ese día'))
  expect(ultimoAviso()).toContain('Flota')
})
