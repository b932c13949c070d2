import type { EstadoPermiso, Permiso, PermisosDispositivo } from '../PermisosDispositivo'

/** A device whose user answers what the test put in; until then it grants all there is. */
export class PermisosDePrueba implements PermisosDispositivo {
  estados: { [P in Permiso]?: EstadoPermiso } = {}
  /** What the user answers when asked; granted where missing. */
  respuestas: { [P in Permiso]?: EstadoPermiso } = {}
  pedidos: Permiso[] = []
  ajustesAbiertos = 0

  async estado(permiso: Permiso) {
    return this.estados[permiso] ?? 'concedido'
  }

  async pedir(permiso: Permiso) {
    this.pedidos.push(permiso)
    this.estados[permiso] = this.respuestas[permiso]
    return this.estado(permiso)
  }

  async abrirAjustes() {
    this.ajustesAbiertos += 1
    return true
  }
}
