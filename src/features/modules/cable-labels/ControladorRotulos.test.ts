/*
 * Runs the label controller against a simulated Bluetooth printer and checks what ends up in the
 * saved labels, their log and the form. Most cases go through abrir, which sets up the till, swaps
 * in the fake printer, waits for both lists to load and connects. A job that ends in a notice
 * stays pending until that notice is closed, so such tests keep the promise, close the top entry
 * of navegador and only then await it. The last cases look at what outlives a connection: the
 * stored darkness and the printer used last.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { PreferenciasNegocio } from '#data/settings/PreferenciasNegocio'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { navegador } from '#nav/routes/navegador'
import { ErrorSinServicio } from '#platform/BluetoothLe'
import { instalarPlataforma, plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { AjustesRotulos } from './AjustesRotulos'
import { ControladorRotulos } from './ControladorRotulos'
import { obtenerEventosRotulo, obtenerRotulos } from './ListaRotulos'
import { obtenerNiimbot } from './printer/ServicioNiimbot'
import { ImpresoraDePrueba } from './pruebas'
import { textosDeCambios } from './Rotulo'

/** Draws nothing: all of it stays white, but for the first dots. */
class LienzoDePrueba {
  constructor(
    readonly width: number,
    readonly height: number,
  ) {}
  getContext() {
    const nada = () => {}
    return {
      fillRect: nada,
      fillText: nada,
      save: nada,
      restore: nada,
      translate: nada,
      rotate: nada,
      measureText: () => ({ width: 40 }),
      // Four bytes make a pixel: fill(0, 0, 3) clears red, green and blue of the first one and
      // leaves its alpha at 255, so each image holds exactly one opaque black pixel.
      getImageData: (_x: number, _y: number, width: number, height: number) => ({
        data: new Uint8ClampedArray(width * height * 4).fill(255).fill(0, 0, 3),
        width,
        height,
      }),
    }
  }
}

beforeEach(() => void vi.stubGlobal('OffscreenCanvas', LienzoDePrueba))
afterEach(() => void vi.unstubAllGlobals())

async function abrir(impresora: ImpresoraDePrueba) {
  await abrirCaja({ modulos: { etiquetas_cable: true } })
  // The fake radio goes in before the controller is made, because its constructor already tries to
  // reconnect.
  instalarPlataforma({ ...plataforma(), ble: impresora.ble })
  await Promise.all([obtenerRotulos().carga, obtenerEventosRotulo().carga])
  const de = new ControladorRotulos()
  const niimbot = obtenerNiimbot()
  await niimbot.conectar((await niimbot.elegir())!)
  return { de, niimbot }
}

it('a label comes out as often as asked, and its log tells who changed what', async () => {
  const impresora = new ImpresoraDePrueba({ codigo: '6972842743787' })
  const { de, niimbot } = await abrir(impresora)
  expect(niimbot).toMatchObject({ bateria: 75, version: '3.00', chip: { total: 65, usadas: 3 } })
  expect(de.rollo.porque).toBe('Detectado por chip')
  de.escribir({ linea1: ' RACK A ', linea2: 'SW P12' })
  de.fijarCopias(300)
  // 300 is above MAXIMO_COPIAS, so imprimir stops at a notice before anything is printed. The
  // answer has to run alongside it, or the await would hang.
  await Promise.all([de.imprimir(), responder(['aviso'])])
  expect(obtenerRotulos().todos).toEqual([])
  de.fijarCopias(3)
  await de.imprimir()
  const [rotulo] = obtenerRotulos().todos
  expect(rotulo).toMatchObject({
    linea1: 'RACK A',
    copiasTotal: 3,
    vecesImpresa: 1,
    codigoRollo: '6972842743787',
  })
  // The chip started at 3 used labels, and 3 copies make 6. A job that came out whole also empties
  // the form and the progress text.
  expect([niimbot.chip?.usadas, de.diseno.linea1, de.progreso]).toEqual([6, '', ''])

  de.editar(rotulo!)
  de.escribir({ linea1: 'RACK B' })
  await de.imprimir()
  const [cambiado] = obtenerRotulos().todos
  // editar set the copies back to 1, so the total is 3 + 1 = 4 after two runs. The changed text is
  // saved first, as an EDICION with no copies, and the REIMPRESION follows.
  expect(cambiado).toMatchObject({ linea1: 'RACK B', copiasTotal: 4, vecesImpresa: 2 })
  const eventos = obtenerEventosRotulo().deRotulo(cambiado!)
  expect(eventos.map(({ tipo, copias }) => [tipo, copias]).sort()).toEqual([
    ['EDICION', 0],
    ['IMPRESION', 3],
    ['REIMPRESION', 1],
  ])
  expect(eventos.flatMap(textosDeCambios)).toEqual(['Línea 1: "RACK A" → "RACK B"'])

  // Put right at a desk, far from the printer, only its text is another one.
  await niimbot.desconectar()
  // The new darkness belongs to the device: guardarSinImprimir keeps the densidad the label was
  // saved with, so no such change may turn up in the log.
  await de.ajustes.fijarOscuridad(3)
  de.editar(cambiado!)
  de.escribir({ linea2: 'SW P13' })
  await de.guardarSinImprimir()
  const cambios = obtenerEventosRotulo().deRotulo(cambiado!).flatMap(textosDeCambios)
  expect(cambios.sort()).toEqual(['Línea 1: "RACK A" → "RACK B"', 'Línea 2: "SW P12" → "SW P13"'])
})

it('old labels that are chosen one after the other all come out', async () => {
  const impresora = new ImpresoraDePrueba({ codigo: '6972842743787' })
  const { de } = await abrir(impresora)
  for (const linea1 of ['P1', 'P2']) {
    de.escribir({ linea1 })
    await de.imprimir()
  }
  const [uno, otro] = obtenerRotulos().todos
  // All three start at once, and reimprimir queues them behind ocupado. The first label is passed
  // twice as the same old object with a total of 1; anotarImpresion looks up the current one, so
  // it gets 1 + 2 + 2 = 5 and not 3.
  await Promise.all([uno!, otro!, uno!].map(rotulo => de.reimprimir(rotulo, 2)))
  expect(obtenerRotulos().todos.map(({ copiasTotal }) => copiasTotal)).toEqual([5, 3])
})

it('the log names the printer whose link broke after the first label', async () => {
  const impresora = new ImpresoraDePrueba({ callaTras: 1 })
  const { de } = await abrir(impresora)
  de.escribir({ linea1: 'P1' })
  de.sumarCopias(1)
  const trabajo = de.imprimir()
  // Waits until the first label is reported. Were the printer switched off before that, sacar
  // would return 0 and nothing would be logged.
  await expect.poll(() => de.progreso).toBe('Imprimiendo 1 de 2…')
  impresora.apagar()
  await expect.poll(() => navegador.tope?.nombre).toBe('aviso')
  navegador.cerrarEntrada(navegador.tope!, undefined)
  await trabajo
  expect(obtenerEventosRotulo().todos).toMatchObject([{ copias: 1, impresora: 'D110-1234 (aa:bb)' }])
})

it('a printer that falls silent ends the job in words, with what came out, and prints the next one', async () => {
  const impresora = new ImpresoraDePrueba({ codigo: '6972842743787', callaTras: 2 })
  const { de } = await abrir(impresora)
  de.escribir({ linea1: 'P1' })
  de.sumarCopias(4)
  const trabajo = de.imprimir()
  // The notice comes only once the silence has been noticed, which may take longer than the one
  // second that poll waits by default.
  await expect.poll(() => navegador.tope?.nombre, { timeout: 8000 }).toBe('aviso')
  navegador.cerrarEntrada(navegador.tope!, undefined)
  await trabajo
  expect(obtenerRotulos().todos).toMatchObject([{ linea1: 'P1', copiasTotal: 2 }])
  // Of 5 copies 2 came out, so seguirCon leaves the other 3 in the form, tied to the saved label.
  // The next press therefore adds to that label, 2 + 3 = 5, instead of creating another.
  expect([de.copias, de.ocupado]).toEqual([3, false])
  impresora.manias = { soloLargo: true }
  await de.imprimir()
  expect(obtenerRotulos().todos).toMatchObject([{ linea1: 'P1', copiasTotal: 5, vecesImpresa: 2 }])
  expect(de.diseno.linea1).toBe('')
})

it('an unknown roll is asked for once, and nothing prints without a printer', async () => {
  const impresora = new ImpresoraDePrueba({ codigo: '77' })
  const { de, niimbot } = await abrir(impresora)
  await expect.poll(() => navegador.tope?.esPagina).toBe(false)
  // Closing the question without an answer stores nothing for the code, so the size is associated
  // directly in the next step.
  navegador.cerrarEntrada(navegador.tope!, undefined)
  await de.ajustes.asociar('77', { nombre: 'Chico', anchoMm: 12, banderaMm: 20, colaMm: 0 })
  expect(de.rollo.medida.nombre).toBe('Chico')
  impresora.apagar()
  await expect.poll(() => niimbot.impresora).toBeUndefined()
  de.escribir({ linea1: 'P1' })
  // Nor is anybody asked for his consent to it.
  buscar('RolActual').fijarRol('VENDEDOR')
  // The missing printer is checked before the permission. In the other order this await could be
  // left waiting for a consent that nobody here gives.
  await de.imprimir()
  expect(obtenerRotulos().todos).toEqual([])
  expect(de.rollo.porque).toBe('Por defecto')
})

it('finds the printer of this device set as it was, whatever business is open', async () => {
  const { local } = await abrirBaseDePrueba()
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('PreferenciasNegocio', new PreferenciasNegocio())
  await local.abrir('A')
  await plataforma().preferencias.guardar('niimbot_densidad', 3)
  await local.abrir('B')
  // The fields read the preferences while the object is being built, so a new instance is needed
  // to see what is stored now that B is open.
  expect(new AjustesRotulos().oscuridad).toBe(3)
})

it('whoever comes back finds the printer of last time connected', async () => {
  const { niimbot } = await abrir(new ImpresoraDePrueba())
  await niimbot.desconectar()
  instalarPlataforma({ ...plataforma(), ble: new ImpresoraDePrueba().ble })
  // Made only for what its constructor does: it calls reconectar without awaiting it, hence the
  // waitFor below.
  new ControladorRotulos()
  await vi.waitFor(() =>
    expect(niimbot).toMatchObject({ impresora: { nombre: 'D110-1234' }, version: '3.00' }),
  )
})

it('names a speaker that was taken for a printer, and doesn’t come back to it', async () => {
  const { niimbot } = await abrir(new ImpresoraDePrueba())
  const conectar = () => Promise.reject(new ErrorSinServicio('no'))
  instalarPlataforma({ ...plataforma(), ble: { ...new ImpresoraDePrueba().ble, conectar } })
  await expect(niimbot.conectar({ id: 'b1', nombre: 'B1 Bocina' })).rejects.toThrow(
    'B1 Bocina no parece una impresora Niimbot compatible.',
  )
  // A failed attempt must not replace ultima: the log takes the printer's name from it, and the
  // page picks its first tab by it.
  expect(niimbot.ultima?.nombre).toBe('D110-1234')
})
