/*
 * Counts the requests that leave the device when the catalogue's metrics are sent, with the
 * owner's permission unset, given and withdrawn. The session is open and there is a product to
 * tell of throughout, so the permission alone makes the difference.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { entrarDePrueba } from '#data/sync/pruebas'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { registrar } from '#registry'
import { ConfiguracionNegocio } from '../ConfiguracionNegocio'
import { enviarMetricasCatalogo, permitirMetricas } from './enviarMetricasCatalogo'

const nube = new ServidorNube()
afterEach(() => nube.cerrar())

it('names and costs of products leave the shop only while its owner allows it', async () => {
  await nube.escuchar()
  crearCuenta(nube.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Ana', nombre: 'Ana' })
  const { plataforma } = await entrarDePrueba(nube.url)
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('ServicioModulos', new ServicioModulos())
  registrar('ConfiguracionNegocio', new ConfiguracionNegocio())
  const clavo = { nombre: 'Clavo', codigoBarras: '7501000000001', precioCompra: 1, activo: true }
  // One product is needed: with no lines to send, the function returns before any request, allowed
  // or not.
  registrar('ListaArticulos', { todos: [clavo] } as never)

  const pedir = vi.spyOn(plataforma.http, 'pedir')
  const enviadas = async () => {
    // Clears the calls but keeps the spy, so each count is of one sending; added up, the last
    // would be 1 instead of 0.
    pedir.mockClear()
    await enviarMetricasCatalogo()
    return pedir.mock.calls.length
  }
  expect(await enviadas()).toBe(0)
  await permitirMetricas(true)
  expect(await enviadas()).toBe(1)
  await permitirMetricas(false)
  expect(await enviadas()).toBe(0)
})
