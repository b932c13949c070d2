import { BaseLocal } from '#data/database/BaseLocal'
import { RepositorioLocal } from '#data/database/RepositorioLocal'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { EstadoBloqueo } from '#data/session/EstadoBloqueo'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { ServicioSesion } from '#data/session/ServicioSesion'
import { EmpresaActiva } from '#data/settings/EmpresaActiva'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { ColaOutbox } from '#data/sync/ColaOutbox'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { ServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { ListaClientes } from '#features/customers/ListaClientes'
import { ListaVentas } from '#features/sales/ListaVentas'
import { ServicioVentas } from '#features/sales/ServicioVentas'
import { RolActual } from '#nav/access/RolActual'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { ServicioPendientes } from '#nav/shell/ServicioPendientes'
import { ConsolaSistema } from '#system/console/ConsolaSistema'
import { buscar, type NombreServicio, registrar, type Servicios } from './registry'

export interface PasoArranque {
  nombre: string
  hacer: () => unknown
  /** The next step waits until this one has ended. */
  esperar?: true
}

const servicio = <N extends NombreServicio>(nombre: N, hacer: () => Servicios[N]): PasoArranque => ({
  nombre,
  hacer: () => registrar(nombre, hacer()),
})

/** What stands before the first page, in this order. A service may look up those above it. */
export const pasosArranque: readonly PasoArranque[] = [
  servicio('ConsolaSistema', () => new ConsolaSistema()),
  { nombre: 'ganchos de errores', hacer: () => buscar('ConsolaSistema').installHooks() },
  servicio('PreferenciasApp', () => new PreferenciasApp()),
  servicio('EstadoSesion', () => new EstadoSesion()),
  servicio('EstadoBloqueo', () => new EstadoBloqueo()),
  servicio('EstadoAcceso', () => new EstadoAcceso()),
  servicio('RolActual', () => new RolActual()),
  servicio('ServicioModulos', () => new ServicioModulos()),
  servicio('EmpresaActiva', () => new EmpresaActiva()),
  { nombre: 'empresa en uso', hacer: () => buscar('EmpresaActiva').cargar(), esperar: true },
  servicio('BaseLocal', () => new BaseLocal()),
  servicio('ColaOutbox', () => new ColaOutbox()),
  servicio('RepositorioLocal', () => new RepositorioLocal()),
  servicio('ListaArticulos', () => new ListaArticulos()),
  servicio('ListaClientes', () => new ListaClientes()),
  servicio('ListaVentas', () => new ListaVentas()),
  servicio('ServicioArticulos', () => new ServicioArticulos()),
  servicio('ServicioVentas', () => new ServicioVentas()),
  servicio('ServicioPendientes', () => new ServicioPendientes()),
  servicio('ServicioSesion', () => new ServicioSesion()),
]

/** A step that fails is logged, and the rest goes on: a till without one service still sells. */
export async function darPasos(pasos: readonly PasoArranque[]): Promise<void> {
  for (const { nombre, hacer, esperar } of pasos) {
    const fallar = (error: unknown) => {
      const anotacion = { fuente: 'Arranque', mensaje: `Falló el paso "${nombre}": ${error}`, traza: error }
      try {
        buscar('ConsolaSistema').logError(anotacion)
      } catch {
        console.error(anotacion.mensaje, error)
      }
    }
    try {
      const hecho = Promise.resolve(hacer()).catch(fallar)
      if (esperar) await hecho
    } catch (error) {
      fallar(error)
    }
  }
}
