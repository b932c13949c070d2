import http from 'node:http'
import net from 'node:net'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { BYTES_POR_TRAMA } from '#platform/host/Canal'
import { conectarPuertos, type PuertosConectados } from '#platform/host/conectarPuertos'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import type { SerieDePrueba } from '#platform/node/SerieDePrueba'
import type { MotorSqlite } from '#platform/node/sqlite/MotorSqlite'
import { atenderPrimero } from '#platform/prisa'
import { Descargas } from './Descargas'
import { anfitrionDePrueba, socketDe as socketDeOrigen } from './pruebas'
import { Servidor } from './Servidor'
import type { Recursos } from './SesionPagina'

const esquema = { version: 1, crear: [{ sql: 'CREATE TABLE suma AS SELECT 0 total' }], pasos: {} }

let servidor: Servidor
let serie: SerieDePrueba
let motor: MotorSqlite
let sockets: WebSocket[] = []

beforeEach(async () => {
  const puertos = await plataformaDePrueba()
  serie = puertos.serie
  const anfitrion = anfitrionDePrueba(puertos)
  motor = anfitrion.motor
  servidor = anfitrion.servidor
  await servidor.escuchar()
  sockets = []
})
afterEach(() => servidor.cerrar())

const socketDe = (origen: string) => socketDeOrigen(origen, socket => sockets.push(socket))

function conectar(llave = servidor.llave, origen = servidor.origen): Promise<PuertosConectados> {
  return conectarPuertos({ origen: servidor.origen, llave, relevar: true, WebSocket: socketDe(origen) })
}

const pedir = (method: string, path: string, headers: Record<string, string> = {}) =>
  new Promise<{ estado?: number; texto: string }>(cumplir => {
    http
      .request(servidor.origen, { method, path, headers }, respuesta => {
        let texto = ''
        respuesta.on('data', parte => {
          texto += parte
        })
        respuesta.on('end', () => cumplir({ estado: respuesta.statusCode, texto }))
      })
      .end()
  })

test('only its own page gets in', async () => {
  expect(await pedir('GET', '/')).toEqual({ estado: 200, texto: 'la página' })
  expect((await pedir('GET', '/', { host: 'tienda.ejemplo' })).estado).toBe(403)
  expect((await pedir('POST', '/boleto')).estado).toBe(403)
  await expect(conectar('otra llave')).rejects.toThrow('Se perdió la conexión')
  await expect(conectar('')).rejects.toThrow('Se perdió la conexión')

  const ajeno = new (socketDe('http://sitio.ejemplo'))(`${servidor.origen}/anfitrion`, [
    'tiendora',
    servidor.llave,
  ])
  const negado = await new Promise(cumplir =>
    ajeno.addEventListener('error', e => cumplir((e as ErrorEvent).message)),
  )
  expect(negado).toContain('403')
})

test('a ticket opens the program once, and the page learns the secret', async () => {
  const { texto: boleto } = await pedir('POST', '/boleto', { authorization: `Bearer ${servidor.llave}` })
  // Loaded again before it could say anything.
  const primera = new (socketDe(servidor.origen))(`${servidor.origen}/anfitrion`, ['tiendora', boleto])
  await new Promise(cumplir => primera.addEventListener('message', cumplir))
  primera.close()
  const { conexion } = await conectar(boleto)
  expect(conexion.llave).toBe(servidor.llave)
  conexion.cerrar()
  await expect(conectar(boleto)).rejects.toThrow('Se perdió la conexión')
})

test('a window opened by a strange page leaves the one at work alone', async () => {
  const caja = await conectar()
  const abrir = (relevar: boolean, ventana = 'otra') =>
    conectarPuertos({
      origen: servidor.origen,
      llave: servidor.llave,
      relevar,
      ventana,
      WebSocket: socketDe(servidor.origen),
    })
  await expect(abrir(false)).rejects.toThrow('Se perdió la conexión')
  expect(await caja.archivos.listar('')).toEqual([])
  // The same tab, loaded again.
  const recargada = await abrir(false, '')
  expect(caja.conexion.llamar.$closed).toBe(true)
  await abrir(true)
  expect(recargada.conexion.llamar.$closed).toBe(true)
})

test('of windows opened at once one works, and the others are told', async () => {
  const puertos = await Promise.allSettled(Array.from({ length: 6 }, () => conectar()))
  const abiertas = puertos.flatMap(p => (p.status === 'fulfilled' ? p.value : []))
  await vi.waitFor(() => expect(abiertas.filter(({ conexion }) => !conexion.llamar.$closed)).toHaveLength(1))
  const [ultima] = abiertas.filter(({ conexion }) => !conexion.llamar.$closed)
  expect(await ultima!.archivos.listar('')).toEqual([])
})

test('strangers are neither listened to nor able to do harm', async () => {
  const ajeno = new (socketDe(servidor.origen))(`${servidor.origen}/anfitrion`, ['tiendora', 'otra'])
  const cierre = new Promise<number>(cumplir => ajeno.addEventListener('close', e => cumplir(e.code)))
  ajeno.addEventListener('open', () => ajeno.send(new Uint8Array(50_000_000)))
  expect([1006, 1009, 4401]).toContain(await cierre)
  const negado = await new Promise(cumplir => {
    const socket = net.connect(Number(new URL(servidor.origen).port), '127.0.0.1')
    socket.write('GET // HTTP/1.1\r\nhost: x\r\nconnection: upgrade\r\nupgrade: websocket\r\n\r\n')
    socket.on('data', datos => cumplir(String(datos)))
  })
  expect(negado).toContain('403')
})

test('a file larger than any frame arrives whole, both ways', async () => {
  const { archivos } = await conectar()
  const grande = new Uint8Array(2 * BYTES_POR_TRAMA + 5).map((_, i) => i % 251)
  await archivos.guardar('foto.bin', grande)
  const leido = (await archivos.leer('foto.bin'))!
  expect(Buffer.compare(leido, grande)).toBe(0)
})

test('a socket that drops neither loses nor repeats a call', async () => {
  const { bases } = await conectar()
  const base = await bases.abrir('cuenta.db', esquema)
  const sumas: Promise<unknown>[] = []
  for (let i = 0; i < 300; i++) {
    sumas.push(base.ejecutar('UPDATE suma SET total = total + 1'))
    if (i % 60 === 30) {
      await vi.waitFor(() => expect(sockets.at(-1)!.readyState).toBe(WebSocket.OPEN))
      sockets.at(-1)!.terminate()
    }
  }
  await Promise.all(sumas)
  expect(await base.consultar('SELECT total FROM suma')).toEqual([{ total: 300 }])
  expect(sockets.length).toBe(6)
})

test('many rows arrive whole and in order, and only for who knows the secret', async () => {
  const { bases } = await conectar()
  const base = await bases.abrir('filas.db', esquema)
  const numeros = 'WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ?) SELECT i, '
  const filas = await base.consultar(`${numeros} printf('ñ%.*c', i % 900, 'x') texto FROM n`, [20_000])
  expect(filas.length).toBe(20_000)
  expect(filas.every(({ i, texto }, k) => i === k + 1 && String(texto).length === 1 + (i % 900 || 1))).toBe(
    true,
  )
  // One row may be as long as thousands.
  const [larga] = await base.consultar("SELECT printf('ñ%.*c', 3000000, 'x') texto")
  expect(String(larga?.texto)).toHaveLength(3_000_001)
  expect((await pedir('GET', '/descargas/x')).estado).toBe(403)
})

test('a long table is read while others write, and no further than somebody wants it', async () => {
  const { bases } = await conectar()
  const base = await bases.abrir('larga.db', esquema)
  const numeros =
    'WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 12000) SELECT i FROM n'
  await base.ejecutar(`CREATE TABLE larga AS ${numeros}`)
  const leer = (desde: number) =>
    base.recorrer<{ clave: number }>('SELECT i clave FROM larga WHERE i > ? ORDER BY i', desde)
  const leidas: number[] = []
  for await (const filas of leer(1000)) {
    if (!leidas.length) await base.ejecutar('INSERT INTO larga VALUES (12001)')
    leidas.push(...filas.map(fila => fila.clave))
  }
  expect(leidas.slice(0, 11_000)).toEqual(Array.from({ length: 11_000 }, (_, i) => i + 1001))
  for await (const _ of leer(0)) break
  // What nobody fetches within a minute is gone: while somebody's question goes first, it is on its way already.
  const tomar = vi.spyOn(Descargas.prototype, 'tomar')
  let contestar = () => {}
  void atenderPrimero(
    new Promise<void>(seguir => {
      contestar = seguir
    }),
  )
  const primeras = leer(0)[Symbol.asyncIterator]().next()
  await vi.waitFor(() => expect(tomar).toHaveBeenCalled())
  contestar()
  expect((await primeras).value[0]).toEqual({ clave: 1 })
  await base.cerrar()
  await expect(leer(0)[Symbol.asyncIterator]().next()).rejects.toThrow()
})

test.each([
  ['EADDRINUSE', 'otro programa usa el puerto 80.'],
  ['EACCES', 'este equipo no permite usar el puerto 80.'],
])('a port that gives %s is told as such', async (code, mensaje) => {
  vi.spyOn(net.Server.prototype, 'listen').mockImplementationOnce(function (this: net.Server) {
    queueMicrotask(() => this.emit('error', Object.assign(new Error('listen'), { code })))
    return this
  })
  const otro = new Servidor({} as Recursos, () => {})
  await expect(otro.escuchar(80)).rejects.toThrow(mensaje)
})

test('failures arrive with their kind and text, and nothing of this program', async () => {
  const { archivos, bases, http, conexion } = await conectar()
  const error = await archivos.leer('../secretos/x').catch(e => e)
  expect(error).toMatchObject({ name: 'Error', message: 'Ruta de archivo no permitida: ../secretos/x' })
  expect(error.stack).not.toContain('ArchivosNode')
  await bases.abrir('a.db', { ...esquema, version: 2 }).then(base => base.cerrar())
  await expect(bases.abrir('a.db', esquema)).rejects.toMatchObject({ name: 'ErrorBaseNueva' })
  await expect(http.pedir({ metodo: 'GET', url: 'http://127.0.0.1:1' })).rejects.toMatchObject({
    falla: 'sin-red',
  })
  const llamar = conexion.llamar.$call as (nombre: string) => Promise<unknown>
  await expect(llamar('archivos.enOrden')).rejects.toThrow('not found')
  await expect(llamar('constructor')).rejects.toThrow('not found')
})

test('a page that leaves lets go of its databases', async () => {
  const primera = await conectar()
  await primera.bases.abrir('a.db', esquema)
  const { bases } = await conectar()
  await bases.borrar('a.db')
  await vi.waitFor(() => expect(primera.conexion.llamar.$closed).toBe(true))
  await expect(primera.archivos.listar('')).rejects.toThrow()
})

test('what a page had asked for is done although the program ends at that moment', async () => {
  const { bases } = await conectar()
  const base = await bases.abrir('cuenta.db', esquema)
  base.ejecutar('UPDATE suma SET total = total + 1').catch(() => {})
  await servidor.cerrar()
  const filas = [...motor.iterar(motor.abrir('cuenta.db', esquema), 'SELECT total FROM suma')]
  expect(filas).toEqual([{ total: 1 }])
})

test('a request is given up when the page cancels it', async () => {
  const lento = http.createServer(() => {}).listen(0, '127.0.0.1')
  await new Promise(cumplir => lento.once('listening', cumplir))
  const { port } = lento.address() as { port: number }
  const puertos = await conectar()
  const control = new AbortController()
  const respuesta = puertos.http.pedir({
    metodo: 'GET',
    url: `http://127.0.0.1:${port}`,
    cancelar: control.signal,
  })
  const cerrada = new Promise(cumplir => lento.once('request', peticion => peticion.on('close', cumplir)))
  lento.once('request', () => control.abort())
  await expect(respuesta).rejects.toMatchObject({ falla: 'cancelada' })
  await cerrada
  lento.close()
})

test('a page writes to a device of the network, and its line ends with it', async () => {
  const recibidos: string[] = []
  const impresora = net.createServer(socket => {
    let texto = ''
    socket.on('data', parte => {
      texto += parte
    })
    socket.on('end', () => recibidos.push(texto))
  })
  await new Promise<void>(cumplir => impresora.listen(0, '127.0.0.1', cumplir))
  const { port } = impresora.address() as { port: number }
  const { tcp, conexion } = await conectar()
  const [una, otra] = [
    await tcp.conectar('127.0.0.1', port, 1000),
    await tcp.conectar('127.0.0.1', port, 1000),
  ]
  for (const parte of ['tic', 'ket']) await una.escribir(new TextEncoder().encode(parte))
  await una.cerrar()
  await expect(una.escribir(new Uint8Array(1))).rejects.toThrow('ya se cerró')
  await otra.escribir(new TextEncoder().encode('medio'))
  conexion.cerrar()
  await vi.waitFor(() => expect(recibidos).toEqual(['ticket', 'medio']))
  impresora.close()
  await expect((await conectar()).tcp.conectar('127.0.0.1', port, 1000)).rejects.toThrow(
    'no acepta conexiones',
  )
})

test('a page hears what a device says, and the next window finds its port free', async () => {
  serie.conectados = [{ id: 'COM3', nombre: 'Báscula' }]
  const caja = await conectar()
  expect(await caja.serie.listar()).toEqual(serie.conectados)
  const linea = await caja.serie.abrir('COM3', { baudios: 9600 })
  for (const trama of ['ST,GS,+1.2', '34kg\r\n']) serie.mandar('COM3', trama)
  expect(new TextDecoder().decode(await linea.recibir())).toBe('ST,GS,+1.234kg\r\n')
  const otra = await conectar()
  const suya = await otra.serie.abrir('COM3', { baudios: 9600 })
  const siguiente = suya.recibir()
  serie.desconectar('COM3')
  await expect(siguiente).rejects.toThrow('Se desconectó COM3')
})
