// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { NotificacionesTrabajador } from './NotificacionesTrabajador'

it('lets the program open inside of another one, whose pages have no service worker', async () => {
  const notificaciones = new NotificacionesTrabajador()
  expect(notificaciones.sinPrograma).toBeUndefined()
  expect(await notificaciones.mostrar({ clave: 'x', titulo: 'Corte', cuerpo: '', ruta: '/' })).toBe(false)
})
