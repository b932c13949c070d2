/*
 * Checks the text shown before a restore against one copy made at 10:00 and three sales around it,
 * first without a cloud and then with one.
 */
import { expect, it } from 'vitest'
import { registrar } from '#registry'
import { explicarRestauracion } from './explicarRestauracion'

it('tells what an old backup would take away', () => {
  const creadoEn = new Date(2026, 2, 5, 10)
  const venta = (hora: number, pendienteSubir: boolean) => ({
    tipoDocumento: 'VENTA',
    guardadaAqui: true,
    pendienteSubir,
    fechaDocumento: new Date(2026, 2, 5, hora),
  })
  // The sale of 9:00 is in the copy. Without a cloud those of 11:00 and 12:00 are lost, which
  // makes 2; with one, only that of 11:00, still to upload, which makes 1.
  const todos = [venta(9, true), venta(11, true), venta(12, false)]
  registrar('ListaVentas', { todos } as never)
  registrar('EstadoSesion', { token: '' } as never)
  const manifiesto = {
    app: '',
    creadoEn,
    huella: '',
    negocio: '',
    esquema: 0,
    ventas: 7,
    tablas: { articulo_cache: 1250, libro: 3 },
  }
  expect(explicarRestauracion(manifiesto)).toContain('Trae: 1,250 artículos, 7 ventas y cotizaciones\n')
  expect(explicarRestauracion(manifiesto)).toContain('2 ventas que el respaldo no tiene: se perderán')
  // What the cloud has comes back.
  registrar('EstadoSesion', { token: 'x' } as never)
  expect(explicarRestauracion(manifiesto)).toMatch(/1 venta que.*baja otra vez lo que tu nube tiene/s)
})
