import { styled } from '@mui/material/styles'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { formatearDinero } from '#ui/text/formato'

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

interface Propiedades {
  /** By how much the customer would owe more than he may: the owner is asked nothing else about it. */
  sobreCredito: number
  cerrar: (confirmada?: boolean) => void
}

/** Credit must not be mistaken for cash: it is orange. */
export const DialogoVentaCredito = ({ sobreCredito, cerrar }: Propiedades) => (
  <MarcoDialogo
    titulo="VENTA DE CREDITO"
    cerrar={() => cerrar(false)}
    cancelar="Cancelar [Esc]"
    principal={{ etiqueta: 'Confirmar crédito [Enter]', alPresionar: () => cerrar(true) }}
  >
    <Aviso>
      {'La venta se registrará a CRÉDITO.\nQuedará saldo pendiente por cobrar.'}
      {sobreCredito > 0 && `\nRebasa su crédito por ${formatearDinero(sobreCredito)}.`}
    </Aviso>
  </MarcoDialogo>
)
