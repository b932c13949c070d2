// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest'
import { NotificacionesTrabajador } from './NotificacionesTrabajador'

// A fake `Notification` left in place would reach the tests that follow.
afterEach(() => void vi.unstubAllGlobals())

it('lets the program open inside of another one, whose pages have no service worker', async () => {
  const notificaciones = new NotificacionesTrabajador()
  expect(notificaciones.sinPrograma).toBeUndefined()
  expect(await notificaciones.mostrar({ clave: 'x', titulo: 'Corte', cuerpo: '', ruta: '/' })).toBe(false)
})

// No service worker is registered here, so `poner` falls back on the page's own `Notification`,
// whose fake notes what it is given. Both notices share a `clave` and therefore a tag, and a
// browser replaces one of the same tag silently unless `renotify` is set.
it('one that takes the place of another is told anew', async () => {
  const puestas: unknown[] = []
  class Puesta extends EventTarget {
    static permission = 'granted'
    constructor(titulo: string, { tag, renotify }: NotificationOptions & { renotify?: boolean }) {
      super()
      puestas.push([titulo, tag, renotify])
    }
  }
  vi.stubGlobal('Notification', Puesta)
  const notificaciones = new NotificacionesTrabajador()
  for (const titulo of ['Sin señal', 'En línea'])
    await notificaciones.mostrar({ clave: 'beto', titulo, cuerpo: '', ruta: '/' })
  expect(puestas).toEqual([
    ['Sin señal', 'beto', true],
    ['En línea', 'beto', true],
  ])
})
