import { expect, test } from 'vitest'
import { idDePersona } from '#business/person/ListaUsuarios'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar } from '#registry'
import { obtenerListaCitas } from '../ListaCitas'
import { obtenerListaHojas } from '../ListaHojas'
import { obtenerSeguimientos } from '../ListaSeguimientos'
import { ExpedienteCliente } from './ExpedienteCliente'

test('the file of a customer holds what is his, and nothing that is a colleague’s alone', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }, { nombreCliente: 'Beto' }] })
  const [ana, beto] = [cliente('Ana'), cliente('Beto')]
  const [citas, hojas, seguimientos] = [obtenerListaCitas(), obtenerListaHojas(), obtenerSeguimientos()]
  await Promise.all([citas.carga, hojas.carga, seguimientos.carga])
  const colega = idDePersona({ usuario: 'colega' })
  for (const { idUuid } of [ana, beto]) {
    await citas.guardar(citas.nuevo({ titulo: 'Visita', cliente: idUuid }))
    await citas.guardar(citas.nuevo({ titulo: 'De otro', cliente: idUuid, persona: colega }))
    await hojas.guardar(hojas.nuevo({ titulo: 'Bomba', cliente: idUuid }))
    await seguimientos.guardar(seguimientos.nuevo({ titulo: 'Llamó', cliente: idUuid }))
  }
  const de = new ExpedienteCliente(ana)
  const titulos = () =>
    [de.citas, de.hojas, de.seguimientos].map(({ visibles }) => visibles.map(({ titulo }) => titulo).sort())
  expect(titulos()).toEqual([['De otro', 'Visita'], ['Bomba'], ['Llamó']])
  buscar('EstadoSesion').activarUsuarioLocal({ idUsuario: -1, usuario: 'carla', rol: 'COBRADOR' })
  buscar('RolActual').fijarRol('COBRADOR')
  expect(titulos()).toEqual([['Visita'], ['Bomba'], ['Llamó']])
})
