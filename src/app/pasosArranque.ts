import { BaseLocal } from '#data/database/BaseLocal'
import { CopiasImagenes } from '#data/media/CopiasImagenes'
import { MediaLocalStore } from '#data/media/MediaLocalStore'
import { CanalPresencia } from '#data/session/CanalPresencia'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { EstadoBloqueo } from '#data/session/EstadoBloqueo'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { ServicioSesion } from '#data/session/ServicioSesion'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { PreferenciasNegocio } from '#data/settings/PreferenciasNegocio'
import { CanalSyncVivo } from '#data/sync/CanalSyncVivo'
import { MonitorConexion } from '#data/sync/MonitorConexion'
import { RolActual } from '#nav/access/RolActual'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { buscar } from '#registry'
import { ServicioPendientes } from '#shell/ServicioPendientes'
import { ConsolaSistema } from '#system/console/ConsolaSistema'
import { type PasoArranque, servicio } from './darPasos'

/** What the program itself stands on, in this order: a service may look up those above it. */
export const pasosArranque: readonly PasoArranque[] = [
  servicio('ConsolaSistema', () => new ConsolaSistema()),
  { nombre: 'ganchos de errores', hacer: () => buscar('ConsolaSistema').installHooks() },
  servicio('PreferenciasApp', () => new PreferenciasApp()),
  servicio('MediaLocalStore', () => new MediaLocalStore()),
  servicio('CopiasImagenes', () => new CopiasImagenes()),
  servicio('EstadoSesion', () => new EstadoSesion(), { fijo: true }),
  servicio('EstadoBloqueo', () => new EstadoBloqueo()),
  servicio('EstadoAcceso', () => new EstadoAcceso()),
  servicio('RolActual', () => new RolActual(), { fijo: true }),
  servicio('ServicioModulos', () => new ServicioModulos()),
  servicio('BaseLocal', () => new BaseLocal()),
  servicio('PreferenciasNegocio', () => new PreferenciasNegocio()),
  servicio('MonitorConexion', () => new MonitorConexion()),
  servicio('CanalPresencia', () => new CanalPresencia()),
  servicio('CanalSyncVivo', () => new CanalSyncVivo()),
  servicio('ServicioPendientes', () => new ServicioPendientes()),
  servicio('ServicioSesion', () => new ServicioSesion(), { fijo: true }),
  { nombre: 'mando de la sesión', hacer: () => buscar('ServicioSesion').tomarMando() },
]
