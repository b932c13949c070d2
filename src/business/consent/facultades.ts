/** The three things that a seller may do with the owner's consent, if his owner lets him ask for it at all. */
import {
  type FacultadAutorizacion,
  politicaDesdeClaves,
  politicaDesdeJson,
  type TipoAutorizacionOperacion,
} from '#data/session/PoliticaAutorizaciones'
import { leerUsuariosLocales } from '#data/session/UsuariosLocales'
import { esAdministrador, tienePermiso } from '#nav/access/permisos'
import { buscarOpcional } from '#registry'

interface Facultad {
  clave: string
  titulo: string
  bloqueada: string
}

export const FACULTADES: Readonly<Record<TipoAutorizacionOperacion, Facultad>> = {
  precioBajoCatalogo: {
    clave: 'acc.ventas.precio_bajo_catalogo',
    titulo: 'Autorizar precio bajo lista',
    bloqueada:
      'No tienes facultad para bajar el precio bajo el establecido. Pide al dueño que la active en Perfil → Autorizaciones del vendedor.',
  },
  creditoEspecial: {
    clave: 'acc.ventas.credito_especial',
    titulo: 'Autorizar crédito especial',
    bloqueada:
      'No tienes facultad para crédito especial. Pide al dueño que la active en Autorizaciones del vendedor.',
  },
  cambioCosto: {
    clave: 'acc.inventario.cambio_costo',
    titulo: 'Autorizar cambio de costo',
    bloqueada:
      'No tienes facultad para cambiar costos o vender bajo costo. Pide al dueño que la active en Autorizaciones del vendedor.',
  },
}

const esVendedorDeCaja = () => (buscarOpcional('EstadoSesion')?.usuarioActual.idUsuario ?? 0) < 0

/** Why he may not even ask. Of an employee with an account the owner finds it among his other rights. */
export function textoBloqueada(tipo: TipoAutorizacionOperacion): string {
  const { bloqueada } = FACULTADES[tipo]
  return esVendedorDeCaja()
    ? bloqueada
    : bloqueada.replace(/(Perfil → )?Autorizaciones del vendedor/, 'Usuarios → Permisos')
}

/** Administrators ask nobody. */
export const puedeSinAutorizacion = () => esAdministrador()

export const facultadDeClave = (buscada: string) =>
  (Object.keys(FACULTADES) as TipoAutorizacionOperacion[]).find(tipo => FACULTADES[tipo].clave === buscada)

/** Of a seller of this device his own, which may have been changed a moment ago; of everybody else by his keys. */
export async function facultadActual(tipo: TipoAutorizacionOperacion): Promise<FacultadAutorizacion> {
  const { idUsuario = 0 } = buscarOpcional('EstadoSesion')?.usuarioActual ?? {}
  if (esVendedorDeCaja()) {
    // What can't be read grants nothing.
    const vendedores = await leerUsuariosLocales().catch(() => [])
    const vendedor = vendedores.find(({ id }) => id === idUsuario)
    return (vendedor?.politica ?? politicaDesdeJson({}))[tipo]
  }
  return politicaDesdeClaves({ has: tienePermiso })[tipo]
}
