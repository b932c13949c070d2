import useMediaQuery from '@mui/material/useMediaQuery'

/** What a phone has left above its own keyboard is for what is typed into: `mantenerCampoALaVista` says when. */
export const CON_TECLADO = '.con-teclado &'

/** A part of the height that a keyboard leaves. */
export const altoVisible = (parte: number) => `calc(var(--alto-visible, 100dvh) * ${parte})`

/** From this width on, pages take their wide layout. */
export const ANCHO_PAGINA = 980
/** From here on a form has three columns. */
export const ANCHO_TRES = 1600
/** What a wide page keeps to, and what a form in three columns does. */
export const ANCHO_MAXIMO = 1280
export const ANCHO_MAXIMO_TRES = 1920
/** A mouse, and room for all that helps the keyboard. */
export const DE_ESCRITORIO = `@media (min-width: ${ANCHO_PAGINA}px) and (pointer: fine)`

/** A phone that lies on its side: what frames a page gives its height to what the page is about. */
export const ACOSTADO = '@media (min-width: 600px) and (max-height: 480px)'

const ANCHA = `(min-width: ${ANCHO_PAGINA}px)`
/** Room for the wide layout of a page. */
export const usePantallaAncha = () => useMediaQuery(ANCHA, { noSsr: true })
/** The same, for who opens a page. */
export const esPantallaAncha = () => matchMedia(ANCHA).matches
/** A phone or a narrow window: what is many folds into menus. */
export const usePantallaAngosta = () => useMediaQuery('(max-width: 767.95px)', { noSsr: true })
/** Room for words on the buttons of a bar. */
export const useCabenEtiquetas = () => useMediaQuery('(min-width: 520px)', { noSsr: true })

const NOCHE = '(prefers-color-scheme: dark)'
/** The device itself is set to dark. */
export const useEquipoOscuro = () => useMediaQuery(NOCHE, { noSsr: true })
/** The same, for who changes that. */
export const esEquipoOscuro = () => matchMedia(NOCHE).matches

/** Worked by thumb: a field that takes the cursor by itself would bring up the keyboard over half the screen. */
export const conDedo = () => matchMedia('(pointer: coarse)').matches
