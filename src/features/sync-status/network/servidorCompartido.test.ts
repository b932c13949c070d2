/*
 * Runs a LAN server against a test database with its listening and its addresses faked, and reads
 * back what the account then tells about it. The services go into the registry first, because both
 * sharing functions look them up there.
 */
import { expect, test, vi } from 'vitest'
import { ServicioRedLocal } from '#data/lan/ServicioRedLocal'
import { ServidorLocalLan } from '#data/lan/ServidorLocalLan'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ConfiguracionNegocio } from '#features/settings/ConfiguracionNegocio'
import { RolActual } from '#nav/access/RolActual'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { registrar } from '#registry'
import { compartirServidor, servidorConocido } from './servidorCompartido'

test('the other devices learn where the shop’s server is, and when it is there no more', async () => {
  const { plataforma } = await abrirBaseDePrueba()
  registrar('EstadoAcceso', new EstadoAcceso())
  registrar('EstadoSesion', new EstadoSesion()).abrirSesionNube('t', {
    idUsuario: 1,
    usuario: 'ana',
    rol: 'dueno',
  })
  // The reaction shares nothing without a cloud token, the administrator role and a loaded
  // configuration, so all three are in place before it starts.
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('ServicioModulos', new ServicioModulos())
  await registrar('ConfiguracionNegocio', new ConfiguracionNegocio()).carga
  const red = registrar('ServicioRedLocal', new ServicioRedLocal())
  await red.cargar()
  await red.guardar({ ...red.config, modo: 'servidorLocal', nombreEquipo: 'Bodega', claveLan: 'CLAVE234' })
  const servidor = registrar('ServidorLocalLan', new ServidorLocalLan())
  vi.spyOn(plataforma.servidorHttp, 'escuchar').mockResolvedValue({ puerto: 8790, cerrar: async () => {} })
  const direcciones = vi.spyOn(plataforma.servidorHttp, 'direcciones').mockResolvedValue([])
  compartirServidor()
  expect(servidorConocido()).toBeUndefined()
  await servidor.iniciar()
  // The server listens but has no address yet. With an empty list and no earlier entry of this
  // device, nothing is written.
  expect(servidorConocido()).toBeUndefined()
  // The router takes longer than the program after a power cut.
  direcciones.mockResolvedValue(['192.168.1.50'])
  plataforma.red.cambiar(['ethernet'])
  const timeout = 10_000
  await vi.waitFor(
    () => expect(servidorConocido()).toEqual({ nombre: 'Bodega', host: '192.168.1.50', puerto: 8790 }),
    { timeout },
  )
  // Stopping empties the shared address list. The entry is this device's own, so the empty list is
  // written and no host can be read from it.
  await servidor.detener()
  await vi.waitFor(() => expect(servidorConocido()).toBeUndefined(), { timeout })
})
