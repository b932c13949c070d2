import http from 'node:http'
import https from 'node:https'
import net, { type AddressInfo } from 'node:net'
import zlib from 'node:zlib'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { HttpNavegador } from '../browser/HttpNavegador'
import type { CuerpoHttp, Http, SolicitudHttp } from '../Http'
import { HttpNode } from './HttpNode'

const cliente = new HttpNode()
let origen: string
let otroOrigen: string

const rutas: Record<string, http.RequestListener> = {
  '/eco': (peticion, respuesta) => {
    const partes: Buffer[] = []
    peticion.on('data', parte => partes.push(parte))
    peticion.on('end', () => {
      const { method, headers } = peticion
      respuesta.end(JSON.stringify({ method, headers, cuerpo: Buffer.concat(partes).toString('latin1') }))
    })
  },
  '/gzip': (_, respuesta) => {
    respuesta.writeHead(404, { 'content-encoding': 'gzip', 'set-cookie': ['a=1', 'b=2'] })
    respuesta.end(zlib.gzipSync('comprimido'))
  },
  '/callado': () => {},
  '/a-medias': (_, respuesta) => respuesta.write('sin fin'),
  '/a-otro': (_, respuesta) => respuesta.writeHead(302, { location: `${otroOrigen}/eco` }).end(),
  '/circulo': (_, respuesta) => respuesta.writeHead(301, { location: '/circulo' }).end(),
  '/corta': peticion => peticion.socket.destroy(),
}

const servidores = [0, 1].map(() => http.createServer((p, r) => rutas[p.url!]!(p, r)))
beforeAll(async () => {
  for (const servidor of servidores) await new Promise<void>(listo => servidor.listen(0, '127.0.0.1', listo))
  const direcciones = servidores.map(s => `http://127.0.0.1:${(s.address() as AddressInfo).port}`)
  origen = direcciones[0]!
  otroOrigen = direcciones[1]!
})
afterAll(() => {
  cliente.cerrar()
  for (const servidor of servidores) {
    servidor.closeAllConnections()
    servidor.close()
  }
})

const pedir = (ruta: string, mas: Partial<SolicitudHttp> = {}) =>
  cliente.pedir({ metodo: 'GET', url: origen + ruta, ...mas })
const texto = (cuerpo: Uint8Array) => Buffer.from(cuerpo).toString()

test.each<[CuerpoHttp, string, string]>([
  [{ tipo: 'json', valor: { a: [1, null] } }, 'application/json; charset=utf-8', '{"a":[1,null]}'],
  [{ tipo: 'texto', valor: '<x/>', contentType: 'text/xml' }, 'text/xml', '<x/>'],
  [{ tipo: 'bytes', valor: new Uint8Array([65, 255]) }, 'application/octet-stream', 'A\xff'],
])('sends %j', async (cuerpo, tipo, enviado) => {
  const { cuerpo: eco } = await pedir('/eco', { metodo: 'POST', cuerpo, encabezados: { 'X-Uno': '1' } })
  const { method, headers, cuerpo: llego } = JSON.parse(texto(eco))
  expect([method, headers['content-type'], headers['x-uno'], llego]).toEqual(['POST', tipo, '1', enviado])
})

test('sends forms with files, whose names can not break out of their header', async () => {
  const campos = [
    { nombre: 'folio', valor: 'A-1' },
    { nombre: 'foto', valor: new Uint8Array([1, 2]), archivo: 'a"\r\nx: y.png', contentType: 'image/png' },
  ]
  const { cuerpo } = await pedir('/eco', { metodo: 'POST', cuerpo: { tipo: 'formulario', campos } })
  const eco = JSON.parse(texto(cuerpo))
  const formulario = await new Response(Buffer.from(eco.cuerpo, 'latin1'), {
    headers: eco.headers,
  }).formData()
  const foto = formulario.get('foto') as File
  expect(formulario.get('folio')).toBe('A-1')
  expect([foto.name, foto.type, foto.size]).toEqual(['a"\r\nx: y.png', 'image/png', 2])
})

test('an answer of any status is an answer', async () => {
  const { estado, encabezados, cuerpo } = await pedir('/gzip')
  expect([estado, encabezados['set-cookie'], texto(cuerpo)]).toEqual([404, 'a=1, b=2', 'comprimido'])
})

test('follows a redirection, without telling who we are to another server', async () => {
  const { cuerpo } = await pedir('/a-otro', { encabezados: { Authorization: 'Bearer x', Accept: 'a/b' } })
  const { headers } = JSON.parse(texto(cuerpo))
  expect([headers.accept, headers.authorization]).toEqual(['a/b', undefined])
  expect((await pedir('/circulo')).estado).toBe(301)
})

const escuchar = async (servidor: net.Server) => {
  await new Promise<void>(listo => servidor.listen(0, '127.0.0.1', listo))
  return (servidor.address() as AddressInfo).port
}

/** Signed by nobody, for another name; it serves this test only. */
const ajeno = {
  key: `-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgmL+xhIhhacCdAgmQ
eikUA6ObmNPJwWdNf3ohXJyi/AGhRANCAARl359R7i95g1WtcGImByZmcmY3G+qb
/P+lI7tfCRyvItKz01PZPMfP7Ba7zCmldiAOcsHF4ndWrLHyqj9xQDyz
-----END PRIVATE KEY-----`,
  cert: `-----BEGIN CERTIFICATE-----
MIIBhjCCAS2gAwIBAgIUXwF9u04MTwUuKH+T2fRtzEG+p/4wCgYIKoZIzj0EAwIw
GDEWMBQGA1UEAwwNYWplbm8uZWplbXBsbzAgFw0yNjEyMzAwNTE2NDVaGA8yMTI2
MTIwNjA1MTY0NVowGDEWMBQGA1UEAwwNYWplbm8uZWplbXBsbzBZMBMGByqGSM49
AgEGCCqGSM49AwEHA0IABGXfn1HuL3mDVa1wYiYHJmZyZjcb6pv8/6Uju18JHK8i
0rPTU9k8x8/sFrvMKaV2IA5ywcXid1assfKqP3FAPLOjUzBRMB0GA1UdDgQWBBQV
r9lSdlx9aXgiF+rEs1VJ16218jAfBgNVHSMEGDAWgBQVr9lSdlx9aXgiF+rEs1VJ
16218jAPBgNVHRMBAf8EBTADAQH/MAoGCCqGSM49BAMCA0cAMEQCIDBJWXlEoGOL
lOhBJbLw8ykMj3+RnGMsu/LU+v16gVemAiB0tKzZUgZsZO/QbHL56GemS4JIE1k6
29oNo0k6awLKZQ==
-----END CERTIFICATE-----`,
}

test('asks again on a fresh line when the server had closed the old one, but changes nothing twice', async () => {
  const recibidas: string[] = []
  const usadas = new WeakSet<net.Socket>()
  const olvidadizo = http.createServer(({ method, socket }, respuesta) => {
    recibidas.push(method!)
    if (usadas.has(socket)) return socket.destroy()
    usadas.add(socket)
    respuesta.end('bien')
  })
  const url = `http://127.0.0.1:${await escuchar(olvidadizo)}`
  for (let i = 0; i < 2; i++) expect(texto((await pedir('', { url })).cuerpo)).toBe('bien')
  expect(recibidas).toEqual(['GET', 'GET', 'GET'])
  await pedir('', { url })
  recibidas.length = 0
  await expect(pedir('', { url, metodo: 'POST' })).rejects.toMatchObject({ falla: 'sin-red' })
  expect(recibidas).toEqual(['POST'])
  olvidadizo.close()
})

test('tells apart why no answer came', async () => {
  // Takes connections and never reads from them.
  const sordo = net.createServer({ pauseOnConnect: true })
  const cifrado = https.createServer(ajeno, (_, respuesta) => respuesta.end())
  const [puertoSordo, puertoCifrado] = [await escuchar(sordo), await escuchar(cifrado)]
  const grande: CuerpoHttp = { tipo: 'bytes', valor: new Uint8Array(30_000_000) }
  const cortada = new AbortController()
  setTimeout(() => cortada.abort(), 20)

  const casos: [Promise<unknown>, string][] = [
    [pedir('', { url: `https://127.0.0.1:${puertoSordo}`, limites: { conexion: 30 } }), 'limite-conexion'],
    [
      pedir('', { url: `http://127.0.0.1:${puertoSordo}`, cuerpo: grande, limites: { envio: 100 } }),
      'limite-envio',
    ],
    [pedir('/callado', { limites: { conexion: 5000, recepcion: 30 } }), 'limite-recepcion'],
    [pedir('/a-medias', { limites: { recepcion: 30 } }), 'limite-recepcion'],
    [pedir('', { url: `https://127.0.0.1:${puertoCifrado}` }), 'certificado'],
    [pedir('/callado', { cancelar: cortada.signal }), 'cancelada'],
    [pedir('/callado', { cancelar: AbortSignal.abort() }), 'cancelada'],
    [pedir('/corta'), 'sin-red'],
    [pedir('', { url: 'http://127.0.0.1:1' }), 'sin-red'],
    [pedir('', { url: 'file:///etc/hosts' }), 'otra'],
  ]
  const fallas = await Promise.all(casos.map(([respuesta]) => respuesta.catch(error => error.falla)))
  expect(fallas).toEqual(casos.map(([, falla]) => falla))
  sordo.close()
  cifrado.close()
})

test('a file’s address leads to no neighbour: not by its name, nor by a server that sends on', async () => {
  const publicas = new HttpNode(direccion => direccion === '127.0.0.2')
  const pedirla = (url: string, http = publicas) =>
    http.pedir({ metodo: 'GET', url, soloPublicas: true }).then(
      ({ estado }) => estado,
      () => 'no',
    )
  const segundo = http.createServer((_, respuesta) => respuesta.end())
  await new Promise<void>(listo => segundo.listen(0, '127.0.0.2', listo))
  const vecino = `http://127.0.0.2:${(segundo.address() as AddressInfo).port}/`
  rutas['/a-vecino'] = (_, respuesta) => respuesta.writeHead(302, { location: vecino }).end()
  try {
    expect(await Promise.all([pedirla(`${origen}/eco`), pedirla(`${origen}/a-vecino`)])).toEqual([200, 'no'])
    expect(await pedirla(`${origen.replace('127.0.0.1', 'localhost')}/eco`, cliente)).toBe('no')
  } finally {
    segundo.close()
  }
})

test.each<[string, Http]>([
  ['a computer', cliente],
  ['a phone', new HttpNavegador()],
])('%s takes no more of an answer than was asked for', async (_, http) => {
  const pedirle = (mas: Partial<SolicitudHttp>) =>
    http.pedir({ metodo: 'GET', url: `${origen}/a-medias`, ...mas })
  expect(await pedirle({ sinCuerpo: true })).toMatchObject({ estado: 200 })
  await expect(pedirle({ maximo: 5 })).rejects.toThrow('demasiado larga')
  await expect(pedirle({ limites: { recepcion: 30 } })).rejects.toThrow('tardó demasiado')
})
