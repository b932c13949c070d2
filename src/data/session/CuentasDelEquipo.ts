import { mismaClaveEmpresa } from '#data/database/archivosBase'
import { idNumericoFila } from '#data/database/ids'
import { leerJson, leerObjetos, leerTexto } from '#data/database/valores'
import { guardarSeguro, leerSeguro } from '#data/secure/colaSegura'
import { crearTurno } from '#platform/crearTurno'
import { buscar } from '#registry'
import { DUENO, type PerfilUsuario } from './EstadoSesion'

const CLAVE = 'cuentas_equipo_v1'

/**
 * Somebody who has signed in on this device, or its owner who has no account. Each has a PIN and a session of his own,
 * so that at one till they take turns without internet.
 */
export interface CuentaDelEquipo {
  /** His e-mail in small letters; empty for an owner without an account. */
  readonly correo: string
  /** The business whose data he works with; empty: those of no account. */
  readonly idTenant: string
  /** As the login server knows him. */
  readonly idCuenta: string
  readonly nombre: string
  /** This program's own name of the role. */
  readonly rol: string
  /** The keys that the owner has granted, parted by blanks; none: those of the role. */
  readonly permisos: string
  /** Digest of his PIN; empty while he has none. */
  readonly pin: string
  /** Chosen here, while the account couldn't be told. */
  readonly pinPorSubir: boolean
  /** His session with the cloud; empty once it has ended. */
  readonly token: string
  readonly refresh: string
  /** Where that business's data live, when not at the usual place. */
  readonly urlApi: string
}

type Quien = Pick<CuentaDelEquipo, 'correo' | 'idTenant'>

const TEXTOS = [
  'correo',
  'idTenant',
  'idCuenta',
  'nombre',
  'rol',
  'permisos',
  'pin',
  'token',
  'refresh',
  'urlApi',
] as const

const leerCuenta = (guardada: Record<string, unknown>) =>
  ({
    ...Object.fromEntries(TEXTOS.map(campo => [campo, leerTexto(guardada[campo])])),
    pinPorSubir: guardada.pinPorSubir === true,
  }) as CuentaDelEquipo

export const esLaMisma = (a: Quien, b: Quien) =>
  a.correo === b.correo && mismaClaveEmpresa(a.idTenant, b.idTenant)

const enTurno = crearTurno()

const leerTodas = async () => leerObjetos(leerJson(await leerSeguro(CLAVE))).map(leerCuenta)

/** Of the business that this device works for; whoever came in last stands first. */
export async function leerCuentas(): Promise<CuentaDelEquipo[]> {
  const { cuentaLigada } = buscar('EstadoAcceso')
  return (await leerTodas()).filter(({ idTenant }) => mismaClaveEmpresa(idTenant, cuentaLigada))
}

async function guardarTodas(cuentas: readonly CuentaDelEquipo[]) {
  await guardarSeguro(CLAVE, JSON.stringify(cuentas))
  await anotarSiHayPin()
}

/** Whether this device opens with a PIN is asked often, and before anything else can be read. */
export async function anotarSiHayPin(): Promise<void> {
  const tieneClaveLocal = (await leerCuentas()).some(({ pin }) => pin !== '')
  const acceso = buscar('EstadoAcceso')
  if (acceso.tieneClaveLocal !== tieneClaveLocal) await acceso.fijar({ tieneClaveLocal })
}

/** Changes what is known of somebody, or remembers a new one. `primero`: he comes in now. */
export const guardarCuenta = (
  quien: Quien,
  cambios: Partial<CuentaDelEquipo>,
  { primero = false } = {},
): Promise<CuentaDelEquipo> =>
  enTurno(async () => {
    const todas = await leerTodas()
    const lugar = todas.findIndex(cuenta => esLaMisma(cuenta, quien))
    const nueva = { ...(todas[lugar] ?? leerCuenta({ ...quien })), ...cambios }
    if (lugar < 0 || primero) await guardarTodas([nueva, ...todas.filter((_, i) => i !== lugar)])
    else await guardarTodas(todas.with(lugar, nueva))
    return nueva
  })

export const olvidarCuentas = (sobra: (cuenta: CuentaDelEquipo) => boolean): Promise<void> =>
  enTurno(async () => {
    const todas = await leerTodas()
    if (todas.some(sobra)) await guardarTodas(todas.filter(cuenta => !sobra(cuenta)))
  })

/** What is noted about this device may be lost; its people tell as well whose it is, and that it opens with a PIN. */
export async function reponerAcceso(): Promise<void> {
  const acceso = buscar('EstadoAcceso')
  const negocio = (await leerTodas()).find(({ idTenant }) => idTenant !== '')?.idTenant
  if (negocio && !acceso.cuentaLigada)
    await acceso.fijar({ cuentaLigada: negocio, ultimoTenantLocal: negocio })
  if (!acceso.tieneClaveLocal) await anotarSiHayPin()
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
