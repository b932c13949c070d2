import type { EstadoPermiso, Permiso, PermisosDispositivo } from '../PermisosDispositivo'

const ESTADOS: Record<string, EstadoPermiso> = {
  granted: 'concedido',
  denied: 'bloqueado',
  prompt: 'negado',
  default: 'negado',
}
const leerEstado = (estado: string): EstadoPermiso => ESTADOS[estado] ?? 'negado'

/** Not every browser knows every name: then only asking tells. */
const consultar = async (name: PermissionName) =>
  navigator.permissions.query({ name }).then(
    ({ state }) => leerEstado(state),
    () => 'negado' as const,
  )

interface Consulta {
  estado: () => Promise<EstadoPermiso>
  pedir: () => Promise<unknown>
}

/** All that a page can be refused. It has no calendar or alarms, and does nothing once it is closed. */
const CONSULTAS: { readonly [P in Permiso]?: Consulta } = {
  notificaciones: {
    estado: async () =>
      typeof Notification === 'undefined' ? 'concedido' : leerEstado(Notification.permission),
    pedir: () => Notification.requestPermission(),
  },
  camara: {
    estado: () => consultar('camera' as PermissionName),
    pedir: async () => {
      const camara = await navigator.mediaDevices.getUserMedia({ video: true })
      for (const pista of camara.getTracks()) pista.stop()
    },
  },
  ubicacion: {
    estado: () => consultar('geolocation'),
    pedir: () =>
      new Promise((cumplir, rechazar) => navigator.geolocation.getCurrentPosition(cumplir, rechazar)),
  },
}

/** The questions of a browser. */
export class PermisosNavegador implements PermisosDispositivo {
  /** `seMueve`: it goes along with people. Of a computer nobody asks where it is all day. */
  constructor(private seMueve = false) {}

  async estado(permiso: Permiso) {
    return (await this.consulta(permiso)?.estado()) ?? 'concedido'
  }

  async pedir(permiso: Permiso) {
    // A refusal is no failure: the state tells.
    await this.consulta(permiso)
      ?.pedir()
      .catch(() => {})
    return this.estado(permiso)
  }

  /** No page is told anything once it is closed: all the time means while it is open. */
  private consulta(permiso: Permiso): Consulta | undefined {
    return CONSULTAS[permiso === 'ubicacionSiempre' && this.seMueve ? 'ubicacion' : permiso]
  }

  async abrirAjustes() {
    return false
  }
}
