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

/** The business that this device works for. */
const negocio = () => buscarOpcional('EstadoAcceso')?.cuentaLigada ?? ''

export const leerUsuariosLocales = async (): Promise<UsuarioLocal[]> =>
  (await acceso().vendedores(negocio())).map(leerFicha)

/** The storing step: name and PIN follow the rules, and nobody has that name yet. */
export const agregarVendedorLocal = async (nombre: string, pin: string): Promise<UsuarioLocal> =>
  leerFicha(await acceso().agregarVendedor(nombre, pin, negocio()))

export const guardarPinUsuarioLocal = (id: number, pin: string) =>
  acceso().cambiarVendedor(negocio(), id, { pin })

export const activarUsuarioLocal = (id: number, activo: boolean) =>
  acceso().cambiarVendedor(negocio(), id, { activo })

export const guardarPoliticaUsuarioLocal = (id: number, politica: PoliticaAutorizaciones) =>
  acceso().cambiarVendedor(negocio(), id, { politica: politicaAJson(politica) })
