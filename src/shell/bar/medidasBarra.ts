/** Of the one bar at the foot of a wide screen. */
export const ALTO_BARRA = 42
