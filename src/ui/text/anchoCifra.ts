/** How many digits wide a figure is: a comma and a point take less than half of one. */
export const anchoCifra = (texto: string): number => texto.length - 0.55 * (texto.match(/[,.]/g)?.length ?? 0)

/** The size of a large figure: smaller where its container, without what stands beside it, has no room for it in one line. */
export const letraDeCifra = (texto: string, tamano: number, ocupado = 0): string =>
  `min(${tamano}px, (100cqi - ${ocupado}px) / ${(anchoCifra(texto) * 0.58).toFixed(2)})`
