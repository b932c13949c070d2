/*
 * Checks who holds a sheet when users come to it one after another. `entrar` changes the signed-in
 * user within one process, and `ocupadaPor` is judged for whoever is signed in when it is read,
 * not for whoever created the control. The constructor and `alCerrar` write their marks without
 * being awaited, which is why the tests wait for the list to show them.
 */
import { expect, test, vi } from 'vitest'
import { idDePersona, obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { buscar } from '#registry'
import { obtenerListaHojas } from '../ListaHojas'
import { tomarControl } from './accionesHoja'
import { ControlHoja } from './ControlHoja'

const entrar = (usuario: string) =>
  buscar('EstadoSesion').activarUsuarioLocal({ idUsuario: -1, usuario, rol: 'ADMINISTRADOR' })

test('who opens a sheet is named to the next one, who may take it over; leaving frees it', async () => {
  await abrirCaja()
  const hojas = obtenerListaHojas()
  await Promise.all([hojas.carga, obtenerListaUsuarios().carga])
  const { idUuid } = await hojas.guardar(hojas.nuevo({ titulo: 'Bomba' }))
  const actual = () => hojas.porUuid(idUuid)!
  entrar('ana')
  await obtenerListaUsuarios().anotarme()
  const deAna = new ControlHoja(idUuid)
  await vi.waitUntil(() => actual().editor !== '')
  expect(deAna.ocupadaPor).toBe('')

  entrar('beto')
  await obtenerListaUsuarios().anotarme()
  const deBeto = new ControlHoja(idUuid)
  expect(deBeto.ocupadaPor).toBe('ana')
  // `tomarControl` stays pending until its dialog is answered, so both have to run together;
  // awaiting it alone would hang.
  await Promise.all([tomarControl(deBeto), responder(['dialogo', false])])
  expect(deBeto.ocupadaPor).toBe('ana')
  await Promise.all([tomarControl(deBeto), responder(['dialogo', true])])
  expect([deBeto.ocupadaPor, actual().editor]).toEqual(['', obtenerListaUsuarios().yo])
  // This frees the sheet because the mark is by now of 'beto', who is signed in; somebody else's
  // mark would be left alone.
  deBeto.alCerrar()
  await vi.waitUntil(() => actual().editor === '')

  // A phone that died with the sheet open holds nobody up for long.
  entrar('ana')
  await hojas.anotar(actual(), {
    editor: obtenerListaUsuarios().yo,
    editorHasta: new Date(Date.now() - 1000),
  })
  entrar('beto')
  // The mark ended a second ago, so the time left is negative and it counts for nothing, though
  // `editor` is still filled in. The closed control can still be asked, as it reads the sheet
  // itself.
  expect(deBeto.ocupadaPor).toBe('')
  // Nor does one whose name hasn't come yet read as somebody who has left.
  await hojas.anotar(actual(), {
    editor: idDePersona({ usuario: 'nueva' }),
    editorHasta: new Date(Date.now() + 60_000),
  })
  expect(deBeto.ocupadaPor).toBe('otro usuario')
  deAna.alCerrar()
})

test('whoever waits for a colleague to leave a sheet has it as soon as he does', async () => {
  await abrirCaja()
  const hojas = obtenerListaHojas()
  await hojas.carga
  entrar('beto')
  const { idUuid } = await hojas.guardar(
    hojas.nuevo({
      titulo: 'Bomba',
      editor: idDePersona({ usuario: 'ana' }),
      editorHasta: new Date(Date.now() + 60_000),
    }),
  )
  const control = new ControlHoja(idUuid)
  expect(control.ocupadaPor).not.toBe('')
  // Clearing the mark changes `ocupadaPor` from a name to empty, and the control's reaction to
  // that takes the sheet; the renewal timer, at five minutes, would come too late for this wait.
  await hojas.anotar(hojas.porUuid(idUuid)!, { editor: '', editorHasta: undefined })
  await vi.waitUntil(() => hojas.porUuid(idUuid)!.editor === obtenerListaUsuarios().yo)
  control.alCerrar()
})
