/*
 * Runs the footer's draft against real settings on the test platform: each test empties the
 * registry, installs a fresh platform and registers PreferenciasApp before it builds the
 * controller. That order matters, since the controller reads the settings while it is being
 * constructed. Edits then go through its methods, and the stored settings show what was kept.
 */
import { expect, it } from 'vitest'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { responder } from '#features/pos/pruebas'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { registrar, vaciarRegistro } from '#registry'
import { ControladorPieCotizacion } from './ControladorPieCotizacion'

it('leaves what another device has changed meanwhile', async () => {
  vaciarRegistro()
  instalarPlataforma(await plataformaDePrueba())
  const preferencias = registrar('PreferenciasApp', new PreferenciasApp())
  const pie = new ControladorPieCotizacion()
  pie.cambiar('factura', 'más iva')
  // This goes past the controller, as a change from elsewhere would. The text typed in factura
  // stays, while the untouched lines follow.
  await preferencias.cambiar({ pieFactura: 'SIN IVA', pieLineasAzules: ['VÁLIDA 3 DÍAS'] }, { subir: false })
  // Whoever adds a line brings back none that is gone by now.
  expect([pie.factura, ...pie.lineasAzules]).toEqual(['más iva', 'VÁLIDA 3 DÍAS'])
  await pie.guardar()
  expect(preferencias).toMatchObject({ pieFactura: 'MÁS IVA', pieLineasAzules: ['VÁLIDA 3 DÍAS'] })
  pie.alCerrar()
})

it('keeps the lines of a quote as they will be printed, and only those that say something', async () => {
  vaciarRegistro()
  instalarPlataforma(await plataformaDePrueba())
  const preferencias = registrar('PreferenciasApp', new PreferenciasApp())
  const pie = new ControladorPieCotizacion()
  expect(pie.lineasAzules).toHaveLength(3)
  pie.agregarLinea()
  // A fourth, empty line is there by now, yet it counts as no change.
  expect(pie.tocado).toBe(false)
  pie.quitarLinea(3)
  pie.cambiar('factura', ' más iva ')
  pie.cambiarLinea(0, 'válida 3 días')
  pie.quitarLinea(2)
  pie.agregarLinea()
  pie.agregarLinea()
  // The three factory lines are down to two, then two empty ones are added: place 2 stays empty
  // and is dropped on saving, so ' gracias' from place 3 becomes the third line and thereby
  // pieEntrega.
  pie.cambiarLinea(3, ' gracias')
  expect(pie.tocado).toBe(true)
  await pie.guardar()
  expect(pie.tocado).toBe(false)
  // A second PreferenciasApp shows what was really stored, not just what the first one holds in
  // memory.
  expect(new PreferenciasApp()).toMatchObject({
    pieFactura: 'MÁS IVA',
    pieLineasAzules: ['VÁLIDA 3 DÍAS', '* 50% ANTICIPO EL FINAL VA CONTRA ENTREGA', 'GRACIAS'],
    pieEntrega: 'GRACIAS',
  })

  while (pie.lineasAzules.length) pie.quitarLinea(0)
  await pie.guardar()
  expect(preferencias).toMatchObject({ pieLineasAzules: [], pieValidez: '', pieAnticipo: '', pieEntrega: '' })
})

it('keeps who signs, typed but not saved yet, when the texts go back to those of the factory', async () => {
  vaciarRegistro()
  instalarPlataforma(await plataformaDePrueba())
  const preferencias = registrar('PreferenciasApp', new PreferenciasApp())
  const pie = new ControladorPieCotizacion()
  pie.cambiar('firmaNombre', 'Ana López')
  pie.cambiar('factura', 'más iva')
  // Not awaited yet: it stands still until the question is answered on the next line.
  const hecho = pie.restaurar()
  await responder(['app-modal-pantalla-completa', true])
  await hecho
  expect(pie).toMatchObject({ firmaNombre: 'Ana López', factura: '', tocado: true })
  await pie.guardar()
  expect(preferencias.firmaNombre).toBe('Ana López')
  pie.alCerrar()
})
