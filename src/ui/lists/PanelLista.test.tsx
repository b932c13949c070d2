// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { observable, runInAction } from 'mobx'
import { afterEach, expect, test } from 'vitest'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { registrar } from '#registry'
import { RaizInterfaz } from '../RaizInterfaz'
import { FilaLista } from './FilaLista'
import { ListaFiltrada } from './ListaFiltrada'
import { PanelLista } from './PanelLista'

afterEach(cleanup)

test('on its first day a till says that the data are on their way, and not that there are none', async () => {
  await abrirBaseDePrueba()
  // Observable, so that a later change of the date draws the heading anew. No date yet means that
  // no download has finished.
  const sincronizacion = observable({ descargando: true, ultimaDescarga: undefined as Date | undefined })
  registrar('ServicioSincronizacion', sincronizacion as never)
  const lista = new ListaFiltrada<object>({
    // No records, no search and no filter: `Vacia` gets to the card where the notice of the first
    // download goes before the title in `vacio`.
    fuente: () => [],
    clave: () => '',
    texto: () => [],
    ordenes: { id: { etiqueta: 'Id', por: () => '' } },
  })
  render(
    <PanelLista
      lista={lista}
      registros={['unidad', 'unidades']}
      pista="Buscar"
      nombre={() => ''}
      dibujar={() => null}
      vacio={{ titulo: 'Sin unidades', mensaje: 'Aquí estarán.' }}
    />,
    { wrapper: RaizInterfaz },
  )
  const titulo = () => screen.getByRole('heading').textContent
  expect(titulo()).toBe('Descargando tus datos…')
  // `act` lets React finish drawing before the heading is read again. `descargando` stays true, so
  // it is the date alone that ends the notice.
  act(() =>
    runInAction(() => {
      sincronizacion.ultimaDescarga = new Date()
    }),
  )
  expect(titulo()).toBe('Sin unidades')
})

/**
 * Without `completas` the panel takes it as false, and rows have a fixed height.
 */
const pintar = (lista: ListaFiltrada<{ idUuid: string }>, completas?: boolean) =>
  render(
    <PanelLista
      lista={lista}
      registros={['pieza', 'piezas']}
      pista="Buscar"
      nombre={({ idUuid }) => idUuid}
      completas={completas}
      dibujar={({ idUuid }) => <FilaLista titulo={idUuid} />}
      vacio={{ mensaje: '' }}
    />,
    { wrapper: RaizInterfaz },
  )

test.each([true, false])('a row is as high as its text where its list has room for that: %s', completas => {
  const lista = new ListaFiltrada({ fuente: () => [{ idUuid: 'Faro' }], texto: ({ idUuid }) => [idUuid] })
  pintar(lista, completas)
  // Nothing is laid out in this environment, so the style is compared and not a height.
  // `completas` gets to `FilaLista` through the context `FilasCompletas`, not as a prop.
  expect(getComputedStyle(screen.getByText('Faro')).overflow).toBe(completas ? 'visible' : 'hidden')
})

test.each([
  ['estado', 'Lo demás está en los otros filtros.'],
  [undefined, 'Quitar búsqueda y filtros'],
])(
  'a filter of the group %s that finds nothing says so in its own words, and where the rest is',
  (grupo, salida) => {
    const marcadas = {
      clave: 'marcadas',
      grupo,
      etiqueta: 'Marcadas',
      sinNada: 'Nada marcado',
      pasa: () => false,
    }
    const lista = new ListaFiltrada({
      // One record must exist: with an empty source the panel would show the card from `vacio` and
      // never the words of the filter.
      fuente: () => [{ idUuid: 'Faro' }],
      texto: ({ idUuid }) => [idUuid],
      filtros: [marcadas],
    })
    // `Vacia` takes the words of a filter only while it is switched on and nothing is searched
    // for.
    lista.alternar(marcadas)
    pintar(lista)
    screen.getByText('Nada marcado')
    // With a group, `sinNada` is the title and the message points to the other filters. Without
    // one it is the message under "Sin resultados", and a button clears everything. `getByText`
    // throws where the text is missing, so it needs no `expect`.
    screen.getByText(salida)
  },
)
