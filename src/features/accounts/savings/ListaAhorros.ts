import { pedirPermiso } from '#business/consent/pedirPermiso'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosEquipo } from '#data/records/RegistrosEquipo'
import { USUARIO_DUENO } from '#data/session/EstadoSesion'
import { buscar, obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaAhorros: ListaAhorros
  }
}

/** As the ledger calls the money in the pots. */
export const CUENTA = 'ahorro'

const COLUMNAS = {
  nombre: columna.texto(),
  notas: columna.texto(),
  /** What shall be there some day; 0 for no goal. */
  meta: columna.numero(),
  metaFecha: columna.fecha('meta_fecha'),
  /** When its owner wants to be told to put something aside; empty for never. */
  frecuencia: columna.opcion(['', 'SEMANAL', 'QUINCENAL', 'MENSUAL'], 'recordatorio_frecuencia'),
  /** Weekday (1 is Monday), first of two days of a month, or day of the month. */
  diaRecordatorio: columna.numero('recordatorio_dia'),
  montoRecordatorio: columna.numero('recordatorio_monto'),
  /** Seen by whoever made it, and by those who may see private ones. */
  privado: columna.siNo(),
  dueno: columna.texto(),
  /** As his colleagues know him. */
  nombreDueno: columna.texto('nombre_dueno'),
  /** Deleted: nobody puts money into it, and what moved in it keeps its name. */
  oculto: columna.oculto(),
  saldo: columna.saldo(CUENTA),
}

/** Money put aside for something: it stays on this device. */
export type Ahorro = RegistroDe<typeof COLUMNAS>

export class ListaAhorros extends RegistrosEquipo<Ahorro> {
  constructor() {
    super({ tipo: CUENTA, titulo: 'Ahorro', nombre: ({ nombre }) => nombre, ...describir(COLUMNAS) })
  }
}

export const obtenerAhorros = (): ListaAhorros => obtener('ListaAhorros', () => new ListaAhorros())

/** Whose a new one is. */
export function quienAparta(): Pick<Ahorro, 'dueno' | 'nombreDueno'> {
  const { usuario: dueno, nombreCompleto: nombreDueno = '' } = buscar('EstadoSesion').usuarioActual
  return { dueno, nombreDueno }
}

/** A pot that was made before its owner had an account is his still. */
export function esPropio({ dueno }: Pick<Ahorro, 'dueno'>): boolean {
  const { usuario, rol } = buscar('EstadoSesion').usuarioActual
  return !dueno || dueno === usuario || (dueno === USUARIO_DUENO && rol === 'ADMINISTRADOR')
}

export const pedirPermisoAhorro = (nombre: string, cambio: string) =>
  pedirPermiso('acc.ahorros.mutar', { titulo: 'Autorizar ahorro', lineas: [nombre, cambio] })
