/*
 * Checks the console from the first log call to the report that leaves the device: the limit and
 * cleaning of entries, their storage between runs, the hooks for uncaught failures, the text form,
 * the masking and the fingerprints. Every test starts on a fresh test platform, so stored
 * preferences don't pass from one to the next. The report tests collect events in a plain array
 * behind a hand-made queue, whose `vistos` map holds the count per failure.
 */
import { autorun } from 'mobx'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma, plataforma } from '#platform/Plataforma'
import { formatEntry } from './AppConsoleEntry'
import { ConsolaSistema } from './ConsolaSistema'
import { enmascararDatosPersonales, enmascararSecretos } from './enmascarar'
import { calcularHuella, clasificarFuenteError, type EventoError } from './reporteErrores'

const CLAVE = 'app_console_fallos_v1'
const textos = (consola: ConsolaSistema) => consola.entries.map(({ msg }) => msg)
/**
 * An absent key is read as the text `null`, so the parsed result is null both for nothing stored
 * and for a stored null.
 */
const guardado = () => JSON.parse(String(plataforma().preferencias.leer(CLAVE) ?? 'null'))

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.spyOn(console, 'error').mockImplementation(() => {})
  instalarPlataforma(await plataformaDePrueba())
})
// Only some tests fake the timers; left in place, they would stall real waits in the tests that
// follow.
afterEach(() => vi.useRealTimers())

describe('ConsolaSistema', () => {
  it('keeps the newest 600 entries, trimmed and without secrets', () => {
    // With `false` the info entry is dropped and takes no id. Of the 601 warnings the first falls
    // out, so the oldest one left has id 2. A blank source becomes `App`, and a blank trace
    // becomes undefined.
    const consola = new ConsolaSistema(false)
    consola.logAtInfo({ fuente: 'App', mensaje: 'no cuenta' })
    for (let i = 1; i <= 601; i++) consola.logWarn({ fuente: ' ', mensaje: ` aviso ${i} ` })
    expect(consola.entries).toHaveLength(600)
    expect(consola.entries[0]).toMatchObject({ id: 2, src: 'App', msg: 'aviso 2', st: undefined })
    consola.logError({ fuente: 'HTTP !!', mensaje: 'authorization: bearer abc.def', traza: '  ' })
    expect(consola.entries.at(-1)).toMatchObject({
      msg: 'authorization: Bearer <oculto>',
      st: undefined,
    })
  })

  it('takes an entry logged while a view is drawn after the drawing', async () => {
    const consola = new ConsolaSistema(true)
    let vistas = 0
    const dibujo = autorun(() => {
      vistas = consola.entries.length
      // The autorun runs again once the entries arrive; without this condition it would log on
      // every run.
      if (vistas === 0) {
        consola.logAtInfo({ fuente: 'a', mensaje: 'uno' })
        consola.logAtInfo({ fuente: 'a', mensaje: 'dos' })
      }
    })
    // Still 0 because both entries wait for a microtask. Adding them at once would change state
    // that the running autorun has just read.
    expect(vistas).toBe(0)
    await Promise.resolve()
    dibujo()
    expect(textos(consola)).toEqual(['uno', 'dos'])
  })

  it('brings back the failures of earlier runs, and writes a burst once', async () => {
    const fila = (id: number, mas = {}) => ({
      id,
      ts: '2025-03-05T10:00:00.000',
      lv: 'error',
      msg: `m${id}`,
      ...mas,
    })
    // The string and the row with an unknown level are unusable and must be skipped without losing
    // the 700 good rows before them.
    const filas = [...Array.from({ length: 700 }, (_, i) => fila(i + 1)), 'x', fila(900, { lv: 'raro' })]
    await plataforma().preferencias.guardar(CLAVE, JSON.stringify(filas))
    // Faked only after the awaited write above, yet before the console exists, so that the
    // console's own delay runs on the fake clock.
    vi.useFakeTimers()
    const consola = new ConsolaSistema(false)
    consola.logError({ fuente: 'x', mensaje: 'temprano' })
    const guardar = vi.spyOn(plataforma().preferencias, 'guardar')
    await consola.installHooks(new EventTarget())
    // A second installation must change nothing: the last id stays 701 and the burst is still
    // written once.
    await consola.installHooks(new EventTarget())
    expect(consola.entries).toHaveLength(600)
    // `m102` to `m700` are 599 rows, and the entry with id 701 makes 600, the limit.
    expect(consola.entries[0]?.msg).toBe('m102')
    expect(consola.entries.at(-1)).toMatchObject({ id: 701, src: 'Sistema' })
    vi.advanceTimersByTime(400)
    expect(guardar).toHaveBeenCalledTimes(1)
    consola.clear()
    // Clearing empties the storage at once, without waiting for the delay; the entry that tells of
    // the clearing is written 400 ms later.
    expect(guardado()).toBeNull()
    vi.advanceTimersByTime(400)
    expect(guardado()).toMatchObject([{ msg: 'Consola limpiada por el usuario' }])
  })

  it('hears uncaught failures, and an unreadable secure store once', async () => {
    const consola = new ConsolaSistema(false)
    const ventana = new EventTarget()
    await consola.installHooks(ventana)
    // Installing may log something itself, so only entries after this count are compared.
    const antes = consola.entries.length
    const lanzar = (error: unknown) => {
      // A plain event with `reason` attached stands for a rejection. It has to be cancelable, or
      // `defaultPrevented` would stay false whatever the hook does.
      const evento = Object.assign(new Event('unhandledrejection', { cancelable: true }), { reason: error })
      ventana.dispatchEvent(evento)
      return evento.defaultPrevented
    }
    // All three are held back from the default handling, but they leave a single warning. The
    // `TypeError` goes on to the default handling, while the 401 is held back; both are logged as
    // errors, which makes three entries.
    expect([1, 2, 3].map(() => lanzar(new Error('BAD_DECRYPT')))).toEqual([true, true, true])
    expect(lanzar(new TypeError('roto'))).toBe(false)
    expect(lanzar(Object.assign(new Error('sesión'), { estado: 401 }))).toBe(true)
    expect(consola.entries.slice(antes).map(({ level, src }) => [level, src])).toEqual([
      ['warning', 'SecureStorage'],
      ['error', 'PlatformError'],
      ['error', 'PlatformError'],
    ])
    expect(textos(consola)).toContain('Error crudo: TypeError: roto')
  })

  it('writes an entry as text', () => {
    // Months count from zero, so 2 is March. The parts are local time, which keeps `09:04:07` true
    // in any time zone.
    const ts = new Date(2025, 2, 5, 9, 4, 7)
    // Empty trace lines go and the others get four spaces in front of their own indentation, so `
    // b  ` ends up with six and loses its tail.
    expect(formatEntry({ id: 1, ts, level: 'error', src: 'A', msg: 'falló', st: 'a\n\n  b  ' })).toBe(
      '[09:04:07] [ERROR] [A] falló\n    a\n      b',
    )
    expect(new ConsolaSistema().fullText).toBe('Sin registros en consola.')
  })
})

describe('error reports', () => {
  // The order of the patterns matters: the address goes before its six digits could turn into
  // `<num>`, and forty digits become `<token>` before the number pattern sees them. `1250` stays,
  // being shorter than six digits.
  it.each([
    ['de ana.lopez123456@tienda.mx por $1,250.50', 'de <correo> por <monto>'],
    ['quedan 1250 de XAXX010101000', 'quedan 1250 de <rfc>'],
    ['c:\\users\\ana\\x.txt', 'C:\\Users\\<u>\\x.txt'],
    ['/data/user/0/app/base.db', '<ruta_app>'],
    [`${'1'.repeat(40)} y 5512345678`, '<token> y <num>'],
  ])('%s leaves without personal data', (texto, limpio) => {
    expect(enmascararDatosPersonales(texto, 300)).toBe(limpio)
  })

  it('hides session tokens', () => {
    expect(enmascararSecretos('bearer x1 eyJhbGc.eyJzdWI.s-_1 fin')).toBe('Bearer <oculto> <jwt> fin')
  })

  it('reports only known sources, and one failure five times', () => {
    const eventos: EventoError[] = []
    const consola = new ConsolaSistema(false)
    const cola = { vistos: new Map(), encolarEvento: (evento: EventoError) => eventos.push(evento) }
    consola.reportar = fallo => clasificarFuenteError(cola, fallo)
    // Sources must match exactly, so `HTTP` and `http !!` don't count as `HTTP !!`. `toString` is
    // there because a plain lookup would find it on the object's prototype.
    for (const fuente of ['HTTP', 'http !!', 'SyncOutbox', 'toString'])
      consola.logError({ fuente, mensaje: 'x' })
    expect(eventos).toEqual([])
    // The folio and the line number change each time, but the message is reduced to `ErrorRed` and
    // the positions are cut from the trace. All seven share one fingerprint, and the last two are
    // only counted.
    for (let i = 0; i < 7; i++)
      consola.logError({
        fuente: 'HTTP !!',
        mensaje: `folio ${i}`,
        traza: `ErrorRed: folio ${i}\n    at f (a.js:${i}:3)`,
      })
    expect(eventos).toHaveLength(5)
    expect(eventos[0]).toMatchObject({
      nombre: 'http',
      props: { mensaje: 'ErrorRed', traza: '    at f (a.js:0:3)', fuente: 'HTTP !!' },
    })
    // Four hashes of eight hex digits each.
    expect(eventos[0]?.huella).toMatch(/^[0-9a-f]{32}$/)
  })

  it('repeats only what the engine says, never what a shop has typed', () => {
    const eventos: EventoError[] = []
    const cola = { vistos: new Map(), encolarEvento: (evento: EventoError) => eventos.push(evento) }
    const reportar = (error: Error, donde = 'Error crudo') =>
      clasificarFuenteError(cola, {
        fuente: 'PlatformError',
        mensaje: `${donde}: ${error.name}: ${error.message}`,
        traza: error.stack,
      })
    reportar(new Error('No se guardó el cliente Juan Pérez\nde la calle Hidalgo'))
    reportar(new SyntaxError('Unexpected token, "Juan Pérez" is not valid JSON'))
    reportar(new TypeError('x is not a function'))
    reportar(new TypeError("Cannot read properties of undefined (reading 'map')"))
    // A key with a space doesn't look like code, so the optional `(reading …)` part fails to match
    // and the message ends before it. The next one matches no engine phrase at all and shrinks to
    // the name of its error.
    reportar(new TypeError("Cannot read properties of undefined (reading 'Juan Pérez')"))
    reportar(new TypeError("Cannot use 'in' operator to search for 'id' in Juan Pérez"))
    reportar(new TypeError('x is not iterable'), 'VavoErrorBoundary[/crear-venta]')
    expect(eventos.map(({ props }) => props.mensaje)).toEqual([
      'Error',
      'SyntaxError',
      'Error crudo: TypeError: x is not a function',
      "Error crudo: TypeError: Cannot read properties of undefined (reading 'map')",
      'Error crudo: TypeError: Cannot read properties of undefined',
      'TypeError',
      'VavoErrorBoundary[/crear-venta]: TypeError: x is not iterable',
    ])
    expect(JSON.stringify(eventos)).not.toMatch(/Juan|Hidalgo/)
    // The lines that name a place in the program survive, although the message lines of the same
    // stack are gone.
    expect(eventos[0]?.props.traza).toMatch(/consola\.test/)
  })

  it('gives the same fingerprint everywhere', () => {
    // Blank trace lines are filtered out before hashing, so they equal no trace.
    expect(calcularHuella('http', '')).toBe(calcularHuella('http', '', '\n \n'))
    expect(calcularHuella('http', 'a')).not.toBe(calcularHuella('sync', 'a'))
  })
})
