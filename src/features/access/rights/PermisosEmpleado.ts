import { clavePermisos } from '#data/access/quienDecide'
import { leerLista, leerTexto } from '#data/database/valores'
import { RegistrosNube } from '#data/records/RegistrosNube'
import type { Registro } from '#data/sync/Coleccion'
import { idFilaUnica } from '#data/sync/filasUnicas'
import { tienePermiso } from '#nav/access/permisos'
import { leerClaimsJwt } from '#platform/leerClaimsJwt'
import { buscar, obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaPermisosEmpleado: ListaPermisosEmpleado
  }
}

const TIPO = 'permisos_empleado'

/** What the owner lets one employee do; it travels to all devices of the business. */
export interface PermisosEmpleado extends Registro {
  /** As the account server knows him. */
  readonly idEmpleado: string
  /** Permission keys; they replace those of the role. None: the role's hold. */
  readonly permisos: readonly string[]
}

/** As the account server knows whoever is signed in with an account. */
function idPropio(): string | undefined {
  const { token, cuentaPropia } = buscar('EstadoSesion')
  return token && cuentaPropia ? leerTexto(leerClaimsJwt(token)?.sub) : undefined
}

class ListaPermisosEmpleado extends RegistrosNube<PermisosEmpleado> {
  constructor() {
    super({
      tabla: 'configuracion',
      tipo: TIPO,
      titulo: 'Permisos de empleado',
      nombre: () => '',
      // An entry with its own id in its key can be written by everybody who works here.
      es: ({ id, clave, id_empleado }) =>
        leerTexto(clave) === clavePermisos(leerTexto(id_empleado)) && id !== id_empleado,
      leer: ({ id, id_empleado, permisos }) => ({
        idUuid: leerTexto(id),
        idEmpleado: leerTexto(id_empleado),
        permisos: leerLista(permisos).map(String),
      }),
      escribir: ({ idEmpleado, permisos }) => ({
        clave: clavePermisos(idEmpleado),
        id_empleado: idEmpleado,
        permisos,
      }),
      claves: { empleado: ({ idEmpleado }) => [idEmpleado] },
    })
  }

  clavesDe(idEmpleado: string): readonly string[] {
    return this.por('empleado', idEmpleado)[0]?.permisos ?? []
  }

  /** Nobody grants himself anything: those who run the shop have every right as it is. */
  async conceder(idEmpleado: string, permisos: readonly string[]): Promise<void> {
    if (!tienePermiso('acc.usuarios.admin') || idEmpleado === idPropio())
      throw new Error('Los permisos de un empleado los da quien administra el negocio')
    const idUuid = idFilaUnica(buscar('BaseLocal').claveEmpresa ?? '', clavePermisos(idEmpleado))
    await this.guardar({ idUuid, idEmpleado, permisos: [...permisos].sort() })
  }

  /** Of whoever is signed in with an account; nothing while that isn't known. */
  get propios(): readonly string[] | undefined {
    const id = idPropio()
    return id !== undefined && this.cargada ? this.clavesDe(id) : undefined
  }
}

export const permisosDeEmpleados = () => obtener('ListaPermisosEmpleado', () => new ListaPermisosEmpleado())
