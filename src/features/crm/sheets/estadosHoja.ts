import type { Hoja } from '../ListaHojas'

const ESTADOS = {
  ABIERTA: { estado: 'Abierta', tono: 'normal' },
  EN_PROCESO: { estado: 'En proceso', tono: 'aviso' },
  CERRADA: { estado: 'Cerrada', tono: 'exito' },
  CANCELADA: { estado: 'Cancelada', tono: 'normal', anulada: true },
} as const

/** How a sheet stands, as its row says it. */
export const estadoEnFila = ({ estado }: Hoja) => ESTADOS[estado]
