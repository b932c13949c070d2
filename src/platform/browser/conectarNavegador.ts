import { basesRemotas } from '../basesRemotas'
import { Emisor } from '../Emisor'
import { bluetoothNavegador } from '../host/bluetoothNavegador'
import type { Maquina } from '../host/FuncionesAnfitrion'
import { PermisosNavegador } from '../host/PermisosNavegador'
import { SistemaNavegador } from '../host/SistemaNavegador'
import { ubicacionNavegador } from '../host/ubicacionNavegador'
import { vidaPagina } from '../host/vidaPagina'
import type { Plataforma } from '../Plataforma'
import { PreferenciasSqlite } from '../PreferenciasSqlite'
import type { Oyente, Red, TipoRed } from '../Sistema'
import { ActualizacionesNavegador } from './ActualizacionesNavegador'
import { ArchivosNavegador } from './ArchivosNavegador'
import { BasesNavegador } from './BasesNavegador'
import { HttpNavegador } from './HttpNavegador'
import type { EstadoBases } from './hilo'
import { llavesNavegador } from './LlavesNavegador'
import { NotificacionesTrabajador } from './NotificacionesTrabajador'
import { leerNube, type NubeNavegador } from './NubeNavegador'
import { notaNavegador } from './notaNavegador'
import { SecretosNavegador } from './SecretosNavegador'

const SIN_IMPRESORA = 'Este equipo no imprime por sí solo. Guarda o comparte el documento.'
const SIN_APARATOS =
  'Desde un navegador no se llega a los aparatos de la red. Usa Tiendora en una computadora.'

/** What only a program on the machine itself could do. */
const sinMaquina: Maquina = {
  // An empty list and a result with its reason, rather than errors: callers can show `motivo` to
  // the user.
  impresoras: async () => [],
  imprimirPdf: async () => ({ impreso: false, motivo: SIN_IMPRESORA }),
  imprimirCrudo: async () => ({ impreso: false, motivo: SIN_IMPRESORA }),
  tiposRed: async () => tiposRed(),
}

const sinAparatos = () => Promise.reject(new Error(SIN_APARATOS))

interface Opciones {
  /** The user wants to work in this window, whichever has the databases now. */
  tomar: boolean
  alCambiar: (estado: EstadoBases) => void
}

/** All that the program needs, from the browser alone. Ends when this window has the databases. */
export async function conectarNavegador(hilo: Worker, { tomar, alCambiar }: Opciones): Promise<Plataforma> {
  // Shared between `basesRemotas`, which receives the set, and `alDanarse`, which tells everyone
  // in it when a file is damaged.
  const danos = new Set<Oyente<string>>()
  const [nube, preferencias, bases] = await new Promise<
    [NubeNavegador, PreferenciasSqlite, ReturnType<typeof basesRemotas>]
  >((cumplir, rechazar) => {
    // `rechazar` serves as the failure callback, so it counts only during the start: once the
    // promise is settled, a later call to it does nothing.
    const remotas = new BasesNavegador(hilo, tomar, alCambiar, rechazar)
    remotas.alDanarse = archivo => {
      for (const oyente of danos) oyente(archivo)
    }
    const bases = basesRemotas(remotas.puerto, danos)
    // While another window has the databases, the worker holds the calls that wait for them. The
    // start then stays pending and `alCambiar` hears `ocupada`.
    Promise.all([leerNube(), PreferenciasSqlite.abrir(bases), bases]).then(cumplir, rechazar)
  })
  return {
    bases,
    preferencias,
    secretos: new SecretosNavegador(llavesNavegador),
    llaves: llavesNavegador,
    archivos: new ArchivosNavegador(),
    http: new HttpNavegador(),
    tcp: { conectar: sinAparatos },
    serie: { listar: async () => [], abrir: sinAparatos },
    ble: bluetoothNavegador(),
    nube,
    red: redNavegador(),
    sinRedLocal: true,
    equipo: tipoEquipo(),
    vida: vidaPagina(),
    sistema: new SistemaNavegador(sinMaquina),
    permisos: new PermisosNavegador(tipoEquipo() !== 'WEB'),
    ubicacion: ubicacionNavegador,
    notificaciones: new NotificacionesTrabajador(),
    nota: notaNavegador,
    instalarAntes: Reflect.get(navigator, 'standalone') === false,
    // Asks the browser to keep the data only where it doesn't do so already.
    conservarDatos: async () => (await navigator.storage.persisted()) || navigator.storage.persist(),
    actualizaciones: new ActualizacionesNavegador(),
  }
}

/**
 * In CSS pixels, for the shorter side of the screen.
 */
const LADO_DE_TABLET = 600

/**
 * The shorter side doesn't depend on how the device is held: 390 by 844 gives `MOVIL` either way,
 * and 820 by 1180 gives `TABLET`. Without a coarse main pointer, size doesn't matter.
 */
function tipoEquipo() {
  if (!matchMedia('(pointer: coarse)').matches) return 'WEB'
  return Math.min(screen.width, screen.height) < LADO_DE_TABLET ? 'MOVIL' : 'TABLET'
}

/** A browser says whether there is a network, and seldom which. */
function tiposRed(): TipoRed[] {
  // Only a connection that calls itself cellular counts as `movil`. A cable, or a browser that
  // doesn't tell, comes out as `wifi`.
  if (!navigator.onLine) return ['ninguna']
  const { connection } = navigator as { connection?: { type?: string } }
  return [connection?.type === 'cellular' ? 'movil' : 'wifi']
}

function redNavegador(): Red {
  const red = new Emisor<readonly TipoRed[]>(tiposRed())
  const mirar = () => red.cambiar(tiposRed())
  for (const suceso of ['online', 'offline']) window.addEventListener(suceso, mirar)
  return {
    // A getter, so that whoever keeps this object reads the present value and not that of the
    // start.
    get tipos() {
      return red.valor
    },
    alCambiar: red.alCambiar,
  }
}
