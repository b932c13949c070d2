/*
 * Checks two parts of the start on their own: that darPasos survives steps that fail, and which
 * page leerEnlaceProfundo finds in the arguments of the program. Each test begins with an empty
 * registry, so a service it needs has to be registered first.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { ConsolaSistema } from '#system/console/ConsolaSistema'
import { darPasos } from './darPasos'
import { leerEnlaceProfundo } from './enlaceProfundo'

beforeEach(vaciarRegistro)

describe('start-up', () => {
  it('goes on after a step that fails, and logs it', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {})
    registrar('ConsolaSistema', new ConsolaSistema())
    const hechos: string[] = []
    const paso = (nombre: string, esperar?: true) => ({
      nombre,
      esperar,
      hacer: async () => {
        // Puts the note off by a tick, so a step is noted only if it really gets to run on.
        await Promise.resolve()
        hechos.push(nombre)
      },
    })
    const roto = () => {
      throw new Error('sin red')
    }
    // One step throws on the spot and the other returns a rejected promise; both must be logged,
    // and the last step must still run.
    await darPasos([
      paso('suelto'),
      { nombre: 'roto', hacer: roto },
      { nombre: 'roto después', hacer: async () => roto(), esperar: true },
      paso('último', true),
    ])
    expect(hechos).toEqual(['suelto', 'último'])
    expect(buscar('ConsolaSistema').entries.map(({ msg }) => msg)).toEqual([
      'Falló el paso "roto": Error: sin red',
      'Falló el paso "roto después": Error: sin red',
    ])
  })

  // An id is kept if it is a number such as 57 or a UUID; 0 and abc are dropped and the page opens
  // without one. Quotes, spaces and arguments of another kind are passed over.
  it.each([
    [['--x', '"tiendorapv://crm-agenda/57"'], '/crm-agenda?id=57'],
    [
      ['tiendorapv://crm-agenda/0193b2a4-5f00-7000-8000-000000000001'],
      '/crm-agenda?id=0193b2a4-5f00-7000-8000-000000000001',
    ],
    [['tiendorapv://crm-agenda/0'], '/crm-agenda'],
    [['tiendorapv://crm-agenda/abc'], '/crm-agenda'],
    [['https://x.mx/a', ' tiendorapv://historial-ventas '], '/historial-ventas'],
    [['tiendorapv:'], '/crm-agenda'],
    [['TIENDORAPV://x', 'tiendora'], undefined],
  ])('%j leads to %s', (argumentos, destino) => expect(leerEnlaceProfundo(argumentos)).toBe(destino))
})
