import fs from 'node:fs'
import { ArchivosNode } from '#platform/node/ArchivosNode'
import { carpetasDeDatos } from '#platform/node/carpetasDeDatos'
import { fallaDisco } from '#platform/node/fallaDisco'
import { HttpNode } from '#platform/node/HttpNode'
import { MaquinaNode } from '#platform/node/MaquinaNode'
import { NubeNode } from '#platform/node/NubeNode'
import { PuertoSerieNode } from '#platform/node/PuertoSerieNode'
import { SecretosNode } from '#platform/node/SecretosNode'
import { ServidorHttpNode } from '#platform/node/ServidorHttpNode'
import { TcpNode } from '#platform/node/TcpNode'
import { tiposRed } from '#platform/node/tiposRed'
import { abrirNavegador, mostrarFalla } from './abrirNavegador'
import { BasesEnHilo } from './BasesEnHilo'
import { Candado, type EnUso } from './Candado'
import { Descargas } from './Descargas'
import { leerOpciones, type Opciones } from './leerOpciones'
import { PantallasCliente } from './PantallasCliente'
import { type DarPagina, paginaConstruida } from './paginaConstruida'
import { Servidor } from './Servidor'

const msEntreMiradasRed = 3000
/** A second start waits so long for the first one to answer. */
const msParaContestar = 6000

type CrearPagina = (datos: string) => Promise<DarPagina>

/** Starts the program, or opens the one that already works with the same data. */
export async function principal(
  argumentos: readonly string[],
  crearPagina: CrearPagina = async () => paginaConstruida(),
): Promise<void> {
  const opciones = leerOpciones(argumentos)
  try {
    await abrirTienda(opciones, crearPagina)
  } catch (error) {
    throw contarFalla(opciones, error)
  }
}

/** Whoever starts the program by its icon sees no terminal. */
function contarFalla({ abrir }: Opciones, error: unknown): Error {
  const falla = fallaDisco(error)
  const conMensaje = falla instanceof Error ? falla : new Error(String(falla))
  if (abrir) mostrarFalla(conMensaje.message)
  return conMensaje
}

async function abrirTienda(opciones: Opciones, crearPagina: CrearPagina) {
  // What this program writes is for its owner alone.
  process.umask(0o077)
  fs.mkdirSync(opciones.datos, { recursive: true, mode: 0o700 })
  const candado = new Candado(opciones.datos)
  if (candado.tomar()) await iniciar(opciones, candado, await crearPagina(opciones.datos))
  else await abrirElQueCorre(opciones, candado)
}

async function iniciar(opciones: Opciones, candado: Candado, darPagina: DarPagina) {
  const { datos, puerto, abrir, nube } = opciones
  const carpetas = carpetasDeDatos(datos)
  const bases = new BasesEnHilo(carpetas.bases, error => {
    console.error(`\n  Tiendora se detuvo: ${contarFalla(opciones, error).message}\n`)
    process.exit(1)
  })
  const http = new HttpNode()
  const recursos = {
    bases,
    http,
    tcp: new TcpNode(),
    serie: new PuertoSerieNode(),
    nube: new NubeNode(nube),
    servidorHttp: new ServidorHttpNode(),
    archivos: new ArchivosNode(carpetas.archivos),
    secretos: new SecretosNode(carpetas.secretos),
    maquina: new MaquinaNode(),
    descargas: new Descargas(),
    pantallas: new PantallasCliente(),
  }
  const servidor = new Servidor(recursos, darPagina)
  bases.alDanarse = archivo => servidor.avisarDano(archivo)
  // At the address of last time the browser still has the program's code, and what the user allowed it (camera, sound).
  const anterior = Number(/:(\d+)$/.exec(candado.leer()?.origen ?? '')?.[1] ?? 0)
  if (puerto) await servidor.escuchar(puerto)
  else await servidor.escuchar(anterior).catch(() => servidor.escuchar())
  const { origen, llave } = servidor
  candado.publicar({ origen, llave, proceso: process.pid })

  let red = String(tiposRed())
  const miradas = setInterval(() => {
    const tipos = tiposRed()
    if (String(tipos) !== red) servidor.avisarRed(tipos)
    red = String(tipos)
  }, msEntreMiradasRed)

  // One call that goes wrong never closes the shop.
  // The terminal may be gone. Telling it so would fail again, without end.
  for (const salida of [process.stdout, process.stderr]) salida.on('error', () => {})
  for (const falla of ['uncaughtException', 'unhandledRejection'])
    process.on(falla, error => console.error('Falla interna:', error))

  let deteniendo = false
  const detener = async () => {
    if (deteniendo) return
    deteniendo = true
    clearInterval(miradas)
    await servidor.cerrar()
    await bases.cerrar()
    http.cerrar()
    candado.soltar()
    console.log('Tiendora se cerró. Todo quedó guardado.')
    process.exit()
  }
  for (const senal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(senal, () => void detener())

  mostrar('Tiendora está lista', ventana(origen, llave, opciones))
  if (abrir) abrirNavegador(ventana(origen, servidor.nuevoBoleto(), opciones), datos)
}

async function abrirElQueCorre(opciones: Opciones, candado: Candado) {
  const { datos, abrir } = opciones
  const limite = Date.now() + msParaContestar
  let otro: EnUso | undefined
  while (Date.now() < limite) {
    otro = candado.leer()
    const boleto = otro && (await pedirBoleto(otro))
    if (otro && boleto) {
      mostrar('Tiendora ya está abierta con estos datos', ventana(otro.origen, otro.llave, opciones))
      if (abrir) abrirNavegador(ventana(otro.origen, boleto, opciones), datos)
      return
    }
    // The other one may have started only a moment ago.
    await new Promise(seguir => setTimeout(seguir, 200))
  }
  const cual = otro ? ` (proceso ${otro.proceso})` : ''
  throw new Error(
    `Tiendora ya está abierta con estos datos, pero no contesta${cual}. Ciérrala o reinicia el equipo.`,
  )
}

async function pedirBoleto({ origen, llave }: EnUso): Promise<string | undefined> {
  try {
    const respuesta = await fetch(`${origen}/boleto`, {
      method: 'POST',
      headers: { authorization: `Bearer ${llave}` },
      signal: AbortSignal.timeout(msParaContestar / 2),
    })
    return respuesta.ok ? await respuesta.text() : undefined
  } catch {
    return undefined
  }
}

/** What opens the program: the secret stands behind "#", which browsers never send anywhere. */
function direccion(origen: string, llave: string, pagina: readonly string[]): string {
  const argumentos = new URLSearchParams(pagina.map(argumento => ['arg', argumento]))
  return `${origen}/${pagina.length ? `?${argumentos}` : ''}#${llave}`
}

/** What opens on the screen; the customer's needs no secret. */
const ventana = (origen: string, llave: string, { pagina, pantallaCliente }: Opciones) =>
  pantallaCliente ? `${origen}/pantalla-cliente.html` : direccion(origen, llave, pagina)

function mostrar(titulo: string, direccion: string) {
  console.log(`\n  ${titulo}:\n\n    ${direccion}\n`)
}
