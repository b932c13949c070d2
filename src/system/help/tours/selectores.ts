/** Every control bears its label and every field of a form its name: a tour needs no marks of its own. */
export const boton = (etiqueta: string) => `[data-etiqueta="${etiqueta}"]`
export const empiezaCon = (etiqueta: string) => `[data-etiqueta^="${etiqueta}"]`
export const campo = (nombre: string) => `[data-campo="${nombre}"]`
/** The bars have buttons of the same name. */
export const mosaico = (titulo: string) => `[data-control=tarjeta]${boton(titulo)}`
/** The bar at the foot of every page. */
export const SECCIONES = '[aria-label=Secciones]'
