/*
 * Says how each state of a count is labelled, filtered and drawn in the list.
 */
import { EstadosRegistro } from '#ui/lists/EstadosRegistro'
import type { Conteo } from './Conteo'

export const estadosConteo = new EstadosRegistro<Conteo, Conteo['estado']>({
  de: ({ estado }) => estado,
  estados: {
    ABIERTO: {
      // A function of the record, so the label carries its current number.
      etiqueta: ({ conDiferencia }) => `Abierto · ${conDiferencia} con diferencia`,
      filtro: 'Abiertos',
      icono: 'fact_check_outlined',
      tono: 'aviso',
    },
    CERRADO: {
      etiqueta: ({ conDiferencia }) => `Cerrado · ${conDiferencia} con diferencia`,
      filtro: 'Cerrados',
      icono: 'lock_outlined',
    },
  },
})
