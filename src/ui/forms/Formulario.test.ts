/*
 * Runs Formulario on a test platform, with small functions in place of real saving. A restart is
 * played by calling what `recordar` answered, which stops the first form's draft writing, and
 * giving a second form the same key: only the draft joins the two. An answer of undefined means
 * that nothing counts as saved; otherwise the written contents become the new starting point and
 * the identity is dropped.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma, plataforma } from '#platform/Plataforma'
import { Formulario } from './Formulario'

beforeEach(async () => instalarPlataforma(await plataformaDePrueba()))

const CLAVE = 'app.formulario.1.0./agregar-cliente'
const inicial = { alias: '', unidades: [] as string[] }
const nuevo = (guardar = async (datos: typeof inicial) => datos.alias as string | undefined) =>
  new Formulario(inicial, {
    guardar,
    // Without a `titulo` the fault opens no dialog, so `guardar` answers at once.
    revisar: ({ alias }) => (alias ? undefined : { campo: 'alias', mensaje: 'Escribe el alias' }),
  })

it('saves only what is right, and clears a fault with the next key', async () => {
  const guardar = vi.fn(async () => 'ANA')
  const f = nuevo(guardar)
  expect(await f.guardar()).toBeUndefined()
  expect([f.falla?.campo, guardar.mock.calls.length]).toEqual(['alias', 0])
  f.cambiar('alias', 'ANA')
  expect([f.falla, f.tocado]).toEqual([undefined, true])
  expect(await f.guardar()).toBe('ANA')
  expect(f.tocado).toBe(false)
})

it('keeps what was typed while it was being saved', async () => {
  const f = nuevo(async () => {
    // The contents to save were read before this runs: 'ANA' becomes the starting point, and 'ANA
    // MARIA' still differs from it.
    f.cambiar('alias', 'ANA MARIA')
    return 'ANA'
  })
  f.cambiar('alias', 'ANA')
  await f.guardar()
  expect(f.cambios).toEqual({ alias: 'ANA MARIA' })
})

it('what is saved again after a power cut has the identity of the first try', async () => {
  const identidades: string[] = []
  const nuevo = () =>
    new Formulario(inicial, {
      guardar: async (_, identidad) => {
        identidades.push(identidad)
        if (identidades.length === 1) throw new Error('nobody answers')
        return 'ANA'
      },
    })
  const antes = nuevo()
  const soltar = antes.recordar(CLAVE)
  antes.cambiar('alias', 'ANA')
  // Not awaited: after the failure `guardar` goes on to await `avisoError`, and only the identity
  // handed over matters here.
  void antes.guardar()
  await vi.waitFor(() => expect(identidades).toHaveLength(1))
  soltar()
  const despues = nuevo()
  despues.recordar(CLAVE)
  await despues.guardar()
  // The save before this one succeeded and emptied the identity, so LUIS goes out under a new
  // UUID.
  despues.cambiar('alias', 'LUIS')
  await despues.guardar()
  const [primera, segunda, tercera] = identidades
  expect([segunda === primera, tercera === primera]).toEqual([true, false])
})

it('what was saved elsewhere meanwhile waits for nobody any more', async () => {
  const antes = new Formulario(inicial, { guardar: async () => 'ANA' })
  const soltar = antes.recordar(CLAVE)
  antes.cambiar('alias', 'ANA')
  await vi.waitFor(() => expect(plataforma().preferencias.leer(CLAVE)).toBeTruthy())
  soltar()
  const terminado = vi.fn()
  // The recovered alias equals the starting one, so nothing is `tocado`: the reaction runs at once
  // with an empty text, removes the draft and calls `terminado`.
  new Formulario({ ...inicial, alias: 'ANA' }, { guardar: async () => 'ANA' }).recordar(CLAVE, terminado)
  await vi.waitFor(() => expect(plataforma().preferencias.leer(CLAVE)).toBeUndefined())
  expect(terminado).toHaveBeenCalledOnce()
})

it('saves nothing before the draft on disk knows under which identity', async () => {
  const pasos: string[] = []
  // A write is noted only when it is done, 5 ms later; a save that didn't wait would get ahead of
  // it in `pasos`.
  vi.spyOn(plataforma().preferencias, 'guardar').mockImplementation(async (_, texto) => {
    await new Promise(seguir => setTimeout(seguir, 5))
    pasos.push(JSON.parse(String(texto))['#identidad'])
  })
  const f = new Formulario(inicial, { guardar: async (_, identidad) => pasos.push(`guardar ${identidad}`) })
  f.recordar(CLAVE)
  f.cambiar('alias', 'ANA')
  await f.guardar()
  // `cambiar` writes the first draft, still without identity; `guardar` then draws one, which
  // writes the draft again.
  expect(pasos).toEqual(['', pasos[1], `guardar ${pasos[1]}`])
})

it('what was saved right before a power cut is no work left to do; what is typed then is new', async () => {
  const guardados = new Map<string, string>()
  const opciones = {
    guardar: async ({ alias }: typeof inicial, identidad: string) => guardados.set(identidad, alias),
    yaGuardado: async (identidad: string) => guardados.has(identidad),
  }
  const antes = new Formulario(inicial, opciones)
  const soltar = antes.recordar(CLAVE)
  antes.cambiar('alias', 'ANA')
  // The save succeeds but its draft stays behind, identity included.
  const quitar = vi.spyOn(plataforma().preferencias, 'quitar').mockResolvedValue()
  await antes.guardar()
  soltar()
  quitar.mockRestore()

  const despues = new Formulario(inicial, opciones)
  const cerrar = despues.recordar(CLAVE)
  // `guardar` waits for the check that `recordar` began; `yaGuardado` answers true, so the form is
  // reset and nothing is written twice.
  expect([await despues.guardar(), despues.tocado]).toEqual([undefined, false])
  cerrar()

  // Whoever was quicker than the look at what is saved keeps what he typed, and is told.
  await plataforma().preferencias.guardar(
    CLAVE,
    JSON.stringify({ alias: 'ANA', '#identidad': [...guardados.keys()][0] }),
  )
  const rapido = new Formulario(inicial, opciones)
  rapido.recordar(CLAVE)
  // `recordar` has already copied 'ANA' for its check, which is still under way. The difference
  // keeps the new text, drops the old identity and makes the next `guardar` answer undefined.
  rapido.cambiar('alias', 'ANA Y LUIS')
  expect([await rapido.guardar(), rapido.datos.alias]).toEqual([undefined, 'ANA Y LUIS'])
  rapido.cambiar('alias', 'LUIS')
  await rapido.guardar()
  // Keyed by identity: under the old one, LUIS would have replaced ANA and left a single entry.
  expect([...guardados.values()]).toEqual(['ANA', 'LUIS'])
})

it('a form left half-filled by a restart goes on where it was, until it is saved or given up', async () => {
  const antes = nuevo()
  const soltar = antes.recordar(CLAVE)
  antes.cambiar('unidades', ['Camión 1'])
  soltar()

  const despues = nuevo(async datos => datos.unidades[0])
  despues.recordar(CLAVE)
  expect([despues.datos.unidades, despues.recuperado]).toEqual([['Camión 1'], true])
  despues.cambiar('alias', 'ANA')
  expect(await despues.guardar()).toBe('Camión 1')
  expect(plataforma().preferencias.leer(CLAVE)).toBeUndefined()

  despues.cambiar('alias', 'LUIS')
  // ANA is the starting point since the save, so going back to it leaves no change and the draft
  // is removed.
  despues.reiniciar()
  expect(plataforma().preferencias.leer(CLAVE)).toBeUndefined()
})

it('described fields are checked in their order, and saved as they let their texts through', async () => {
  const guardado: unknown[] = []
  const f = new Formulario(
    { nombre: ' ', rfc: 'xaxx01', deuda: '1,250', vence: undefined as Date | undefined },
    {
      campos: {
        nombre: { mayusculas: 'todas', obligatorio: 'Falta el nombre' },
        deuda: { tipo: 'dinero', invalido: 'No es un monto' },
        rfc: { tipo: 'rfc', invalido: 'No es un RFC' },
      },
      guardar: async datos => guardado.push(datos),
    },
  )
  const falla = async () => {
    await f.guardar()
    return f.falla?.mensaje
  }
  // The RFC is wrong as well, but only the first fault is told.
  expect(await falla()).toBe('Falta el nombre')
  f.cambiar('nombre', ' ana ')
  expect(await falla()).toBe('No es un RFC')
  f.cambiar('rfc', 'xaxx 010101-000')
  f.cambiar('deuda', '-5')
  expect(await falla()).toBe('No es un monto')
  f.cambiar('deuda', '')
  const vence = new Date(2027, 0, 5)
  const soltar = f.recordar(CLAVE)
  f.cambiar('vence', vence)
  soltar()
  // `vence` must be a key here even while undefined: recovery drops draft fields that the form
  // doesn't have.
  const despues = new Formulario({ vence: undefined as Date | undefined }, { guardar: async () => true })
  despues.recordar(CLAVE)
  expect(despues.datos.vence).toEqual(vence)
  expect(await falla()).toBeUndefined()
  // One entry, as the failed tries never reached `guardar`; it receives the cleaned texts, ' ana '
  // as 'ANA'.
  expect(guardado).toEqual([{ nombre: 'ANA', rfc: 'XAXX010101000', deuda: '', vence }])
})
