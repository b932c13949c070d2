/*
 * Tries out the one table of `EstadosRegistro` from its three sides: the chips that filter a list,
 * the words of a row and the actions on a record. Dialogs are not rendered; the tests wait for
 * their entry in the shared navigator and close it with the answer a user would give. Every opened
 * entry has to be closed, or the action that awaits it would never end.
 */
import { expect, it, vi } from 'vitest'
import { navegador } from '#nav/routes/navegador'
import { EstadosRegistro } from './EstadosRegistro'
import { ListaFiltrada } from './ListaFiltrada'

interface Reparacion {
  idUuid: string
  entregada: boolean
  debe: number
}
const reparacion = (idUuid: string, entregada = false, debe = 0): Reparacion => ({ idUuid, entregada, debe })

it('gives chips, rows and buttons from one table', async () => {
  const entregar = vi.fn()
  const estados = new EstadosRegistro<Reparacion, 'taller' | 'lista', string>({
    de: ({ entregada }) => (entregada ? 'lista' : 'taller'),
    estados: {
      taller: { etiqueta: 'En taller', filtro: 'En taller', tono: 'aviso' },
      lista: { etiqueta: ({ debe }) => (debe ? `Debe ${debe}` : 'Entregada'), icono: 'done' },
    },
    acciones: [
      { en: ['taller'], etiqueta: 'Entregar', icono: 'done', hacer: entregar },
      {
        // Has no `en`, so what is owed alone decides, whatever the state.
        visible: ({ debe }) => debe > 0,
        etiqueta: ({ debe }) => `Cobrar ${debe}`,
        icono: 'pay',
        hacer: vi.fn(),
      },
    ],
    cargar: async ({ idUuid }) => `detalle de ${idUuid}`,
    titulo: 'Taller',
  })
  // One in the workshop, one delivered with 50 still owed, and one delivered and paid.
  const [a, b, c] = [reparacion('a'), reparacion('b', true, 50), reparacion('c', true)]

  const lista = new ListaFiltrada<Reparacion>({
    fuente: () => [a, b, c],
    texto: () => [],
    filtros: estados.filtros,
  })
  // "lista" has no `filtro` and therefore gets no chip.
  expect(estados.filtros.map(({ etiqueta }) => etiqueta)).toEqual(['En taller'])
  lista.alternar(estados.filtros[0]!)
  expect(lista.visibles).toEqual([a])

  // The label of "lista" is a function: 50 owed gives "Debe 50", while 0 counts as false and gives
  // "Entregada".
  expect([a, b, c].map(una => estados.fila(una).estado)).toEqual(['En taller', 'Debe 50', 'Entregada'])
  expect([a, b, c].map(una => estados.acciones(una).map(({ etiqueta }) => etiqueta))).toEqual([
    ['Entregar'],
    ['Cobrar 50'],
    [],
  ])
  await estados.acciones(a)[0]!.alPresionar!()
  // The action gets what `cargar` returned, not the record of the list.
  expect(entregar).toHaveBeenCalledWith('detalle de a')
  entregar.mockRejectedValue(new Error('Falta la firma.'))
  // Not awaited yet: the failure is caught and shown, and the promise stays open until that notice
  // is closed.
  const hecho = estados.acciones(a)[0]!.alPresionar!()
  const aviso = await vi.waitUntil(() => navegador.tope, { interval: 1 })
  expect(aviso.dibujar?.(() => {})).toMatchObject({ props: { titulo: 'Taller', mensaje: 'Falta la firma.' } })
  navegador.cerrarEntrada(aviso)
  await hecho
})

it('asks what to do with a record that was tapped, unless there is only one thing to do', async () => {
  const hecho: string[] = []
  const estados = new EstadosRegistro<{ estado: 'nuevo' | 'listo' }, 'nuevo' | 'listo'>({
    de: ({ estado }) => estado,
    estados: { nuevo: { etiqueta: 'Nuevo' }, listo: { etiqueta: 'Listo' } },
    acciones: [
      { etiqueta: 'Enviar', icono: 'send', en: ['nuevo'], hacer: () => hecho.push('Enviar') },
      { etiqueta: 'Ver', icono: 'visibility', hacer: () => hecho.push('Ver') },
    ],
  })
  // "listo" leaves only "Ver", which is done without a question.
  await estados.elegirAccion('Pedido', { estado: 'listo' })
  expect(hecho).toEqual(['Ver'])

  // Remembers what lay on top before, so that the wait below ends only with a new entry.
  const { tope } = navegador
  const elegida = estados.elegirAccion('Pedido', { estado: 'nuevo' })
  const pregunta = await vi.waitUntil(() => navegador.tope !== tope && navegador.tope)
  // While the menu is open nothing more has been done.
  expect(hecho).toEqual(['Ver'])
  // Closes the menu with an action as its answer. `acciones` builds new objects at each call, but
  // this one does the same as the one offered.
  navegador.cerrarEntrada(pregunta, estados.acciones({ estado: 'nuevo' })[0])
  await elegida
  expect(hecho).toEqual(['Ver', 'Enviar'])

  // Where there is a note to read, nothing is done before that.
  const leida = estados.elegirAccion('Pedido', { estado: 'listo' }, ['Lo recoge su hermana', false])
  // Only "Ver" is possible here, yet the note makes the menu open; the `false` beside it is
  // filtered out of the message.
  const ficha = await vi.waitUntil(() => navegador.tope !== tope && navegador.tope)
  navegador.cerrarEntrada(ficha)
  await leida
  expect(hecho).toEqual(['Ver', 'Enviar'])
})

it('finds what is overdue among what is open, too', () => {
  const { filtros } = new EstadosRegistro<{ estado: 'abierto' | 'vencido' }, 'abierto' | 'vencido'>({
    de: ({ estado }) => estado,
    estados: {
      abierto: { etiqueta: 'Abierto', filtro: 'Abiertos', tambien: ['vencido'] },
      vencido: { etiqueta: 'Vencido', filtro: 'Vencidos' },
    },
  })
  // One answer for each chip, in the order of the table. An overdue record passes both, since
  // "abierto" names "vencido" in `tambien`; an open one passes only the first.
  const hallan = (estado: 'abierto' | 'vencido') => filtros.map(({ pasa }) => pasa?.({ estado }))
  expect([hallan('abierto'), hallan('vencido')]).toEqual([
    [true, false],
    [true, true],
  ])
})
