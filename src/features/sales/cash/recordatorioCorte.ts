import type { FuenteRecordatorios } from '#features/notifications/Recordatorio'
import { buscar } from '#registry'

/** When the money of the day is in the drawer, and somebody is still there to count it. */
const HORA_DE_CORTAR = 20

/** Whoever wants a cut each day, week or month learns that it is due; a till that sold nothing has none to make. */
export const recordatorioCorte: FuenteRecordatorios = ahora => {
  const caja = buscar('ServicioCaja')
  const { estado, texto } = caja.estadoCorte(ahora)
  const { documentos, cobrado } = caja.resumen(ahora)
  if (estado !== 'pendiente' || (!documentos && cobrado <= 0)) return []
  const [anio, mes, dia] = [ahora.getFullYear(), ahora.getMonth(), ahora.getDate()]
  return [
    {
      clave: 'corte',
      momento: new Date(anio, mes, dia, HORA_DE_CORTAR),
      hasta: new Date(anio, mes, dia + 1),
      titulo: texto,
      cuerpo: 'Cuenta el dinero de esta caja y haz el corte.',
      ruta: '/historial-cortes',
    },
  ]
}
