import { BaseLocal } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { RepositorioLocal } from '#data/database/RepositorioLocal'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { ServicioSesion } from '#data/session/ServicioSesion'
import { RolActual } from '#nav/access/RolActual'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { registrar, vaciarRegistro } from '#registry'
import { ColaOutbox } from './ColaOutbox'
import type { CambioFila } from './filasPendientes'

/** For tests: an open, empty database and the services that write to it. The same folder gives what a restart finds. */
export async function abrirBaseDePrueba({ carpeta, empresa }: { carpeta?: string; empresa?: string } = {}) {
  vaciarRegistro()
  const plataforma = await plataformaDePrueba(carpeta)
  // What the one before was still doing may have made services anew: they would never see a database.
  vaciarRegistro()
  instalarPlataforma(plataforma)
  const local = registrar('BaseLocal', new BaseLocal())
  registrar('RepositorioLocal', new RepositorioLocal())
  const cola = registrar('ColaOutbox', new ColaOutbox())
  await local.abrir(empresa)
  return { plataforma, local, cola, base: local.base! }
}

/**
 * For tests: a device of its own that signs in to a stand-in of the cloud, with what was done on it before. The same folder is the
 * same device again.
 */
export async function entrarDePrueba(url: string, antes?: () => Promise<unknown>, carpeta?: string) {
  vaciarRegistro()
  const plataforma = await plataformaDePrueba(carpeta, url)
  instalarPlataforma(plataforma)
  const local = registrar('BaseLocal', new BaseLocal())
  registrar('RepositorioLocal', new RepositorioLocal())
  registrar('ColaOutbox', new ColaOutbox())
  registrar('EstadoAcceso', new EstadoAcceso())
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual())
  await local.abrir()
  await antes?.()
  const sesion = registrar('ServicioSesion', new ServicioSesion())
  const si = async () => true
  sesion.preguntas = { pasarTrabajo: si, guardarTrabajoAparte: si, otroNegocio: si, pinDelEquipo: si }
  const eleccion = await sesion.identificar({ correo: 'ana@x.mx', contrasena: 'secreta123' })
  await local.pasarA(eleccion.negocios[0]!.id)
  await sesion.entrarANegocio(eleccion, eleccion.negocios[0]!.id)
  return { plataforma, base: local.base! }
}

/** For tests: so much of a product came in, or went out where it is below 0. */
export const filaStock = (id_producto: string, cantidad: number, id = nuevoUuid()): CambioFila => ({
  tabla: 'movimientos_inventario',
  id,
  campos: { id_producto, cantidad },
})

/** For tests: a customer owes so much more. */
export const filaCargo = (id_cliente: string, monto: number): CambioFila => ({
  tabla: 'abonos',
  id: nuevoUuid(),
  campos: { id_cliente, monto, tipo: 'cargo' },
})
