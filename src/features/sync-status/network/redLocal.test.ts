/*
 * Tests the shop's network settings through the controller, without drawing the page. The config
 * and server services are real ones on a test platform, whose HTTP calls are replaced where a test
 * needs an answer. Most steps compare what the form holds with what is stored, since the
 * controller keeps the two apart until guardar. Within a test the steps build on each other, so
 * their order matters. The last two tables check the messages after an upload and the label that
 * the shell shows for each role.
 */
import { afterEach, beforeEach, expect, it, test, vi } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { configInicial } from '#data/lan/ConfigRedLocal'
import { ServicioRedLocal } from '#data/lan/ServicioRedLocal'
import { ServidorLocalLan } from '#data/lan/ServidorLocalLan'
import { registrarOperacion } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { navegador } from '#nav/routes/navegador'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma, plataforma } from '#platform/Plataforma'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { rolRedLocal } from '#shell/ChipRedLocal'
import { ControladorRedLocal } from './ControladorRedLocal'
import { revisarClavePorBaja } from './clavePorBaja'

// Both services have to be registered before a controller is built: its constructor reads the
// config and, on a device that can be a server, asks for the addresses.
beforeEach(async () => {
  instalarPlataforma(await plataformaDePrueba())
  await registrar('ServicioRedLocal', new ServicioRedLocal()).cargar()
  registrar('ServidorLocalLan', new ServidorLocalLan())
})
// The registry is shared by the whole module, so what one test registers would still be found by
// the next.
afterEach(() => vaciarRegistro())

/**
 * Looked up anew on each call: it gives the config in force at that moment, not the one being
 * edited.
 */
const guardada = () => buscar('ServicioRedLocal').config

it('stores nothing that can’t work', async () => {
  const c = new ControladorRedLocal()
  expect(c.tocado).toBe(false)
  c.elegirModo('estacionLan')
  // The array is filled from left to right, so the message is read after the save has ended. The
  // other pairs like this rely on it too.
  expect([await c.guardar(), c.mensaje]).toEqual([false, expect.stringContaining('Escribe la IP')])
  // A refused save returns before the new values count as the ones in force.
  expect(c.tocado).toBe(true)
  c.escribir('host', ' 192.168.1.50 ')
  expect(c.mensaje).toBe('')
  c.escribir('puerto', '80')
  expect([await c.guardar(), c.mensaje]).toEqual([false, 'El puerto debe estar entre 1024 y 65535.'])
  // The port is still 80, so probar gives its own message and returns before it asks the network.
  await c.probar()
  expect(c.resultadoPrueba?.mensaje).toBe('Puerto inválido (usa un número entre 1024 y 65535).')
  c.escribir('puerto', '8080')
  expect(c.resultadoPrueba).toBeUndefined()
  expect(guardada().modo).toBe('nubeDirecto')
  // The host is empty again, but a device that works with the cloud needs none, and validation
  // lets this mode through.
  c.escribir('host', '')
  c.elegirModo('nubeDirecto')
  expect([await c.guardar(), c.tocado]).toEqual([true, false])
  c.escribir('puerto', 'x')
  await c.guardar()
  // A port that is no number ends as the standard one, and 'Estación' is the usual name for every
  // mode but the server's.
  expect(guardada()).toMatchObject({ puerto: 8787, nombreEquipo: 'Estación' })
})

it('joins a server by what its screen shows, and tells when that fails', async () => {
  // Plays the server: it accepts a single address and port, and answers 401 unless the right key
  // is in the header.
  vi.spyOn(plataforma().http, 'pedir').mockImplementation(async ({ url, encabezados }) => {
    expect(url).toContain('http://192.168.1.50:8790/lan/salud?')
    const ok = encabezados?.['X-Tiendora-Lan-Key'] === 'CLAVE234'
    const cuerpo = new TextEncoder().encode(JSON.stringify({ ok }))
    return { estado: ok ? 200 : 401, encabezados: {}, cuerpo }
  })
  const c = new ControladorRedLocal()
  c.elegirModo('estacionLan')
  // As copied from the server's screen. The port behind the address has to replace the one in the
  // port field.
  c.escribir('host', ' 192.168.1.50:8790 ')
  c.escribir('clave', 'otra')
  // The config is stored first and tested afterwards, so a wrong key gives a message but doesn't
  // undo the save.
  await c.guardar()
  expect(c.mensaje).toBe(
    'Configuración guardada, pero sin servidor: Clave LAN incorrecta en el Servidor Local.',
  )
  // The controller trims the space; the capitals that the stub expects must come from further on.
  c.escribir('clave', 'clave234 ')
  await c.guardar()
  expect(c.mensaje).toBe('Guardado: estación conectada al Servidor Local (192.168.1.50:8790).')
  expect(guardada()).toMatchObject({ hostServidor: '192.168.1.50', puerto: 8790 })
  // Some days without the shop's network: the way back needs no key from the other screen.
  c.elegirModo('nubeDirecto')
  await c.guardar()
  const otroDia = new ControladorRedLocal()
  // The stored mode is the cloud's but a host is still there, which tells elegirModo that the key
  // belongs to that server, so it is kept.
  otroDia.elegirModo('estacionLan')
  await otroDia.guardar()
  expect(otroDia.mensaje).toContain('Guardado: estación conectada')
})

it('whoever has left the shop doesn’t keep its key', async () => {
  // Keeps the test from opening a real port.
  const escuchar = vi
    .spyOn(plataforma().servidorHttp!, 'escuchar')
    .mockResolvedValue({ puerto: 8787, cerrar: async () => {} })
  // Nobody is asked about a network that there isn't.
  await revisarClavePorBaja('Cris')
  const c = new ControladorRedLocal()
  c.elegirModo('servidorLocal')
  await c.guardar()
  // Waits until something that isn't a page, thus a dialog, is on the navigator's stack and closes
  // it with the given answer.
  const responder = async (respuesta: unknown) => {
    const pregunta = await vi.waitUntil(() => navegador.pila.find(({ esPagina }) => !esPagina))
    navegador.cerrarEntrada(pregunta, respuesta)
  }
  // The question and its answers have to run side by side, as the function waits for them. The
  // first answer agrees to the change; the second one, undefined, closes the notice with the new
  // key.
  await Promise.all([revisarClavePorBaja('Cris'), responder(true).then(responder)])
  // This controller still has the old key, because revisarClavePorBaja works with one of its own.
  expect(guardada().claveLan).not.toBe(c.campos.clave)
  expect(escuchar.mock.lastCall![0].llave.valor).toBe(guardada().claveLan)
})

it('a server gets a key and starts, and stops with another mode', async () => {
  const cerrar = vi.fn(async () => {})
  const escuchar = vi
    .spyOn(plataforma().servidorHttp!, 'escuchar')
    .mockResolvedValue({ puerto: 8787, cerrar })
  const c = new ControladorRedLocal()
  // A blank counts as no key, so choosing the server role makes one up.
  c.escribir('clave', ' ')
  c.elegirModo('servidorLocal')
  expect(c.campos.clave).toHaveLength(8)
  const generada = c.campos.clave
  // Six letters, where eight are needed.
  c.escribir('clave', 'tienda')
  expect([await c.guardar(), c.dicho]).toEqual([
    false,
    { texto: expect.stringContaining('8 letras'), tono: 'error' },
  ])
  c.escribir('clave', generada)
  expect(await c.guardar()).toBe(true)
  expect(guardada()).toMatchObject({ claveLan: c.campos.clave, nombreEquipo: 'Caja Principal' })
  expect([c.campos.nombre, c.tocado]).toEqual(['Caja Principal', false])
  c.elegirModo('estacionLan')
  // The name follows the role only because it is one of the usual two; one that somebody typed
  // would stay.
  expect([c.campos.nombre, c.origen.etiquetaVisible]).toEqual(['Estación', 'Estación LAN (Estación)'])
  // Without the shop's network it is still the main till.
  c.elegirModo('nubeDirecto')
  expect(c.campos.nombre).toBe('Caja Principal')
  c.elegirModo('servidorLocal')
  // Looking at the station role emptied the key field. Coming back fills it with the key in force,
  // and so nothing differs from what is saved.
  expect([c.campos.nombre, c.tocado]).toEqual(['Caja Principal', false])
  // Nothing has changed: the stations keep their server.
  await c.guardar()
  expect(escuchar).toHaveBeenCalledTimes(1)
  c.escribir('puerto', '8788')
  // Only the next attempt fails. The config is stored by then, so the save after it needs no
  // change to start the server.
  escuchar.mockRejectedValueOnce(new Error('otro programa lo usa'))
  expect([await c.guardar(), c.mensaje]).toEqual([
    false,
    'Configuración guardada, pero no se pudo abrir el puerto 8788 en este equipo: otro programa lo usa',
  ])
  await c.guardar()
  expect(buscar('ServidorLocalLan').escuchando).toBe(true)
  // Another role that was only looked at leaves the stations their key.
  const { claveLan } = guardada()
  c.elegirModo('estacionLan')
  c.elegirModo('servidorLocal')
  expect([c.campos.clave, c.tocado]).toEqual([claveLan, false])
  c.elegirModo('nubeDirecto')
  await c.guardar()
  // Two closings: one for the listener on 8787 when the port changed, one for the change to the
  // cloud. The failed attempt left nothing to close.
  expect([buscar('ServidorLocalLan').escuchando, cerrar.mock.calls.length]).toEqual([false, 2])
  // `false` stands for a device that can't be a server; its mode must stay as it was.
  const telefono = new ControladorRedLocal(false)
  telefono.elegirModo('servidorLocal')
  expect([telefono.config.modo, telefono.mensaje]).toEqual([
    'nubeDirecto',
    expect.stringContaining('solo puede'),
  ])
})

it.each([
  [true, 0, 'Sincronización con la nube completada'],
  [true, 2, 'Quedan 2 pendientes. En «Sincronización» ves por qué.'],
  [false, 2, 'Sin conexión con la nube por ahora'],
])(
  'with the cloud there (%s) and %i changes that it refuses, says so',
  async (enLinea, pendientes, dicho) => {
    const { base } = await abrirBaseDePrueba()
    await registrarOperacion({
      tipo: 'configuracion.guardar',
      descripcion: 'Ajustes',
      enEquipo: () => {},
      filas: [{ tabla: 'configuracion', id: nuevoUuid(), campos: { clave: 'x' } }],
    })
    // The change was refused and its next try is set far ahead, so it goes up again only if
    // something lifts the wait.
    await base.ejecutar("UPDATE outbox SET estado = 'error', siguienteIntentoEn = '2999'")
    registrar('MonitorConexion', { comprobar: async () => enLinea, enLinea, pendientes } as never)
    const enEspera = async () =>
      base.consultar('SELECT 1 FROM outbox WHERE siguienteIntentoEn IS NOT NULL').then(({ length }) => length)
    const sincronizar = vi.fn(async () => expect(await enEspera()).toBe(0))
    registrar('ServicioSincronizacion', { sincronizar } as never)
    registrar('ServicioRedLocal', new ServicioRedLocal())
    const c = new ControladorRedLocal(false)
    await c.sincronizar()
    expect([c.mensaje, c.sincronizando]).toEqual([expect.stringContaining(dicho), false])
    // With a line there is one upload and no row is left waiting. Without one, sincronizar stops
    // after the check, and the row keeps its wait.
    expect([sincronizar.mock.calls.length, await enEspera()]).toEqual(enLinea ? [1, 0] : [0, 1])
  },
)

// Columns: mode, host, state of server or link, label. The cloud mode shows nothing even with a
// server listening, and a failure goes before the name of the host, which is trimmed.
test.each([
  ['nubeDirecto', 'x', { escuchando: true }, undefined],
  ['servidorLocal', '', { escuchando: true }, 'Servidor LAN'],
  ['servidorLocal', '', {}, 'Servidor LAN · off'],
  ['estacionLan', ' caja1 ', {}, 'Estación · caja1'],
  ['estacionLan', 'caja1', { falla: 'No contesta.' }, 'Sin Servidor Local'],
  ['estacionLan', '', {}, 'Estación LAN'],
] as const)('%s on "%s" (%o) shows %s', (modo, hostServidor, estado, etiqueta) =>
  expect(rolRedLocal({ ...configInicial, modo, hostServidor }, estado)?.etiqueta).toBe(etiqueta),
)
