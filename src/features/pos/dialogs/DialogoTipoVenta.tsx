/*
 * Has the cashier confirm that a sale goes on credit or is paid at once, and answers cerrar with
 * true or false. formaPago decides all that differs: the title, the entry of TEXTOS and, as class
 * name of the notice, its colour.
 */
import { styled } from '@mui/material/styles'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import type { CondicionPago } from '../InstantaneaVenta'

/**
 * The class names have to match the values of CondicionPago, or white text is left without its
 * background. The line breaks in the messages show only thanks to pre-line.
 */
const Aviso = styled('div')({
  padding: '18px 20px',
  borderRadius: 12,
  color: '#ffffff',
  fontSize: 19,
  fontWeight: 700,
  lineHeight: 1.4,
  whiteSpace: 'pre-line',
  '&.CREDITO': { backgroundColor: '#f57c00' },
  '&.CONTADO': { backgroundColor: '#2e7d32' },
})

const TEXTOS = {
  CREDITO: {
    mensaje: 'La venta se registrará a CRÉDITO.\nQuedará saldo pendiente por cobrar.',
    confirmar: 'Confirmar crédito [Enter]',
  },
  CONTADO: {
    mensaje: 'La venta se cobrará de CONTADO.\nSe pedirá la forma de pago al confirmar.',
    confirmar: 'Confirmar contado [Enter]',
  },
}

interface PropsTipoVenta {
  formaPago: CondicionPago
  cerrar: (confirmada?: boolean) => void
}

/** Cash and credit must not be mistaken for each other: one is green, the other orange. */
export function DialogoTipoVenta({ formaPago, cerrar }: PropsTipoVenta) {
  const { mensaje, confirmar } = TEXTOS[formaPago]
  return (
    <MarcoDialogo
      titulo={`VENTA DE ${formaPago}`}
      cerrar={() => cerrar(false)}
      cancelar="Cancelar [Esc]"
      principal={{ etiqueta: confirmar, alPresionar: () => cerrar(true) }}
    >
      <Aviso className={formaPago}>{mensaje}</Aviso>
    </MarcoDialogo>
  )
}
