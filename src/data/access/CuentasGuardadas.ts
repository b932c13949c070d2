import { mismaClaveEmpresa } from '#data/database/archivosBase'
import { leerJson, leerObjetos, leerTexto } from '#data/database/valores'
import { guardarSeguro, leerSeguro } from '#data/secure/colaSegura'
import type { CuentaDelEquipo } from '#platform/Acceso'
import { crearTurno } from '#platform/crearTurno'
import type { Plataforma } from '#platform/Plataforma'

export const CLAVE_CUENTAS = 'cuentas_equipo_v1'

/** With what nobody else may know. */
export interface CuentaGuardada extends Omit<CuentaDelEquipo, 'tienePin' | 'conSesion'> {
  /** Digest of his PIN; empty while he has none. */
  readonly pin: string
  /** His session with the cloud; empty once it has ended. */
  readonly token: string
  readonly refresh: string
}

export type Quien = Pick<CuentaDelEquipo, 'correo' | 'idTenant'>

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
  }) as CuentaGuardada

export const esLaMisma = (a: Quien, b: Quien) =>
  a.correo === b.correo && mismaClaveEmpresa(a.idTenant, b.idTenant)

/** As everybody may know it. */
export const sinSecretos = ({ pin, token, refresh: _, ...cuenta }: CuentaGuardada): CuentaDelEquipo => ({
  ...cuenta,
  tienePin: pin !== '',
  conSesion: token !== '',
})

const enTurno = crearTurno()

/** Everybody who has signed in on this device, each with his PIN and his session; whoever came in last stands first. */
export class CuentasGuardadas {
  constructor(private readonly puertos: Pick<Plataforma, 'secretos'>) {}

  async todas(): Promise<CuentaGuardada[]> {
    return leerObjetos(leerJson(await leerSeguro(CLAVE_CUENTAS, this.puertos))).map(leerCuenta)
  }

  async de(negocio: string): Promise<CuentaGuardada[]> {
    return (await this.todas()).filter(({ idTenant }) => mismaClaveEmpresa(idTenant, negocio))
  }

  async la(quien: Quien): Promise<CuentaGuardada | undefined> {
    return (await this.todas()).find(cuenta => esLaMisma(cuenta, quien))
  }

  private escribir = (cuentas: readonly CuentaGuardada[]) =>
    guardarSeguro(CLAVE_CUENTAS, JSON.stringify(cuentas), this.puertos)

  /** Changes what is known of somebody, or remembers a new one. `primero`: he comes in now. */
  guardar(quien: Quien, cambios: Partial<CuentaGuardada>, { primero = false } = {}): Promise<CuentaGuardada> {
    return enTurno(async () => {
      const todas = await this.todas()
      const lugar = todas.findIndex(cuenta => esLaMisma(cuenta, quien))
      const nueva = { ...(todas[lugar] ?? leerCuenta({ ...quien })), ...cambios }
      if (lugar < 0 || primero) await this.escribir([nueva, ...todas.filter((_, i) => i !== lugar)])
      else await this.escribir(todas.with(lugar, nueva))
      return nueva
    })
  }

  /** The same for somebody who may have left this device meanwhile: then nothing is left of him. */
  async cambiar(quien: Quien, cambios: Partial<CuentaGuardada>): Promise<CuentaGuardada | undefined> {
    return enTurno(async () => {
      const todas = await this.todas()
      const lugar = todas.findIndex(cuenta => esLaMisma(cuenta, quien))
      if (lugar < 0) return undefined
      const nueva = { ...todas[lugar]!, ...cambios }
      await this.escribir(todas.with(lugar, nueva))
      return nueva
    })
  }

  olvidar(sobra: (cuenta: CuentaGuardada) => boolean): Promise<void> {
    return enTurno(async () => {
      const todas = await this.todas()
      if (todas.some(sobra)) await this.escribir(todas.filter(cuenta => !sobra(cuenta)))
    })
  }
}
