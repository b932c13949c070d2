import { pedirPermiso } from '#business/consent/pedirPermiso'
import { ServicioSincronizacion } from '#data/sync/ServicioSincronizacion'
import { ServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { ponerDocumento } from '#features/pos/abrirDocumento'
import { abrirCaja, responder, ultimoAviso } from '#features/pos/pruebas'
import { avisarCoincidencias } from '#features/sales/avisarCoincidencias'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { compartirDeAntes } from '#features/sales/changes/compartirDeAntes'
import { cambiarEstadoCotizacion } from '#features/sales/changes/puertas'
import { unirNotas } from '#features/sales/changes/unirNotas'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { buscar, registrar } from '#registry'
import type { NubeInsegura } from './NubeInsegura'

/** Where all areas are joined, as in the program. */
const { receptores } = await import('#app/receptores')

export interface OpcionesEquipo {
  /** By which the others know whose drawer has the money. */
  nombre?: string
  usuario?: string
  modulos?: Record<string, boolean>
}

/** For tests: a device of a shop, with a database of its own. It has these modules to itself, see `nuevaTienda`. */
export async function abrirEquipo(
  nube: NubeInsegura,
  { nombre, usuario = 'ana', modulos }: OpcionesEquipo = {},
) {
  const abierta = await abrirCaja({ modulos })
  buscar('EstadoSesion').abrirSesionNube('t', { idUsuario: 1, usuario, rol: 'dueno' })
  if (nombre)
    registrar('ServicioRedLocal', {
      config: { modo: 'nubeDirecto' },
      origenActual: { origenEquipoId: nombre, origenNombre: nombre },
    } as never)
  const linea = { sinRed: false, sinRespuesta: false, repite: false }
  const sync = registrar('ServicioSincronizacion', new ServicioSincronizacion(receptores, nube.linea(linea)))
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  avisarCoincidencias()
  return {
    ...abierta,
    linea,
    responder,
    ultimoAviso,
    buscar,
    cambiarEstadoCotizacion,
    compartirDeAntes,
    crearArticulo: (nombre: string, precioVenta: number) =>
      new ServicioArticulos().crearArticuloLocal({ nombre, precioVenta }, { deltaStock: 50 }),
    /** From now on somebody works here who has to ask. */
    comoVendedor: () => buscar('RolActual').fijarPerfil(perfilDeRol('VENDEDOR')),
    ponerDocumento,
    async cancelar(uuid: string) {
      const venta = await buscar('ServicioVentas').cargarVentaLocal(uuid)
      await cancelarVenta(venta!, (await pedirPermiso('acc.ventas.cancelar', { lineas: [] }))!)
    },
    async unir(...uuids: string[]) {
      const documentos = uuids.map(uuid => buscar('ServicioVentas').cargarVentaLocal(uuid))
      return unirNotas((await Promise.all(documentos)).filter(documento => documento !== undefined))
    },
    /** Takes an open quote to the till. */
    async retomar(uuid: string) {
      const documento = await buscar('ServicioVentas').cargarVentaLocal(uuid)
      if (documento) await ponerDocumento(abierta.caja, documento, 'continuar')
    },
    /** What was done here goes up, what others did comes. */
    sincronizar: () => sync.sincronizar({ bajar: true, forzar: true }),
  }
}
