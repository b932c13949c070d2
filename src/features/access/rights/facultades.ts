import type { TipoAutorizacionOperacion } from '#data/session/PoliticaAutorizaciones'

/** What somebody may do with the owner's consent. */
export const FACULTADES: Record<TipoAutorizacionOperacion, { titulo: string; descripcion: string }> = {
  precioBajoCatalogo: {
    titulo: 'Precio bajo lista / mayoreo',
    descripcion: 'Bajar el precio unitario por debajo del establecido del artículo.',
  },
  creditoEspecial: {
    titulo: 'Crédito especial',
    descripcion: 'Crédito fuera de política, exceder límite u operaciones sensibles de cobranza.',
  },
  cambioCosto: {
    titulo: 'Cambios de costo',
    descripcion: 'Cambiar el costo del artículo o vender por debajo del costo.',
  },
}
