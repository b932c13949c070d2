/*
 * Drives the upload queue and the download of changes from end to end: a case records work with
 * `registrarOperacion`, runs `ServicioSincronizacion`, and then compares what the cloud received
 * with what the outbox and the local mirror `sync_hecho` still hold. The first group talks to an
 * in-memory cloud whose answers each case sets; the second signs devices in to a listening
 * `ServidorNube` and can look straight into its store. Both groups lean on the registry, which is
 * emptied after each case, so services must be registered again and looked up anew once another
 * device is opened. Where time or a lost answer matters, the cases rewrite outbox rows by SQL or
 * fake the clock instead of waiting.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { subir, vivas } from '#cloud/filas'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { ErrorApi } from '#data/cloud/errores'
import { nuevoUuid, uuidComun } from '#data/database/ids'
import { isoLocal } from '#data/database/tiempo'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { guardarEmpresaEnEquipo } from '#data/settings/guardarEmpresaEnEquipo'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { Bajada } from './Bajada'
import type { Registro } from './Coleccion'
import { descartarRegistro, leerCola, limpiarColaSubida, tomarPerdidas } from './cuidarCola'
import { leerCursor } from './cursores'
import { PuertaNube } from './door/PuertaNube'
import { type CambioFila, cambioDeFila } from './filasPendientes'
import { type NubeSync, NubeSyncApi } from './NubeSync'
import { registrarOperacion } from './operaciones'
import { abrirBaseDePrueba, entrarDePrueba } from './pruebas'
import { ServicioSincronizacion } from './ServicioSincronizacion'
import { SIN_NOTICIA, subirYConfirmar } from './sinNoticia'

/** A cloud that keeps nothing, and answers as the case says. */
class NubeDePrueba implements NubeSync {
  /**
   * Holds the rows of each call that got an answer, in the order sent, refused ones included. A
   * call that ended in an Error leaves nothing here, so this tells what was delivered and not what
   * was accepted.
   */
  recibidas: CambioFila[] = []
  /**
   * 'aceptado' takes the row, any other string becomes the code of a refusal, and an Error makes
   * the whole call fail. Cases replace it midway to change how the cloud behaves.
   */
  contestar: (fila: CambioFila) => string | Error = () => 'aceptado'

  async subir(cambios: readonly CambioFila[]) {
    // Keeps each upload under way for a moment, so that runs started together really overlap.
    // Cases that fake `setTimeout` need `shouldAdvanceTime`, or this wait would hold until they
    // move the clock themselves.
    await new Promise(seguir => setTimeout(seguir, 5))
    const respuestas = cambios.map(fila => this.contestar(fila))
    // One failing row sinks all rows sent with it, before any is recorded, as one HTTP error does
    // for a whole request. To get the good ones through, the sender has to part them from the bad
    // one.
    const falla = respuestas.find(r => r instanceof Error)
    if (falla) throw falla
    this.recibidas.push(...cambios)
    return respuestas.map(codigo =>
      codigo === 'aceptado' ? { estado: codigo } : { estado: 'rechazado', codigo: String(codigo) },
    )
  }

  /**
   * An empty page that is already complete, so a download ends at once unless a case puts another
   * function here. It uses no `this`, which lets a case take it off the object and put it back
   * later.
   */
  bajar = async () => ({ filas: [], siguiente: { version: '0' }, completo: true })
}

/**
 * The row bears no `nueva` unless the caller passes it. That matters for whatever goes by
 * `SIN_NOTICIA`, which looks at rows marked `nueva` and at no others.
 */
const guardar = (nombre: string, fila: { nueva?: true } = {}) =>
  registrarOperacion({
    tipo: 'articulo.crear',
    descripcion: nombre,
    filas: [{ tabla: 'proveedores', id: nuevoUuid(), campos: { nombre }, ...fila }],
  })

describe('the queue', () => {
  let nube: NubeDePrueba
  let base: Awaited<ReturnType<typeof abrirBaseDePrueba>>['base']
  beforeEach(async () => {
    ;({ base } = await abrirBaseDePrueba())
    // Has to come after `abrirBaseDePrueba`, which empties the registry: a session registered
    // earlier would be gone by the time the service looks for it.
    registrar('EstadoSesion', new EstadoSesion()).abrirSesionNube('t', {
      idUsuario: 1,
      usuario: 'a',
      rol: 'dueno',
    })
    nube = new NubeDePrueba()
  })
  afterEach(() => vaciarRegistro())

  // Without an argument each call makes a service of its own, as another window would, and closes
  // it after one run. What such services share is the database, the registry and the cloud, not
  // their own fields.
  const sincronizar = async (servicio = new ServicioSincronizacion({}, nube)) => {
    await servicio.sincronizar()
    servicio.alCerrar()
  }
  const nombres = () => nube.recibidas.map(fila => fila.campos.nombre)
  // Finished entries are left out, so an empty list means that nothing waits, failed or was left
  // to the user.
  const cola = () =>
    base.consultar("SELECT estado, intentos, error FROM outbox WHERE estado <> 'hecho' ORDER BY id")
  const falla = (estado: number) => Object.assign(new Error('HTTP'), { estado })

  it('is sent once, by however many windows', async () => {
    for (const nombre of ['a', 'b', 'c']) await guardar(nombre)
    // All three runs see the same three waiting entries. If two of them sent the same one, its
    // name would be in the list twice, and if they shared the queue out carelessly the order would
    // break.
    await Promise.all([sincronizar(), sincronizar(), sincronizar()])
    expect(nombres()).toEqual(['a', 'b', 'c'])
    expect(await cola()).toEqual([])
  })

  it('lets a sale overtake a price list, but for the product that it names', async () => {
    const [a, b, c] = [nuevoUuid(), nuevoUuid(), nuevoUuid()]
    const filas = [a, b, c].map((id, i) => ({
      tabla: 'productos',
      id,
      campos: { nombre: 'abc'[i]! },
      nueva: true as const,
    }))
    await registrarOperacion({ tipo: 'articulo.importar', descripcion: 'lista', filas })
    const venta = { tabla: 'ventas', id: nuevoUuid(), campos: { nombre: 'venta' } }
    const renglon = { tabla: 'venta_detalle', id: nuevoUuid(), campos: { id_producto: c } }
    await registrarOperacion({ tipo: 'venta.crear', descripcion: 'V-1', filas: [venta, renglon] })
    await sincronizar()
    // The sale's line names product c, so c is taken out of the earlier import and goes first.
    // Then come the sale and its line, which has no `nombre` and shows as undefined, and after
    // them the rest of the list, a and b.
    expect(nombres()).toEqual(['c', 'venta', undefined, 'a', 'b'])
  })

  it('tells of a product before another one goes that was joined to it', async () => {
    const [nuevo, viejo] = [nuevoUuid(), nuevoUuid()]
    const fila = { tabla: 'productos', id: nuevo, campos: { nombre: 'nuevo' }, nueva: true as const }
    await registrarOperacion({ tipo: 'articulo.importar', descripcion: 'lista', filas: [fila] })
    const union = { tabla: 'configuracion', id: viejo, campos: { queda: nuevo } }
    const baja = { tabla: 'productos', id: viejo, campos: { borrado_en: '2026-01-01' } }
    await registrarOperacion({ tipo: 'articulo.actualizar', descripcion: 'unir', filas: [union, baja] })
    await sincronizar()
    // The second entry says that the old product is now the new one, and deletes the old. Sent
    // first, it would point to a product that the cloud doesn't have yet. The old id is there
    // twice, for the joining and for the deletion.
    expect(nube.recibidas.map(({ id }) => id)).toEqual([nuevo, viejo, viejo])
  })

  it('goes up without the one that the cloud refuses, which is left to the user in the end', async () => {
    for (const nombre of ['a', 'mala', 'c']) await guardar(nombre)
    nube.contestar = fila => (fila.campos.nombre === 'mala' ? 'sin_permiso' : 'aceptado')
    await sincronizar()
    const error = 'No se pudo guardar (sin_permiso)'
    expect(await cola()).toEqual([{ estado: 'error', intentos: 1, error }])
    // The first run left one attempt on the entry, and clearing `siguienteIntentoEn` makes it due
    // without the wait of 30 s or more. The seventh pass reaches the eighth attempt and turns it
    // into 'conflicto'; the eighth pass shows that it isn't tried again, since `intentos` stays at
    // 8.
    for (let vez = 0; vez < 8; vez++) {
      await base.ejecutar('UPDATE outbox SET siguienteIntentoEn = NULL')
      await sincronizar()
    }
    expect(await cola()).toEqual([{ estado: 'conflicto', intentos: 8, error }])
  })

  it.each(['refused', 'kept from the cloud'])(
    'of a record that was %s all goes up once it is changed',
    async como => {
      const registro = { tabla: 'proveedores', id: nuevoUuid() }
      const campos = { nombre: 'mala', telefono: '55' }
      const crear = { ...registro, campos, nueva: true as const }
      await registrarOperacion({ tipo: 'proveedor.guardar', descripcion: 'Norte', filas: [crear] })
      await base.ejecutar("UPDATE outbox SET estado = 'conflicto', intentos = 8, error = 'x'")
      if (como !== 'refused') await descartarRegistro((await leerCola()).rechazadas[0]!)
      await limpiarColaSubida(base, -1)
      // Only `nombre` differs between the two versions, yet the cloud never got the row at all. A
      // change sent by itself would leave a supplier without a telephone there, so what was held
      // back must go along.
      await registrarOperacion({
        tipo: 'proveedor.corregir',
        descripcion: 'Norte',
        filas: cambioDeFila(registro, campos, { ...campos, nombre: 'Norte' }),
      })
      await sincronizar()
      // Lays all received rows over one another, later ones on top. It makes no difference whether
      // the missing columns arrive in the same row as the change or in one before it.
      expect(Object.assign({}, ...nube.recibidas.map(fila => fila.campos))).toEqual({
        ...campos,
        nombre: 'Norte',
      })
      expect(await cola()).toEqual([])
    },
  )

  it('goes on behind a page that has nothing for this device, and ends at one that leads nowhere', async () => {
    const id = nuevoUuid()
    // The first page is empty, but its cursor moves on to 500, so the download must continue. The
    // third repeats the cursor of the second, 501 with the same id, while still saying that it
    // isn't complete: going on from there would ask for the same page without end.
    const paginas = [
      { filas: [], siguiente: { version: '500' }, completo: false },
      { filas: [{ id, nombre: 'Norte' }], siguiente: { version: '501', id }, completo: false },
      { filas: [], siguiente: { version: '501', id }, completo: false },
    ]
    // The mock notes a call before it runs this function, so the length is 1 during the first call
    // and the index starts at 0. A fourth request would get undefined in place of a page.
    const bajar = vi.fn(async () => paginas[bajar.mock.calls.length - 1]!)
    await new Bajada({ base, nube: { subir: nube.subir, bajar } }).correr(['proveedores'])
    expect(bajar).toHaveBeenCalledTimes(3)
    expect(await base.consultar("SELECT id FROM sync_hecho WHERE tabla = 'proveedores'")).toEqual([{ id }])
    expect(await leerCursor(base, 'proveedores')).toEqual({ version: '501', id })
  })

  it.each([
    ['the cloud can’t tell', 500, 1, true],
    ['nobody may read without a session', 401, 1, false],
    ['are many: it is the cloud itself', 500, 99, false],
  ])('a table that %s keeps others from coming only then', async (_, estado, cuantas, llega) => {
    const ruta = '/v1/sync/cambios'
    let fallan = cuantas
    const bajar = vi.fn(async (tabla: string) => {
      // `ventas` itself is never made to fail and doesn't use up the counter. With a count of 1 a
      // single other table fails; with 99 there are failures enough for a run that tries many
      // tables, and the download should then give up before it gets to the sales.
      if (tabla !== 'ventas' && fallan-- > 0)
        throw new ErrorApi({ metodo: 'GET', ruta, url: ruta }, { estado })
      const filas = tabla === 'ventas' ? [{ id: nuevoUuid() }] : []
      return { filas, siguiente: { version: '1' }, completo: true }
    })
    // The error reaches the caller in all three cases, even where the other tables were read.
    // `+llega` turns the expectation into a number of rows: 1 if the sales came, 0 if not.
    await expect(new Bajada({ base, nube: { subir: nube.subir, bajar } }).correr()).rejects.toThrow(ErrorApi)
    expect(await base.consultar("SELECT 1 FROM sync_hecho WHERE tabla = 'ventas'")).toHaveLength(+llega)
  })

  it('asks for what others did every quarter of an hour, whatever the clock has been through', async () => {
    const servicio = new ServicioSincronizacion({}, nube)
    const bajar = vi.spyOn(nube, 'bajar')
    const veces = async (hora: string) => {
      vi.setSystemTime(new Date(hora))
      bajar.mockClear()
      await servicio.sincronizar()
      return bajar.mock.calls.length > 0
    }
    // Only `Date` is faked. The service reads the hours set below, while real timers go on
    // running, which the 5 ms wait in `subir` would need.
    vi.useFakeTimers({ toFake: ['Date'] })
    // Somebody typed the new year a day too early, and puts it right.
    const horas = [
      '2027-12-31T23:50',
      '2027-12-31T23:55',
      '2026-12-31T23:56',
      '2027-01-01T00:01',
      '2027-01-01T00:20',
    ]
    // 23:50 is the first look and 23:55 comes too soon after it. Then the clock goes back a year,
    // so the last look lies in the future and must not block the next one: it asks at 23:56. 00:01
    // is five minutes after that, too soon, and 00:20 is 24 minutes after it, so it asks again.
    const bajo: boolean[] = []
    for (const hora of horas) bajo.push(await veces(hora))
    vi.useRealTimers()
    servicio.alCerrar()
    expect(bajo).toEqual([true, false, true, false, true])
  })

  it.each(['sells all the time', 'sells after a look that failed'])(
    'hears of others by itself, announced or not, also while it %s',
    async como => {
      const nada = () => {}
      const monitor = { enLinea: true, iniciarSync: nada, fallarSync: nada, terminarSyncOk: nada }
      registrar('MonitorConexion', { ...monitor, reportarProgreso: nada, comprobar: nada } as never)
      // The faked clock also runs on with the real one. The jumps made by `pasan` come on top of
      // that, and short waits inside the cloud end by themselves.
      vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
      const servicio = new ServicioSincronizacion({}, nube)
      await servicio.sincronizar()
      // The spy comes after the first run, whose own download would otherwise satisfy the check at
      // the end.
      const bajar = vi.spyOn(nube, 'bajar')
      const pasan = (minutos: number) => vi.advanceTimersByTimeAsync(minutos * 60_000)
      if (como === 'sells all the time')
        for (let venta = 0; venta < 4; venta++) {
          // Four times 4 minutes are 16, just past the quarter of an hour, though never more than
          // 4 pass between two sales. If each upload put the next look off, `bajar` would not be
          // called.
          await pasan(4)
          await servicio.sincronizar({ bajar: false })
        }
      else {
        // Here only four times half a minute go by, far less than the quarter of an hour. The look
        // has to be repeated because it failed, and sales that come more often than the retry must
        // not push it away.
        bajar.mockRejectedValueOnce(new Error('HTTP 503'))
        await servicio.sincronizar({ forzar: true })
        expect(servicio.ultimoError).toBeTruthy()
        // Forgets the failed call, so that the check at the end needs a new one.
        bajar.mockClear()
        for (let venta = 0; venta < 4; venta++) {
          await pasan(0.5)
          await servicio.sincronizar({ bajar: false })
        }
      }
      await vi.waitFor(() => expect(bajar).toHaveBeenCalled())
      // Also waits for the run to finish, without an error. Otherwise the registry could be
      // emptied while the service is still at work.
      await vi.waitFor(() => expect([servicio.enCurso, servicio.ultimoError]).toEqual([false, undefined]))
      vi.useRealTimers()
      servicio.alCerrar()
    },
  )

  it.each(['before anything was sent', 'while it was sent'])(
    'goes up a moment later where the database failed %s',
    async cuando => {
      const nada = () => {}
      const monitor = { enLinea: true, iniciarSync: nada, fallarSync: nada, terminarSyncOk: nada }
      registrar('MonitorConexion', { ...monitor, reportarProgreso: nada, comprobar: nada } as never)
      await guardar('a')
      const fallar = () => vi.spyOn(base, 'transaccion').mockRejectedValue(new Error('disco lleno'))
      // In the first case nothing can be written from the start. In the second the database breaks
      // while the cloud is answering: the cloud has the row, but this device can't note that it
      // does.
      if (cuando.startsWith('before')) fallar()
      else
        nube.contestar = () => {
          fallar()
          return 'aceptado'
        }
      vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
      const servicio = new ServicioSincronizacion({}, nube)
      await servicio.sincronizar()
      vi.mocked(base.transaccion).mockRestore()
      nube.contestar = () => 'aceptado'
      // Where the failure came during the upload, 'a' has been received once already. The list is
      // emptied so that it shows just the repeated send.
      nube.recibidas = []
      // Nobody calls `sincronizar` from here on: the service has to try again by a timer of its
      // own within the minute.
      await vi.advanceTimersByTimeAsync(60_000)
      await vi.waitFor(async () => expect([nombres(), await cola()]).toEqual([['a'], []]))
      vi.useRealTimers()
      servicio.alCerrar()
    },
  )

  it('holds it against an entry only when the server can take others', async () => {
    for (const nombre of ['a', 'mala', 'c']) await guardar(nombre)
    // When all rows fail with 503 the fault lies with the server, so the entries go back to
    // 'pendiente' with no attempt counted. Below, the others get through and only one row fails:
    // now it counts against that entry.
    nube.contestar = () => falla(503)
    await sincronizar()
    expect(await cola()).toEqual(Array(3).fill({ estado: 'pendiente', intentos: 0, error: null }))
    nube.contestar = fila => (fila.campos.nombre === 'mala' ? falla(500) : 'aceptado')
    await sincronizar()
    expect(nombres()).toEqual(['a', 'c'])
    expect(await cola()).toMatchObject([{ estado: 'error', intentos: 1 }])
  })

  it('goes up while a table can’t be read, but for changes that could undo those of others there', async () => {
    const de = (nombre: string) =>
      cambioDeFila({ tabla: 'proveedores', id: nuevoUuid() }, { nombre: 'x' }, { nombre })
    await registrarOperacion({ tipo: 'proveedor.actualizar', descripcion: 'a', filas: de('vieja') })
    // Runs before 'nueva' is saved, so it makes only the first entry old. That one changes a value
    // that was there before, which others may have changed since.
    await base.ejecutar("UPDATE outbox SET fechaCliente = '2020-01-01T00:00:00.000'")
    await guardar('nueva')
    const { bajar } = nube
    const noLeer = (estado: number) => async () => {
      throw new ErrorApi({ metodo: 'GET', ruta: '', url: '' }, { estado })
    }
    // Nothing would get through.
    nube.bajar = noLeer(401)
    await sincronizar()
    expect(nombres()).toEqual([])
    nube.bajar = noLeer(500)
    await sincronizar()
    expect(nombres()).toEqual(['nueva'])
    const error = 'No se pudo leer lo que otros cambiaron: se subirá después'
    // The entry is put off, not failed: it has a text for the user and a later time, but
    // `intentos` stays at 0, so an outage of the download can't drive it into 'conflicto'.
    expect(await cola()).toEqual([{ estado: 'pendiente', intentos: 0, error }])
    nube.bajar = bajar
    await base.ejecutar('UPDATE outbox SET siguienteIntentoEn = NULL')
    await sincronizar()
    expect([nombres(), await cola()]).toEqual([['nueva', 'vieja'], []])
  })

  it.each([
    [
      'of another till waits, which may have told it long ago',
      "payloadJson = json_set(payloadJson, '$.ajena', json('true')),",
      0,
    ],
    ['of this till gets there in the end', '', 1],
  ])('while the cloud can’t tell its sales, a new one %s', async (_, ajena, subidas) => {
    const fila = { tabla: 'ventas', id: nuevoUuid(), campos: { nombre: 'venta' }, nueva: true as const }
    await registrarOperacion({ tipo: 'venta.crear', descripcion: 'V-1', filas: [fila] })
    await base.ejecutar(`UPDATE outbox SET ${ajena} createdAt = '2020-01-01T00:00:00.000'`)
    nube.bajar = async () => {
      throw new ErrorApi({ metodo: 'GET', ruta: '', url: '' }, { estado: 500 })
    }
    // Each pass clears the wait, so three chances to send follow one another. The till's own sale
    // must go up exactly once in them, and the one of another till not at all.
    for (let vez = 0; vez < 3; vez++) {
      await sincronizar()
      await base.ejecutar('UPDATE outbox SET siguienteIntentoEn = NULL')
    }
    expect(nombres()).toHaveLength(subidas)
  })
})

describe('with a cloud', () => {
  let servidor: ServidorNube
  beforeEach(async () => {
    servidor = new ServidorNube()
    await servidor.escuchar()
    // The mail and password must be the ones that `entrarDePrueba` signs in with, and it enters
    // the first business of the account.
    crearCuenta(servidor.nube, {
      correo: 'ana@x.mx',
      contrasena: 'secreta123',
      negocio: 'Abarrotes Ana',
      sinAvisos: true,
    })
  })
  // The database is closed first because it is found through the registry, which is emptied next.
  // The server goes last, when the device no longer has its database open.
  afterEach(async () => {
    await buscar('BaseLocal').cerrar()
    vaciarRegistro()
    await servidor.cerrar()
  })

  // Each call is another device, since no folder is passed, and it replaces all registered
  // services: `buscar` gives those of the latest device from then on. `antes` runs on it before it
  // signs in.
  async function equipo(antes?: () => Promise<unknown>) {
    const { base } = await entrarDePrueba(servidor.url, antes)
    const servicio = registrar('ServicioSincronizacion', new ServicioSincronizacion())
    await servicio.sincronizar({ forzar: true })
    // What the first run sends comes back with a later download, so a second one is needed before
    // the mirror shows what the cloud made of it.
    await servicio.sincronizar({ forzar: true })
    // A run that fails doesn't throw; it leaves its error here. Without this check a case would go
    // on with a device that never synchronized.
    expect(servicio.ultimoError).toBeUndefined()
    return base.consultar<{ json: string }>("SELECT json FROM sync_hecho WHERE tabla = 'configuracion'")
  }

  it('two devices that were set up before signing in have one row for the business', async () => {
    const datos = (nombre: string) => () =>
      registrarOperacion({
        tipo: 'configuracion.negocio',
        descripcion: nombre,
        filas: [
          { tabla: 'configuracion', id: nuevoUuid(), campos: { clave: 'negocio', nombre_comercial: nombre } },
        ],
      })
    expect(await equipo(datos('Abarrotes'))).toHaveLength(1)
    const filas = await equipo(datos('Abarrotes Ana'))
    expect(filas.map(({ json }) => JSON.parse(json).nombre_comercial)).toEqual(['Abarrotes Ana'])
  })

  it('a business that the cloud knows by another row keeps that one, whatever is changed here', async () => {
    const { id_negocio } = servidor.nube.almacen.una<{ id_negocio: string }>(
      'SELECT id id_negocio FROM negocios',
    )!
    const campos = { clave: 'negocio', nombre_comercial: 'De la web' }
    // Writes into the cloud's store without any device, as a change made elsewhere would. The
    // device then meets a 'negocio' row whose id it didn't choose.
    subir(servidor.nube.almacen, id_negocio, 'dueno', [{ tabla: 'configuracion', id: nuevoUuid(), campos }])
    await equipo()
    registrar('PreferenciasApp', new PreferenciasApp())
    for (const nombreEmpresa of ['Abarrotes', 'Abarrotes Ana']) {
      await guardarEmpresaEnEquipo({ nombreEmpresa })
      await buscar('ServicioSincronizacion').sincronizar({ forzar: true })
    }
    const filas = vivas(servidor.nube.almacen, id_negocio, 'configuracion')
    expect(filas.map(fila => fila.nombre_comercial)).toEqual(['Abarrotes Ana'])
  })

  it('what all shops begin with is another record in the cloud of each, and the same on all tills', async () => {
    const id = uuidComun('Azúcar')
    const campos = { serie: 'Azúcar', id_producto: id }
    const crear = () =>
      registrarOperacion({ tipo: 'x', descripcion: 'x', filas: [{ tabla: 'series', id, campos }] })
    const { id_negocio } = servidor.nube.almacen.una<{ id_negocio: string }>(
      'SELECT id id_negocio FROM negocios',
    )!
    await equipo(crear)
    const [enNube, ...mas] = vivas(servidor.nube.almacen, id_negocio, 'series')
    // The cloud's row has an id other than the local one, and `id_producto`, which held the same
    // common id, was changed along with it. A reference left as it was would point to nothing
    // there.
    expect([mas, enNube?.id_producto, enNube?.id === id]).toEqual([[], enNube?.id, false])
    await equipo()
    const aqui = await buscar('BaseLocal').base!.consultar("SELECT id FROM sync_hecho WHERE tabla = 'series'")
    // The second device made no such record itself. It gets the row from the cloud and must turn
    // the id back into the common one, or the two tills would know it by different ids.
    expect(aqui).toEqual([{ id }])
  })

  it('a new row that is sent again, because the answer was lost, undoes nothing that others changed since', async () => {
    const { id_negocio } = servidor.nube.almacen.una<{ id_negocio: string }>(
      'SELECT id id_negocio FROM negocios',
    )!
    await equipo()
    const servicio = buscar('ServicioSincronizacion')
    const proveedores = new RegistrosNube<Registro & { nombre: string; telefono: string }>({
      tabla: 'proveedores',
      tipo: 'proveedor',
      titulo: 'Proveedor',
      nombre: ({ nombre }) => nombre,
      leer: ({ id, nombre, telefono }) => ({
        idUuid: String(id),
        nombre: String(nombre),
        telefono: String(telefono),
      }),
      escribir: ({ nombre, telefono }) => ({ nombre, telefono }),
    })
    const nuevo = await proveedores.guardar(proveedores.nuevo({ nombre: 'Norte', telefono: '1' }))
    await servicio.sincronizar()
    // Makes the finished creation wait again, as if its answer had been lost, and old enough that
    // others may have changed the row meanwhile.
    await buscar('BaseLocal').base!.ejecutar(
      "UPDATE outbox SET estado = 'pendiente', createdAt = '2020-01-01T00:00:00.000'",
    )
    await proveedores.guardar({ ...nuevo, telefono: '2' }, nuevo)
    const cambio = { tabla: 'proveedores', id: nuevo.idUuid, campos: { nombre: 'Del norte' } }
    subir(servidor.nube.almacen, id_negocio, 'dueno', [cambio])
    await servicio.sincronizar()
    // The creation that is sent again still says 'Norte' and '1'. Neither may come back: the name
    // is the one changed in the cloud, the telephone the one from the later change on this till.
    expect(vivas(servidor.nube.almacen, id_negocio, 'proveedores')).toMatchObject([
      { nombre: 'Del norte', telefono: '2' },
    ])
    expect(proveedores.todos).toMatchObject([{ nombre: 'Del norte', telefono: '2' }])
  })

  it.each([
    ['the shop', -5, 'De oficina', 'servidor'],
    ['this till', 5, 'De caja', 'dispositivo'],
  ])('of two changes of one column the later one holds: %s', async (_, minutos, nombre, ganador) => {
    const id = nuevoUuid()
    const { id_negocio } = servidor.nube.almacen.una<{ id_negocio: string }>(
      'SELECT id id_negocio FROM negocios',
    )!
    const enNube = (campos: object) =>
      subir(servidor.nube.almacen, id_negocio, 'dueno', [{ tabla: 'proveedores', id, campos }])
    enNube({ nombre: 'Antes', telefono: '1', rfc: 'A' })
    await equipo()
    const servicio = buscar('ServicioSincronizacion')
    const base = buscar('BaseLocal').base!
    // The office changes `nombre` and `rfc`, the till `nombre` and `telefono`. Only `nombre` is
    // disputed, so the other two must survive whoever wins, which is why '2' and 'B' are expected
    // in both cases.
    enNube({ nombre: 'De oficina', rfc: 'B' })
    await registrarOperacion({
      tipo: 'proveedor.actualizar',
      descripcion: 'Proveedor',
      filas: cambioDeFila(
        { tabla: 'proveedores', id },
        { nombre: 'Antes', telefono: '1' },
        { nombre: 'De caja', telefono: '2' },
      ),
    })
    // It waited, and the office was later or earlier.
    const hecha = isoLocal(new Date(Date.now() + minutos * 60_000))
    await base.ejecutar('UPDATE outbox SET fechaCliente = ?', [hecha])
    // Where the till's change is the later one, the first run leaves out the upload, so the entry
    // is still waiting when the office's change comes in. In the other case one run does both.
    await servicio.sincronizar({ forzar: true, subir: minutos < 0 })
    await servicio.sincronizar({ forzar: true })
    const esperada = { nombre, telefono: '2', rfc: 'B' }
    const [aqui] = await base.consultar('SELECT json FROM sync_hecho WHERE id = ?', [id])
    expect(JSON.parse(String(aqui!.json))).toMatchObject(esperada)
    expect(vivas(servidor.nube.almacen, id_negocio, 'proveedores')).toMatchObject([esperada])
    const [entrada] = await base.consultar('SELECT estado, requiereRevision, conflictosJson FROM outbox')
    expect(entrada).toMatchObject({ estado: 'hecho', requiereRevision: 1 })
    expect(JSON.parse(String(entrada!.conflictosJson))).toMatchObject([{ campo: 'nombre', ganador }])
    // Whoever lost is told, once.
    const perdidas = [await tomarPerdidas(), await tomarPerdidas()].map(({ length }) => length)
    expect(perdidas).toEqual([ganador === 'servidor' ? 1 : 0, 0])
  })

  it('a business whose cloud was deleted has all of it there again, also after an interruption', async () => {
    await equipo()
    const base = buscar('BaseLocal').base!
    const servicio = buscar('ServicioSincronizacion')
    const nombres = Array.from({ length: 450 }, (_, i) => `P${i}`)
    for (const nombre of nombres) await guardar(nombre)
    const { almacen } = servidor.nube
    const { id_negocio } = almacen.una<{ id_negocio: string }>('SELECT id id_negocio FROM negocios')!
    await servicio.sincronizar({ forzar: true })
    const enNube = () => vivas(almacen, id_negocio, 'proveedores').map(fila => fila.nombre)
    expect(enNube()).toHaveLength(450)
    // The cloud took this one, and was gone before it could tell of it.
    await guardar('último', { nueva: true })
    // Without a download the device marks the entry as done but never hears of the row from the
    // cloud. Once the cloud is emptied, it can only be found in the queue, from where
    // `reabrirSinNoticia` has to take it.
    await servicio.sincronizar({ bajar: false })
    expect(enNube()).toHaveLength(451)
    nombres.push('último')
    almacen.hacer('DELETE FROM filas')
    // The first two uploads after the request fail, which breaks off the full upload. The loop
    // below goes on until all 451 names are there, in whatever order.
    servidor.fallar({ ruta: 'POST /v1/sync/subir', veces: 2, estado: 500 })
    await servicio.volverASubirTodo()
    await servicio.sincronizar()
    await vi.waitFor(async () => {
      await servicio.sincronizar()
      expect(enNube().sort()).toEqual(nombres.sort())
    })
    // This key keeps the place that the full upload has reached. It must be gone at the end, as a
    // sign that nothing of it is left to do.
    expect(await base.consultar("SELECT 1 FROM sync_estado WHERE clave = 'sync.subir_todo'")).toEqual([])
    servicio.alCerrar()
  })

  it('what moved stock and was deleted goes to a new cloud, too: all tills count it on', async () => {
    const { almacen } = servidor.nube
    const { id_negocio } = almacen.una<{ id_negocio: string }>('SELECT id id_negocio FROM negocios')!
    const campos = { id_producto: nuevoUuid(), cantidad: 3, borrado_en: '2026-03-02T10:00:00.000Z' }
    subir(almacen, id_negocio, 'dueno', [{ tabla: 'movimientos_inventario', id: nuevoUuid(), campos }])
    const hay = () =>
      buscar('BaseLocal').base!.consultar(
        "SELECT suma FROM libro_sumas WHERE cuenta = 'articulo' AND de = ?",
        [campos.id_producto],
      )
    await equipo()
    const servicio = buscar('ServicioSincronizacion')
    await servicio.sincronizar({ forzar: true })
    // The movement is deleted, yet its 3 pieces stay in the sum. Leaving deleted rows out of a
    // full upload would therefore change the stock on the next device that starts from the cloud.
    expect(await hay()).toEqual([{ suma: 3 }])
    almacen.hacer('DELETE FROM filas')
    await servicio.volverASubirTodo()
    await servicio.sincronizar({ forzar: true })
    // Closed before another device is opened, because `buscar` would then give the new service and
    // this one could no longer be reached.
    servicio.alCerrar()
    await equipo()
    await buscar('ServicioSincronizacion').sincronizar({ forzar: true })
    expect(await hay()).toEqual([{ suma: 3 }])
    buscar('ServicioSincronizacion').alCerrar()
  })

  it('a page in place of its answers takes nothing: all goes up when it is back', async () => {
    await equipo()
    const base = buscar('BaseLocal').base!
    // The status is 200, so only the body shows that this isn't the cloud's answer. Taking it for
    // one would mark the entry as done and lose the supplier.
    servidor.fallar({ veces: 99, estado: 200, cuerpo: '<html>Volvemos pronto</html>' })
    await guardar('Norte')
    const servicio = buscar('ServicioSincronizacion')
    await servicio.sincronizar({ forzar: true })
    expect(await base.consultar('SELECT estado FROM outbox')).toEqual([{ estado: 'pendiente' }])
    servidor.sinFallas()
    await servicio.sincronizar()
    const { id_negocio } = servidor.nube.almacen.una<{ id_negocio: string }>(
      'SELECT id id_negocio FROM negocios',
    )!
    expect(vivas(servidor.nube.almacen, id_negocio, 'proveedores')).toMatchObject([{ nombre: 'Norte' }])
    servicio.alCerrar()
  })

  it.each<[string, unknown[] | undefined, string]>([
    ['only of what it refused', [{ estado: 'rechazado', codigo: 'sin_permiso' }], 'sin_permiso'],
    ['of nothing', undefined, 'sin_confirmar'],
    ['without a word of each', [{}, {}, {}], 'sin_confirmar'],
  ])('a cloud that speaks %s is asked which rows it has', async (_, resultados, codigo) => {
    await equipo()
    const fila = (nombre: string, id = nuevoUuid()) => ({ tabla: 'proveedores', id, campos: { nombre } })
    const dosVeces = nuevoUuid()
    // The same row goes twice, around one whose id is no UUID and which the cloud won't take. The
    // answers must match the rows sent by position, three for three, even though the reply has
    // fewer or says nothing useful.
    const filas = [fila('Norte', dosVeces), fila('Sur', 'sin-uuid'), fila('Norte', dosVeces)]
    servidor.fallar({
      ruta: 'POST /v1/sync/subir',
      veces: 1,
      trasHacer: true,
      estado: 200,
      cuerpo: { resultados },
    })
    const tomada = { estado: '', codigo: undefined }
    // The cloud did the work before the poor answer went out, so a look at what it has shows the
    // first and third as taken. The middle one gets the code of the refusal if one was given, and
    // 'sin_confirmar' if not.
    expect(await new NubeSyncApi().subir(filas)).toEqual([tomada, { estado: 'rechazado', codigo }, tomada])
    buscar('ServicioSincronizacion').alCerrar()
  })

  it.each([true, false])(
    'a cloud that says nothing of a setting is asked for that one, whatever else its entry has: taken %s',
    async tomado => {
      await equipo()
      const base = buscar('BaseLocal').base!
      const puerta = await PuertaNube.abrir(base, new NubeSyncApi())
      const id = nuevoUuid()
      const entrada = (campos: object, antes?: object) =>
        ({ tabla: 'configuracion', id, campos, antes }) as CambioFila
      await puerta.subir([entrada({ clave: 'autorizaciones', descuento: 5, credito: 100 })])
      const sinPalabra = { estado: 200, cuerpo: { resultados: [] }, veces: 1, trasHacer: tomado }
      servidor.fallar({ ruta: 'POST /v1/sync/subir', ...sinPalabra })
      // The setting exists in the cloud either way, because it was sent just before. Finding its
      // id proves nothing, then: the discount itself must be compared, which is 9 if the change
      // was taken and still 5 if it wasn't.
      const [respuesta] = await puerta.subir([entrada({ descuento: 9 }, { descuento: 5 })])
      expect(respuesta!.codigo).toBe(tomado ? undefined : 'sin_confirmar')
      buscar('ServicioSincronizacion').alCerrar()
    },
  )

  it('knows a list that the cloud keeps in another order of names as its own', async () => {
    await equipo()
    const [tabla, id] = ['precargas_venta', nuevoUuid()]
    // Equal in content, but `JSON.stringify` gives two different texts for them. A comparison of
    // texts would report a row that was taken as unconfirmed.
    const [dicho, guardado] = [
      { id_producto: 'a', cantidad: 2 },
      { cantidad: 2, id_producto: 'a' },
    ]
    const contestar = (ruta: string, cuerpo: Record<string, unknown>) =>
      servidor.fallar({ ruta, estado: 200, cuerpo, veces: 1 })
    contestar('POST /v1/sync/subir', { resultados: [] })
    contestar('GET /v1/sync/cambios', { filas: [{ id, renglones: [guardado] }], completo: true })
    const [respuesta] = await new NubeSyncApi().subir([{ tabla, id, campos: { renglones: [dicho] } }])
    expect(respuesta!.codigo).toBeUndefined()
    buscar('ServicioSincronizacion').alCerrar()
  })

  it('before this device is emptied, what it has never told of is sent once more', async () => {
    await equipo()
    const base = buscar('BaseLocal').base!
    const fila = {
      tabla: 'ventas',
      id: nuevoUuid(),
      campos: { folio: 'V-1', total: 5 },
      nueva: true as const,
    }
    await registrarOperacion({ tipo: 'venta.crear', descripcion: 'V-1', filas: [fila] })
    // Marks the sale as done though it was never sent. With a new row, no error and no word of it
    // from the cloud, it is just what `SIN_NOTICIA` looks for.
    await base.ejecutar("UPDATE outbox SET estado = 'hecho'")
    // The first round has to send the sale. The second finds it confirmed and must neither open it
    // again nor leave a second copy in the cloud.
    for (const veces of [1, 2]) {
      await subirYConfirmar()
      const { id_negocio } = servidor.nube.almacen.una<{ id_negocio: string }>(
        'SELECT id id_negocio FROM negocios',
      )!
      expect(vivas(servidor.nube.almacen, id_negocio, 'ventas'), `${veces}`).toHaveLength(1)
      expect(await base.consultar(`SELECT 1 FROM outbox o WHERE ${SIN_NOTICIA}`)).toEqual([])
    }
    buscar('ServicioSincronizacion').alCerrar()
  })

  it.each([
    [200, 'No se pudo conectar con la nube'],
    [428, 'Hay políticas nuevas por aceptar'],
  ])('a page with status %i is no answer: the tables go on from where they were', async (estado, dice) => {
    await equipo()
    // The body is the same in both cases, so the two messages can come only from the status: a
    // page with 200 counts as not having reached the cloud, while 428 asks for something that the
    // user can do.
    servidor.fallar({ ruta: 'GET /v1/sync/cambios', veces: 99, estado, cuerpo: '<html>Inicia sesión</html>' })
    const servicio = buscar('ServicioSincronizacion')
    await servicio.sincronizar({ forzar: true })
    expect(servicio.ultimoError).toContain(dice)
    servicio.alCerrar()
  })
})
