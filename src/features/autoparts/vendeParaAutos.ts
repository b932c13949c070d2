import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscarOpcional } from '#registry'
import { obtenerRefacciones } from './IndiceRefacciones'

/** A hardware store has the module for what goes together; for cars only once it keeps some. */
export const vendeParaAutos = (): boolean =>
  moduloEnUso('compatibilidad') &&
  (buscarOpcional('ServicioModulos')?.giro !== 'ferreteria' ||
    obtenerRefacciones().vehiculos.activos.length > 0)
