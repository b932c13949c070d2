/*
 * Serves one page: it turns the messages that come over the page's channel into calls to the
 * host's ports, and sends results and notices back. The constructor builds what is the page's own
 * (its door, keys, cloud, servers and lines), then a flat table of callable functions, and
 * connects that table to the channel. Small query results travel in the answer itself, while large
 * ones are offered as downloads that the page fetches. The session remembers which databases and
 * requests are open, so that terminar can let go of them when the page leaves.
 */
import { Readable } from 'node:stream'
import { createBirpc } from 'birpc'
import { llaveSoporte } from '#data/access/llaveSoporte'
import { Porteria } from '#data/access/Porteria'
import type { FilaSql, ValorSql } from '#platform/BaseSqlite'
import type { Http } from '#platform/Http'
import { Canal } from '#platform/host/Canal'
import type { FuncionesAnfitrion, FuncionesPagina, PuertosAnfitrion } from '#platform/host/FuncionesAnfitrion'
import { empaquetarBloque } from '#platform/host/filasEnBloques'
import { desempaquetar, empaquetarMensaje, type Mensaje } from '#platform/host/mensajes'
import type { NubeNode } from '#platform/node/NubeNode'
import type { PuertoSerie } from '#platform/PuertoSerie'
import type { ServidorHttp } from '#platform/ServidorHttp'
import type { TipoRed } from '#platform/Sistema'
import type { Tcp } from '#platform/Tcp'
import type { FilasLeidas } from '#platform/thread/enBloques'
import { accesoDePagina } from './accesoDePagina'
import type { BasesEnHilo } from './BasesEnHilo'
import type { Descargas } from './Descargas'
import { LineasPagina } from './LineasPagina'
import { LlavesPagina } from './LlavesPagina'
import { NubePagina } from './NubePagina'
import type { PantallasCliente } from './PantallasCliente'
import { ServidoresPagina } from './ServidoresPagina'
import { secretosDePagina } from './secretosDePagina'

/** What all pages share; databases and requests belong to the page that opened them. */
export interface Recursos extends Pick<PuertosAnfitrion, 'archivos' | 'secretos' | 'maquina'> {
  bases: Pick<BasesEnHilo, 'llamar' | 'copiar' | 'duplicar'>
  http: Http
  tcp: Tcp
  serie: PuertoSerie
  nube: NubeNode
  servidorHttp: ServidorHttp
  descargas: Descargas
  pantallas: PantallasCliente
}

/** The methods of each port that a page may call; nothing else of these objects can be reached. */
const ofrecidos: { [P in keyof PuertosAnfitrion]: readonly (keyof PuertosAnfitrion[P])[] } = {
  acceso: [
    'cuentas',
    'vendedores',
    'probarPin',
    'entrarConPin',
    'entrarSinPin',
    'cerrar',
    'identificar',
    'pedirSesion',
    'instalar',
    'estaSinEstrenar',
    'descartar',
    'olvidarNegocio',
    'enlazar',
    'desenlazar',
    'renovar',
    'perder',
    'salir',
    'salirDelEquipo',
    'cambiarPin',
    'traerPin',
    'revisarPin',
    'solicitudRecuperacion',
    'recuperarPin',
    'renovarPermisos',
    'avalar',
    'agregarVendedor',
    'cambiarVendedor',
    'desbloquearEmpleado',
    'nuevoCodigo',
    'probarCodigo',
    'fijarPinJornada',
    'probarPinJornada',
  ],
  archivos: ['leer', 'leerTexto', 'guardar', 'agregar', 'listar', 'existe', 'mover', 'borrar'],
  secretos: ['leer', 'guardar', 'borrar'],
  bases: [
    'abrir',
    'consultar',
    'recorrer',
    'ejecutar',
    'transaccion',
    'cerrar',
    'listar',
    'mover',
    'borrar',
    'copias',
    'copiar',
    'recuperar',
    'duplicar',
    'reemplazar',
  ],
  http: ['pedir', 'cancelar'],
  tcp: ['conectar'],
  serie: ['listar', 'abrir'],
  lineas: ['recibir', 'escribir', 'cerrar'],
  nube: ['direcciones', 'abrirCanal', 'recibir', 'enviar', 'cerrarCanal', 'empezarGoogle', 'terminarGoogle'],
  servidorHttp: ['escuchar', 'siguiente', 'contestar', 'cerrar', 'direcciones'],
  maquina: ['impresoras', 'imprimirPdf', 'imprimirCrudo', 'tiposRed'],
  pantallaCliente: ['mostrar'],
}

/** So many blocks are ready before the page asks for them. */
const enCamino = { highWaterMark: 12 }

/**
 * Counted in letters of a single text value: one of 200,001 sends the rows by download, one of
 * exactly 200,000 doesn't.
 */
const letrasSinDescarga = 200_000

/** A few rows may hold as much as thousands. */
const sonLargas = (filas: readonly FilaSql[]) =>
  filas.some(fila =>
    Object.values(fila).some(valor => typeof valor === 'string' && valor.length > letrasSinDescarga),
  )

/** One page and what it holds open, over as many sockets as it takes. */
export class SesionPagina {
  /**
   * The way in and out for this page's messages; whoever holds the sockets works with the session
   * through it.
   */
  readonly canal: Canal
  private pagina
  /** Their files, by the number of each. */
  private basesAbiertas = new Map<number, string>()
  /**
   * By the number that the page chose for its request, each for as long as the request runs.
   */
  private solicitudes = new Map<number, AbortController>()
  private lineas = new LineasPagina()
  private nube: NubePagina
  private porteria: Porteria
  private llaves: LlavesPagina
  private servidores: ServidoresPagina

  constructor(private recursos: Recursos) {
    this.porteria = new Porteria(recursos, { llaveSoporte, estricta: true })
    this.llaves = new LlavesPagina(recursos.nube.direcciones, this.porteria)
    this.nube = new NubePagina(recursos.nube, this.llaves)
    this.servidores = new ServidoresPagina(recursos.servidorHttp, this.porteria)
    // The channel wants its receiver now, but the real one exists only when createBirpc calls "on"
    // further down. Until then messages go to a function that does nothing.
    let recibir: (mensaje: Mensaje) => void = () => {}
    this.canal = new Canal(datos => recibir(desempaquetar(datos) as Mensaje))
    const funciones = this.funciones()
    // The timeout is off because some calls rightly stay open for long: servidorHttp.siguiente,
    // for one, waits until somebody sends a request.
    this.pagina = createBirpc<FuncionesPagina, FuncionesAnfitrion>(funciones, {
      post: mensaje => this.canal.enviar(empaquetarMensaje(mensaje)),
      on: fn => {
        recibir = fn
      },
      // Only the table's own keys count. A name that every object inherits, such as "toString",
      // finds no function.
      resolver: (nombre, funcion) => (Object.hasOwn(funciones, nombre) ? funcion : undefined),
      eventNames: ['cambioRed', 'baseDanada'],
      timeout: -1,
    })
  }

  avisarRed(tipos: readonly TipoRed[]) {
    // Nobody waits for the page to have heard this; the host goes on.
    void this.pagina.cambioRed(tipos)
  }

  avisarDano(archivo: string) {
    void this.pagina.baseDanada(archivo)
  }

  /** What the page asked for before it left is still done: calls to one database keep their order. */
  async terminar() {
    // Comes first: abrir looks at $closed after its wait, and a database that opens from now on is
    // released there, as the list below no longer gets to see it.
    this.pagina.$close()
    for (const solicitud of this.solicitudes.values()) solicitud.abort()
    void this.nube.terminar()
    this.recursos.pantallas.descansar()
    await Promise.all([
      this.lineas.terminar(),
      this.servidores.terminar(),
      ...[...this.basesAbiertas.keys()].map(base => this.recursos.bases.llamar('soltar', base)),
    ])
  }

  /**
   * Makes one flat table out of all ports, with keys such as "bases.abrir". What is spread from
   * the shared resources is replaced below wherever the page must get a version of its own.
   */
  private funciones(): FuncionesAnfitrion {
    const { lineas } = this
    const { tcp, serie } = this.recursos
    const puertos: PuertosAnfitrion = {
      ...this.recursos,
      acceso: accesoDePagina(this.porteria, this.llaves),
      secretos: secretosDePagina(this.recursos.secretos),
      bases: this.bases(),
      http: this.http(),
      lineas,
      tcp: { conectar: (...destino) => lineas.abrir(tcp.conectar(...destino)) },
      serie: {
        listar: () => serie.listar(),
        abrir: (puerto, ajustes) => lineas.abrir(serie.abrir(puerto, ajustes)),
      },
      nube: this.nube,
      servidorHttp: this.servidores,
      pantallaCliente: this.recursos.pantallas,
    }
    const funciones: Record<string, unknown> = {}
    // Goes by the list of what is offered and not by the objects, so a new method of a port stays
    // out of reach until it is named there.
    for (const [nombre, metodos] of Object.entries(ofrecidos)) {
      const puerto = puertos[nombre as keyof PuertosAnfitrion] as unknown as Record<
        string,
        (...a: unknown[]) => unknown
      >
      // Bound, since the function is called without its object. A listed name that the port lacks
      // fails here, when the session starts, and not at the page's first call.
      for (const metodo of metodos) funciones[`${nombre}.${metodo}`] = puerto[metodo]!.bind(puerto)
    }
    return funciones as unknown as FuncionesAnfitrion
  }

  private bases(): PuertosAnfitrion['bases'] {
    const { bases, descargas } = this.recursos
    // Lets through only numbers that this page has opened itself. The databases behind them are
    // shared by all pages, so a number that belongs to another page, or one already closed, is
    // refused.
    const propia = (base: number) => {
      if (!this.basesAbiertas.has(base)) throw new Error('La base de datos está cerrada')
      return base
    }
    return {
      listar: () => bases.llamar('listar'),
      mover: (origen, destino) => bases.llamar('mover', origen, destino),
      borrar: archivo => bases.llamar('borrar', archivo),
      copias: archivo => bases.llamar('copias', archivo),
      copiar: archivo => bases.copiar(archivo),
      duplicar: (origen, destino) => bases.duplicar(origen, destino),
      reemplazar: (origen, destino) => bases.llamar('reemplazar', origen, destino),
      recuperar: archivo => bases.llamar('recuperar', archivo),
      abrir: async (archivo, esquema) => {
        // The number is noted only after this wait, so calls with it are refused until the opening
        // is done.
        const base = await bases.llamar('abrir', archivo, esquema)
        // The page may have left meanwhile.
        if (this.pagina.$closed) await bases.llamar('soltar', base)
        else this.basesAbiertas.set(base, archivo)
        return base
      },
      cerrar: async base => {
        // Delete says whether the number was there, so a second closing does nothing, and terminar
        // doesn't release what is closed already.
        if (this.basesAbiertas.delete(base)) await bases.llamar('cerrar', base)
      },
      // Async, so that the error thrown by propia reaches the caller as a rejected promise, like
      // any failure of the database.
      ejecutar: async (base, sql, args) => bases.llamar('ejecutar', propia(base), sql, args),
      transaccion: async (base, pasos) => bases.llamar('transaccion', propia(base), pasos),
      // With aparte the query goes by file name instead of by the open database; propia still
      // checks first that the page has that file open.
      consultar: async (base, sql, args, aparte) =>
        this.entregar(
          aparte
            ? bases.llamar('iterarAparte', this.basesAbiertas.get(propia(base))!, sql, args)
            : bases.llamar('iterar', propia(base), sql, args),
        ),
      // The check is passed on as a function and made again before each batch, so a reading that
      // goes on after cerrar ends with an error.
      recorrer: async (base, ...consulta) =>
        descargas.ofrecer(
          Readable.from(
            this.lotes(() => propia(base), ...consulta),
            enCamino,
          ),
        ),
    }
  }

  private async entregar(leidas: Promise<FilasLeidas>) {
    // Three short rows and no blocks go back as they are. As soon as there is one block, or one
    // very long text, everything becomes a download: the blocks first, then the remaining rows
    // packed as the last block, which keeps their order.
    const { bloques, resto } = await leidas
    if (!bloques.length && !sonLargas(resto)) return resto
    return this.recursos.descargas.ofrecer(Readable.from([...bloques, empaquetarBloque(resto)]))
  }

  /** Reads on as the page takes it. */
  private async *lotes(base: () => number, sql: string, desde: ValorSql, args: readonly ValorSql[] = []) {
    // Each round asks from the key where the last one ended. The limit is undefined and not a
    // falsy value, so keys such as 0 or an empty text don't end the reading.
    for (let clave: ValorSql | undefined = desde; clave !== undefined; ) {
      const leidas: FilasLeidas = await this.recursos.bases.llamar('lote', base(), sql, clave, args)
      const { bloques, resto } = leidas
      yield* bloques
      if (resto.length) yield empaquetarBloque(resto)
      // If the remaining rows end with the keys 41 and 42, the next batch starts from 42. Without
      // remaining rows there is no key, and the loop ends.
      clave = resto.at(-1)?.clave
    }
  }

  private http(): PuertosAnfitrion['http'] {
    return {
      pedir: async (numero, solicitud) => {
        const control = new AbortController()
        this.solicitudes.set(numero, control)
        try {
          const cancelar = control.signal
          // The signal is added to whatever request the keys let through, so cancelling reaches
          // the one that really goes out.
          return await this.llaves.pedir(solicitud, una => this.recursos.http.pedir({ ...una, cancelar }))
        } finally {
          // Also after a failure or a cancelling; a late cancelar then finds nothing and does
          // nothing.
          this.solicitudes.delete(numero)
        }
      },
      cancelar: async numero => this.solicitudes.get(numero)?.abort(),
    }
  }
}
