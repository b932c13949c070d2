/*
 * Checks that a count sheet and the inventory report both name a part with its number and maker
 * where compatibilidad is in use, and by its bare name where it is not.
 */
import { expect, it } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { ParametrosReporte } from '#features/reports/warehouse/ParametrosReporte'
import { inventarioGeneral } from '#features/reports/warehouse/reportesExistencias'
import { obtenerConteos } from '#features/warehouse/counts/ListaConteos'
import { buscar } from '#registry'
import { fichaDePrueba } from './pruebas'

it.each([
  [{ compatibilidad: true }, ['BALATA', 'BALATA · #7402 · WAGNER', 'BALATA · #D1060 · MOOG']],
  [{}, ['BALATA', 'BALATA', 'BALATA']],
])('tells the same part of two makers apart in counts and reports: %o', async (modulos, nombres) => {
  await abrirCaja({ modulos, articulos: [{ nombre: 'BALATA' }, { nombre: 'BALATA' }, { nombre: 'BALATA' }] })
  const [una, otra] = buscar('ListaArticulos').todos
  // The third article gets no record and has to keep its bare name. Records are written in both
  // runs, so without the module they must be ignored.
  await fichaDePrueba(una!, { numero_parte: '7402', marca_pieza: 'WAGNER' })
  await fichaDePrueba(otra!, { numero_parte: 'D1060', marca_pieza: 'MOOG' })
  const conteo = await obtenerConteos().crear('', '')
  const contadas = await obtenerConteos().leerLineas(conteo)
  // Sorted, since only the names matter here; "#7402" comes before "#D1060" because digits sort
  // before letters.
  expect(contadas.map(({ nombreArticulo }) => nombreArticulo).sort()).toEqual(nombres)
  const hoy = new Date()
  const reporte = await inventarioGeneral({ ...new ParametrosReporte(), dias: { desde: hoy, hasta: hoy } })
  const filas = reporte.secciones[0]!.filas as readonly { nombre: string }[]
  expect(filas.map(({ nombre }) => nombre).sort()).toEqual(nombres)
})
