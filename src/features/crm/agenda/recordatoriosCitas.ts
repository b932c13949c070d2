/*
 * Turns pending appointments into reminders, each with a moment to appear and a limit up to which
 * it holds. The source waits for appointments, customers and suppliers, because the text names the
 * contact, then picks by start and person and builds up to three reminders for each. Those that
 * `yaLoSabe` reports for their moment are dropped last.
 */
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { inicioDelDia, sumarDias } from '#data/database/tiempo'
import type { FuenteRecordatorios, Recordatorio } from '#features/notifications/Recordatorio'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { fechaCorta, formatearHora } from '#ui/text/formato'
import { esParaMi } from '../exigirSuyo'
import { type Cita, contactoDe, obtenerListaCitas } from '../ListaCitas'
import { yaLoSabe } from '../yaLoSabe'

const MINUTO = 60_000
const HORA = 60 * MINUTO
/** A device may be asked for days on end what it will have to remind of. */
const DIAS = 9

/** Those of one appointment: the day before, some minutes before and when it starts. */
export function avisosDeCita(cita: Cita, ahora: Date): Recordatorio[] {
  const { idUuid, titulo, inicio, estado, recordarMinutosAntes, avisarUnDiaAntes } = cita
  if (!inicio || estado !== 'PENDIENTE') return []
  const empieza = inicio.getTime()
  const comun = {
    cuerpo: `${contactoDe(cita) || 'Sin cliente'} · ${fechaCorta(inicio)} ${formatearHora(inicio)}`,
    ruta: `/crm-agenda?id=${idUuid}`,
  }
  // At exactly 10:02 an appointment of 10:00 is still announced as “Cita ahora”; after that it is
  // “Cita vencida”.
  const tarde = ahora.getTime() - empieza > 2 * MINUTO
  return [
    ...(avisarUnDiaAntes
      ? [
          {
            ...comun,
            clave: `cita:${idUuid}:dia`,
            titulo: `Cita mañana: ${titulo}`,
            momento: sumarDiasConHora(inicio, -1),
            // On the day itself it would be untrue.
            hasta: inicioDelDia(inicio),
          },
        ]
      : []),
    ...(recordarMinutosAntes > 0
      ? [
          {
            ...comun,
            clave: `cita:${idUuid}:antes`,
            titulo: `Recordatorio: ${titulo}`,
            momento: new Date(empieza - recordarMinutosAntes * MINUTO),
            hasta: inicio,
          },
        ]
      : []),
    {
      ...comun,
      clave: `cita:${idUuid}:inicio`,
      titulo: `${tarde ? 'Cita vencida' : 'Cita ahora'}: ${titulo}`,
      momento: inicio,
      hasta: new Date(empieza + 48 * HORA),
    },
  ].filter(({ momento }) => !yaLoSabe(cita, idUuid, momento))
}

/**
 * Moves the calendar day on a copy: the hour stays the same across a change of clocks, and the
 * appointment's own date is left untouched.
 */
const sumarDiasConHora = (momento: Date, dias: number) => {
  const otro = new Date(momento)
  otro.setDate(otro.getDate() + dias)
  return otro
}

/** To those whom it is for, on each of their devices. */
export const recordatorioCitas: FuenteRecordatorios = async ahora => {
  if (!moduloEnUso('agenda_crm') || !baseLocalAbierta()) return []
  const lista = obtenerListaCitas()
  await Promise.all([lista.carga, buscar('ListaClientes').carga, buscar('ListaProveedores').carga])
  // The 48 hours back match the limit of the start reminder, so a missed appointment is found as
  // long as that one holds.
  const [desde, hasta] = [new Date(ahora.getTime() - 48 * HORA), sumarDias(ahora, DIAS)]
  return lista.todos
    .filter(({ inicio, persona }) => inicio && inicio > desde && inicio < hasta && esParaMi(persona))
    .flatMap(cita => avisosDeCita(cita, ahora))
}
