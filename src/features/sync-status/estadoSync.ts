import type { MonitorConexion } from '#data/sync/MonitorConexion'
import type { ServicioActualizaciones } from '#system/updates/ServicioActualizaciones'

/** How this device stands with the cloud, as whoever does the synchronising tells. */
export type EstadoNube = Pick<
  MonitorConexion,
  'activo' | 'enLinea' | 'conFallas' | 'estado' | 'pendientes' | 'mensaje' | 'hechos' | 'total'
>

export const COLORES_NUBE = {
  verde: { color: '#15803d', leyenda: 'Verde: en línea y al día', etiqueta: 'En línea' },
  azul: { color: '#1d4ed8', leyenda: 'Azul: sincronizando', etiqueta: 'Sincronizando' },
  ambar: { color: '#b45309', leyenda: 'Ámbar: sin internet', etiqueta: 'Sin internet' },
  naranja: {
    color: '#b45309',
    leyenda: 'Ámbar: la nube no puede atender ahora',
    etiqueta: 'Nube con fallas',
  },
  rojo: { color: '#b91c1c', leyenda: 'Rojo: error de sync', etiqueta: 'Error sync' },
  cian: { color: '#0369a1', leyenda: 'Cian: hay pendientes', etiqueta: 'Pendientes' },
} as const

type ColorNube = keyof typeof COLORES_NUBE

/** A new version of the program that comes in, or couldn't. */
type EstadoApp = Partial<Pick<ServicioActualizaciones, 'descargando' | 'nueva'>>

/** The colour of the whole bar, which tells of the program too; none while nobody watches the connection. */
export function colorEstadoSync(nube: EstadoNube, app: EstadoApp = {}): ColorNube | undefined {
  if (!nube.activo) return undefined
  if (nube.estado === 'sincronizando' || app.descargando) return 'azul'
  if (!nube.enLinea) return nube.conFallas ? 'naranja' : 'ambar'
  if (nube.estado === 'error' || nube.mensaje.trim() || app.nueva?.fallida) return 'rojo'
  return nube.pendientes > 0 ? 'cian' : 'verde'
}

/** What the button in the bar shows and says. */
export function describirSync(nube: EstadoNube) {
  const { leyenda, etiqueta } = COLORES_NUBE[colorEstadoSync(nube) ?? 'verde']
  const { estado, enLinea, pendientes, hechos, total } = nube
  const avance = estado === 'sincronizando' && total > 0 ? `${hechos}/${total}` : ''
  const pista = () => {
    if (!enLinea) return `${leyenda} — toca para ver sync · Ayuda explica los colores`
    if (avance) return `${leyenda} (${avance}) — toca para ver sync`
    return pendientes < 1
      ? `${leyenda} — nube ↔ dispositivo`
      : `${leyenda} (${pendientes}) — toca para sincronizar`
  }
  const enReposo = enLinea ? 'cloud_sync_outlined' : 'cloud_off_outlined'
  return {
    icono: estado === 'sincronizando' ? 'sync' : enReposo,
    etiqueta: avance || etiqueta,
    pista: pista(),
    insignia: pendientes > 99 ? '99+' : pendientes > 0 ? String(pendientes) : '',
  }
}
