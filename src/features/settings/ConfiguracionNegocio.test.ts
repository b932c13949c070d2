import { beforeEach, expect, it, vi } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { buscar, registrar } from '#registry'
import { ConfiguracionNegocio } from './ConfiguracionNegocio'

let prueba: Awaited<ReturnType<typeof abrirBaseDePrueba>>
let configuracion: ConfiguracionNegocio
beforeEach(async () => {
  prueba = await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('ServicioModulos', new ServicioModulos())
  configuracion = registrar('ConfiguracionNegocio', new ConfiguracionNegocio())
  await configuracion.carga
})

/** As another device has written it, in either of the two forms that there are. */
const llega = (campos: Record<string, unknown>) => {
  const id = nuevoUuid()
  return guardarEnEquipo(tx =>
    tx.guardar('sync_hecho', {
      tabla: 'configuracion',
      id,
      json: JSON.stringify({ id, ...campos }),
      updatedAt: '',
    }),
  )
}

it('takes over name and modules that another device has set', async () => {
  await llega({ clave: 'negocio', nombre_comercial: 'La Esquina', telefono: '3312345678' })
  await llega({ clave: 'modulos', valor: '{"deudas":true,"crm":false,"tipo_negocio":"ferreteria"}' })
  const { empresaNombre, empresaTelefono } = buscar('PreferenciasApp')
  expect([empresaNombre, empresaTelefono]).toEqual(['La Esquina', '3312345678'])
  const modulos = buscar('ServicioModulos')
  expect([modulos.activo('deudas'), modulos.activo('crm'), modulos.giro]).toEqual([true, false, 'ferreteria'])
})

it('tells the others what is switched here, and nothing that came from them', async () => {
  const guardar = vi.spyOn(configuracion, 'guardar')
  await llega({ clave: 'modulos', valor: { deudas: true } })
  expect(guardar).not.toHaveBeenCalled()
  await buscar('ServicioModulos').guardar({ deudas: false })
  expect(guardar).toHaveBeenCalledTimes(1)
  const [fila] = await prueba.base.consultar<{ payloadJson: string }>('SELECT payloadJson FROM outbox')
  expect(JSON.parse(fila!.payloadJson).filas[0].campos.valor).toMatchObject({ deudas: false })
})
