import { afterEach, beforeEach, describe, expect, it, test, vi } from 'vitest'
import { Almacen } from '#cloud/Almacen'
import { cambios, subir, vivas } from '#cloud/filas'
import type { BaseLocal } from '#data/database/BaseLocal'
import { nuevoUuid, uuidComun } from '#data/database/ids'
import { isoLocal } from '#data/database/tiempo'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirEnEspejo } from '#data/sync/espejo'
import { cambioDeFila } from '#data/sync/filasPendientes'
import type { NubeSync } from '#data/sync/NubeSync'
import { registrarOperacion } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ServicioSincronizacion } from '#data/sync/ServicioSincronizacion'
import type { PlataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { abrirRespaldoLocal, aplicarRespaldoLocal, cifrarRespaldoLocal } from '../backup/respaldoLocal'
import { agregarPistaRouter, probarConexionLan, urlBaseLan } from './ClienteLan'
import {
  type ConfigRedLocal,
  configAJson,
  configDesdeJson,
  configInicial,
  etiquetaCanal,
  generarClaveLan,
  origenDeConfig,
} from './ConfigRedLocal'
import { anotarEnNube } from './diario'
import { EnlaceLan } from './EnlaceLan'
import { ServicioRedLocal } from './ServicioRedLocal'
import { limpiarDiario, ServidorLocalLan } from './ServidorLocalLan'

/** One device of the shop; `usar` makes it the one that works. */
class Equipo {
  /**
   * These three are filled by `abrir`, so a till is of no use until that has been awaited; the `!`
   * merely tells the compiler so.
   */
  plataforma!: PlataformaDePrueba
  local!: BaseLocal
  cola!: Awaited<ReturnType<typeof abrirBaseDePrueba>>['cola']
  /**
   * Each till owns its services, although the registry shows one till's at a time. Their state,
   * such as whether the link is up, therefore outlives a change of the current till.
   */
  red = new ServicioRedLocal()
  servidor = new ServidorLocalLan()
  enlace = new EnlaceLan()

  async abrir(config: Partial<ConfigRedLocal>): Promise<this> {
    const { plataforma, local, cola } = await abrirBaseDePrueba()
    Object.assign(this, { plataforma, local, cola })
    registrar('ServicioRedLocal', this.red)
    // The spread comes last, so a test's own values win over the shared key and host.
    await this.red.guardar({ ...configInicial, claveLan: 'CLAVE234', hostServidor: 'caja1', ...config })
    return this
  }

  usar(): this {
    // Emptied first, so that nothing of the till before stays visible. That includes a cloud
    // session: whoever needs one registers it after this call, as `sincronizar` does.
    vaciarRegistro()
    instalarPlataforma(this.plataforma)
    registrar('BaseLocal', this.local)
    registrar('ColaOutbox', this.cola)
    registrar('ServicioRedLocal', this.red)
    return this
  }

  /** The line between the two, which may be cut. */
  unirCon(servidor: Equipo, conectado: () => boolean) {
    // Answers a station's request by calling the server's `atender` directly. No headers are
    // passed on, so the key isn't checked on this path; the tests with a real port do that.
    vi.spyOn(this.plataforma.http, 'pedir').mockImplementation(async ({ metodo, url, cuerpo }) => {
      // A cut line fails before the server has seen anything, so the station still has all of it
      // to send.
      if (!conectado()) throw new Error('sin red')
      const { pathname: ruta, searchParams } = new URL(url)
      const consulta = Object.fromEntries(searchParams)
      const texto = cuerpo?.tipo === 'json' ? JSON.stringify(cuerpo.valor) : ''
      // The server's code must find its own database in the registry, and the station's code goes
      // on after the answer, hence the change to and fro. `servidor.servidor` is read at each
      // request, so a test may put another server object in its place.
      servidor.usar()
      const contestado = await servidor.servidor.atender({ metodo, ruta, consulta, cuerpo: texto })
      this.usar()
      // Here the server has already done its work and the station can't know: it will send the
      // same again, and the server has to recognise it.
      if (respuestaPerdida()) throw new Error('respuesta perdida')
      return {
        estado: contestado.estado,
        encabezados: {},
        cuerpo: Buffer.from(JSON.stringify(contestado.cuerpo)),
      }
    })
  }

  /**
   * Sells one product as a sale and its detail in a single operation. The quantity marks the sale:
   * 2 gives folio `F-2` and a total of 20, which later checks look for. Await it before another
   * till is used, as it works through the shared registry.
   */
  vender(venta: string, producto: string, cantidad: number) {
    this.usar()
    return registrarOperacion({
      tipo: 'venta.crear',
      descripcion: 'Venta',
      registro: venta,
      filas: [
        {
          tabla: 'ventas',
          id: venta,
          nueva: true,
          campos: { folio: `F-${cantidad}`, estado: 'cerrada', total: 10 * cantidad },
        },
        {
          tabla: 'venta_detalle',
          id: nuevoUuid(),
          nueva: true,
          campos: { id_venta: venta, id_producto: producto, cantidad },
        },
      ],
    })
  }

  /**
   * First has the ledger checked against itself, then reads the sum kept for the product. Nothing
   * is ever bought in these tests, so sales of 1, 2 and 4 leave -7. A product this till has heard
   * nothing of has no row and gives `undefined`.
   */
  async existencia(producto: string) {
    this.usar()
    expect(await revisarLibro()).toEqual([])
    const [fila] = await this.local.base!.consultar<{ suma: number }>(
      'SELECT suma FROM libro_sumas WHERE de = ?',
      [producto],
    )
    return fila?.suma
  }
}

let caja1: Equipo
let caja2: Equipo
let caja3: Equipo
/**
 * Read through a closure at the moment of each request, so a test can cut and mend the line
 * midway.
 */
let conRed = true
/**
 * Read at each answer. `beforeEach` resets `conRed` but not this one, so a test that replaces it
 * has to put it back.
 */
let respuestaPerdida = () => false
/**
 * These two ids are shared by the tests; what was done with them isn't, since the tills are opened
 * anew for each test.
 */
const producto = nuevoUuid()
const venta = nuevoUuid()

beforeEach(async () => {
  conRed = true
  caja1 = await new Equipo().abrir({ modo: 'servidorLocal', nombreEquipo: 'Caja 1' })
  caja2 = await new Equipo().abrir({ modo: 'estacionLan', nombreEquipo: 'Caja 2' })
  caja3 = await new Equipo().abrir({ modo: 'estacionLan', nombreEquipo: 'Caja 3' })
  // Both stations talk to the first till and never to each other: what one knows reaches the other
  // through the server.
  for (const caja of [caja2, caja3]) caja.unirCon(caja1, () => conRed)
})
afterEach(() => {
  // Some tests fake the clock and leave it so; the next one must start with the real one.
  vi.useRealTimers()
  vaciarRegistro()
})

const intercambiar = async () => {
  // Caja 2 goes twice because its first turn comes before Caja 3 has told the server its news.
  // With the third turn, one round carries what either station did to all three.
  for (const caja of [caja2, caja3, caja2]) await caja.usar().enlace.intercambiar()
}

/** A cloud, and how a till meets it. */
function nubeDePrueba() {
  // Runs the cloud's own `subir` and `cambios` on a fresh store with one business, so what is
  // tested is how both ends work together, not a made-up answer.
  const almacen = new Almacen()
  almacen.hacer("INSERT INTO negocios (id, nombre) VALUES ('n', 'Tienda')")
  let subidas = 0
  const nube: NubeSync = {
    async subir(filas) {
      // Counts rows sent, not requests, so a test can tell that a further synchronisation sent
      // nothing.
      subidas += filas.length
      // The cloud gets a copy, as over a wire, so neither side can alter the other's objects. The
      // role passed here is the owner's whatever the token says: where a cashier must not send
      // something, the till itself has to hold it back.
      return subir(almacen, 'n', 'dueno', structuredClone(filas))
    },
    bajar: async (tabla, cursor) =>
      cambios(almacen, 'n', new URLSearchParams({ tabla, ...(cursor as object) })),
  }
  // Lets one till meet the cloud with a service made for this visit. The session is registered
  // after `usar`, which would have wiped it.
  const sincronizar = async (caja: Equipo, token = 't') => {
    caja.usar()
    registrar('EstadoSesion', new EstadoSesion()).abrirSesionNube(token, {
      idUsuario: 1,
      usuario: 'a',
      rol: 'dueno',
    })
    // The line was down for longer than a moment.
    await caja.local.base!.ejecutar("UPDATE outbox SET createdAt = '2020-01-01T00:00:00.000'")
    const servicio = new ServicioSincronizacion({}, nube)
    // Several passes, as one may bring in what the next has to send. Clearing `siguienteIntentoEn`
    // after each lets a row that was put off be tried at once instead of after its wait.
    for (let vez = 0; vez < 3; vez++) {
      await servicio.sincronizar({ forzar: true })
      await caja.local.base!.ejecutar('UPDATE outbox SET siguienteIntentoEn = NULL')
    }
    servicio.alCerrar()
  }
  return { almacen, sincronizar, enviadas: () => subidas }
}

describe('tills without internet', () => {
  it.each([0, 1])(
    'sell on while till %i goes back to a backup, and none misses a sale of another',
    async cual => {
      // The quantities sold are 1, 2, 4, 8, 16 and 32. As powers of two they add up to 63 in one
      // way only if each counts once, so a lost or doubled sale shows in the sum.
      const [ventaAntes, otra] = [nuevoUuid(), nuevoUuid()]
      // The first run sends the server back to its backup, the second a station.
      const vuelve = [caja1, caja2][cual]!
      await caja1.vender(ventaAntes, producto, 1)
      await intercambiar()
      vuelve.usar()
      // Taken when just the sale of 1 has been made. The sales of 2 and 4 that follow are known to
      // all before the backup is put back, so the restored till has to get them again from the
      // others, even one it made itself.
      const respaldo = await abrirRespaldoLocal(await cifrarRespaldoLocal('mi tienda 1'), 'mi tienda 1')
      await caja1.vender(venta, producto, 2)
      await caja2.vender(otra, producto, 4)
      await intercambiar()
      // Not yet told to anybody when the other till is restored: it has to arrive through a server
      // or past a station that has just gone back in time.
      await caja3.vender(nuevoUuid(), producto, 8)
      vuelve.usar()
      expect(await aplicarRespaldoLocal(respaldo)).toEqual([])
      await caja3.vender(nuevoUuid(), producto, 16)
      await vuelve.vender(nuevoUuid(), producto, 32)
      for (let vez = 0; vez < 3; vez++) await intercambiar()
      for (const caja of [caja1, caja2, caja3]) expect(await caja.existencia(producto)).toBe(-63)
    },
  )

  it('hear of each other’s sales, each once, also after a cut', async () => {
    await caja1.vender(nuevoUuid(), producto, 1)
    conRed = false
    await caja2.vender(venta, producto, 2)
    await intercambiar()
    // The server still has its own sale alone: -1. Caja 2 keeps its sale of 2 for later and knows
    // that it isn't connected.
    expect([caja2.enlace.conectado, await caja1.existencia(producto)]).toEqual([false, -1])
    conRed = true
    await caja3.vender(nuevoUuid(), producto, 4)
    await intercambiar()
    await intercambiar()
    // Two operations came in, one from each station. The server's own sale doesn't count, nor does
    // the second round, which brings nothing new.
    expect([caja2.enlace.conectado, caja1.servidor.operacionesRecibidas]).toEqual([true, 2])
    for (const caja of [caja1, caja2, caja3]) expect(await caja.existencia(producto)).toBe(-7)
    expect(caja1.servidor.estacionesVistas.map(e => [e.nombre, e.totalOperaciones])).toEqual([
      ['Caja 2', 1],
      ['Caja 3', 1],
    ])
  })

  it('agree on what was changed last, and the server takes all of it to the cloud', async () => {
    await caja2.vender(venta, producto, 2)
    await intercambiar()
    // Caja 3 must know of the sale before it can cancel it.
    expect(await caja3.existencia(producto)).toBe(-2)
    caja3.usar()
    await registrarOperacion({
      tipo: 'venta.cancelar',
      descripcion: 'Cancelar',
      filas: [{ tabla: 'ventas', id: venta, campos: { estado: 'cancelada' } }],
    })
    await intercambiar()
    for (const caja of [caja1, caja2, caja3]) {
      // Cancelling gives back the 2 that were sold, so the sum returns to 0 on all three.
      expect(await caja.existencia(producto)).toBe(0)
      const [fila] = await caja.local.base!.consultar("SELECT json FROM sync_hecho WHERE tabla = 'ventas'")
      // Looked at where the sale came in over the network; Caja 2 made it itself. The total of 20
      // must survive, as the cancellation carried nothing but the state.
      if (caja !== caja2)
        expect(JSON.parse(String(fila!.json))).toMatchObject({ estado: 'cancelada', total: 20 })
      const cola = await caja.local.base!.consultar('SELECT payloadJson FROM outbox')
      // No queue may still hold the sale as closed: the later state has to replace the one in the
      // waiting entry, or the cloud would be told of a closed sale first.
      expect(cola.every(({ payloadJson }) => !String(payloadJson).includes('cerrada'))).toBe(true)
      // What one till tells the other isn't in the cloud yet.
      expect(cola.some(({ payloadJson }) => String(payloadJson).includes('"total":20'))).toBe(caja !== caja3)
    }
    // The journal between tills, unlike the queue for the cloud, keeps both operations apart and
    // in the order they were done.
    expect(await caja1.local.base!.consultar('SELECT tipo FROM lan_operaciones ORDER BY seq')).toEqual([
      { tipo: 'venta.crear' },
      { tipo: 'venta.cancelar' },
    ])
  })

  it('end up alike, whatever gets lost or comes twice on the way', async () => {
    const cajas = [caja1, caja2, caja3]
    const productos = [producto, nuevoUuid()]
    const ventas: string[] = []
    let semilla = 7
    // A fixed sequence of draws, so that a failure can be repeated. From the seed 7 the first draw
    // is 7 × 48,271 = 337,897; modulo 3 that is 1, so the line is up in the first step. One more
    // or one fewer call shifts all that follow. The products stay well within what a number holds
    // exactly.
    const azar = (hasta: number) => {
      semilla = (semilla * 48_271) % 2_147_483_647
      return semilla % hasta
    }
    // About one answer in five gets lost after the server has done its work, which makes the
    // station send the same again.
    respuestaPerdida = () => azar(5) === 0
    for (let paso = 0; paso < 150; paso++) {
      conRed = azar(3) > 0
      const caja = cajas[azar(3)]!.usar()
      // Without a sale yet, `|| 1` keeps the remainder from becoming NaN. Sales stay on the list,
      // so one may be drawn again after it was cancelled, also by another till.
      const venta = ventas[azar(ventas.length || 1)] ?? ''
      // A till can cancel just what its own ledger knows; a sale made elsewhere may not have
      // reached it yet.
      const conocida = await caja.local.base!.consultar('SELECT 1 FROM libro WHERE documento = ?', [venta])
      if (azar(3) && conocida.length)
        await registrarOperacion({
          tipo: 'venta.cancelar',
          descripcion: 'Cancelar',
          filas: [{ tabla: 'ventas', id: venta, campos: { estado: 'cancelada' } }],
        })
      else {
        const nueva = nuevoUuid()
        await caja.vender(nueva, productos[azar(2)]!, 1 + azar(9))
        ventas.push(nueva)
      }
      // One station at a time and at random, so that the tills drift apart and catch up in
      // changing order.
      await cajas[1 + azar(2)]!.usar().enlace.intercambiar()
    }
    // From here on nothing gets lost, so what is still waiting can get through. The tills need not
    // agree before that.
    conRed = true
    respuestaPerdida = () => false
    await intercambiar()
    await intercambiar()
    for (const uno of productos) {
      const existencias = []
      for (const caja of cajas) existencias.push(await caja.existencia(uno))
      // The right number depends on the draws, so it isn't stated: the tills have to agree, and
      // `existencia` has checked each ledger on the way.
      expect(new Set(existencias).size).toBe(1)
    }
  })

  it('give a server that has lost everything what they know, its own sales too, and miss none of the new ones', async () => {
    await caja1.vender(nuevoUuid(), producto, 1)
    await caja2.vender(venta, producto, 2)
    await intercambiar()
    // An empty database under the old name: a station's note of how far it had read the old server
    // means nothing here.
    const nueva = await new Equipo().abrir({ modo: 'servidorLocal', nombreEquipo: 'Caja 1' })
    // It has counted as far again when somebody hears of it.
    for (let i = 0; i < 3; i++) await nueva.vender(nuevoUuid(), producto, 10)
    for (const caja of [caja2, caja3]) caja.unirCon(nueva, () => conRed)
    await intercambiar()
    await intercambiar()
    // 1 and 2 from the old days, known to the stations alone, and three times 10 from the new
    // server.
    for (const caja of [nueva, caja2, caja3]) expect(await caja.existencia(producto)).toBe(-33)
    const enCola = await nueva.local.base!.consultar("SELECT 1 FROM outbox WHERE op = 'venta.crear'")
    // Its own three sales and the two it was told of. Both stations know those two, yet they may
    // wait for the cloud just once.
    expect(enCola).toHaveLength(5)
  })

  it('lose nothing that is changed on the server while a station’s change of the same comes in', async () => {
    const id = nuevoUuid()
    const cambiar = (campo: string) =>
      registrarOperacion({
        tipo: 'proveedor.guardar',
        descripcion: 'Proveedor',
        filas: [{ tabla: 'proveedores', id, campos: { [campo]: '1' }, antes: { [campo]: '' } }],
      })
    caja2.usar()
    await cambiar('telefono')
    caja1.usar()
    await cambiar('nombre')
    // Runs while the server is taking in the station's change, and changes a third field of the
    // same row there. `Once` matters: the change would otherwise be made again with each call.
    const preparar = vi.fn().mockImplementationOnce(() => cambiar('rfc'))
    caja1.servidor = new ServidorLocalLan({
      proveedores: { tabla: 'sync_hecho', preparar, recibir: () => {} },
    })
    await intercambiar()
    const cola = await caja1.local.base!.consultar('SELECT payloadJson FROM outbox')
    // One entry with all three fields. A server that wrote back what it had read before `preparar`
    // ran would lose `rfc`.
    expect(cola.map(({ payloadJson }) => JSON.parse(String(payloadJson)).filas[0].campos)).toEqual([
      { nombre: '1', telefono: '1', rfc: '1' },
    ])
  })

  // A till's clock is read over the network: a moment apart, nobody can tell who was last.
  it.each([2, 0.001])('keep what was changed last, though a till was off for %s days', async dias => {
    const id = nuevoUuid()
    const cambiar = (caja: Equipo, antes: object, ahora: object) => {
      caja.usar()
      const filas = cambioDeFila({ tabla: 'proveedores', id }, { ...antes }, { ...ahora })
      return registrarOperacion({ tipo: 'proveedor.actualizar', descripcion: 'Proveedor', filas })
    }
    /** As if all that this till did so far had been done then. */
    const hace = (caja: Equipo, dias: number) =>
      caja.local.base!.ejecutar("UPDATE lan_operaciones SET createdAt = ? WHERE estadoNube = 'pendiente'", [
        isoLocal(new Date(Date.now() - dias * 86_400_000)),
      ])
    await cambiar(caja1, {}, { nombre: 'A', telefono: '1', rfc: 'X' })
    await hace(caja1, 3)
    await intercambiar()
    conRed = false
    await cambiar(caja3, { nombre: 'A', telefono: '1' }, { nombre: 'Del lunes', telefono: '2' })
    await hace(caja3, dias)
    await cambiar(caja2, { nombre: 'A' }, { nombre: 'Del miércoles' })
    conRed = true
    await intercambiar()
    await intercambiar()
    for (const { local } of [caja1, caja2, caja3]) {
      const [fila] = await local.base!.consultar('SELECT json FROM sync_hecho WHERE id = ?', [id])
      // Decided field by field: the name from Caja 2, the phone from Caja 3, which alone changed
      // it, and `rfc` as it was at the start.
      expect(JSON.parse(String(fila!.json))).toMatchObject({
        nombre: 'Del miércoles',
        telefono: '2',
        rfc: 'X',
      })
    }
  })

  it('hear with a change that comes late whose it is, though later ones have told it too', async () => {
    const id = nuevoUuid()
    const deQuien = { clave: `catalogo.articulo.${id}`, id_producto: producto }
    const cambiar = (caja: Equipo, campos: Record<string, unknown>) => {
      caja.usar()
      // Names the changed fields only. What tells whose row it is goes along in `campos` without a
      // value from before, so it is carried but not shown as changed.
      const antes = Object.fromEntries(Object.keys(campos).map(campo => [campo, null]))
      const filas = [{ tabla: 'configuracion', id, campos: { ...deQuien, ...campos }, antes }]
      return registrarOperacion({ tipo: 'articulo.actualizar', descripcion: 'Artículo', filas })
    }
    await cambiar(caja3, { precio: 5.006 })
    // Makes this the older change, though the server hears of it after the newer one: Caja 2 has
    // its turn first.
    await caja3.local.base!.ejecutar("UPDATE lan_operaciones SET createdAt = '2026-01-01T00:00:00.000'")
    await cambiar(caja2, { nota: 'Nueva' })
    await intercambiar()
    // `->>` gives the fields of the first row of each operation as JSON text, which is parsed
    // below.
    const sql = "SELECT payloadJson ->> '$.filas[0].campos' campos FROM lan_operaciones ORDER BY seq"
    const oidas = await caja2.local.base!.consultar<{ campos: string }>(sql)
    // Caja 2 has its own note first and the price after it, by the order of arrival. The late one
    // must still name its article, although the newer change has set those same fields already.
    expect(oidas.map(({ campos }) => JSON.parse(campos))).toEqual([
      { ...deQuien, nota: 'Nueva' },
      { ...deQuien, precio: 5.006 },
    ])
  })

  it.each([1, -1])('agree again after one till’s clock was %i h ahead and has been put right', async mal => {
    const id = nuevoUuid()
    const cambiar = async (caja: Equipo, antes: string, nombre: string, horas = 0) => {
      caja.usar()
      // `mal` turns the error round: with 1 the clock is an hour ahead, with -1 an hour behind.
      // Just `Date` is faked, so that timers and waits work as usual.
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + horas * mal * 3_600_000 })
      const fila = { tabla: 'proveedores', id }
      // Without a value from before the row is new and is sent whole; otherwise as a change from
      // the one name to the other.
      const filas = antes
        ? cambioDeFila(fila, { nombre: antes }, { nombre })
        : [{ ...fila, nueva: true as const, campos: { nombre } }]
      await registrarOperacion({
        tipo: 'proveedor.actualizar',
        descripcion: 'Proveedor',
        filas,
        enEquipo: tx => antes || abrirEnEspejo(tx, filas),
      })
      // The clock is right again before anybody hears of the change, so its time stamp no longer
      // fits the clock of the till that sends it.
      vi.useRealTimers()
      await intercambiar()
      const leidas = [caja1, caja2, caja3].map(({ local }) =>
        local.base!.consultar<{ json: string }>('SELECT json FROM sync_hecho WHERE id = ?', [id]),
      )
      return (await Promise.all(leidas)).map(([fila]) => JSON.parse(fila!.json).nombre)
    }
    await cambiar(caja1, '', 'A')
    let antes = 'A'
    // A change made with a wrong clock is followed by others made with a right one. With the clock
    // ahead, those carry an earlier time than the change they follow, and must win all the same.
    for (const [caja, horas] of [
      [caja3, 0],
      [caja2, 1],
      [caja1, 0],
      [caja3, 0],
      [caja1, 1],
      [caja2, 0],
    ] as const) {
      // Names grow by their own length, A, A1, A12, A123, so a wrong result shows which step won.
      const nombre = `${antes}${antes.length}`
      expect(await cambiar(caja, antes, nombre, horas)).toEqual([nombre, nombre, nombre])
      antes = nombre
    }
  })

  it('take what a till with a slow clock did last for the last, also where its clock is put right before they hear of it', async () => {
    const fila = { tabla: 'proveedores', id: nuevoUuid() }
    const inicio = Date.now()
    let ms = 0
    // One hour, in milliseconds.
    let atraso = 3_600_000
    // Its clock alone is behind.
    vi.useFakeTimers({ toFake: ['Date'] })
    for (const caja of [caja1, caja2, caja3]) {
      // The method is kept before it is replaced on this one object, and called at the end of the
      // new one.
      const suyo = caja.usar.bind(caja)
      caja.usar = () => {
        // Time moves only when a till becomes current, 100 ms at a time. The line between tills
        // also goes through `usar`, so the clock changes with the till even in the midst of a
        // request.
        ms += 100
        vi.setSystemTime(inicio + ms - (caja === caja2 ? atraso : 0))
        return suyo()
      }
    }
    const cambiar = async (caja: Equipo, antes: string, nombre: string) => {
      caja.usar()
      const filas = antes
        ? cambioDeFila(fila, { nombre: antes }, { nombre })
        : [{ ...fila, nueva: true as const, campos: { nombre } }]
      await registrarOperacion({
        tipo: 'proveedor.actualizar',
        descripcion: 'Proveedor',
        filas,
        enEquipo: tx => antes || abrirEnEspejo(tx, filas),
      })
    }
    const nombres = async () => {
      await intercambiar()
      const leidas = [caja1, caja2, caja3].map(({ local }) =>
        local.base!.consultar<{ json: string }>('SELECT json FROM sync_hecho WHERE id = ?', [fila.id]),
      )
      return (await Promise.all(leidas)).map(([fila]) => JSON.parse(fila!.json).nombre)
    }
    await cambiar(caja1, '', 'A')
    await nombres()
    await cambiar(caja3, 'A', 'B')
    expect(await nombres()).toEqual(['B', 'B', 'B'])
    // Stamped about an hour before B, although it was made after it and by a till that had seen B.
    await cambiar(caja2, 'B', 'C')
    // Put right between the change and the telling: the time on the change is still the slow one,
    // while the clock sent along with it no longer shows that.
    atraso = 0
    expect(await nombres()).toEqual(['C', 'C', 'C'])
  })

  it('tell a server that comes back what another one heard in its place', async () => {
    await caja1.vender(nuevoUuid(), producto, 1)
    await intercambiar()
    // Kept so that Caja 2 can become a station again with exactly the settings it had.
    const red = caja2.red.config
    caja2.usar()
    await caja2.red.guardar({ ...red, modo: 'servidorLocal' })
    // Caja 3 now reports to Caja 2, and the first till hears nothing of its sale.
    caja3.unirCon(caja2, () => true)
    await caja3.vender(nuevoUuid(), producto, 2)
    await caja3.usar().enlace.intercambiar()
    expect(await caja2.existencia(producto)).toBe(-3)
    // The third one never comes back.
    caja2.usar()
    await caja2.red.guardar(red)
    // Caja 2 is still joined to the first till. It has to pass on a sale that isn't its own, as
    // Caja 3 doesn't exchange again: 1 and 2 make -3.
    await caja2.enlace.intercambiar()
    await caja2.usar().enlace.intercambiar()
    expect(await caja1.existencia(producto)).toBe(-3)
  })

  it('learn what the shop did before it had a second till', async () => {
    const sola = await new Equipo().abrir({ modo: 'nubeDirecto' })
    await sola.vender(venta, producto, 2)
    await sola.vender(nuevoUuid(), producto, 3)
    const config = { ...sola.red.config, modo: 'servidorLocal' } as const
    // Becoming the server writes the earlier sales into the journal. Saving the same settings a
    // second time must not write them again, which the two folios below show.
    for (let vez = 0; vez < 2; vez++) await sola.red.guardar(config)
    caja2.unirCon(sola, () => true)
    await caja2.usar().enlace.intercambiar()
    expect(await caja2.existencia(producto)).toBe(-5)
    const { base } = caja2.local
    expect(await base!.consultar('SELECT folio FROM lan_operaciones ORDER BY seq')).toEqual([
      { folio: 'F-2' },
      { folio: 'F-3' },
    ])
    // However long ago it was: no cloud could tell it.
    sola.usar()
    await sola.local.base!.ejecutar("UPDATE lan_operaciones SET createdAt = '2020-01-01T00:00:00.000'")
    await limpiarDiario()
    // Caja 3 joins after the journal was cleaned and still gets both sales, 2 and 3.
    caja3.unirCon(sola, () => true)
    await caja3.usar().enlace.intercambiar()
    expect(await caja3.existencia(producto)).toBe(-5)
  })

  it('have once what both had made alike before they were joined, as it was changed last', async () => {
    // The same text gives both tills the same id, without their having met. That is what lets
    // their two rows be recognised as one.
    const id = uuidComun('Azúcar')
    const [una, otra] = [
      await new Equipo().abrir({ modo: 'nubeDirecto' }),
      await new Equipo().abrir({ modo: 'nubeDirecto' }),
    ]
    const guardar = (caja: Equipo, campos: Record<string, unknown>, antes?: Record<string, unknown>) => {
      caja.usar()
      // With values from before it is a change, without them a new row.
      const fila = { tabla: 'proveedores', id, campos, ...(antes ? { antes } : { nueva: true as const }) }
      return registrarOperacion({
        tipo: antes ? 'proveedor.actualizar' : 'proveedor.crear',
        descripcion: 'x',
        filas: [fila],
        enEquipo: tx => abrirEnEspejo(tx, [fila]),
      })
    }
    for (const caja of [una, otra]) await guardar(caja, { nombre: 'Azúcar', precio: 0, nota: '' })
    await guardar(una, { precio: 10, nota: 'Dulce' }, { precio: 0, nota: '' })
    // Puts all that this till has waiting a minute back, so that the price of 12 made on the other
    // one is plainly the later.
    await una.local.base!.ejecutar('UPDATE outbox SET fechaCliente = ?', [
      isoLocal(new Date(Date.now() - 60_000)),
    ])
    await guardar(otra, { precio: 12 }, { precio: 0 })
    await una.vender(nuevoUuid(), id, 1)
    await otra.vender(nuevoUuid(), id, 2)
    await una.usar().red.guardar({ ...una.red.config, modo: 'servidorLocal' })
    await otra.usar().red.guardar({ ...otra.red.config, modo: 'estacionLan' })
    otra.unirCon(una, () => true)
    for (let vez = 0; vez < 2; vez++) await otra.usar().enlace.intercambiar()
    for (const caja of [una, otra]) {
      expect(await caja.existencia(id)).toBe(-3)
      const filas = await caja.local.base!.consultar(
        "SELECT json FROM sync_hecho WHERE tabla = 'proveedores'",
      )
      // One row, not two: the later price of 12, and the note of the other till, since the second
      // one never changed the blank it had started with.
      expect(filas.map(({ json }) => JSON.parse(String(json)))).toMatchObject([
        { nombre: 'Azúcar', precio: 12, nota: 'Dulce' },
      ])
    }
  })

  it('don’t hear again what the cloud has told them', async () => {
    await caja2.vender(venta, producto, 2)
    await intercambiar()
    for (const { local } of [caja1, caja2]) {
      // Stands for a finished upload: the queue is marked as done, and `anotarEnNube` carries that
      // over to the journal.
      await local.base!.ejecutar("UPDATE outbox SET estado = 'hecho'")
      await anotarEnNube(local.base!)
    }
    await caja1.vender(nuevoUuid(), producto, 1)
    const nueva = await new Equipo().abrir({ modo: 'estacionLan', nombreEquipo: 'Caja 4' })
    nueva.unirCon(caja1, () => true)
    await nueva.usar().enlace.intercambiar()
    // Just the sale of 1 comes over the network. The sale of 2 is left to the cloud, which this
    // new till hasn't asked, so the sum isn't -3.
    expect(await nueva.existencia(producto)).toBe(-1)
  })

  it('tell the cloud what one of them did that never came back, once, and undo nothing there', async () => {
    const { almacen, sincronizar, enviadas } = nubeDePrueba()
    const proveedor = { tabla: 'proveedores', id: nuevoUuid() }
    const cambiar = (caja: Equipo, antes: object, ahora: object) => {
      caja.usar()
      const filas = cambioDeFila(proveedor, { ...antes }, { ...ahora })
      return registrarOperacion({ tipo: 'proveedor.guardar', descripcion: 'Proveedor', filas })
    }
    await cambiar(caja1, {}, { nombre: 'A', telefono: '1' })
    await sincronizar(caja1)
    await sincronizar(caja2)
    // The server alone sells, is told of another sale, and dies.
    await caja1.vender(venta, producto, 2)
    await cambiar(caja1, { nombre: 'A', telefono: '1' }, { nombre: 'B', telefono: '2' })
    await caja3.vender(nuevoUuid(), producto, 4)
    // The stations now know what the server did, and from here on it stays silent. Nothing of this
    // has been to the cloud.
    await intercambiar()
    // Meanwhile the office has changed one of the same.
    subir(almacen, 'n', 'dueno', [{ ...proveedor, campos: { telefono: '3' } }])
    await sincronizar(caja2)
    // Caja 2 made neither sale, yet brings both up: 2 gives a total of 20, and 4 gives 40.
    expect(vivas(almacen, 'n', 'ventas').map(({ total }) => total)).toEqual([20, 40])
    expect(vivas(almacen, 'n', 'venta_detalle')).toHaveLength(2)
    // The name is new to the cloud and goes in. The phone was changed there in the meantime, so
    // the 2 from the shop must not replace the 3.
    expect(vivas(almacen, 'n', 'proveedores')).toMatchObject([{ nombre: 'B', telefono: '3' }])
    const antes = enviadas()
    await sincronizar(caja2)
    // What has been sent once is not sent again: the count of rows stays where it was.
    expect(enviadas()).toBe(antes)
    // Who comes later, or comes back after all, tells nothing twice.
    subir(almacen, 'n', 'dueno', [{ tabla: 'ventas', id: venta, campos: { total: 21 } }])
    for (const caja of [caja3, caja1]) await sincronizar(caja)
    // Both tills still had these sales waiting. The 21 set in the cloud shows whether one of them
    // wrote its old 20 over it.
    expect(vivas(almacen, 'n', 'ventas').map(({ total }) => total)).toEqual([21, 40])
    expect(vivas(almacen, 'n', 'proveedores')).toMatchObject([{ nombre: 'B', telefono: '3' }])
    for (const caja of [caja1, caja2, caja3]) expect(await caja.existencia(producto)).toBe(-6)
  })

  it.each(['cajero', 'dueno'])(
    'tell the cloud nothing that only its owner decides, where others did: a %s',
    async rol => {
      const { sincronizar } = nubeDePrueba()
      caja1.usar()
      const filas = [
        { tabla: 'sucursales', id: nuevoUuid(), campos: { nombre: 'Caja Norte' } },
        { tabla: 'configuracion', id: nuevoUuid(), campos: { clave: 'horario' } },
      ]
      await registrarOperacion({ tipo: 'configuracion.guardar', descripcion: 'x', filas })
      await intercambiar()
      // The token has the usual three parts between dots, with the role in the middle one and the
      // outer two left blank.
      await sincronizar(caja2, `.${btoa(JSON.stringify({ rol }))}.`)
      const cola = await caja2.local.base!.consultar('SELECT payloadJson FROM outbox')
      // Nothing is left waiting either: rows that Caja 2 merely heard of must leave its queue, not
      // stay there to be tried for ever. The owner's token makes no difference.
      expect(cola).toEqual([])
    },
  )

  it('tell the cloud the whole of a sale of which it had heard no more than that it was cancelled', async () => {
    const { almacen, sincronizar } = nubeDePrueba()
    await caja1.vender(venta, producto, 2)
    subir(almacen, 'n', 'dueno', [{ tabla: 'ventas', id: venta, campos: { estado: 'cancelada' } }])
    // All that Caja 2 learns is an id with a state, without folio or total.
    await sincronizar(caja2)
    // Then the one that sold never comes back.
    await intercambiar()
    await sincronizar(caja2)
    // The missing folio and total go up, but the state stays cancelled: the sale that comes late
    // says closed, and must not open it again.
    expect(vivas(almacen, 'n', 'ventas')).toMatchObject([{ folio: 'F-2', total: 20, estado: 'cancelada' }])
  })

  it.each([
    ['changed back', '1', false],
    ['changed once more', '3', true],
  ])('tell the cloud the last of several changes: one %s', async (_, ultimo, alServidor) => {
    // In the first case the phone ends as the cloud already has it, though it was 2 in between; in
    // the second Caja 2 hears of 2 and 3 in one go. Either way it has to send up the last value,
    // not one on the way there.
    const { almacen, sincronizar } = nubeDePrueba()
    const proveedor = { tabla: 'proveedores', id: nuevoUuid() }
    const cambiar = (caja: Equipo, antes: object, ahora: object) => {
      caja.usar()
      const filas = cambioDeFila(proveedor, { ...antes }, { ...ahora })
      return registrarOperacion({ tipo: 'proveedor.guardar', descripcion: 'Proveedor', filas })
    }
    await cambiar(caja1, {}, { nombre: 'A', telefono: '1' })
    for (const caja of [caja1, caja2]) await sincronizar(caja)
    await cambiar(caja1, { telefono: '1' }, { telefono: '2' })
    // Caja 2 has to hear of the 2 before it can change it back. In the other case the server makes
    // both changes itself.
    if (!alServidor) await intercambiar()
    await cambiar(alServidor ? caja1 : caja2, { telefono: '2' }, { telefono: ultimo })
    await intercambiar()
    // The office has changed something else: the whole row comes from there.
    subir(almacen, 'n', 'dueno', [{ ...proveedor, campos: { nombre: 'B' } }])
    await sincronizar(caja2)
    expect(vivas(almacen, 'n', 'proveedores')).toMatchObject([{ nombre: 'B', telefono: ultimo }])
  })

  it.each([0, 1])('miss nothing that the server sends up between two looks, after %s sales', async antes => {
    // Sells on the server and at once marks the sale as known to the cloud.
    const venderYSubir = async () => {
      await caja1.vender(nuevoUuid(), producto, 2)
      await caja1.local.base!.ejecutar("UPDATE outbox SET estado = 'hecho'")
      await anotarEnNube(caja1.local.base!)
    }
    for (let i = 0; i < antes; i++) await venderYSubir()
    await caja2.usar().enlace.intercambiar()
    // Made and sent up before Caja 2 looks again. It must still be told, as a station already in
    // touch would otherwise have a gap.
    await venderYSubir()
    await caja2.usar().enlace.intercambiar()
    // -2 in both runs: a sale that was in the cloud before the first look isn't told over the
    // network, the one after it is.
    expect(await caja2.existencia(producto)).toBe(-2)
  })

  it('bring no row that the cloud wouldn’t', async () => {
    // A table that isn't one of the shop's, a row without an id, and something that isn't a row at
    // all.
    const filas = [{ tabla: 'sqlite_master', id: 'x', campos: {} }, { tabla: 'ventas' }, 7]
    caja1.usar()
    const enviar = (cuerpo: unknown) =>
      caja1.servidor.atender({
        metodo: 'POST',
        ruta: '/lan/operaciones',
        consulta: {},
        cuerpo: JSON.stringify(cuerpo),
      })
    const operaciones = [{ uuid: 'a', payload: { filas } }, 7, { tipo: 'venta.crear' }]
    // One of three is accepted, as the other two have no uuid. Accepted means noted by its uuid,
    // which is why the same request counts as a duplicate next time; its rows are left out all the
    // same.
    expect(await enviar({ operaciones })).toMatchObject({ cuerpo: { aceptadas: 1, duplicadas: 0, total: 3 } })
    expect(await enviar({ operaciones })).toMatchObject({ cuerpo: { aceptadas: 0, duplicadas: 1, total: 3 } })
    expect(await enviar([])).toMatchObject({ estado: 400, cuerpo: { error: 'json_invalido' } })
    // A body that is JSON but no object is refused with 400; a list that isn't one ends as 500,
    // and the server goes on answering.
    expect(await enviar({ operaciones: 7 })).toMatchObject({ estado: 500 })
    expect(await caja1.local.base!.consultar('SELECT * FROM sync_hecho')).toEqual([])
  })
})

describe('the local server', () => {
  // These tests may hold a real port, which has to be free again afterwards.
  afterEach(() => caja1.servidor.detener())
  const probar = async (clave: string) => {
    const { puertoActivo } = caja1.servidor
    return probarConexionLan(clave, '127.0.0.1', puertoActivo)
  }

  it('answers whoever has its key, and nobody else', async () => {
    caja1.usar()
    // Any free port.
    const puerto = await caja1.plataforma.servidorHttp
      .escuchar({
        puerto: 0,
        llave: { encabezado: 'x', valor: '', negada: { estado: 401, cuerpo: {} } },
        atender: vi.fn(),
      })
      .then(async abierto => {
        await abierto.cerrar()
        return abierto.puerto
      })
    expect(await caja1.servidor.iniciar({ puerto })).toBe(true)
    expect(await probar('CLAVE234')).toMatchObject({ ok: true, servidorNombre: 'Caja 1', httpStatus: 200 })
    expect(await probar('otra')).toMatchObject({
      ok: false,
      mensaje: 'Clave LAN incorrecta en el Servidor Local.',
      httpStatus: 401,
    })
    const pedir = async (ruta: string, clave: string) => {
      const url = `http://127.0.0.1:${puerto}${ruta}`
      return (await fetch(url, { headers: { 'x-tiendora-lan-key': clave } })).status
    }
    // The key comes before the path: with a wrong one even an unknown path gives 401, so a
    // stranger can't learn which paths exist.
    expect([await pedir('/otra', 'x'), await pedir('/otra', 'CLAVE234')]).toEqual([401, 404])

    const otro = new ServidorLocalLan()
    // A taken port gives `false` and a message instead of an exception. So does 70,000, which is
    // above 65,535, the highest port there is.
    expect(await otro.iniciar({ puerto })).toBe(false)
    expect(otro.ultimoError).toBe(`No se pudo abrir el puerto ${puerto} en este equipo: otro programa lo usa`)
    expect([await otro.iniciar({ puerto: 70_000 }), otro.ultimoError]).toEqual([
      false,
      'Puerto inválido (70000)',
    ])
    await caja1.servidor.detener()
    expect((await probar('CLAVE234')).mensaje).toMatch(/^Indica una IP/)
  })

  it('tries again where another program had its port, until it serves no more', async () => {
    // Faked before the server starts to follow its settings, so that the wait before the next
    // attempt is on the fake clock too.
    vi.useFakeTimers()
    caja1.usar()
    const escuchar = vi
      .spyOn(caja1.plataforma.servidorHttp, 'escuchar')
      .mockRejectedValueOnce(new Error('otro programa lo usa'))
      .mockResolvedValue({ puerto: 8787, cerrar: async () => {} })
    const soltar = caja1.servidor.seguirAjustes()
    await vi.advanceTimersByTimeAsync(1000)
    expect(caja1.servidor.escuchando).toBe(false)
    // Three minutes are long enough for another attempt, which succeeds and clears the error.
    await vi.advanceTimersByTimeAsync(180_000)
    expect([caja1.servidor.escuchando, caja1.servidor.ultimoError]).toEqual([true, ''])
    await caja1.red.guardar({ ...caja1.red.config, modo: 'nubeDirecto' })
    await vi.advanceTimersByTimeAsync(180_000)
    // Two calls in all: the one that failed and the one that worked. After the till stopped being
    // the server, no more attempts follow.
    expect([caja1.servidor.escuchando, escuchar.mock.calls.length]).toEqual([false, 2])
    soltar()
    vi.useRealTimers()
    escuchar.mockRestore()
  })
})

describe('a network belongs to its business', () => {
  // Opens the till's data for a business, or without an account where none is given.
  const entrar = (caja: Equipo, negocio?: string) => {
    caja.usar()
    return caja.local.abrir(negocio)
  }
  const enlazar = async (caja: Equipo, negocio?: string) => {
    await entrar(caja, negocio)
    await caja.enlace.intercambiar()
    // Gives the reason where the link failed, or else whether it is up, so a test can compare with
    // `true` or with part of the message.
    return caja.enlace.falla || caja.enlace.conectado
  }

  it('its server hears no till of another one, nor one that has left', async () => {
    await entrar(caja1, 'tienda')
    // Entering a business drops the till's network settings; this keeps them for the named one.
    // Without it the till would no longer be a server.
    await caja1.red.seguirCon('tienda')
    // A till that never had an account gets in with the key alone. Caja 2 fares differently below,
    // because the server has known it as one of the business.
    expect(await enlazar(caja3)).toBe(true)
    expect(await enlazar(caja2, 'tienda')).toBe(true)
    expect(await enlazar(caja2, 'otra')).toMatch('de otro negocio')
    await caja2.vender(venta, producto, 3)
    await caja2.enlace.intercambiar()
    // The cashier was sent away, and goes on without an account.
    expect(await enlazar(caja2)).toMatch('ya no es de esta tienda')
    await intercambiar()
    // Not 0 but nothing at all: the sale made under the other business never reached this ledger.
    expect(await caja1.existencia(producto)).toBeUndefined()
    await entrar(caja1)
    expect(await enlazar(caja3, 'otra')).toMatch('trabaja sin cuenta')
  })

  it('one that has left doesn’t get in where another till becomes the server either', async () => {
    await entrar(caja1, 'tienda')
    await caja1.red.seguirCon('tienda')
    expect(await enlazar(caja2, 'tienda')).toBe(true)
    expect(await enlazar(caja3, 'tienda')).toBe(true)
    // It can't take itself off the list.
    const propia = { tabla: 'configuracion', id: caja2.red.config.equipoId }
    await entrar(caja2, 'tienda')
    await registrarOperacion({
      tipo: 'configuracion.guardar',
      descripcion: 'x',
      filas: [{ ...propia, campos: { clave: `x.${propia.id}`, borrado_en: '2026-01-01' } }],
    })
    await caja2.enlace.intercambiar()
    // Caja 3 listens after Caja 2 has tried to strike its own entry, so a deletion let through by
    // the server would have reached it.
    await entrar(caja3, 'tienda')
    await caja3.enlace.intercambiar()
    // Caja 3 answers from what it has heard as a station: who belongs to the shop has to travel
    // with the rest.
    caja2.unirCon(caja3, () => true)
    expect(await enlazar(caja2)).toMatch('ya no es de esta tienda')
  })

  it.each([
    ['from its cloud', 'tienda'],
    ['without an account from its server', ''],
  ])('and its settings come %s: a till that merely has the key has no say in them', async (_, negocio) => {
    await entrar(caja1, negocio)
    await caja1.red.seguirCon(negocio)
    const [destino, ficha] = [uuidComun('autorizaciones'), nuevoUuid()]
    const configurar = (caja: Equipo, id: string, campos: Record<string, unknown>, antes?: typeof campos) => {
      caja.usar()
      const fila = {
        tabla: 'configuracion',
        id,
        campos: { ...campos, id: nuevoUuid() },
        ...(antes ? { antes } : { nueva: true as const }),
      }
      return registrarOperacion({
        tipo: 'configuracion.guardar',
        descripcion: 'x',
        filas: [fila],
        enEquipo: tx => antes || abrirEnEspejo(tx, [fila]),
      })
    }
    await configurar(caja1, destino, { clave: 'autorizaciones', telefono: '3311111111' })
    // Two ways to the same setting: a change of the known row, and a new row under the same
    // `clave`. Neither may replace the first phone.
    await configurar(caja3, destino, { telefono: '3399999999' }, { telefono: '3311111111' })
    await configurar(caja3, nuevoUuid(), { clave: 'autorizaciones', telefono: '3399999999' })
    // Nor does it give anybody rights, whatever it calls the row.
    const permisos = { clave: 'permisos_empleado.e1', id_empleado: 'e1', permisos: ['acc.usuarios.admin'] }
    // Neither a telling id nor a random one helps: the row is about permissions by its `clave`.
    for (const id of ['permisos', 'permisos_empleado', nuevoUuid()]) await configurar(caja3, id, permisos)
    // The counterpart: a note on an article is for everybody to write, so the server may not
    // simply refuse all settings.
    await configurar(caja3, ficha, { clave: `refacciones.ficha.${ficha}`, nota: 'De todos' })
    // Nor does it open or close branches.
    const sucursal = { tabla: 'sucursales', id: nuevoUuid(), campos: { borrado_en: '2026-01-01' } }
    await registrarOperacion({ tipo: 'sucursal.borrar', descripcion: 'x', filas: [sucursal] })
    await caja3.usar().enlace.intercambiar()
    const sql = "SELECT json FROM sync_hecho WHERE tabla = 'configuracion' ORDER BY json ->> '$.clave'"
    const filas = await caja1.usar().local.base!.consultar(sql)
    // Exactly two rows, sorted by `clave`: the server's own phone and the shared note. A
    // permission let through would make a third.
    expect(filas.map(({ json }) => JSON.parse(String(json)))).toMatchObject([
      { telefono: '3311111111' },
      { nota: 'De todos' },
    ])
    const cola = await caja1.local.base!.consultar('SELECT payloadJson FROM outbox')
    // What was refused must not wait for the cloud either. The branch is looked for only where
    // there is a business in the cloud.
    for (const ajeno of ['3399999999', ...(negocio ? [sucursal.id] : [])])
      expect(JSON.stringify(cola)).not.toContain(ajeno)
  })

  it('and is gone where another one comes in, but for that which goes on with the same work', async () => {
    await entrar(caja1, 'otra')
    // The settings aren't lost at this point: keeping them for the new business brings back both
    // the mode and the key.
    expect(caja1.red.config.modo).toBe('nubeDirecto')
    await caja1.red.seguirCon('otra')
    expect(caja1.red.config).toMatchObject({ modo: 'servidorLocal', claveLan: 'CLAVE234' })
    await entrar(caja1)
    // Nobody asked to keep them this time, so the old key no longer opens anything here.
    expect(caja1.red.config.claveLan).not.toBe('CLAVE234')
  })
})

test('a configuration of any kind can be read, and is kept sealed', async () => {
  caja2.usar()
  // A port may come as text, and a mode with other capitals, blanks and an underscore. What can't
  // be understood falls back to 8787 and to the cloud, and a fraction is cut off: 9000.7 becomes
  // 9000.
  expect(configDesdeJson({ puerto: '9000', modo: ' Servidor_Local ' })).toMatchObject({
    puerto: 9000,
    modo: 'servidorLocal',
  })
  expect(configDesdeJson({ puerto: 'abc', modo: 'x' })).toMatchObject({ puerto: 8787, modo: 'nubeDirecto' })
  expect(configDesdeJson({ puerto: 9000.7 }).puerto).toBe(9000)
  expect(configDesdeJson(configAJson(caja2.red.config))).toEqual(caja2.red.config)
  const otra = new ServicioRedLocal()
  await otra.cargar()
  expect(otra.config).toEqual(caja2.red.config)
  // Looks through all stored preferences of the till, whatever their names, for the key in plain
  // text.
  expect(
    JSON.stringify(
      caja2.plataforma.preferencias
        .claves('')
        .map(c => buscar('BaseLocal') && caja2.plataforma.preferencias.leer(c)),
    ),
  ).not.toContain('CLAVE234')
  // Eight characters without I, O, 0 and 1, which are easily confused when a key is read out or
  // typed.
  expect(generarClaveLan()).toMatch(/^[A-HJ-NP-Z2-9]{8}$/)
})

// Being the server counts on a PC only: the third row has that mode on a phone and is treated as a
// phone that works with the cloud.
test.each([
  ['servidorLocal', true, 'Caja 1', 'LOC', 'Caja 1', 'Servidor Local (Caja 1)'],
  ['estacionLan', false, '', 'MLN', 'Móvil LAN', 'Móvil LAN'],
  ['servidorLocal', false, '', 'MOV', '', 'Móvil · Nube'],
  ['nubeDirecto', true, '', 'PCN', '', 'PC · Nube'],
] as const)(
  '%s (PC: %s) named "%s" sells with %s',
  (modo, esPc, nombreEquipo, folioPrefijo, origenNombre, etiquetaVisible) =>
    expect(origenDeConfig({ ...configInicial, modo, nombreEquipo }, esPc)).toMatchObject({
      folioPrefijo,
      origenNombre,
      etiquetaVisible,
    }),
)

// A known code gets its label, an unknown one is shown as it is with the name in brackets, and a
// missing part leaves no empty brackets behind.
test.each([
  ['PC_NUBE', '', 'PC · Nube'],
  ['x', 'Caja 2', 'x (Caja 2)'],
  ['', 'Caja 2', 'Caja 2'],
  ['', '', ''],
])('channel "%s" of "%s" reads "%s"', (canal, nombre, texto) =>
  expect(etiquetaCanal(canal, nombre)).toBe(texto),
)

// A port written with the host wins over the one passed in, and https is kept where it was given.
// Without a host or with port 0 there is no address, which is told by an empty text.
test.each([
  [' 192.168.1.50 ', 8787, 'http://192.168.1.50:8787'],
  ['http://caja:9000/', 8787, 'http://caja:9000'],
  ['https://caja/', 8787, 'https://caja:8787'],
  ['', 8787, ''],
  ['caja', 0, ''],
])('host "%s" and port %i are "%s"', (host, puerto, url) => expect(urlBaseLan(host, puerto)).toBe(url))

test('the hint about the router comes once', () => {
  const mensaje = agregarPistaRouter('No responde.')
  expect(mensaje).toMatch(/^No responde\.\n\nUsa un router/)
  // Blanks around the message don't hide the hint that is already there, so the text may pass
  // through several places that add it.
  expect(agregarPistaRouter(` ${mensaje} `)).toBe(mensaje)
})
