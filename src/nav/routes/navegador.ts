import { compareStructural, makeAutoObservable, observableShallow, runInAction } from 'mobx'
import type { ReactNode } from 'react'
import { buscarOpcional } from '#registry'
import { type Consulta, Entrada, type TipoEmergente } from './Entrada'
import { type Destino, revisarGuardias } from './guardias'
import { buscarPagina, guardiasDe } from './lugares'
import { esRutaShell, leerRuta, rutaBase } from './rutas'
import { trasDibujo } from './trasDibujo'

interface OpcionesRuta {
  consulta?: Record<string, string>
  argumentos?: unknown
}

interface OpcionesAbrir extends OpcionesRuta {
  /** As from the home screen: a place that is a tab of the shell shows there, whatever is open. */
  enPestana?: boolean
}

/** For support: how somebody came to where they are. */
const registrarNavegacion = (mensaje: string) =>
  buscarOpcional('ConsolaSistema')?.logAtInfo({ fuente: 'Navegacion', mensaje })

/** The stack of pages, dialogs and sheets. What lies under the top one stays alive. */
class Navegador {
  pila: Entrada[] = []
  /** Half-done screens left in the background: alive, but nowhere in the stack. */
  apartadas: Entrada[] = []
  /** Called when somebody asks for a page that isn't theirs. */
  alNegar: (ruta: string) => void = () => {}

  constructor() {
    makeAutoObservable(
      this,
      // What holds somebody tells nobody when it ends: it is asked each time.
      { pila: observableShallow, apartadas: observableShallow, alNegar: false, retenido: false },
      { autoBind: true },
    )
  }

  get tope(): Entrada | undefined {
    return this.pila.at(-1)
  }

  /** The page on top, below any dialogs. */
  get pagina(): Entrada | undefined {
    return this.pila.findLast(entrada => entrada.esPagina)
  }

  /** The open sales shell. */
  get shell(): Entrada | undefined {
    return this.pila.findLast(entrada => entrada.esPagina && esRutaShell(entrada.nombre))
  }

  /** An answer is awaited that nobody may walk away from. */
  get retenido(): boolean {
    return this.pila.some(({ retiene }) => retiene?.())
  }

  /** Route and query of the page on top; empty before the first. */
  get rutaActual(): string {
    return this.pagina?.ruta ?? ''
  }

  get puedeRegresar(): boolean {
    return this.pila.length > 1
  }

  /** The step back that the user asks for: the open page may take care of it in its own way. */
  retroceder(): boolean {
    return this.tope?.alRegresar?.() || cerrarTope()
  }

  cerrarEntrada(entrada: Entrada, resultado?: unknown) {
    paso(() => this.retirar([entrada], resultado))
  }

  poner(entrada: Entrada) {
    this.pila.push(entrada)
  }

  retirar(entradas: readonly Entrada[], resultado?: unknown) {
    const quitadas = this.pila.filter(entrada => entradas.includes(entrada))
    this.pila = this.pila.filter(entrada => !quitadas.includes(entrada))
    for (const entrada of quitadas.reverse()) entrada.liberar(resultado)
  }

  apartar(entrada: Entrada) {
    this.pila = this.pila.filter(otra => otra !== entrada)
    this.apartadas.push(entrada)
  }

  /** Back on top of the stack; false when it was let go meanwhile. */
  recuperar(entrada: Entrada): boolean {
    if (!this.apartadas.includes(entrada)) return false
    this.apartadas = this.apartadas.filter(otra => otra !== entrada)
    this.pila.push(entrada)
    return true
  }

  soltarApartada(entrada: Entrada) {
    if (!this.apartadas.includes(entrada)) return
    this.apartadas = this.apartadas.filter(otra => otra !== entrada)
    entrada.liberar()
  }

  /** To the top of the stack, with the dialogs that are open over it. */
  subir(pagina: Entrada) {
    const encima = this.pila.slice(this.pila.indexOf(pagina) + 1)
    const siguiente = encima.findIndex(({ esPagina }) => esPagina)
    const suyas = [pagina, ...encima.slice(0, siguiente < 0 ? undefined : siguiente)]
    this.pila = [...this.pila.filter(entrada => !suyas.includes(entrada)), ...suyas]
  }

  retirarEncimaDe(entrada: Entrada) {
    this.retirar(this.pila.slice(this.pila.indexOf(entrada) + 1))
  }
}

export const navegador = new Navegador()

const cola: (() => void)[] = []
let enPaso = false

/**
 * Every change of the stack is one step. A step asked for by another one (a closing page closes the next) or by a
 * render runs right after it; steps keep their order and none is dropped.
 */
function paso(accion: () => void) {
  trasDibujo(() => {
    cola.push(accion)
    if (enPaso) return
    enPaso = true
    for (let siguiente = cola.shift(); siguiente; siguiente = cola.shift()) {
      try {
        runInAction(siguiente)
      } catch (error) {
        const mensaje = `Falló un paso de navegación: ${error}`
        buscarOpcional('ConsolaSistema')?.logError({ fuente: 'Navegacion', mensaje, traza: error })
      }
    }
    enPaso = false
  })
}

/** Runs at once, or right after the render or the navigation step under way. */
export const ejecutarTrasCuadro = (accion: () => void): void => paso(accion)

/**
 * Follows the guards to the page that really opens. Whoever asks for one that isn't his from an open page keeps that
 * page, with all that is half done on it, and nothing opens.
 */
function resolver(ruta: string, opciones: OpcionesRuta, limpiar = false): Destino | undefined {
  const pedida = leerRuta(ruta)
  let destino: Destino = {
    nombre: pedida.nombre || '/',
    consulta: opciones.consulta ?? pedida.consulta,
    argumentos: opciones.argumentos,
  }
  for (;;) {
    const desvio = revisarGuardias(guardiasDe(buscarPagina(destino.nombre)), destino)
    if (!desvio) return destino
    if (desvio.negada) {
      registrarNavegacion(`Sin permiso para ${destino.nombre}`)
      navegador.alNegar(destino.nombre)
      if (navegador.pagina && !limpiar) return
    }
    destino = { nombre: desvio.a, consulta: {}, argumentos: desvio.argumentos }
  }
}

function ponerPagina(destino: Destino): Entrada {
  const anterior = navegador.rutaActual
  const entrada = new Entrada({ tipo: 'pagina', ...destino })
  navegador.poner(entrada)
  registrarNavegacion(`Ruta: ${anterior || '(inicio)'} -> ${entrada.ruta}`)
  if (esRutaShell(destino.nombre)) buscarOpcional('EstadoPestanasVentas')?.reiniciar()
  return entrada
}

const esActual = (destino: Destino) => {
  const { pagina } = navegador
  return (
    pagina?.nombre === destino.nombre &&
    compareStructural(pagina.consulta, destino.consulta) &&
    compareStructural(pagina.argumentos, destino.argumentos)
  )
}

/** Opened a second time, what is half done would go on in both, and could be saved by each of them. */
function retomarAbierta({ nombre, consulta, argumentos }: Destino): Entrada | undefined {
  const abierta = navegador.pila.findLast(
    entrada =>
      entrada.alDejarPendiente &&
      entrada.esPagina &&
      entrada.nombre === nombre &&
      compareStructural(entrada.consulta, consulta) &&
      (argumentos === undefined || compareStructural(entrada.argumentos, argumentos)),
  )
  if (abierta) navegador.subir(abierta)
  return abierta
}

/** There is one sales shell, at the bottom of the stack: whoever opens it comes back to it. */
function volverAlShellAbierto({ nombre, consulta, argumentos }: Destino): boolean {
  const { shell } = navegador
  if (!shell || !esRutaShell(nombre)) return false
  navegador.retirarEncimaDe(shell)
  if (Object.keys(consulta).length > 0 || argumentos !== undefined) shell.fijarDestino(consulta, argumentos)
  buscarOpcional('EstadoPestanasVentas')?.aplicarTabDeConsulta()
  return true
}

/** One step whose outcome is what the page that it opens closes with. */
function pasoConResultado<R>(abrir: () => Entrada | undefined): Promise<R | undefined> {
  return new Promise(resolve => {
    paso(() => {
      let entrada: Entrada | undefined
      try {
        entrada = abrir()
      } finally {
        resolve(entrada?.resultado as Promise<R | undefined> | undefined)
      }
    })
  })
}

/** Whether a place shows as a tab. There is always one till: a second one on top of it would have tickets of its own. */
function irAPestana(ruta: string, enPestana = false): boolean {
  const pestanas = buscarOpcional('EstadoPestanasVentas')
  const tab = buscarPagina(ruta)?.tab ?? (rutaBase(ruta) === '/' ? 'inicio' : undefined)
  if (!pestanas || !tab || !(enPestana || (tab === 'crearVenta' && navegador.shell))) return false
  pestanas.irAPestanaShell(tab)
  return true
}

/**
 * Opens a page on top, or the tab that it is; the promise ends with what it closes with. The page already on top isn't opened
 * again with the same query and arguments.
 */
export function abrirRuta<R = unknown>(
  ruta: string,
  { enPestana, ...opciones }: OpcionesAbrir = {},
): Promise<R | undefined> {
  if (irAPestana(ruta, enPestana)) return Promise.resolve(undefined)
  return pasoConResultado(() => {
    const destino = resolver(ruta, opciones)
    if (!destino || esActual(destino)) return
    if (esRutaShell(destino.nombre)) buscarOpcional('ServicioPendientes')?.dejarEnSegundoPlano()
    if (volverAlShellAbierto(destino)) return
    while (navegador.tope?.tipo === 'hoja') navegador.retirar([navegador.tope])
    return retomarAbierta(destino) ?? ponerPagina(destino)
  })
}

/** The new page takes the place of the one on top. */
export function reemplazarRuta<R = unknown>(
  ruta: string,
  opciones: OpcionesRuta = {},
): Promise<R | undefined> {
  return pasoConResultado(() => {
    const destino = resolver(ruta, opciones)
    if (!destino || esActual(destino) || volverAlShellAbierto(destino)) return
    const { pila, pagina } = navegador
    const viejas = pagina ? pila.slice(pila.indexOf(pagina)) : []
    const entrada = ponerPagina(destino)
    navegador.retirar(viejas)
    return entrada
  })
}

/** The new page is all that stays. */
export function limpiarYAbrirRuta<R = unknown>(
  ruta: string,
  opciones: OpcionesRuta = {},
): Promise<R | undefined> {
  return pasoConResultado(() => {
    const destino = resolver(ruta, opciones, true)!
    const viejas = [...navegador.pila]
    const entrada = ponerPagina(destino)
    navegador.retirar(viejas)
    return entrada
  })
}

/** A dialog, sheet or full-screen modal as an entry of the stack; it draws itself and ends through `cerrar`. */
export function abrirEmergente<R = unknown>(
  dibujar: (cerrar: (resultado?: R) => void) => ReactNode,
  { tipo, nombre = tipo, argumentos }: { tipo: TipoEmergente; nombre?: string; argumentos?: unknown },
): Promise<R | undefined> {
  return pasoConResultado(() => {
    const entrada = new Entrada({ tipo, nombre, argumentos, dibujar: dibujar as Entrada['dibujar'] })
    navegador.poner(entrada)
    return entrada
  })
}

/** Closes the top page or dialog, once. False when only the first page is left. */
export function cerrarTope(resultado?: unknown): boolean {
  if (enPaso) registrarNavegacion('cerrarTope diferido: pop en curso')
  let cerrado: boolean | undefined
  paso(() => {
    cerrado = navegador.puedeRegresar
    if (cerrado) navegador.retirar([navegador.tope!], resultado)
    else registrarNavegacion('cerrarTope cancelado: no hay rutas para cerrar')
  })
  return cerrado ?? true
}

interface OpcionesRegreso {
  /** Where to go when there is nothing to go back to. */
  rutaAlterna?: string
  limpiar?: boolean
}

/** Of the small dialogs that only tell something. */
export const AVISO = 'aviso'

/**
 * One step back with a result for whoever opened the page, or to the given route. A notice that was just given stays:
 * the page under it closes.
 */
export function regresar(resultado?: unknown, { rutaAlterna = '', limpiar }: OpcionesRegreso = {}): void {
  paso(() => {
    const [debajo, tope] = navegador.pila.filter(({ nombre }) => nombre !== AVISO).slice(-2)
    if (debajo && tope) {
      registrarNavegacion('Regresar atrás exitoso')
      navegador.retirar([tope], resultado)
    } else if (!rutaAlterna.trim()) {
      registrarNavegacion('No se pudo regresar y no hay fallbackRoute')
    } else if (limpiar) {
      registrarNavegacion(`Sin ruta anterior: se limpia la pila y se abre ${rutaAlterna}`)
      void limpiarYAbrirRuta(rutaAlterna)
    } else {
      registrarNavegacion(`Sin ruta anterior: se reemplaza la actual por ${rutaAlterna}`)
      void reemplazarRuta(rutaAlterna)
    }
  })
}

/**
 * From a page that is done to that one: a step back where it lies underneath, else in its place. What came of it is its result there,
 * or its argument `hecho`.
 */
export function volverA(ruta: string, hecho?: unknown): void {
  const debajo = navegador.pila.filter(({ esPagina }) => esPagina).at(-2)
  if (debajo?.nombre === ruta) regresar(hecho)
  else void reemplazarRuta(ruta, { argumentos: hecho && { hecho } })
}

/** Closes all pages whose route is such a one, with the dialogs that are open over them, wherever they lie. */
export function cerrarPaginas(esDeEsas: (ruta: string) => boolean): void {
  paso(() => {
    let cierra = false
    const suyas = navegador.pila.filter(({ esPagina, nombre }) => {
      if (esPagina) cierra = esDeEsas(nombre)
      return cierra
    })
    navegador.retirar(suyas)
  })
}

/** Closes what is open above the sales shell; without a shell, everything above the first page. */
export function cerrarEncimaDelShell(): void {
  paso(() => {
    if (!navegador.puedeRegresar) return
    registrarNavegacion('Cerrando rutas encima del shell (dialog/fullscreen)')
    navegador.retirarEncimaDe(navegador.shell ?? navegador.pila[0]!)
  })
}

export type { Consulta, Entrada }
