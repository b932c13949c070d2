/*
 * Drives the checklist of first steps mostly through what happens around it: a changed preference,
 * a priced article, a ticket printed, another business opened. Where events must tick a step, the
 * test calls seguir first and keeps the function that it returns, which is called before the till
 * closes. What the steps remember lives on the device, so it outlasts an instance and also passes
 * from one test to the next.
 */
import { expect, it, vi } from 'vitest'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { PreferenciasNegocio } from '#data/settings/PreferenciasNegocio'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { abrirCaja, ultimoAviso } from '#features/pos/pruebas'
import { imprimirPdfComoTicket } from '#features/printing/puertas'
import { plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { CATALOGO_CARGADO } from '../articulosSugeridos'
import { PrimerosPasos } from '../PrimerosPasos'

it('ticks off what the shop has done, and remembers it', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [{ nombre: 'Clavo', precioVenta: 0 }] })
  const pasos = new PrimerosPasos()
  const dejar = pasos.seguir()
  // An article at price 0 doesn't count as a first product: Clavo is there already, yet nothing is
  // ticked until its price becomes 5.
  expect([...pasos.hechos]).toEqual([])

  await buscar('PreferenciasApp').cambiar({ empresaNombre: 'La Esquina' })
  await new ServicioArticulos().actualizarArticuloSinConexion(articulo('Clavo'), { precioVenta: 5 })
  expect([...pasos.hechos]).toEqual(['datos_negocio', 'primer_producto'])
  dejar()
  caja.alCerrar()

  // This instance never calls seguir, so what it knows can only come from what the first one
  // stored. It stays visible because other steps are still open; hiding it is stored too, as the
  // next instance shows.
  const luego = new PrimerosPasos()
  expect(luego.pendientes.map(({ clave }) => clave)).not.toContain('primer_producto')
  expect(luego.visible).toBe(true)
  luego.ocultar()
  expect(new PrimerosPasos().visible).toBe(false)
})

it('counts a printer once a ticket has come out of it, not when it was only chosen', async () => {
  const { caja, plataforma } = await abrirCaja()
  const { sistema } = plataforma
  const pasos = registrar('PrimerosPasos', new PrimerosPasos())
  const dejar = pasos.seguir()
  await buscar('PreferenciasApp').cambiar({ impresoraTipo: 'SISTEMA' })
  // The failed print comes first, since a ticked step is remembered and would hide the failure
  // that follows it.
  for (const impreso of [false, true]) {
    sistema.resultadoImpresion = { impreso }
    await imprimirPdfComoTicket(new Uint8Array(), 'la prueba')
    expect(pasos.hechos.has('impresora')).toBe(impreso)
  }
  dejar()
  caja.alCerrar()
})

it('begins anew with another business, and goes on with the first one', async () => {
  const { local } = await abrirBaseDePrueba()
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('PreferenciasNegocio', new PreferenciasNegocio())
  const pasos = registrar('PrimerosPasos', new PrimerosPasos())
  // One instance lives through all three openings and seguir isn't called, so the change of
  // database alone must swap the set of steps.
  await local.abrir('A')
  pasos.marcar('respaldo')
  await local.abrir('B')
  expect([...pasos.hechos]).toEqual([])
  await local.abrir('A')
  expect([...pasos.hechos]).toEqual(['respaldo'])
})

it('praises the first article that is his own and was added here, and no shop that has long been selling', async () => {
  // Rows hold the article names, the names the business began with, and whether the articles exist
  // on this device only. The first three tick the step, but only the first is praised: the second
  // has an article not solely on this device, the third has two. In the last, CLAVO is itself a
  // starting product, so nothing happens.
  for (const [nombres, deInicio, soloEnEquipo] of [
    [['CLAVO'], '', true],
    [['CLAVO'], '', false],
    [['CLAVO', 'PIJA'], '', true],
    [['CLAVO'], 'CLAVO\nPIJA', true],
  ] as const) {
    const { caja } = await abrirCaja({
      articulos: nombres.map(nombre => ({ nombre, precioVenta: 5, soloEnEquipo })),
    })
    await plataforma().preferencias.guardar(CATALOGO_CARGADO, deInicio)
    avisos.vaciar()
    const pasos = new PrimerosPasos()
    // The tests before this one have left theirs on this device.
    Object.assign(pasos, { hechos: new Set(['datos_negocio']), oculto: false })
    // The fake clock must be in place before seguir, or timers set in there would run on the real
    // one.
    vi.useFakeTimers()
    const dejar = pasos.seguir()
    await vi.advanceTimersByTimeAsync(1000)
    vi.useRealTimers()
    expect(pasos.hechos.has('primer_producto')).toBe(!deInicio)
    expect(ultimoAviso()).toBe(
      nombres.length === 1 && !deInicio && soloEnEquipo
        ? '¡Listo!: Ya agregaste tu primer artículo.'
        : undefined,
    )
    dejar()
    caja.alCerrar()
  }
})
