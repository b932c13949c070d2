/*
 * Builds the program's ports on top of a single connection to the host. Proxies turn each method
 * into a named call over that connection, and small adapters give shape to what can't travel:
 * lines, channels, servers and requests live in the host and are known here by a number.
 * Preferences, network types and cloud addresses are fetched before the ports are handed out, so
 * if one of those fails, so does the whole start. What the host tells unasked arrives through the
 * two callbacks given to the connection.
 */
import { type BasesRemotas, basesRemotas } from '../basesRemotas'
import { Emisor } from '../Emisor'
import { fallaDeRed, type Http } from '../Http'
import type { Linea } from '../Linea'
import type { Plataforma } from '../Plataforma'
import { PreferenciasSqlite } from '../PreferenciasSqlite'
import type { DireccionesNube, PuertoNube } from '../PuertoNube'
import type { ServidorHttp } from '../ServidorHttp'
import type { Oyente, TipoRed } from '../Sistema'
import { ConexionAnfitrion, type OpcionesConexion } from './ConexionAnfitrion'
import type { PuertosAnfitrion } from './FuncionesAnfitrion'

/** Everything but what only a page knows. */
export interface PuertosConectados
  extends Omit<Plataforma, 'sistema' | 'vida' | 'permisos' | 'ubicacion' | 'notificaciones' | 'ble'> {
  conexion: ConexionAnfitrion
  maquina: PuertosAnfitrion['maquina']
}

/** The ports of the host at the other end of a socket. */
export async function conectarPuertos(opciones: OpcionesConexion): Promise<PuertosConectados> {
  // Counts as offline until the host has answered `tiposRed` below.
  const red = new Emisor<readonly TipoRed[]>(['ninguna'])
  // Shared with `basesRemotas`: the listeners in this set hear which file is damaged.
  const danos = new Set<Oyente<string>>()
  const conexion = new ConexionAnfitrion(opciones, {
    cambioRed: tipos => red.cambiar(tipos),
    baseDanada: archivo => {
      for (const oyente of danos) oyente(archivo)
    },
  })
  // Reading a method gives the call of that name: `puerto('tcp').conectar` is
  // `conexion.llamar['tcp.conectar']`. Nothing is checked at run time, so the names must match the
  // host's, and any property read, even `then`, becomes such a lookup.
  const puerto = <P extends keyof PuertosAnfitrion>(nombre: P) =>
    new Proxy({} as PuertosAnfitrion[P], {
      get: (_, metodo) => conexion.llamar[`${nombre}.${String(metodo)}` as keyof typeof conexion.llamar],
    })
  const bases = basesRemotas(basesDeAnfitrion(conexion, puerto('bases')), danos)
  const maquina = puerto('maquina')
  const [tcp, serie] = [puerto('tcp'), puerto('serie')]
  const linea = lineaRemota(puerto('lineas'))
  // Asked together, to wait for the slowest answer and not for the sum of them.
  const [preferencias, tipos, direcciones] = await Promise.all([
    PreferenciasSqlite.abrir(bases),
    maquina.tiposRed(),
    puerto('nube').direcciones(),
  ])
  red.cambiar(tipos)
  return {
    conexion,
    maquina,
    bases,
    preferencias,
    acceso: puerto('acceso'),
    archivos: puerto('archivos'),
    secretos: puerto('secretos'),
    http: httpRemoto(puerto('http')),
    tcp: { conectar: async (...destino) => linea(await tcp.conectar(...destino)) },
    serie: {
      listar: () => serie.listar(),
      abrir: async (nombre, ajustes) => linea(await serie.abrir(nombre, ajustes)),
    },
    nube: nubeRemota(puerto('nube'), direcciones),
    servidorHttp: servidorRemoto(puerto('servidorHttp')),
    pantallaCliente: {
      direccion: `${opciones.origen}/pantalla-cliente.html`,
      mostrar: contenido => puerto('pantallaCliente').mostrar(contenido),
    },
    red: {
      // A getter, so that each read gives the present value and not the one from the start.
      get tipos() {
        return red.valor
      },
      alCambiar: red.alCambiar,
    },
  }
}

const servidorRemoto = (remoto: PuertosAnfitrion['servidorHttp']): ServidorHttp => ({
  direcciones: () => remoto.direcciones(),
  // `atender` stays on this side and the rest of the options go to the host. Requests are then
  // fetched one at a time with `siguiente`, until it answers with nothing.
  async escuchar({ atender, ...opciones }) {
    const { servidor, puerto } = await remoto.escuchar(opciones)
    const seguir = async () => {
      for (;;) {
        const espera = await remoto.siguiente(servidor)
        if (!espera) return
        const { numero, peticion } = espera
        // Not awaited, so a slow request doesn't hold up the next; `numero` ties each answer to
        // its request. If the handler rejects, the caller gets a 500 with the message, and an
        // answer that can't be delivered is dropped.
        void atender(peticion)
          .catch(error => ({ estado: 500, cuerpo: { ok: false, error: String(error?.message ?? error) } }))
          .then(contestacion => remoto.contestar(servidor, numero, contestacion))
          .catch(() => {})
      }
    }
    // It ends with the line to the host.
    seguir().catch(() => {})
    return { puerto, cerrar: () => remoto.cerrar(servidor) }
  },
})

/** What the host keeps ready is fetched as it is read. */
const basesDeAnfitrion = (conexion: ConexionAnfitrion, remotas: PuertosAnfitrion['bases']): BasesRemotas =>
  Object.assign(Object.create(remotas) as typeof remotas, {
    // Only these two methods differ. The others are found on the proxy, which is this object's
    // prototype.
    async consultar(...consulta: Parameters<typeof remotas.consultar>) {
      const respuesta = await remotas.consultar(...consulta)
      // An answer with `descarga` doesn't hold the rows itself: it is what `descargar` needs to
      // get them.
      return 'descarga' in respuesta ? conexion.descargar(respuesta) : respuesta
    },
    // Being a generator, it asks the host nothing until the first row block is requested.
    async *recorrer(...consulta: Parameters<typeof remotas.recorrer>) {
      yield* conexion.descargar(await remotas.recorrer(...consulta))
    },
  })

/**
 * Takes the port once, then makes a line out of each number that `tcp` or `serie` gives back.
 */
const lineaRemota =
  (lineas: PuertosAnfitrion['lineas']) =>
  (numero: number): Linea => ({
    recibir: () => lineas.recibir(numero),
    escribir: bytes => lineas.escribir(numero, bytes),
    cerrar: () => lineas.cerrar(numero),
  })

/**
 * The addresses are a plain property, not a call, which is why they have to be there beforehand.
 */
const nubeRemota = (remota: PuertosAnfitrion['nube'], direcciones: DireccionesNube): PuertoNube => ({
  direcciones,
  async abrirCanal(url) {
    const canal = await remota.abrirCanal(url)
    return {
      recibir: () => remota.recibir(canal),
      enviar: texto => remota.enviar(canal, texto),
      cerrar: () => remota.cerrarCanal(canal),
    }
  },
  // The host starts the sign-in and `abrir` takes the user to its page; what that brings back
  // returns to the host under the same number. If `abrir` fails, the sign-in isn't finished.
  async entrarConGoogle(abrir) {
    const { numero, url } = await remota.empezarGoogle()
    return remota.terminarGoogle(numero, await abrir(url))
  },
})

function httpRemoto(remoto: PuertosAnfitrion['http']): Http {
  // Numbered here and not by the host, because a request may have to be cancelled before the host
  // has answered anything about it.
  let numeros = 0
  return {
    async pedir({ cancelar, ...solicitud }) {
      // A signal that is already aborted won't fire its event again, so the request would go out
      // and never be cancelled.
      if (cancelar?.aborted) throw fallaDeRed('cancelada')
      const numero = ++numeros
      // Just tells the host; `pedir` still settles by what the host answers.
      const alCancelar = () => void remoto.cancelar(numero)
      cancelar?.addEventListener('abort', alCancelar)
      try {
        return await remoto.pedir(numero, solicitud)
      } finally {
        // A signal may outlive its request or serve several, and a late abort must not cancel a
        // number that is done.
        cancelar?.removeEventListener('abort', alCancelar)
      }
    },
  }
}
