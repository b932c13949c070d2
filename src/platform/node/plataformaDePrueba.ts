/*
 * Builds a whole platform for tests: databases, files and secrets work on a real folder, while
 * things like the serial port, permissions and location are played by objects the test controls.
 * Network and life cycle start as wifi and resumed, and change when the test says so. The default
 * folder is made under the system's temporary one, which `carpetaTemporal` can redirect and
 * remove.
 */
import fs from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { Emisor } from '../Emisor'
import type { Plataforma } from '../Plataforma'
import { PreferenciasSqlite } from '../PreferenciasSqlite'
import type { CicloVida, EstadoVida, Red, TipoRed } from '../Sistema'
import { ArchivosNode } from './ArchivosNode'
import { carpetasDeDatos } from './carpetasDeDatos'
import { HttpNode } from './HttpNode'
import { NotificacionesDePrueba } from './NotificacionesDePrueba'
import { NubeNode } from './NubeNode'
import { PermisosDePrueba } from './PermisosDePrueba'
import { SecretosNode } from './SecretosNode'
import { SerieDePrueba } from './SerieDePrueba'
import { ServidorHttpNode } from './ServidorHttpNode'
import { SistemaDePrueba } from './SistemaDePrueba'
import { BasesNode } from './sqlite/BasesNode'
import { MotorSqlite } from './sqlite/MotorSqlite'
import { TcpNode } from './TcpNode'
import { UbicacionDePrueba } from './UbicacionDePrueba'

export interface PlataformaDePrueba extends Plataforma {
  red: Red & { cambiar(tipos: TipoRed[]): void }
  vida: CicloVida & { cambiar(estado: EstadoVida): void }
  sistema: SistemaDePrueba
  serie: SerieDePrueba
  permisos: PermisosDePrueba
  ubicacion: UbicacionDePrueba
  notificaciones: NotificacionesDePrueba
  nube: NubeNode
  servidorHttp: ServidorHttpNode
  /** The data folder; give it to a second `plataformaDePrueba` to test what a restart finds. */
  carpeta: string
  /** Only needed before a restart on the same folder. */
  cerrar(): Promise<void>
}

/** The real ports in one process. Without a folder each call starts from empty data, removed when the tests end. */
export async function plataformaDePrueba(
  carpeta = fs.mkdtempSync(path.join(os.tmpdir(), 'datos-')),
  urlNube = '',
): Promise<PlataformaDePrueba> {
  // The same folder gives the same three paths, which is how a second platform finds what the
  // first one left.
  const { bases: carpetaBases, archivos, secretos } = carpetasDeDatos(carpeta)
  const motor = new MotorSqlite(carpetaBases, { durable: false })
  const bases = new BasesNode(motor)
  // Preferences are kept through the database port, so it has to exist before them.
  const preferencias = await PreferenciasSqlite.abrir(bases)
  const http = new HttpNode()
  const red = new Emisor<readonly TipoRed[]>(['wifi'])
  const vida = new Emisor<EstadoVida>('resumed')
  return {
    bases,
    preferencias,
    archivos: new ArchivosNode(archivos),
    secretos: new SecretosNode(secretos),
    http,
    tcp: new TcpNode(),
    serie: new SerieDePrueba(),
    nube: new NubeNode(urlNube, {}),
    servidorHttp: new ServidorHttpNode(),
    red: {
      // A getter, since a plain property would keep the first value after a change. In here `red`
      // is the emitter above, not the property being built.
      get tipos() {
        return red.valor
      },
      alCambiar: red.alCambiar,
      cambiar: tipos => red.cambiar(tipos),
    },
    vida: {
      get estado() {
        return vida.valor
      },
      alCambiar: vida.alCambiar,
      cambiar: estado => vida.cambiar(estado),
    },
    sistema: new SistemaDePrueba(),
    permisos: new PermisosDePrueba(),
    ubicacion: new UbicacionDePrueba(),
    notificaciones: new NotificacionesDePrueba(),
    carpeta,
    // The reverse of the way it was built: preferences let go first, while the engine under them
    // is still open.
    cerrar: async () => {
      await preferencias.cerrar()
      motor.cerrarTodo()
      http.cerrar()
    },
  }
}
