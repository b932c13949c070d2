import { ADMINISTRADOR } from '#data/access/reglasVendedor'
import { leerCuentas } from '#data/session/CuentasDelEquipo'
import { leerUsuariosLocales } from '#data/session/UsuariosLocales'
import { perfilDeJson } from '#nav/access/PerfilAcceso'
import { tienePermiso } from '#nav/access/permisos'
import { facultadDeClave } from './facultades'

/** Somebody who can agree where he stands: he opens this till with a PIN. */
export interface QuienAutoriza {
  /** The name that his PIN belongs to. */
  readonly usuario: string
  readonly nombre: string
}

/** Who holds this right and has a PIN here. To lower a price, to give credit and to change a cost others only may ask. */
export async function quienesAutorizan(clave: string): Promise<QuienAutoriza[]> {
  const [cuentas, vendedores] = await Promise.all([
    leerCuentas().catch(() => []),
    leerUsuariosLocales().catch(() => []),
  ])
  const personas = [
    ...cuentas
      .filter(({ tienePin }) => tienePin)
      .map(({ correo, nombre, rol, permisos }) => ({
        usuario: correo || ADMINISTRADOR,
        nombre: nombre || correo || 'Dueño',
        perfil: perfilDeJson({ rol, permisos: permisos.split(/\s+/) }),
      })),
    ...vendedores
      .filter(({ activo }) => activo)
      .map(({ usuario, rol }) => ({ usuario, nombre: usuario, perfil: perfilDeJson({ rol }) })),
  ]
  return personas.filter(({ perfil }) =>
    facultadDeClave(clave) ? perfil.rol === 'ADMINISTRADOR' : tienePermiso(clave, perfil),
  )
}
