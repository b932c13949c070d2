import { expect, test, vi } from 'vitest'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { registrar } from '#registry'
import { Adjuntos, ListaAdjuntos } from './Adjuntos'
import * as subida from './subirMedio'

test('photos and papers stay with their record, through a restart too', async () => {
  const { plataforma } = await abrirBaseDePrueba()
  const de = new Adjuntos({ de: 'proveedor', id: 'a' })
  const foto = { nombre: 'IMG 1.JPG', tipo: 'image/jpeg', bytes: Uint8Array.of(1, 2) }
  const primera = await de.agregar(foto, 'Ticket')
  await de.agregar({ ...foto, nombre: 'factura.pdf', tipo: 'application/pdf' })
  await new Adjuntos({ de: 'proveedor', id: 'b' }).agregar(foto)
  expect(de.todos.map(({ nombre }) => nombre)).toEqual(['IMG 1.JPG', 'factura.pdf'])

  const nueva = await de.reemplazar(primera, Uint8Array.of(3))
  expect([...(await plataforma.archivos.leer(nueva.ruta))!]).toEqual([3])
  expect(await plataforma.archivos.existe(primera.ruta)).toBe(false)
  await de.describir(nueva, ' Ticket roto ')
  await de.quitar(de.todos[1]!)
  expect(de.todos).toMatchObject([{ leyenda: 'Ticket roto', ruta: nueva.ruta }])

  const otra = new ListaAdjuntos()
  await otra.carga
  expect(otra.todos).toHaveLength(2)
  registrar('ListaAdjuntos', new ListaAdjuntos())
  await de.vaciar()
  expect(de.todos).toEqual([])
})

test('what waits goes to the cloud once there is a session, and what fails waits on', async () => {
  await abrirBaseDePrueba()
  const de = new Adjuntos({ de: 'x', id: 'a' })
  const bytes = Uint8Array.of(1)
  await de.agregar({ nombre: '1.jpg', tipo: 'image/jpeg', bytes })
  await de.agregar({ nombre: '2.jpg', tipo: 'image/jpeg', bytes })
  const almacen = registrar('ListaAdjuntos', new ListaAdjuntos())
  registrar('EstadoSesion', { token: 't', usuarioActual: {} } as never)
  vi.spyOn(subida, 'subirMedio').mockResolvedValueOnce('uno').mockResolvedValueOnce(undefined)
  await almacen.subirPendientes()
  expect(de.todos.map(({ tokenNube }) => tokenNube)).toEqual(['uno', ''])

  // One that the cloud refuses holds up no other.
  await de.agregar({ nombre: '3.jpg', tipo: 'image/jpeg', bytes })
  registrar('MonitorConexion', { comprobar: async () => true } as never)
  vi.mocked(subida.subirMedio).mockResolvedValueOnce(undefined).mockResolvedValueOnce('tres')
  await almacen.subirPendientes()
  expect(de.todos.map(({ tokenNube }) => tokenNube)).toEqual(['uno', '', 'tres'])

  // It goes by itself later on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  vi.mocked(subida.subirMedio).mockResolvedValueOnce(undefined).mockResolvedValue('dos')
  await almacen.subirPendientes()
  vi.runOnlyPendingTimers()
  vi.useRealTimers()
  await vi.waitFor(() => expect(de.todos.map(({ tokenNube }) => tokenNube)).toEqual(['uno', 'dos', 'tres']))
})
