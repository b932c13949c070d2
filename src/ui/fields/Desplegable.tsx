import Popover from '@mui/material/Popover'
import { styled } from '@mui/material/styles'
import { type KeyboardEvent, type ReactNode, useId, useRef, useState } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { CierraConEscape } from '../CierraConEscape'
import { intentar } from '../dialogs/intentar'
import { porTema } from '../porTema'
import { RADIO_CONTROL } from '../temas'
import { Icono } from '../text/Icono'
import { enUnRenglon } from '../text/recorte'
import { idAyuda, MarcoCampo } from './MarcoCampo'
import { OpcionesDesplegable } from './OpcionesDesplegable'

export interface OpcionDesplegable<V> {
  valor: V
  etiqueta: string
  detalle?: string
  /** Finds it as well, and isn't shown. */
  busqueda?: string
  icono?: string
  deshabilitada?: boolean
}

export interface PropsDesplegable<V extends string | number | boolean> {
  /** One that no option has shows the hint. */
  valor: V | undefined
  opciones: readonly OpcionDesplegable<V>[]
  alCambiar: (valor: V) => unknown
  /** It does something to choose the one in force once more. */
  repetible?: boolean
  etiqueta?: string
  /** Shown while nothing is chosen; without a label it names the field. */
  pista?: string
  ayuda?: ReactNode
  error?: string
  deshabilitado?: boolean
  requerido?: boolean
  compacto?: boolean
  icono?: string
  /** For whoever doesn't find his: adds one. */
  alta?: { etiqueta: string; alPresionar: (buscado: string) => unknown }
}

const Campo = styled('button')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 8,
    width: '100%',
    minHeight: 44,
    padding: '4px 8px 4px 14px',
    border: `1px solid ${palette.marca.contornoCampo}`,
    borderRadius: RADIO_CONTROL,
    backgroundColor: palette.marca.entrada,
    color: palette.text.primary,
    fontSize: 14,
    textAlign: 'left',
    '&:hover': { borderColor: palette.marca.etiquetaCampo },
    '&:focus-visible, &[aria-expanded=true]': {
      outline: `2px solid ${palette.marca.acento}`,
      outlineOffset: -2,
    },
    '&[aria-invalid=true]': { borderColor: palette.error.main },
    '&:disabled': { color: palette.text.disabled, borderColor: palette.divider, cursor: 'default' },
    // It stands among the chips of a list, and looks like them.
    '&.compacto': {
      minHeight: 32,
      gap: 6,
      padding: '0 6px 0 12px',
      borderColor: palette.marca.contorno,
      borderRadius: 20,
      backgroundColor: palette.background.paper,
      fontSize: 13,
      fontWeight: 500,
      '&:hover': { borderColor: palette.marca.acento },
      '@media (pointer: coarse)': { minHeight: 40, fontSize: 14 },
    },
    '& .texto': { flex: 1, minWidth: 0, ...enUnRenglon },
    '& .pista': { color: palette.marca.etiquetaCampo },
    '& .icono': { color: palette.text.secondary },
  })),
)

interface PropsHoja {
  campo: HTMLElement | null
  abierta: boolean
  cerrar: () => void
  children: ReactNode
}

/** Under the field, and at least as wide. */
const Hoja = ({ campo, abierta, cerrar, children }: PropsHoja) => (
  <Popover
    open={abierta}
    anchorEl={campo}
    onClose={cerrar}
    anchorOrigin={{ vertical: 'bottom', horizontal: 'left' }}
    transitionDuration={0}
    slotProps={{
      paper: {
        sx: {
          // To ask for it makes the browser lay the whole page out.
          minWidth: abierta ? campo?.offsetWidth : undefined,
          maxWidth: 'min(560px, calc(100vw - 32px))',
          marginTop: 0.5,
          backgroundColor: 'marca.dialogo',
          border: 1,
          borderColor: 'marca.contorno',
        },
      },
    }}
  >
    <CierraConEscape cerrar={cerrar} />
    {children}
  </Popover>
)

/** Chooses one of a list, short or of thousands; typing finds. */
export function Desplegable<V extends string | number | boolean>({
  valor,
  opciones,
  alCambiar,
  repetible,
  etiqueta = '',
  pista = 'Elegir',
  ayuda,
  error,
  deshabilitado,
  requerido,
  compacto,
  icono,
  alta,
}: PropsDesplegable<V>) {
  const id = useId()
  const campo = useRef<HTMLButtonElement>(null)
  /** What was typed to open it; closed without a value. */
  const [abierto, setAbierto] = useState<string>()
  const elegida = opciones.find(opcion => opcion.valor === valor)
  const nombre = etiqueta.trim() || pista

  const teclear = (evento: KeyboardEvent) => {
    const escrita = evento.key.length === 1 && evento.key !== ' ' && !evento.ctrlKey && !evento.altKey
    if (!escrita && evento.key !== 'ArrowDown' && evento.key !== 'ArrowUp') return
    evento.preventDefault()
    // Typed fast, the next letters come before the search has the focus.
    setAbierto((antes = '') => (escrita ? antes + evento.key : antes))
  }

  return (
    <MarcoCampo id={id} etiqueta={etiqueta} requerido={requerido} ayuda={ayuda} error={error}>
      <Campo
        {...marca('desplegable', nombre, icono)}
        ref={campo}
        id={id}
        type="button"
        // A form sees by it whether something was chosen.
        value={elegida ? String(elegida.valor) : ''}
        role="combobox"
        aria-haspopup="listbox"
        aria-expanded={abierto !== undefined}
        aria-label={etiqueta.trim() ? undefined : nombre}
        aria-describedby={idAyuda(id)}
        aria-invalid={Boolean(error)}
        aria-required={requerido}
        disabled={deshabilitado}
        className={compacto ? 'compacto' : ''}
        onClick={() => setAbierto((antes = '') => antes)}
        onKeyDown={teclear}
      >
        {icono && <Icono nombre={icono} tamano={compacto ? 18 : 20} />}
        <span className={elegida ? 'texto' : 'texto pista'}>{elegida?.etiqueta ?? pista}</span>
        <Icono nombre="arrow_drop_down" />
      </Campo>
      <Hoja campo={campo.current} abierta={abierto !== undefined} cerrar={() => setAbierto(undefined)}>
        <OpcionesDesplegable
          id={id}
          nombre={nombre}
          opciones={opciones}
          valor={valor}
          inicial={abierto ?? ''}
          alElegir={opcion => {
            setAbierto(undefined)
            if (repetible || opcion.valor !== valor) void intentar(alCambiar, opcion.valor)
          }}
          alta={
            alta && {
              ...alta,
              alPresionar: buscado => {
                setAbierto(undefined)
                void intentar(() => alta.alPresionar(buscado))
              },
            }
          }
        />
      </Hoja>
    </MarcoCampo>
  )
}
