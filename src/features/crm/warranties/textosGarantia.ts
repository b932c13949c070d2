/**
 * The words shown for each stored type and state of a warranty.
 */
export const TIPOS_GARANTIA = { GARANTIA: 'Garantía', COMPOSTURA: 'Compostura' } as const

export const ESTADOS_GARANTIA = {
  ENVIADA: 'Enviada',
  EN_TALLER: 'En taller',
  LISTA: 'Lista',
  ENTREGADA: 'Entregada',
  CANCELADA: 'Cancelada',
} as const
