/*
 * Drives the tour controller without drawing any card and looks at what it leaves behind: the list
 * of seen tours, the steps marked as done and the banner. Reading to the end only marks a tour as
 * seen, while an event listed in its fin also praises. The last part follows a tour that began by
 * itself through two skips. The blocks share one controller and one store of seen tours, so their
 * order matters.
 */
import { expect, it, vi } from 'vitest'
import { PrimerosPasos } from '#features/onboarding/PrimerosPasos'
import { abrirCaja } from '#features/pos/pruebas'
import { registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { buscarRecorrido } from './CatalogoRecorridos'
import { ControladorRecorridos } from './ControladorRecorridos'
import { recorridosVistos } from './recorridosVistos'

it('praises what was done, not who only read to the end', async () => {
  const { caja } = await abrirCaja({ articulos: [{ nombre: 'Clavo', precioVenta: 5 }] })
  // Only these two are faked, so the controller's 700 ms wait runs out at once in dicho while
  // promises still settle as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const pasos = registrar('PrimerosPasos', new PrimerosPasos())
  const recorridos = new ControladorRecorridos()
  const leerHasta = (id: string) => {
    avisos.vaciar()
    const recorrido = buscarRecorrido(id)!
    recorridos.iniciar(recorrido)
    // Stops on the last step without ending the tour: the caller chooses between siguiente and an
    // event.
    while (!recorridos.esUltimo) recorridos.siguiente()
  }
  const dicho = async () => {
    await vi.runAllTimersAsync()
    return avisos.banner?.mensaje
  }

  for (const id of ['primer_respaldo', 'configurar_impresora']) {
    leerHasta(id)
    recorridos.siguiente()
    expect(recorridos.recorrido).toBeUndefined()
    expect(recorridosVistos()).toContain(id)
    expect(await dicho()).toBeUndefined()
  }
  expect([...pasos.hechos]).toEqual([])

  leerHasta('configurar_impresora')
  recorridos.notificar('impresora_configurada')
  expect(await dicho()).toBe('Impresora configurada y lista.')
  expect([...pasos.hechos]).toEqual(['impresora'])

  // Skipped when it began by itself, it comes once more; skipped again, it is gone.
  const venta = buscarRecorrido('primera_venta')!
  for (const [ofrecidaSinMas, vista] of [
    [false, false],
    [true, true],
  ]) {
    // The first omitir stores the skip that fueOmitido reads in the second round, which is why the
    // two rows can't change places.
    recorridos.iniciar(venta, { automatico: true })
    expect(recorridos.noMostrarMas).toBe(ofrecidaSinMas)
    recorridos.omitir()
    expect(recorridosVistos().includes(venta.id)).toBe(vista)
  }
  caja.alCerrar()
  vi.useRealTimers()
})
