import { mismaClaveEmpresa } from '#data/database/archivosBase'
import { leerJson, leerObjeto, leerObjetos, leerTexto } from '#data/database/valores'
import { NOMBRE_NEGOCIO } from '#data/settings/ajustes'
import { buscar, buscarOpcional } from '#registry'

/** One of those that an account opens, as the login server names it. */
export interface NegocioDeCuenta {
  id: string
  nombre: string
  rol: string
}

export const leerNegocios = (lista: unknown): NegocioDeCuenta[] =>
  leerObjetos(lista).map(({ id, nombre, rol }) => ({
    id: String(id ?? ''),
    // Two without a name are told apart by it.
    nombre: leerTexto(nombre).trim() || String(id ?? ''),
    rol: String(rol ?? 'cajero'),
  }))

/** Only signing in tells them. Whoever has a single one doesn't take away those of somebody else who works here. */
export async function anotarNegocios(correo: string, negocios: readonly NegocioDeCuenta[]): Promise<void> {
  const acceso = buscar('EstadoAcceso')
  if (negocios.length > 1 || leidos().correo === correo)
    await acceso.fijar({ negociosCuenta: JSON.stringify({ correo, negocios }) })
}

const leidos = () => leerObjeto(leerJson(buscarOpcional('EstadoAcceso')?.negociosCuenta))

/** Between which whoever works here may change: none for an account with a single one. */
export function negociosDeCuenta(): (NegocioDeCuenta & { abierto: boolean })[] {
  const { correo, negocios } = leidos()
  const suyos = leerNegocios(negocios)
  if (suyos.length < 2 || correo !== buscar('EstadoSesion').usuarioActual.email) return []
  const { cuentaLigada } = buscar('EstadoAcceso')
  const propio = buscarOpcional('PreferenciasApp')?.empresaNombre ?? NOMBRE_NEGOCIO
  return suyos.map(negocio => {
    const abierto = mismaClaveEmpresa(negocio.id, cuentaLigada)
    // The shop may have got another name since he signed in.
    return { ...negocio, abierto, ...(abierto && propio !== NOMBRE_NEGOCIO && { nombre: propio }) }
  })
}
