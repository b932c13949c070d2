/*
 * Works out how an appointment stands from its stored state and the clock, and gives a registry
 * the labels, icons and actions for each standing. Completing, cancelling and deleting ask first,
 * then await the write of the list, and announce success only after it. Being overdue is computed
 * on each call; the two actions that change a state write only completed or cancelled.
 */
import { paginaLista } from '#nav/routes/lugares'
import { abrirRuta, navegador } from '#nav/routes/navegador'
import { avisarHecho } from '#ui/dialogs/avisos'
import { confirmarSiNo } from '#ui/dialogs/dialogos'
import { EstadosRegistro } from '#ui/lists/EstadosRegistro'
import { abrirComoLlegar, hayComoLlegar } from '#ui/maps/comoLlegar'
import { type Cita, lugarDe, obtenerListaCitas } from '../ListaCitas'

export type EstadoCita = 'vencida' | 'pendiente' | 'completada' | 'cancelada'

/**
 * The stored state wins over the clock, so a completed or cancelled appointment never becomes
 * overdue. An open one of 10:00 is still pending at exactly 10:00 and overdue a moment later; one
 * without a start stays pending.
 */
export const estadoCita = ({ estado, inicio }: Cita, ahora = new Date()): EstadoCita => {
  if (estado === 'CANCELADA') return 'cancelada'
  if (estado === 'COMPLETADA') return 'completada'
  return inicio && inicio < ahora ? 'vencida' : 'pendiente'
}

async function terminar(cita: Cita, estado: 'COMPLETADA' | 'CANCELADA') {
  const si =
    estado === 'COMPLETADA'
      ? await confirmarSiNo('Completar cita', `¿Marcar “${cita.titulo}” como completada?`)
      : await confirmarSiNo(
          'Cancelar cita',
          `¿Marcar como cancelada “${cita.titulo}”? Quedará en el historial (no se elimina).`,
        )
  if (!si) return
  await obtenerListaCitas().guardar({ ...cita, estado }, cita)
  avisarHecho(estado === 'COMPLETADA' ? 'Cita completada' : 'Cita cancelada')
}

async function eliminar(cita: Cita) {
  const si = await confirmarSiNo(
    'Eliminar cita',
    `¿Eliminar “${cita.titulo}”? Se quitará de la agenda y ya no avisará. Si solo quieres anularla, usa “Cancelar cita”.`,
  )
  if (!si) return
  await obtenerListaCitas().borrar([cita])
  avisarHecho('Cita eliminada')
}

/**
 * Overdue counts as open, too: an appointment whose time has passed can still be completed or
 * cancelled.
 */
const ABIERTA = ['pendiente', 'vencida'] as const

/** How an appointment stands, and what can be done with it then. */
export const estadosCita = new EstadosRegistro<Cita, EstadoCita>({
  de: estadoCita,
  titulo: 'Agenda',
  estados: {
    pendiente: { etiqueta: 'Pendiente', icono: 'schedule' },
    vencida: { etiqueta: 'Vencida', tono: 'aviso', icono: 'schedule' },
    completada: { etiqueta: 'Completada', tono: 'exito', icono: 'check_circle_outlined' },
    cancelada: { etiqueta: 'Cancelada', icono: 'cancel_outlined', anulada: true },
  },
  acciones: [
    {
      etiqueta: 'Cómo llegar (Maps)',
      icono: 'directions_outlined',
      visible: cita => hayComoLlegar() && lugarDe(cita) !== undefined,
      // The `!` leans on `visible` above, which demands a place. Without that check, undefined
      // would be passed on.
      hacer: cita => abrirComoLlegar(lugarDe(cita)!, 'Agenda'),
    },
    {
      etiqueta: 'Completar',
      icono: 'check',
      en: ABIERTA,
      hacer: cita => terminar(cita, 'COMPLETADA'),
    },
    {
      etiqueta: 'Cancelar cita',
      icono: 'event_busy_outlined',
      en: ABIERTA,
      hacer: cita => terminar(cita, 'CANCELADA'),
    },
    { etiqueta: 'Eliminar', icono: 'delete_outlined', separadorAntes: true, hacer: eliminar },
    {
      etiqueta: 'Abrir cliente',
      icono: 'folder_open',
      // In his own file there is nothing to open.
      visible: ({ cliente }) =>
        cliente !== '' && paginaLista('/crm-expediente') && navegador.pagina?.nombre !== '/crm-expediente',
      hacer: ({ cliente }) => abrirRuta('/crm-expediente', { consulta: { id: cliente } }),
    },
  ],
})
