import { expect, it, vi } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { fijarLugares } from '#nav/routes/lugares'
import { navegador } from '#nav/routes/navegador'
import { registrar } from '#registry'
import { ControladorModulos } from './ControladorModulos'

it('brings the modules of the type back that is in force, and asks nothing where they all stand so', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  const modulos = registrar('ServicioModulos', new ServicioModulos())
  fijarLugares(['reportes', 'deudas'].map(modulo => ({ ruta: `/${modulo}`, modulo, pagina: vi.fn() })))
  await modulos.aplicarGiro('abarrotes')
  const controlador = new ControladorModulos()
  const suyos = modulos.interruptores
  await controlador.elegirGiro('abarrotes')
  expect(navegador.tope).toBeUndefined()

  await modulos.guardar({ ...suyos, reportes: !suyos.reportes })
  const elegido = controlador.elegirGiro('abarrotes')
  navegador.cerrarEntrada(await vi.waitUntil(() => navegador.tope, { interval: 1 }), true)
  await elegido
  expect(modulos.interruptores).toEqual(suyos)
  fijarLugares([])
})
