/*
 * Plays on one device a cancellation that never leaves its queue, and checks what the list shows
 * before and after that queued change is discarded.
 */
import { expect, it } from 'vitest'
import { nuevaTienda } from './equipos'

const traer = async () => ({
  ...(await import('#data/sync/cuidarCola')),
  ...(await import('#features/modules/layaway/ListaApartados')),
})

it('a layaway whose cancellation the user kept from the cloud is open again, as it is there', async () => {
  const caja = await nuevaTienda().equipo({ modulos: { apartados: true }, traer })
  const lista = caja.obtenerApartados()
  const apartado = await lista.guardar(lista.nuevo({ total: 100 }))
  await caja.sincronizar()
  const estado = () => lista.porUuid(apartado.idUuid)?.estado
  await lista.cambiarUnaVez(apartado, 'estado', { estado: 'cancelado', movido: new Date() })
  // Marks the waiting cancellation as a conflict by hand, so the next sync leaves it unsent and
  // the layaway stays 'cancelado' here until somebody discards it.
  await caja.base.ejecutar("UPDATE outbox SET estado = 'conflicto' WHERE estado = 'pendiente'")
  await caja.sincronizar()
  expect(estado()).toBe('cancelado')
  const [rechazada] = (await caja.leerCola()).rechazadas
  await caja.descartarRegistro(rechazada!)
  await caja.sincronizar()
  expect(estado()).toBe('abierto')
  expect((await caja.leerCola()).abiertas).toEqual([])
})
