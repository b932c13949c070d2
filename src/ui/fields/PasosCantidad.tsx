/*
 * Shows a quantity between a minus and a plus button; pressing the number itself asks for another
 * in a dialog. The quantity belongs to the parent: all three ways only report the new one through
 * `alCambiar`.
 */
import { styled } from '@mui/material/styles'
import { ingresarCantidad } from '../dialogs/dialogos'
import { intentar } from '../dialogs/intentar'
import { formatearCantidad } from '../text/formato'
import { BotonIcono } from './BotonIcono'

const Pasos = styled('span')({
  display: 'flex',
  alignItems: 'center',
  fontWeight: 700,
  '& .cantidad': {
    minWidth: 40,
    minHeight: 40,
    padding: '0 4px',
    border: 0,
    borderRadius: 8,
    background: 'none',
    color: 'inherit',
    font: 'inherit',
    cursor: 'pointer',
    fontVariantNumeric: 'tabular-nums',
  },
})

interface PropsPasos {
  /** Of the article. */
  nombre: string
  cantidad: number
  decimales?: boolean
  /** None left, or less: the line may go. */
  alCambiar: (cantidad: number) => unknown
}

/** How many a line has of an article: one less, one more, or typed. */
export function PasosCantidad({ nombre, cantidad, decimales, alCambiar }: PropsPasos) {
  // Runs inside `intentar`, which gets the promise of both the dialog and the change.
  const escribir = async () => {
    const nueva = await ingresarCantidad({ subtitulo: nombre, inicial: cantidad, decimales })
    // An empty answer changes nothing, and neither does a typed 0. The minus button does report 0
    // when pressed at 1.
    if (nueva) await alCambiar(nueva)
  }
  // Shared looks of both buttons. They step by a whole unit with decimals too: 2.5 becomes 1.5 or
  // 3.5.
  const paso = { className: 'paso', tamano: 20 }
  return (
    <Pasos>
      <BotonIcono
        {...paso}
        icono="remove"
        etiqueta={`Uno menos de ${nombre}`}
        alPresionar={() => alCambiar(cantidad - 1)}
      />
      <button
        type="button"
        className="cantidad"
        aria-label={`Cantidad de ${nombre}: ${formatearCantidad(cantidad)}`}
        onClick={() => void intentar(escribir)}
      >
        {formatearCantidad(cantidad)}
      </button>
      <BotonIcono
        {...paso}
        icono="add"
        etiqueta={`Uno más de ${nombre}`}
        alPresionar={() => alCambiar(cantidad + 1)}
      />
    </Pasos>
  )
}
