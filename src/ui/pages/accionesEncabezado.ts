import { abrirRuta } from '#nav/routes/navegador'

export interface AccionEncabezado {
  icono: string
  etiqueta: string
  /** To whoever rests on its button, where its words alone don't tell: "Cerrar sesión (Ctrl+Shift+L)". */
  explicacion?: string
  /** May answer a promise: the button is busy until it ends. Missing: shown disabled. */
  alPresionar?: () => unknown
  /** `principal` is what the page is for; `destacado` stands out less. */
  estilo?: 'normal' | 'principal' | 'destacado'
  ocupado?: boolean
  habilitado?: boolean
  /** It takes something away for good: in a menu or a row it is red. */
  destructiva?: boolean
  /** A divider before it in the menu. */
  separadorAntes?: boolean
  /** Behind "Más opciones" on wide screens, too: rare, or one of many. */
  enMenu?: boolean
}

/** What there is to do; an action that isn't offered now may stand there as `false`: `puede && { … }`. */
export type Acciones<A = AccionEncabezado> = readonly (A | false | undefined | null | '' | 0)[]

export const accionesDe = <A>(acciones: Acciones<A>): A[] => acciones.filter(accion => !!accion) as A[]

/** Where one often wonders how something is done. */
export const AYUDA: AccionEncabezado = {
  icono: 'help_outline',
  etiqueta: 'Ayuda',
  enMenu: true,
  alPresionar: () => void abrirRuta('/ayuda'),
}
