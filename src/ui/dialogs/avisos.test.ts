/*
 * Checks how messages to the user are sorted into dialogs, the one banner and the console, and
 * what becomes of a banner that another covers. The tests share the module-wide `avisos` and
 * `navegador`, so each has to begin without leftovers of the one before. Time is moved by hand
 * through a faked clock.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { anotarFalla } from '#data/cloud/anotarHttp'
import { ErrorApi } from '#data/cloud/errores'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { Entrada } from '#nav/routes/Entrada'
import { cerrarTope, navegador } from '#nav/routes/navegador'
import { registrar, vaciarRegistro } from '#registry'
import { ConsolaSistema } from '#system/console/ConsolaSistema'
import { avisoError, avisos, avisoValidacion, mostrarAviso, tonoAviso } from './avisos'
import { felicitar } from './felicitar'
import { intentar } from './intentar'

let consola: ConsolaSistema
/**
 * Counts the message dialogs on the stack and leaves out pages and other entries.
 */
const abiertos = () => navegador.pila.filter(({ nombre }) => nombre === 'aviso').length

beforeEach(() => {
  // With just `Date` faked, real timers and promises go on working while a test sets the time.
  vi.useFakeTimers({ toFake: ['Date'] })
  // A new console for each test, so that counts of its entries begin at zero.
  consola = registrar('ConsolaSistema', new ConsolaSistema())
  if (avisos.banner) avisos.quitar(avisos.banner.id)
})
afterEach(() => {
  // A copy is handed over, so that the list to remove isn't the stack being emptied.
  navegador.retirar([...navegador.pila])
  vi.setSystemTime(Date.now() + 60_000)
  vaciarRegistro()
})

// Spaces around "Ok" don't matter, but a full stop does: "ok." is no longer a success. An empty
// title falls back to `info`.
it.each([
  ['Sin permiso', 'aviso'],
  ['Etiquetas', 'info'],
  ['Revisión', 'info'],
  [' Ok ', 'exito'],
  ['ok.', 'info'],
  ['Precio actualizado', 'exito'],
  ['No se pudo guardar', 'error'],
  ['Sin conexión', 'error'],
  ['', 'info'],
] as const)('the title "%s" sounds like %s', (titulo, tono) => {
  expect(tonoAviso(titulo)).toBe(tono)
})

describe('mostrarAviso', () => {
  it('shows results in a dialog, and plain words or something to do in the one banner', () => {
    mostrarAviso('Listo', 'Precio actualizado')
    expect([abiertos(), avisos.banner]).toEqual([1, undefined])
    mostrarAviso('Revisión', 'Primero')
    // The same title opened a dialog above; having an action is what sends it to the banner. It
    // takes the place of "Primero" there.
    mostrarAviso('Listo', 'Borrado', { accion: { etiqueta: 'Deshacer', alPresionar: () => {} } })
    expect(avisos.banner).toMatchObject({ mensaje: 'Borrado', tono: 'exito', segundos: 5 })
    expect(abiertos()).toBe(1)
  })

  it('says once in a while that all stays on this device, but never in place of a failure', () => {
    mostrarAviso('Nube', 'Trabajas sin cuenta')
    const primero = avisos.banner
    expect(primero?.titulo).toBe('En este equipo')
    mostrarAviso('Nube', 'API en pausa')
    // Compares identity, not content: the second message must leave the very same banner standing.
    // Twelve seconds later a new one may appear.
    expect(avisos.banner).toBe(primero)
    vi.setSystemTime(Date.now() + 12_000)
    mostrarAviso('Nube', 'API en pausa')
    expect(avisos.banner).not.toBe(primero)
    // The text speaks of the cloud too, but a failure must still open its dialog.
    mostrarAviso('Error', 'No se pudo facturar sin conexión a la nube')
    expect(abiertos()).toBe(1)
  })

  it('covers nothing by words that have time: they come once the others have gone by', () => {
    mostrarAviso('Artículo', 'Agregado')
    // `espera` makes it queue behind what is showing. With `insiste` alone, as in the tests below,
    // a message covers the banner at once and comes back afterwards.
    const oferta = {
      titulo: 'Recordatorios',
      tono: 'info',
      segundos: 12,
      insiste: true,
      espera: true,
    } as const
    avisos.poner({ ...oferta, mensaje: 'Permite las notificaciones' })
    expect(avisos.banner?.mensaje).toBe('Agregado')
    // This one replaces "Agregado" and still doesn't use up the offer, which appears when the
    // banner is free.
    mostrarAviso('Artículo', 'Otro')
    avisos.quitar(avisos.banner!.id)
    expect(avisos.banner?.mensaje).toBe('Permite las notificaciones')
    avisos.quitar(avisos.banner!.id)
  })

  it('praises nobody any more who has gone on to another page', async () => {
    // `setTimeout` is faked as well here, so that the second `felicitar` may need goes by without
    // real waiting.
    vi.useFakeTimers({ toFake: ['Date', 'setTimeout'] })
    const abrir = (nombre: string) => navegador.poner(new Entrada({ tipo: 'pagina', nombre }))
    // Leaves the praise waiting behind "Guardado", runs `seguir`, then closes the banner and tells
    // what came up next.
    const trasOtro = async (seguir: () => void) => {
      mostrarAviso('Cliente', 'Guardado')
      const dicho = felicitar('Tu primer cliente')
      await vi.advanceTimersByTimeAsync(1000)
      await dicho
      seguir()
      avisos.quitar(avisos.banner!.id)
      return avisos.banner?.mensaje
    }
    abrir('/listar-clientes')
    expect(await trasOtro(() => {})).toBe('Tu primer cliente')
    avisos.quitar(avisos.banner!.id)
    // Another page was put on the stack while the praise waited, so it is dropped.
    expect(await trasOtro(() => abrir('/almacen/traspasos'))).toBeUndefined()
  })

  it('takes no "Deshacer" away by words that ask nothing, unless it is too late for it', () => {
    // `mientras` tells whether the action can still be done; without it the offer stays good.
    const borrar = (mensaje: string, mientras?: () => boolean) =>
      mostrarAviso('Catálogo', mensaje, { accion: { etiqueta: 'Deshacer', alPresionar: () => {}, mientras } })
    const trasOtro = () => {
      mostrarAviso('Artículo', 'Agregado')
      avisos.quitar(avisos.banner!.id)
      return avisos.banner?.mensaje
    }
    borrar('Pinza eliminada')
    // The later "Deshacer" replaces the earlier one for good: once "Martillo eliminado" is closed,
    // "Pinza eliminada" doesn't come back.
    borrar('Martillo eliminado')
    expect(trasOtro()).toBe('Martillo eliminado')
    avisos.quitar(avisos.banner!.id)
    expect(avisos.banner).toBeUndefined()
    borrar('Renglón quitado', () => false)
    expect(trasOtro()).toBeUndefined()
  })

  it('brings back what still waits for an answer, each once', () => {
    const dicho = () => {
      const { mensaje } = avisos.banner!
      avisos.quitar(avisos.banner!.id)
      return mensaje
    }
    // A is put twice but must return once, and ahead of B, because its second time was later.
    for (const mensaje of ['No existe A', 'No existe B', 'No existe A'])
      avisos.poner({ titulo: '', mensaje, tono: 'aviso', segundos: 60, insiste: true })
    avisos.poner({ titulo: '', mensaje: 'No existe C', tono: 'aviso', segundos: 60, insiste: true })
    mostrarAviso('Artículo', 'Agregado')
    // C was already covered by "Agregado": withdrawing by text must reach what waits, not just
    // what is seen.
    avisos.retirar('No existe C')
    mostrarAviso('Artículo', 'Otro')
    expect([dicho(), dicho(), dicho(), avisos.banner]).toEqual([
      'Otro',
      'No existe A',
      'No existe B',
      undefined,
    ])
  })

  it('leaves a busy till once it has been seen for its time, however often other words covered it', () => {
    avisos.poner({ titulo: '', mensaje: 'Cuenta la caja', tono: 'aviso', segundos: 20, insiste: true })
    const vistos: string[] = []
    // Each round shows it for 8 of its 20 seconds: 12 are left after the first, 4 after the
    // second, none after the third. So it is seen three times; the fourth round is there just to
    // let a failure show.
    for (let i = 0; i < 4; i++) {
      vistos.push(avisos.banner!.mensaje)
      vi.setSystemTime(Date.now() + 8000)
      mostrarAviso('Artículo', 'Agregado')
      avisos.quitar(avisos.banner!.id)
      if (!avisos.banner) break
    }
    expect([vistos.length, avisos.banner]).toEqual([3, undefined])
  })

  it('gives its whole time to one that another covered at once, and brings back none that was being closed', () => {
    const poner = (mensaje: string) => {
      avisos.poner({ titulo: '', mensaje, tono: 'aviso', segundos: 10, insiste: true })
      return avisos.banner!.id
    }
    const leido = poner('Cuenta la caja')
    // Stands in for the clock on screen: 9.5 of the 10 seconds of "Cuenta la caja" have been read.
    // The time belongs to that id, so the next message, covered at once, must return with its full
    // 10.
    avisos.reloj = { id: leido, leidoMs: () => 9500 }
    poner('Le fiaron en dos cajas')
    const ultimo = poner('Se canceló una factura')
    avisos.quitar(ultimo)
    expect(avisos.banner).toMatchObject({ mensaje: 'Le fiaron en dos cajas', segundos: 10 })
    const cerrado = avisos.banner!.id
    const otro = poner('Llegó un pedido')
    // Closes a message that is already covered. It must not return when the one above it goes, and
    // neither does "Cuenta la caja" with its last half second.
    avisos.quitar(cerrado)
    avisos.quitar(otro)
    expect(avisos.banner).toBeUndefined()
  })

  it('keeps the reminders of two tasks at the same hour', () => {
    // The texts are equal and just the titles differ, so the title has to count when repeated
    // messages are merged.
    for (const titulo of ['Tarea: Barrer', 'Tarea: Regar'])
      avisos.poner({ titulo, mensaje: '02/01/2027 · 8:00 a. m.', tono: 'info', segundos: 12, insiste: true })
    avisos.quitar(avisos.banner!.id)
    expect(avisos.banner?.titulo).toBe('Tarea: Barrer')
    avisos.quitar(avisos.banner!.id)
  })

  it('swallows the missing session only for what nobody asked for', () => {
    // With `deFondo` the message leaves no trace, neither a dialog nor a console line; without it
    // the same words open a dialog.
    mostrarAviso('Error', 'Sesión no disponible', { deFondo: true })
    expect([abiertos(), consola.entries.length]).toEqual([0, 0])
    mostrarAviso('Error', 'Sesión no disponible')
    expect(abiertos()).toBe(1)
  })

  // Under the neutral title "Aviso" the text decides: "No se pudo imprimir" is logged, "Revisa los
  // datos" isn't. A title of "Error" is enough by itself.
  it.each([
    ['Aviso', 'No se pudo imprimir', 1],
    ['Aviso', 'Revisa los datos', 0],
    ['Error', 'Algo pasó', 1],
    ['Impresora', 'Falló la impresión', 1],
    ['Listo', 'Guardado', 0],
  ])('%s / %s leaves %i lines in the console', (titulo, mensaje, lineas) => {
    mostrarAviso(titulo, mensaje)
    expect(consola.entries).toHaveLength(lineas)
  })
})

it('logs the cause of a failure without its secrets, unless the client has done so', () => {
  void avisoError('No se guardó', { error: new Error('401 with Bearer abc.def') })
  expect(consola.entries[0]?.msg).toBe('Error: No se guardó\n    Error: 401 with Bearer <oculto>')
  const error = new ErrorApi({ metodo: 'GET', ruta: '/v1/x', url: 'https://nube.mx/v1/x' }, { estado: 503 })
  // Logs the failure as the client does. The `avisoError` that follows must add no second line for
  // the same error, so one `UI` and one `HTTP !!` entry remain.
  anotarFalla(error, 5)
  void avisoError('Otra vez', { error })
  expect(consola.entries.map(({ src }) => src)).toEqual(['UI', 'HTTP !!'])
})

it('ends when the user has closed it, and shows the same words once', async () => {
  // Two calls with the same words share one dialog, yet each gets a promise, and both must settle
  // when it goes.
  const cierres = [avisoValidacion('Falta el nombre'), avisoValidacion('Falta el nombre')]
  expect(abiertos()).toBe(1)
  void avisoValidacion('Otro')
  cerrarTope()
  navegador.retirar([...navegador.pila])
  await Promise.all(cierres)
  // Once closed, the same words may open a dialog again; they are held back just while they are on
  // screen.
  void avisoValidacion('Falta el nombre')
  expect(abiertos()).toBe(1)
})

it('tells the user about a failure of what he started, if nobody else did', async () => {
  await intentar(() => 'bien')
  // Further arguments are passed on to the action. The rejection doesn't reach this `await`: it
  // ends as a dialog and a console line.
  await intentar(async (folio: string) => Promise.reject(new Error(`sin red: ${folio}`)), 'V-1')
  expect(abiertos()).toBe(1)
  expect(consola.entries[0]?.msg).toContain('sin red: V-1')
  // Who reads why it can't be needs no "try again", and nothing has gone wrong.
  await intentar(() => Promise.reject(new ErrorExplicado('En Camioneta sólo hay $100.00.')))
  // The explained refusal adds a second dialog, but the console stays at one line.
  expect([abiertos(), consola.entries.length]).toEqual([2, 1])
})
