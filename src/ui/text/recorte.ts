/** For styles: what doesn't fit in its line ends in "…". */
export const enUnRenglon = { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' } as const

/** For styles: so many lines, and "…" where there would be more. */
export const enRenglones = (cuantos: number) =>
  ({
    display: '-webkit-box',
    WebkitBoxOrient: 'vertical',
    WebkitLineClamp: cuantos,
    overflow: 'hidden',
  }) as const
