/*
 * Runs the ways out of a session against a cloud server that is started anew for each test. A test
 * starts a way out without awaiting it, answers the questions that open through the navigator, and
 * then looks at the session, the linked account or the rows in the cloud. All build on what the
 * setup leaves: Ana is signed in, one sale waits in the outbox, and Beto has a business in the
 * same cloud.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { nuevoUuid } from '#data/database/ids'
import { EstadoBloqueo } from '#data/session/EstadoBloqueo'
import { MonitorConexion } from '#data/sync/MonitorConexion'
import { registrarOperacion } from '#data/sync/operaciones'
import { entrarDePrueba } from '#data/sync/pruebas'
import { ServicioSincronizacion } from '#data/sync/ServicioSincronizacion'
import { navegador } from '#nav/routes/navegador'
import { buscar, registrar } from '#registry'
import { recordarDatos, usuarioRecordado } from './login/correosRecordados'
import { preguntasCuenta } from './preguntasCuenta'
import { cerrarSesionOBloquear, haySalida, salirDeLaCuenta } from './salir'

let nube: ServidorNube
// The order matters: the server has to listen before anybody signs in at its address, and the
// local base is written to only after that sign-in.
beforeEach(async () => {
  nube = new ServidorNube()
  await nube.escuchar()
  const datos = { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' }
  crearCuenta(nube.nube, datos)
  crearCuenta(nube.nube, { ...datos, correo: 'beto@x.mx', negocio: 'La de Beto' })
  await entrarDePrueba(nube.url)
  registrar('EstadoBloqueo', new EstadoBloqueo())
  await buscar('BaseLocal').base!.transaccion([
    {
      sql: `INSERT INTO outbox (entityType, localId, op, payloadJson, estado, createdAt, updatedAt)
            VALUES ('sync_op', 'v1', 'venta.crear', '{}', 'pendiente', '', '')`,
    },
    {
      sql: `INSERT INTO venta_local (localId, folio, tipoDocumento, estadoSync, payloadJson, createdAt, updatedAt)
            VALUES ('v1', 'V-1', 'VENTA', '', '{"total":580}', '', '')`,
    },
  ])
})
afterEach(() => nube.cerrar())

/** The question that stands open now, answered. */
async function responder(respuesta: unknown): Promise<string> {
  // The question opens only after some asynchronous steps, so it is waited for. It is the first
  // entry on the stack that isn't a page, and its name goes back to the test to tell which
  // question was answered.
  const entrada = await vi.waitUntil(() => navegador.pila.find(({ esPagina }) => !esPagina))
  navegador.cerrarEntrada(entrada, respuesta)
  return entrada.nombre
}

it('without a PIN the session ends, and what wasn’t sent is told first', async () => {
  // There is no PIN here, but the session has a token, and either of the two is enough for a way
  // out.
  expect([buscar('EstadoAcceso').tieneClaveLocal, haySalida()]).toEqual([false, true])
  // Ctrl+Shift+L held a moment too long asks once.
  await Promise.all([cerrarSesionOBloquear(), cerrarSesionOBloquear(), responder(false)])
  // One "no" settled both calls, because they share one promise. Had each asked for itself, the
  // second question would still stand open and the test would hang.
  expect(buscar('EstadoSesion').tieneSesion).toBe(true)
  // The mock notes whether the session was open at the very moment it was called. Looked at
  // afterwards, the session would be closed either way.
  const aMedias = vi.fn(() => buscar('EstadoSesion').tieneSesion)
  registrar('ServicioPendientes', { dejarEnSegundoPlano: aMedias } as never)
  await Promise.all([cerrarSesionOBloquear(), responder(true)])
  expect(buscar('EstadoSesion').tieneSesion).toBe(false)
  // What was half done is put aside while it still has an owner.
  expect(aMedias).toHaveReturnedWith(true)
  // The rows in the cloud are polled, so the test doesn't rely on their being gone as soon as the
  // local session ends.
  await vi.waitFor(() => expect(nube.nube.almacen.todas('SELECT familia FROM sesiones')).toEqual([]))
})

it('who leaves the account hears of unsent sales, also after the cloud has ended his session', async () => {
  const sesion = buscar('ServicioSesion')
  await sesion.cambiarPin('2468')
  // The cloud ends the sessions on its side first, and the device learns of it next. Coming in by
  // PIN then gives a session without a token, the state in which unsent sales must still be told.
  for (const { familia } of nube.nube.almacen.todas<{ familia: string }>('SELECT familia FROM sesiones'))
    nube.nube.cerrarSesion(familia)
  await sesion.manejarSesionPerdida()
  await sesion.entrarConPin('ana@x.mx', '2468')
  expect(buscar('EstadoSesion')).toMatchObject({ tieneSesion: true, token: undefined })
  await recordarDatos(true, 'ana@x.mx')
  // Each round answers two questions: yes to leaving, then `seguro` to the unsent sale. After "no"
  // the account is still linked and the second round can start from the same state; after "yes" it
  // is gone.
  for (const seguro of [false, true]) {
    const sale = salirDeLaCuenta()
    await responder(true)
    await responder(seguro)
    await sale
    expect(buscar('EstadoAcceso').cuentaLigada === '').toBe(seguro)
  }
  // He asked for that, and it is now that he needs it.
  expect(usuarioRecordado()).toBe('ana@x.mx')
})

it('another business doesn’t come in over unsent sales by a mere Enter', async () => {
  const sesion = buscar('ServicioSesion')
  // The upload is faked and sends nothing, so the sale still waits after "subir" and the same
  // question has to come a second time.
  const subir = vi.spyOn(sesion, 'subirLoPendiente').mockResolvedValue()
  sesion.preguntas = preguntasCuenta
  const entrar = async () => {
    const eleccion = await sesion.identificar({ correo: 'beto@x.mx', contrasena: 'secreta123' })
    return sesion.entrarANegocio(eleccion, eleccion.negocios[0]!.id)
  }
  // Enter closes the question without an answer.
  expect(await Promise.all([entrar(), responder(undefined)])).toEqual([false, 'sin-subir'])
  // An undefined answer counts as a refusal: the entry gave false, and Ana is still the one who is
  // in.
  expect(buscar('EstadoSesion').usuarioActual.email).toBe('ana@x.mx')
  const intento = entrar()
  expect(await responder('subir')).toBe('sin-subir')
  await vi.waitFor(() => expect(subir).toHaveBeenCalled())
  expect(await responder('borrar')).toBe('sin-subir')
  // Of the three answers tried, only "borrar" lets the other business in.
  expect(await intento).toBe(true)
})

it('what the former business still owes its cloud is sent though nobody is in', async () => {
  registrar('MonitorConexion', new MonitorConexion())
  registrar('ServicioSincronizacion', new ServicioSincronizacion())
  // Takes away the sale from the setup, so that the new customer is all that waits to be sent.
  await buscar('BaseLocal').base!.ejecutar('DELETE FROM outbox')
  await registrarOperacion({
    tipo: 'cliente.crear',
    descripcion: 'Caro',
    filas: [{ tabla: 'clientes', id: nuevoUuid(), campos: { nombre: 'Caro' } }],
  })
  const sesion = buscar('ServicioSesion')
  await sesion.cambiarPin('2468')
  // Locking leaves nobody in and no token in the session state. The upload has to manage without
  // them, and the last check shows that it didn't bring the session back either.
  sesion.bloquear()
  await sesion.subirLoPendiente()
  expect(nube.nube.almacen.todas("SELECT id FROM filas WHERE tabla = 'clientes'")).toHaveLength(1)
  expect(buscar('EstadoSesion')).toMatchObject({ tieneSesion: false, token: undefined })
})
