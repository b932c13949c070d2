import type { TonoAviso } from './dialogos/avisos'

/** Colour and icon of each tone, the same in both themes; dark text reads on all of them. */
export const TONOS_AVISO: Record<TonoAviso, { color: string; icono: string }> = {
  info: { color: '#2ec4e0', icono: 'info_rounded' },
  exito: { color: '#3ddc84', icono: 'check_circle_rounded' },
  error: { color: '#ff5c5c', icono: 'error_rounded' },
  aviso: { color: '#ffb74d', icono: 'warning_amber_rounded' },
}
export const SOBRE_TONO = '#001820'
