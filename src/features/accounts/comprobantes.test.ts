/*
 * Follows the photo of a receipt from this device to the payment's own row, where other tills read
 * it. Two payments take the two possible orders, upload after saving and upload before it, with
 * the listeners of `cuidarComprobantes` doing the telling. Then a list written by another till
 * must be joined, not replaced.
 */
import { expect, it, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { nuevoUuid } from '#data/database/ids'
import { adjuntosPorSubir } from '#data/media/Adjuntos'
import { SincronizadorMedia } from '#data/media/SincronizadorMedia'
import * as subida from '#data/media/subirMedio'
import { registrarOperacion } from '#data/sync/operaciones'
import { abrirCaja } from '#features/pos/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { registrar } from '#registry'
import { anunciarComprobantes, comprobantesDe, cuidarComprobantes } from './comprobantes'
import { obtenerAcreedores, titularPorUuid } from './debts/ListaAcreedores'
import { nuevaCuentaDeuda } from './debts/movimientosDeuda'
import { pagarDeuda } from './moverDeuda'

it('the receipt of a payment is known to other tills, whether it is uploaded before that is saved or afterwards', async () => {
  const { base } = await abrirCaja()
  registrar('ListaProveedores', new ListaProveedores())
  // Both photos get the same token, so both payments must end with an equal receipt.
  vi.spyOn(subida, 'subirMedio').mockResolvedValue('ficha')
  registrar('EstadoSesion', { token: 't', usuarioActual: {} } as never)
  const acreedores = obtenerAcreedores()
  await acreedores.carga
  const { idUuid } = await acreedores.guardar(acreedores.nuevo({ nombre: 'Don Beto' }))
  const subir = () => new SincronizadorMedia([adjuntosPorSubir]).subir()
  const pagar = (uuid: string) =>
    pagarDeuda(
      titularPorUuid(idUuid)!,
      { monto: 20, metodo: 'EFECTIVO', fuente: 'BANCO', uuid },
      {} as Permiso<'acc.deudas.mutar'>,
    )
  // Filed under the UUID that the payment is saved with: the announcement matches photo and row by
  // it.
  const fotografiar = (uuid: string) =>
    comprobantesDe(uuid).agregar({ nombre: 'recibo.jpg', tipo: 'image/jpeg', bytes: Uint8Array.of(1) })
  cuidarComprobantes()
  const [despues, antes] = [nuevoUuid(), nuevoUuid()]
  await fotografiar(despues)
  await pagar(despues)
  await subir()
  // Last: the next photo would tell of it, too.
  await fotografiar(antes)
  // No payment has this UUID yet, so there is no row to write to; saving it sets off the next
  // announcement.
  await subir()
  await pagar(antes)

  const enCola = () => base.consultar('SELECT 1 FROM outbox WHERE payloadJson LIKE \'%"comprobantes"%\'')
  // The listeners work on their own and nobody awaits them, hence the polling.
  await vi.waitUntil(async () => (await enCola()).length === 2)
  await anunciarComprobantes()
  // Telling again adds nothing: a token that the row already holds is left out.
  expect(await enCola()).toHaveLength(2)
  const cuenta = nuevaCuentaDeuda(idUuid)
  await vi.waitUntil(() => cuenta.movimientos?.length)
  const recibo = { token: 'ficha', nombre: 'recibo.jpg', tipo: 'image/jpeg' }
  expect(cuenta.movimientos!.map(({ comprobantes }) => comprobantes)).toEqual([[recibo], [recibo]])

  // A till that began with a copy of this one's data has uploaded the same photo itself.
  const suyo = { ...recibo, token: 'otra' }
  // This overwrites the row with the other photo alone. The change wakes the listener, which puts
  // this till's token behind it.
  await registrarOperacion({
    tipo: 'proveedor.ajuste',
    descripcion: '',
    filas: [{ tabla: 'movimientos_deuda', id: antes, campos: { comprobantes: JSON.stringify([suyo]) } }],
  })
  await vi.waitFor(() =>
    expect(cuenta.movimientos!.map(({ comprobantes }) => comprobantes)).toContainEqual([suyo, recibo]),
  )
  cuenta.alCerrar()
})
