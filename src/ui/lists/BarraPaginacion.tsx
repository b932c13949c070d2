/*
 * Draws the page controls below a list: a choice of page size, previous and next, and the position
 * between them. It holds no state and computes no page; it reports presses, and the owner answers
 * with new props.
 */
import { styled } from '@mui/material/styles'
import { marca } from '#nav/keyboard/marcas'
import { BotonIcono } from '../fields/BotonIcono'
import { pista } from '../pistas'
import { porTema } from '../porTema'

interface PropsPaginacion {
  /** From 1. */
  pagina: number
  /**
   * May be 0 for an empty list: page 1 of 0 disables both buttons.
   */
  paginas: number
  alAnterior: () => void
  alSiguiente: () => void
  tamanos: readonly number[]
  /**
   * Should be one of `tamanos`, since the select can only show a value that has an option.
   */
  tamano: number
  /**
   * Gets a number; the select itself reports its value as a string. Whether the current page still
   * exists at the new size is for the owner to settle.
   */
  alCambiarTamano: (tamano: number) => void
  /** For instance the number of records. */
  texto?: string
}

const Barra = styled('nav')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 4,
    height: 40,
    fontSize: 14,
    '& select': {
      font: 'inherit',
      color: 'inherit',
      height: 36,
      padding: '0 4px',
      border: 0,
      borderRadius: 8,
      background: 'transparent',
      cursor: 'pointer',
      '&:focus-visible': { outline: `1.8px solid ${palette.marca.acento}` },
      '& option': { backgroundColor: palette.marca.dialogo },
    },
    '& .pagina': {
      flex: 1,
      textAlign: 'center',
      overflow: 'hidden',
      textOverflow: 'ellipsis',
      whiteSpace: 'nowrap',
    },
  })),
)

export function BarraPaginacion({
  pagina,
  paginas,
  alAnterior,
  alSiguiente,
  tamanos,
  tamano,
  alCambiarTamano,
  texto = '',
}: PropsPaginacion) {
  // Trimmed so that a text of blanks leaves no lone dot: " 12 ventas " on page 3 of 8 reads "3/8 ·
  // 12 ventas", and " " just "3/8".
  const extra = texto.trim()
  return (
    <Barra aria-label="Páginas">
      <select
        {...marca('desplegable', 'Registros por página')}
        {...pista('Registros por página')}
        aria-label="Registros por página"
        value={tamano}
        onChange={evento => alCambiarTamano(Number(evento.target.value))}
      >
        {tamanos.map(opcion => (
          <option key={opcion} value={opcion}>
            {opcion}
          </option>
        ))}
      </select>
      <BotonIcono
        icono="chevron_left"
        etiqueta="Anterior"
        tamano={22}
        alPresionar={alAnterior}
        deshabilitado={pagina <= 1}
      />
      <span className="pagina" aria-live="polite">
        {pagina}/{paginas}
        {extra && ` · ${extra}`}
      </span>
      <BotonIcono
        icono="chevron_right"
        etiqueta="Siguiente"
        tamano={22}
        alPresionar={alSiguiente}
        deshabilitado={pagina >= paginas}
      />
    </Barra>
  )
}
