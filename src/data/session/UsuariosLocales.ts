import { acceso } from '#data/access/acceso'
import type { FichaVendedor } from '#platform/Acceso'
import { buscarOpcional } from '#registry'
import { type PoliticaAutorizaciones, politicaAJson, politicaDesdeJson } from './PoliticaAutorizaciones'

/** A seller who opens this device with a name and a PIN, without an account. */
export interface UsuarioLocal extends Pick<FichaVendedor, 'id' | 'usuario' | 'rol' | 'activo'> {
  readonly politica: PoliticaAutorizaciones
}

const leerFicha = (ficha: FichaVendedor): UsuarioLocal => {
  const { id, usuario, rol, activo } = ficha
  return { id, usuario, rol, activo, politica: politicaDesdeJson(ficha) }
}

export const leerUsuariosLocales = async (): Promise<UsuarioLocal[]> =>
  (await acceso().vendedores()).map(leerFicha)

/** The storing step: name and PIN follow the rules, and nobody has that name yet. */
export async function agregarVendedorLocal(nombre: string, pin: string): Promise<UsuarioLocal> {
  const negocio = buscarOpcional('BaseLocal')?.claveEmpresa ?? ''
  return leerFicha(await acceso().agregarVendedor(nombre, pin, negocio))
}

export const guardarPinUsuarioLocal = (id: number, pin: string) => acceso().cambiarVendedor(id, { pin })

export const activarUsuarioLocal = (id: number, activo: boolean) => acceso().cambiarVendedor(id, { activo })

export const guardarPoliticaUsuarioLocal = (id: number, politica: PoliticaAutorizaciones) =>
  acceso().cambiarVendedor(id, { politica: politicaAJson(politica) })
