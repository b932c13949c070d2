import { leerCuentas, perfilDeCuenta } from './CuentasDelEquipo'
import { type IdentidadBloqueo, identidadDe } from './EstadoBloqueo'
import { leerUsuariosLocales } from './UsuariosLocales'

/** Everybody who opens this device with a PIN; whoever came in last stands first. */
export async function personasConPin(): Promise<IdentidadBloqueo[]> {
  const cuentas = (await leerCuentas()).filter(({ tienePin }) => tienePin)
  const vendedores = (await leerUsuariosLocales()).filter(({ activo }) => activo)
  return [
    ...cuentas.map(perfilDeCuenta),
    ...vendedores.map(({ id, usuario, rol }) => ({ idUsuario: id, usuario, rol })),
  ].map(identidadDe)
}
