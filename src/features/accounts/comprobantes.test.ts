import { expect, it, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { nuevoUuid } from '#data/database/ids'
import { adjuntosPorSubir } from '#data/media/Adjuntos'
import { SincronizadorMedia } from '#data/media/SincronizadorMedia'
import * as subida from '#data/media/subirMedio'
import { abrirCaja } from '#features/pos/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { registrar } from '#registry'
import { anunciarComprobantes, comprobantesDe } from './comprobantes'
import { obtenerAcreedores, titularPorUuid } from './debts/ListaAcreedores'
import { nuevaCuentaDeuda } from './debts/movimientosDeuda'
import { pagarDeuda } from './moverDeuda'

it('the receipt of a payment is known to other tills once it has been uploaded', async () => {
  const { base } = await abrirCaja()
  registrar('ListaProveedores', new ListaProveedores())
  const acreedores = obtenerAcreedores()
  await acreedores.carga
  const { idUuid } = await acreedores.guardar(acreedores.nuevo({ nombre: 'Don Beto' }))
  const uuid = nuevoUuid()
  await comprobantesDe(uuid).agregar({ nombre: 'recibo.jpg', tipo: 'image/jpeg', bytes: Uint8Array.of(1) })
  const pago = { monto: 20, metodo: 'EFECTIVO', fuente: 'BANCO', uuid } as const
  await pagarDeuda(titularPorUuid(idUuid)!, pago, {} as Permiso<'acc.deudas.mutar'>)
  await anunciarComprobantes()
  const enCola = () => base.consultar('SELECT 1 FROM outbox WHERE payloadJson LIKE \'%"comprobantes"%\'')
  const antes = await enCola()

  vi.spyOn(subida, 'subirMedio').mockResolvedValue('ficha')
  registrar('EstadoSesion', { token: 't', usuarioActual: {} } as never)
  await new SincronizadorMedia([adjuntosPorSubir]).subir()
  for (let vez = 0; vez < 2; vez++) await anunciarComprobantes()
  const cuenta = nuevaCuentaDeuda(idUuid)
  await vi.waitUntil(() => cuenta.movimientos?.length)
  expect(cuenta.movimientos![0]!.comprobantes).toEqual([
    { token: 'ficha', nombre: 'recibo.jpg', tipo: 'image/jpeg' },
  ])
  expect([antes.length, (await enCola()).length]).toEqual([0, 1])
  cuenta.alCerrar()
})
