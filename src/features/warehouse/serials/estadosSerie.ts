/*
 * Gives each state of a numbered unit its label and its filter name, looked up by the unit's own
 * `estado`; only `EN_STOCK` has a tone.
 */
import type { EstadoSerie, Serie } from '#business/goods/Serie'
import { EstadosRegistro } from '#ui/lists/EstadosRegistro'

export const estadosSerie = new EstadosRegistro<Serie, EstadoSerie>({
  de: ({ estado }) => estado,
  estados: {
    EN_STOCK: { etiqueta: 'En almacén', filtro: 'En almacén', tono: 'exito' },
    VENDIDA: { etiqueta: 'Vendida', filtro: 'Vendida' },
    DEVUELTA_PROVEEDOR: { etiqueta: 'Devuelta a proveedor', filtro: 'Devuelta a proveedor' },
    BAJA: { etiqueta: 'Baja', filtro: 'Baja' },
  },
})
