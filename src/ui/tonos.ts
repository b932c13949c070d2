export type TonoAviso = 'info' | 'exito' | 'error' | 'aviso'

interface TonoVisible {
  /** Dark text reads on it, in both themes. */
  color: string
  icono: string
  /** Of a banner: its whole surface tells from afar whether something went well. */
  fondo: string
  texto: string
  /** Of its icon, its button and the line that runs out. */
  acento: string
}

export const TONOS_AVISO: Record<TonoAviso, TonoVisible> = {
  info: { color: '#2ec4e0', icono: 'info_rounded', fondo: '#0b1a2c', texto: '#fff', acento: '#2ec4e0' },
  exito: {
    color: '#3ddc84',
    icono: 'check_circle_rounded',
    fondo: '#0c3a25',
    texto: '#fff',
    acento: '#3ddc84',
  },
  error: { color: '#ff5c5c', icono: 'error_rounded', fondo: '#b3261e', texto: '#fff', acento: '#fff' },
  aviso: {
    color: '#ffb74d',
    icono: 'warning_amber_rounded',
    fondo: '#ffb74d',
    texto: '#2a1800',
    acento: '#2a1800',
  },
}
export const SOBRE_TONO = '#001820'
