/** As the `ref` of something that appears near the edge of what is in sight. */
export const traerAVista = (parte: HTMLElement | null) => parte?.scrollIntoView({ block: 'nearest' })
