import { acceso } from '#data/access/acceso'
import { mismaClaveEmpresa } from '#data/database/archivosBase'
import { idNumericoFila } from '#data/database/ids'
import type { CuentaDelEquipo } from '#platform/Acceso'
import { buscar } from '#registry'
import { DUENO, type PerfilUsuario } from './EstadoSesion'

/** Of the business that this device works for; whoever came in last stands first. */
export async function leerCuentas(): Promise<CuentaDelEquipo[]> {
  const { cuentaLigada } = buscar('EstadoAcceso')
  return (await acceso().cuentas()).filter(({ idTenant }) => mismaClaveEmpresa(idTenant, cuentaLigada))
}

/** Whether this device opens with a PIN is asked often, and before anything else can be read. */
export async function anotarSiHayPin(): Promise<void> {
  const tieneClaveLocal = (await leerCuentas()).some(({ tienePin }) => tienePin)
  const estado = buscar('EstadoAcceso')
  if (estado.tieneClaveLocal !== tieneClaveLocal) await estado.fijar({ tieneClaveLocal })
}

/** What is noted about this device may be lost; its people tell as well whose it is, and that it opens with a PIN. */
export async function reponerAcceso(): Promise<void> {
  const estado = buscar('EstadoAcceso')
  const negocio = (await acceso().cuentas()).find(({ idTenant }) => idTenant !== '')?.idTenant
  if (negocio && !estado.cuentaLigada)
    await estado.fijar({ cuentaLigada: negocio, ultimoTenantLocal: negocio })
  if (!estado.tieneClaveLocal) await anotarSiHayPin()
}

export const perfilDeCuenta = (cuenta: CuentaDelEquipo): PerfilUsuario => {
  const { correo, idCuenta, idTenant, nombre, rol } = cuenta
  if (!correo) return DUENO
  const idUsuario = idNumericoFila(idCuenta || idTenant)
  return {
    idUsuario,
    idCuenta: idCuenta || undefined,
    usuario: correo,
    nombreCompleto: nombre || undefined,
    email: correo,
    rol,
  }
}
