import { createTheme, type Theme } from '@mui/material/styles'
import { escudoInicial } from './escudoInicial'

/** Colours that the toolkit's palette has no place for; read them as `theme.palette.marca.…`. */
interface ColoresMarca {
  /** The brand's teal for marks, tiles and outlines. Text takes `primary.main`, which is dark enough to read. */
  acento: string
  /** Behind what is chosen, and what stands on it. */
  suave: string
  enSuave: string
  errorSuave: string
  enErrorSuave: string
  /** Inside of a field that can be typed into: as bright as its card by day, darker by night. */
  entrada: string
  /** Inside of what can't be changed, and of small tiles and badges. */
  campo: string
  /** Outline of cards, dialogs and chips; that of fields is stronger, since they must be found. */
  contorno: string
  contornoCampo: string
  etiquetaCampo: string
  barra: string
  banda: readonly [string, string]
  dialogo: string
}

declare module '@mui/material/styles' {
  interface Palette {
    marca: ColoresMarca
  }
  interface PaletteOptions {
    marca?: ColoresMarca
  }
}

interface Colores extends ColoresMarca {
  primario: string
  enPrimario: string
  secundario: string
  error: string
  enError: string
  exito: string
  aviso: string
  /** Neither good nor bad: more than was known of. */
  dato: string
  fondo: string
  tarjeta: string
  texto: string
  textoTenue: string
  divisor: string
  mensaje: string
}

const CLARO: Colores = {
  primario: '#0a6f83',
  enPrimario: '#ffffff',
  secundario: '#0b2d4d',
  error: '#c81e1e',
  enError: '#ffffff',
  exito: '#146c36',
  aviso: '#9a4a05',
  dato: '#1d5cb0',
  fondo: '#eef2f5',
  tarjeta: '#ffffff',
  texto: '#0b253a',
  textoTenue: '#3e596b',
  divisor: '#d2dfe8',
  mensaje: '#082545',
  acento: '#0e8fa8',
  suave: '#d4eef4',
  enSuave: '#003b4a',
  errorSuave: '#fee2e2',
  enErrorSuave: '#7f1d1d',
  entrada: '#ffffff',
  campo: '#e3ecf1',
  contorno: '#d2dfe8',
  contornoCampo: '#7c92a0',
  etiquetaCampo: '#506878',
  barra: '#ffffff',
  banda: ['#ffffff', '#ffffff'],
  dialogo: '#ffffff',
}

const OSCURO: Colores = {
  primario: '#2ec4e0',
  enPrimario: '#001820',
  secundario: '#7dd3ea',
  error: '#f98080',
  enError: '#1a0000',
  exito: '#3ddc84',
  aviso: '#ffb74d',
  dato: '#82b4ff',
  fondo: '#0c1116',
  tarjeta: '#1a222b',
  texto: '#e6eff5',
  textoTenue: '#b8c8d4',
  divisor: '#2a313c',
  mensaje: '#232d38',
  acento: '#2ec4e0',
  suave: '#0a4a5c',
  enSuave: '#a8e8f5',
  errorSuave: '#7f1d1d',
  enErrorSuave: '#fecaca',
  entrada: '#0f151b',
  campo: '#141b22',
  contorno: '#3d4654',
  contornoCampo: '#7a8b9b',
  etiquetaCampo: '#93a4b2',
  barra: '#0f1920',
  banda: ['#0e171d', '#121e25'],
  dialogo: '#2b3642',
}

/** The same colour with an opacity. */
export const velo = (color: string, opacidad: number) =>
  `${color}${Math.round(opacidad * 255)
    .toString(16)
    .padStart(2, '0')}`

const ANCHO_TELEFONO = 600

/** Of corners: what is pressed or typed into, and the cards that it stands on. */
export const RADIO_CONTROL = 10
export const RADIO_TARJETA = 12

function crearTema(modo: 'light' | 'dark'): Theme {
  const c = modo === 'light' ? CLARO : OSCURO
  const foco = (grosor: number, color: string, separacion = 1) => ({
    '&.Mui-focusVisible': { outline: `${grosor}px solid ${color}`, outlineOffset: separacion },
  })
  const tarjeta = { backgroundColor: c.tarjeta, backgroundImage: 'none' }

  return createTheme({
    palette: {
      mode: modo,
      primary: { main: c.primario, light: c.acento, dark: c.primario, contrastText: c.enPrimario },
      secondary: { main: c.secundario, contrastText: c.enPrimario },
      error: { main: c.error, contrastText: c.enError },
      success: { main: c.exito, contrastText: c.enPrimario },
      warning: { main: c.aviso, contrastText: c.enPrimario },
      info: { main: c.dato, contrastText: c.enPrimario },
      background: { default: c.fondo, paper: c.tarjeta },
      text: { primary: c.texto, secondary: c.textoTenue },
      divider: c.divisor,
      marca: c,
    },
    shape: { borderRadius: RADIO_TARJETA },
    breakpoints: { values: { xs: 0, sm: ANCHO_TELEFONO, md: 980, lg: 1240, xl: 1600 } },
    transitions: {
      duration: {
        shortest: 90,
        shorter: 120,
        short: 150,
        standard: 180,
        complex: 220,
        enteringScreen: 150,
        leavingScreen: 100,
      },
    },
    typography: {
      fontFamily: 'Roboto, system-ui, sans-serif',
      fontWeightBold: 700,
      h4: { fontSize: 32, fontWeight: 700, lineHeight: 1.2, letterSpacing: -0.5 },
      h5: { fontSize: 24, fontWeight: 700, lineHeight: 1.2, letterSpacing: -0.3 },
      h6: { fontSize: 20, fontWeight: 700, lineHeight: 1.25, letterSpacing: 0 },
      subtitle1: { fontSize: 16, fontWeight: 600, lineHeight: 1.3, letterSpacing: 0 },
      subtitle2: { fontSize: 14, fontWeight: 600, lineHeight: 1.25, letterSpacing: 0 },
      body1: { fontSize: 15, lineHeight: 1.35, letterSpacing: 0 },
      body2: { fontSize: 14, lineHeight: 1.35, letterSpacing: 0 },
      caption: { fontSize: 13, lineHeight: 1.3, letterSpacing: 0, color: c.textoTenue },
      button: { fontSize: 14, fontWeight: 600, lineHeight: 1.25, letterSpacing: 0.1, textTransform: 'none' },
    },
    components: {
      MuiCssBaseline: {
        styleOverrides: {
          // A finger that pulls a ticket down too far would load the whole program anew.
          html: { overscrollBehaviorY: 'none' },
          // Whoever draws a button says what is special about it.
          button: { border: 0, background: 'none', color: 'inherit', font: 'inherit', cursor: 'pointer' },
          'button:disabled': { cursor: 'default' },
          // Two quick touches count twice; they enlarge nothing.
          'button, a, label': { touchAction: 'manipulation' },
          // An iPhone would lay a menu of its own over that of a picture.
          body: { fontSize: 15, lineHeight: 1.35, WebkitTouchCallout: 'none' },
          // An iPhone enlarges the whole page, for good, when a field with smaller letters takes the cursor.
          '@media (pointer: coarse)': {
            'input, textarea, select, [contenteditable]': { fontSize: 'max(16px, 1em) !important' },
          },
          '@media (prefers-reduced-motion: reduce)': {
            '*, *::before, *::after': {
              animationDuration: '0.01ms !important',
              animationIterationCount: '1 !important',
              transitionDuration: '0.01ms !important',
              scrollBehavior: 'auto !important',
            },
          },
        },
      },
      MuiButton: {
        defaultProps: { disableElevation: true, disableFocusRipple: true },
        styleOverrides: {
          root: {
            minWidth: 64,
            minHeight: 44,
            padding: '10px 18px',
            borderRadius: RADIO_CONTROL,
            variants: [
              { props: { variant: 'contained' }, style: foco(2.2, modo === 'light' ? c.texto : '#ffffff') },
              { props: { variant: 'outlined' }, style: foco(2.2, c.acento) },
              {
                props: { variant: 'text' },
                style: {
                  minHeight: 36,
                  padding: '6px 10px',
                  '@media (pointer: coarse)': { minHeight: 44 },
                  ...foco(1.8, c.acento),
                },
              },
            ],
          },
        },
      },
      MuiIconButton: {
        defaultProps: { disableFocusRipple: true },
        styleOverrides: {
          root: {
            padding: 8,
            '@media (pointer: coarse)': { minWidth: 44, minHeight: 44 },
            ...foco(1.8, c.acento),
          },
        },
      },
      MuiListItemButton: { styleOverrides: { root: foco(2, c.acento, -3) } },
      MuiCardActionArea: { styleOverrides: { root: foco(2.2, c.acento) } },
      MuiAppBar: { defaultProps: { elevation: 0, color: 'transparent' } },
      MuiBottomNavigation: { styleOverrides: { root: { height: 64, backgroundColor: c.barra } } },
      MuiBottomNavigationAction: {
        styleOverrides: {
          root: { color: c.textoTenue, '&.Mui-selected': { color: c.primario } },
          label: { fontSize: 12, fontWeight: 500, '&.Mui-selected': { fontSize: 12, fontWeight: 700 } },
        },
      },
      MuiPaper: { defaultProps: { elevation: 0 }, styleOverrides: { root: { backgroundImage: 'none' } } },
      MuiCard: {
        styleOverrides: {
          root: {
            ...tarjeta,
            borderRadius: RADIO_TARJETA,
            border: `1px solid ${c.contorno}`,
          },
        },
      },
      MuiChip: {
        styleOverrides: {
          root: {
            height: 30,
            borderRadius: 20,
            fontSize: 13,
            fontWeight: 500,
            backgroundColor: modo === 'light' ? c.campo : '#232d38',
            border: `1px solid ${modo === 'light' ? c.contorno : c.divisor}`,
            '@media (pointer: coarse)': { height: 36 },
            '&.MuiChip-colorPrimary': { backgroundColor: c.suave, color: c.enSuave },
            ...foco(1.8, c.acento),
          },
        },
      },
      MuiInputLabel: {
        styleOverrides: { root: { color: c.etiquetaCampo, '&.Mui-focused': { color: c.primario } } },
      },
      MuiFormHelperText: { styleOverrides: { root: { fontSize: 13, marginLeft: 14, marginRight: 14 } } },
      MuiListItemIcon: { styleOverrides: { root: { minWidth: 38, color: c.textoTenue } } },
      MuiDivider: { styleOverrides: { root: { borderColor: c.divisor } } },
      MuiDialog: {
        defaultProps: { onMouseDown: escudoInicial.alPulsar },
        styleOverrides: {
          root: { '&::after': escudoInicial.estilo },
          paper: { backgroundColor: c.dialogo, borderRadius: 20, border: `1px solid ${c.contorno}` },
          paperFullScreen: { borderRadius: 0, border: 0, backgroundColor: c.fondo },
        },
      },
      MuiDrawer: { styleOverrides: { paper: { backgroundColor: c.dialogo } } },
      MuiMenu: {
        styleOverrides: { paper: { backgroundColor: c.dialogo, border: `1px solid ${c.contorno}` } },
      },
      MuiMenuItem: {
        styleOverrides: {
          // On a phone the end of a long one would be cut off.
          root: { minHeight: 40, whiteSpace: 'normal', '@media (pointer: coarse)': { minHeight: 48 } },
        },
      },
      MuiAutocomplete: {
        styleOverrides: { paper: { backgroundColor: c.dialogo, border: `1px solid ${c.contorno}` } },
      },
      MuiTooltip: {
        defaultProps: { enterDelay: 500, disableInteractive: true },
        styleOverrides: { tooltip: { backgroundColor: '#082545', color: '#ffffff', fontSize: 13 } },
      },
      MuiTab: { styleOverrides: { root: { minHeight: 44, ...foco(2, c.acento, -3) } } },
      MuiTabs: {
        styleOverrides: {
          root: {
            minHeight: 44,
            // Where there is nothing more on that side the tabs begin at the edge, as on each other page.
            '& .MuiTabs-scrollButtons.Mui-disabled': { width: 0 },
            // Coming to a tab makes them appear, perhaps both at once: they mustn't cover what it came for.
            '& .MuiTabs-scroller': { scrollPaddingInline: '44px 84px' },
          },
        },
      },
    },
  })
}

let claro: Theme | undefined
let oscuro: Theme | undefined
export const temaClaro = (): Theme => (claro ??= crearTema('light'))
export const temaOscuro = (): Theme => (oscuro ??= crearTema('dark'))
