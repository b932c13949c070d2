// @vitest-environment happy-dom
import { act, cleanup, render } from '@testing-library/react'
import { observable, runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { Entrada } from '#nav/routes/Entrada'
import { ContextoEntrada } from '#nav/routes/pagina'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma, plataforma } from '#platform/Plataforma'
import { claveBorrador } from '../forms/borradores'
import { RaizInterfaz } from '../RaizInterfaz'
import { PaginaSinRegistro } from './PaginaSinRegistro'
import { useRegistro } from './useRegistro'

// Installed anew before each test, since the first one writes a draft into its preferences.
beforeEach(async () => instalarPlataforma(await plataformaDePrueba()))
afterEach(cleanup)

// Each row gives what the list holds once loaded, what only `traer` brings, and the page's text
// after each step. With `['a']` loaded there are two steps, mounting and loading; with nothing
// loaded a third follows, when `traer` has ended.
it.each([
  ['that the list holds', ['a'], [], ['cargando', 'a']],
  ['that is read from beyond what the list holds', [], ['a'], ['cargando', 'cargando', 'a']],
  ['that is nowhere', [], [], ['cargando', 'cargando', 'perdido']],
])('a record %s is never gone before everything has been read', async (_caso, leidos, mas, estados) => {
  const tiene = observable.set<string>()
  const estado = observable({ cargada: false })
  // Replaced once the hook calls `lista.traer`, so the test itself decides when that reading ends.
  let traer = () => {}
  const lista = {
    get cargada() {
      // A getter, so each render reads the observable and the `observer` page follows it.
      return estado.cargada
    },
    porUuid: (uuid: string) => (tiene.has(uuid) ? { uuid } : undefined),
    porNumero: () => undefined,
    traer: () =>
      new Promise<void>(listo => {
        traer = () => {
          for (const uuid of mas) tiene.add(uuid)
          listo()
        }
      }),
  }
  const vistos: string[] = []
  const ver = () => vistos.push(document.body.textContent)
  const Pagina = observer(() => {
    const registro = useRegistro(lista)
    return typeof registro === 'object' ? registro.uuid : registro
  })
  const entrada = new Entrada({ tipo: 'pagina', nombre: '/x', consulta: { id: 'a' } })
  const borrador = claveBorrador(entrada.ruta)
  // A draft under the key of this page's route, which the hook may drop only when the record turns
  // out to be gone.
  await plataforma().preferencias.guardar(borrador, '{}')
  render(
    <ContextoEntrada value={entrada}>
      <Pagina />
    </ContextoEntrada>,
  )
  ver()
  act(() =>
    runInAction(() => {
      // Records and `cargada` change in one action: a render between the two could take a record
      // of the list for a missing one.
      for (const uuid of leidos) tiene.add(uuid)
      estado.cargada = true
    }),
  )
  ver()
  if (leidos.length === 0) {
    // The hook has asked for 'a' by now and still answers 'cargando'. The async `act` lets the
    // promise settle and the page render again before its text is noted.
    await act(async () => runInAction(() => traer()))
    ver()
  }
  expect(vistos).toEqual(estados)
  // What was typed for it waits as long as it is there.
  expect(plataforma().preferencias.leer(borrador)).toBe(vistos.includes('perdido') ? undefined : '{}')
})

const PaginaIlegible = () => {
  // A list with a `falla` counts as read though `cargada` is false, so the hook answers 'ilegible'
  // and doesn't wait on.
  const registro = useRegistro({
    cargada: false,
    falla: 'No se pudo leer',
    porUuid: () => undefined,
    porNumero: () => undefined,
  })
  return typeof registro === 'string' ? <PaginaSinRegistro titulo="Cliente" estado={registro} /> : null
}

it('a record isn’t said to be gone where its list can’t be read', () => {
  const entrada = new Entrada({ tipo: 'pagina', nombre: '/x', consulta: { id: 'a' } })
  render(
    <ContextoEntrada value={entrada}>
      <PaginaIlegible />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  expect(document.body.textContent).toContain('Cierra y vuelve a abrir el programa.')
  expect(document.body.textContent).not.toContain('Se borró')
})
