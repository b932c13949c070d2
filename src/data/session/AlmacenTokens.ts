import { esUrlHttps } from '#data/cloud/urls'
import { idNumericoFila } from '#data/database/ids'
import { leerJson } from '#data/database/valores'
import { borrarCifrado, guardarCifrado, leerCifrado, leerCifrados } from '#data/secure/AlmacenCifrado'
import { borrarSeguro, guardarSeguro, leerSeguro, siSellado } from '#data/secure/colaSegura'
import { esClaveDeOtraCuenta } from './claveCuenta'
import type { PerfilUsuario } from './EstadoSesion'
import { leerClaimsJwt, normalizarRol, sujetoJwt } from './jwt'

/** An open door to the cloud, as it is kept between two runs. */
export interface SesionGuardada {
  token: string
  refresh: string
  /** Business that the session is for; it names the database file. */
  idTenant: string
  /** Where that business's data live, when not at the usual place. */
  urlApi: string
  nombre: string
  correo: string
  /** This program's own name of the role. */
  rol: string
  /** The keys that the owner has granted, parted by blanks; none: those of the role. */
  permisos: string
}

const SECRETOS = { token: 'token_sesion_seguro', refresh: 'veltrano_refresh' } as const
const SELLADOS = {
  idTenant: 'veltrano_id_tenant',
  urlApi: 'veltrano_url_api',
  nombre: 'usuario_nombre',
  correo: 'usuario_correo',
  rol: 'usuario_rol',
  permisos: 'capacidades_permisos',
} as const
const ACTIVA = 'veltrano_modo_activo'
const IDENTIDAD = 'acceso.ultima_identidad'

/** Who worked here with an account, and what he might do. */
interface IdentidadGuardada {
  perfil: PerfilUsuario
  permisos: string
}

const nombres = <T extends object>(tabla: T) => Object.entries(tabla) as [keyof T & string, string][]

/** Keeps tokens and identity where nobody with the device's files reads them. Reading never opens a session. */
export class AlmacenTokens {
  leer(): Promise<SesionGuardada | undefined> {
    return this.leerTodo().catch(siSellado(undefined))
  }

  private async leerTodo(): Promise<SesionGuardada | undefined> {
    if ((await leerCifrado(ACTIVA, ACTIVA, String)) !== '1') return undefined
    const datos: Record<string, string> = {}
    for (const [campo, clave] of nombres(SECRETOS)) datos[campo] = (await leerSeguro(clave)) ?? ''
    const sellados = await leerCifrados(Object.values(SELLADOS))
    nombres(SELLADOS).forEach(([campo], i) => {
      datos[campo] = sellados[i] ?? ''
    })
    const sesion = datos as unknown as SesionGuardada
    if (!sesion.token || !sesion.refresh || !sesion.idTenant) return undefined
    return { ...sesion, urlApi: esUrlHttps(sesion.urlApi) ? sesion.urlApi : '' }
  }

  /** Marked as a session only when all of it is written. */
  async guardar(sesion: SesionGuardada): Promise<void> {
    for (const [campo, clave] of nombres(SECRETOS)) await guardarSeguro(clave, sesion[campo])
    for (const [campo, clave] of nombres(SELLADOS)) await guardarCifrado(clave, sesion[campo], clave)
    if (!(await esClaveDeOtraCuenta(sesion.correo))) {
      const identidad: IdentidadGuardada = { perfil: perfilDeSesion(sesion), permisos: sesion.permisos }
      await guardarCifrado(IDENTIDAD, JSON.stringify(identidad), IDENTIDAD)
    }
    await guardarCifrado(ACTIVA, '1', ACTIVA)
  }

  /** Of whom the PIN lets in, also once the cloud has ended his session: his work on this device goes on. */
  async ultimaIdentidad(): Promise<IdentidadGuardada | undefined> {
    const texto = await leerCifrado(IDENTIDAD, IDENTIDAD).catch(siSellado(undefined))
    return leerJson(texto) as IdentidadGuardada | undefined
  }

  /** He has left for good. */
  async olvidar(): Promise<void> {
    await this.borrar()
    await borrarCifrado(IDENTIDAD, IDENTIDAD)
  }

  async borrar(): Promise<void> {
    await guardarCifrado(ACTIVA, '0', ACTIVA)
    for (const [, clave] of nombres(SECRETOS)) await borrarSeguro(clave)
    for (const [, clave] of nombres(SELLADOS)) await borrarCifrado(clave, clave)
  }
}

export const perfilDeSesion = ({ token, idTenant, nombre, correo, rol }: SesionGuardada): PerfilUsuario => ({
  idUsuario: idNumericoFila(sujetoJwt(token) ?? idTenant),
  usuario: correo || nombre,
  nombreCompleto: nombre || undefined,
  email: correo || undefined,
  rol,
})

/** What the login server answers to every way in; nothing is stored yet. */
export function leerBloqueAcceso(
  datos: Record<string, unknown>,
  antes: Pick<SesionGuardada, 'idTenant' | 'nombre' | 'correo'> & { permisos?: string },
): SesionGuardada | undefined {
  const negocio = (datos.negocio ?? {}) as Record<string, unknown>
  const token = String(datos.acceso ?? '')
  const refresh = String(datos.refresh ?? '')
  if (!token || !refresh) return undefined
  return {
    token,
    refresh,
    idTenant: String(negocio.id ?? '') || antes.idTenant,
    urlApi: String(negocio.url_api ?? ''),
    nombre: String(leerClaimsJwt(token)?.nombre ?? '') || antes.nombre,
    correo: antes.correo,
    permisos: antes.permisos ?? '',
    rol: normalizarRol(String(negocio.rol ?? 'cajero')),
  }
}
