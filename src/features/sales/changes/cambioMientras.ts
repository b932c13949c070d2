import type { ResumenVenta } from '#business/document/DocumentoVenta'

/** For who is about to change a sale that isn't as he saw it any more. */
export const cambioMientras = ({ folio }: ResumenVenta): string =>
  `${folio} cambió mientras tanto. Ábrela otra vez.`
