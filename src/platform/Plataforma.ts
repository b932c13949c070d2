import type { Acceso } from './Acceso'
import type { Actualizaciones } from './Actualizaciones'
import type { AlmacenClaveValor } from './AlmacenClaveValor'
import type { AlmacenSecretos, LlavesEquipo } from './AlmacenSecretos'
import type { Archivos } from './Archivos'
import type { BaseSqlite } from './BaseSqlite'
import type { BluetoothLe } from './BluetoothLe'
import type { Http } from './Http'
import type { Notificaciones } from './Notificaciones'
import type { PantallaCliente } from './PantallaCliente'
import type { PermisosDispositivo } from './PermisosDispositivo'
import type { PuertoNube } from './PuertoNube'
import type { PuertoSerie } from './PuertoSerie'
import type { ServidorHttp } from './ServidorHttp'
import type { CicloVida, Red, Sistema } from './Sistema'
import type { Tcp } from './Tcp'
import type { Ubicacion } from './Ubicacion'

/** Everything that the program asks of the machine it runs on. */
export interface Plataforma {
  bases: BaseSqlite
  preferencias: AlmacenClaveValor
  secretos: AlmacenSecretos
  /** Only where a host keeps who may come in; else the page does it itself. */
  acceso?: Acceso
  /** Where they are missing, a key is a secret like any other. */
  llaves?: LlavesEquipo
  archivos: Archivos
  http: Http
  tcp: Tcp
  serie: PuertoSerie
  /** Only where the browser has it. */
  ble?: BluetoothLe
  nube: PuertoNube
  /** Only where a second window can listen. */
  pantallaCliente?: PantallaCliente
  /** Only where others of the network can reach this machine. */
  servidorHttp?: ServidorHttp
  red: Red
  /** Other machines of the shop's network are out of reach, as for any page from the internet. */
  sinRedLocal?: true
  /** What the program runs on where that isn't one of the shop's computers. */
  equipo?: 'MOVIL' | 'TABLET' | 'WEB'
  vida: CicloVida
  sistema: Sistema
  permisos: PermisosDispositivo
  ubicacion: Ubicacion
  notificaciones: Notificaciones
  /** An iPhone's browser: what is kept in it isn't in the installed program, which begins anew. */
  instalarAntes?: boolean
  /** A short note that stays where a browser deletes everything else that a page keeps. */
  nota?: { leer(): string | undefined; guardar(texto: string): void }
  /** Asks a browser never to throw the data away by itself; false while it may. */
  conservarDatos?(): Promise<boolean>
  /** Only where the program sees to its own new versions. */
  actualizaciones?: Actualizaciones
}

let enUso: Plataforma | undefined

export function instalarPlataforma(plataforma: Plataforma): void {
  enUso = plataforma
}

export function plataforma(): Plataforma {
  if (!enUso) throw new Error('The platform is not installed yet')
  return enUso
}
