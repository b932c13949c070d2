import { expect, test } from 'vitest'
import { leerPdf } from '#features/documents/pruebas'
import { abrirCaja } from '#features/pos/pruebas'
import { diaLocal } from '../diaLocal'
import { obtenerListaHojasDia } from '../ListaHojasDia'
import { obtenerListaUnidades } from '../ListaUnidades'
import { pdfDiaUnidad } from './pdfDiaUnidad'

test('a day that nobody opened a sheet for claims nothing about oil and odometer', async () => {
  await abrirCaja()
  const [unidades, hojas] = [obtenerListaUnidades(), obtenerListaHojasDia()]
  await Promise.all([unidades.carga, hojas.carga])
  const unidad = await unidades.guardar(unidades.nuevo({ nombre: 'Van' }))
  const dia = diaLocal()
  const textos = async (hoja?: Parameters<typeof pdfDiaUnidad>[0]['hoja']) =>
    (await leerPdf(await pdfDiaUnidad({ unidad, dia, hoja }))).map(({ texto }) => texto).join(' ')
  const sin = await textos()
  expect(sin).toContain('SIN HOJA')
  expect(sin).not.toMatch(/Aceite|Odómetro/)
  const con = await textos(hojas.nuevo({ unidad: unidad.idUuid, dia, odometroKm: 84_210, aceiteOk: true }))
  expect(con).toMatch(/84,210.*Aceite OK: Sí/)
})
