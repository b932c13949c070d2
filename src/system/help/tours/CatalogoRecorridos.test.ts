/*
 * Checks which tours are offered and where they lead, on a till opened with a given role.
 */
import '#app/lugares'
import { expect, it } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar } from '#registry'
import { recorridosOfrecidos } from './CatalogoRecorridos'

it('teaches how to switch a module on while it is off, and leads to its page afterwards', async () => {
  await abrirCaja({ rol: 'ADMINISTRADOR' })
  // Looks the tour up anew on each call, because its route depends on the module's state at that
  // moment.
  const lleva = () => recorridosOfrecidos().find(({ id }) => id === 'compat_auto')?.ruta
  await buscar('ServicioModulos').guardar({ compatibilidad: false })
  expect(lleva()).toBe('/modulos-vavo')
  await buscar('ServicioModulos').guardar({ compatibilidad: true })
  expect(lleva()).toBe('/compatibilidad-articulos')
})

it.each([
  ['ADMINISTRADOR', true],
  ['VENDEDOR', false],
])('shows %s how to save a copy of the shop’s data: %s', async (rol, seOfrece) => {
  // The role is the only thing that differs between the two cases, so it alone decides the offer.
  await abrirCaja({ rol })
  expect(recorridosOfrecidos().some(({ id }) => id === 'primer_respaldo')).toBe(seOfrece)
})
