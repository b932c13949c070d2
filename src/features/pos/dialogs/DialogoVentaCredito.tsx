import { styled } from '@mui/material/styles'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'

const Aviso = styled('div')({
  padding: '18px 20px',
  borderRadius: 12,
  backgroundColor: '#f57c00',
  color: '#ffffff',
  fontSize: 19,
  fontWeight: 700,
  lineHeight: 1.4,
  whiteSpace: 'pre-line',
})

/** Credit must not be mistaken for cash: it is orange. */
export const DialogoVentaCredito = ({ cerrar }: { cerrar: (confirmada?: boolean) => void }) => (
  <MarcoDialogo
    titulo="VENTA DE CREDITO"
    cerrar={() => cerrar(false)}
    cancelar="Cancelar [Esc]"
    principal={{ etiqueta: 'Confirmar crédito [Enter]', alPresionar: () => cerrar(true) }}
  >
    <Aviso>{'La venta se registrará a CRÉDITO.\nQuedará saldo pendiente por cobrar.'}</Aviso>
  </MarcoDialogo>
)
