import { expect, it, vi } from 'vitest'
import { RolActual } from '#nav/access/RolActual'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { registrar } from '#registry'
import { traerUbicaciones } from '../traerUbicaciones'
import { VigiaSenal } from './VigiaSenal'

vi.mock('../traerUbicaciones', () => ({ traerUbicaciones: vi.fn(async () => false) }))

it('tells only whoever may see the monitor, although somebody else has chosen people on this device', async () => {
  instalarPlataforma(await plataformaDePrueba())
  registrar('ServicioModulos', { activo: () => true } as never)
  const rol = registrar('RolActual', new RolActual())
  const vigia = new VigiaSenal()
  await vigia.elegir('beto', true)

  rol.fijarPermisos('VENDEDOR', ['pag.flota.unidades'])
  vigia.iniciar()()
  expect(traerUbicaciones).not.toHaveBeenCalled()

  rol.fijarPermisos('VENDEDOR', ['pag.flota.unidades', 'mod.monitoreo'])
  vigia.iniciar()()
  expect(traerUbicaciones).toHaveBeenCalledOnce()
  vigia.alCerrar()
})
