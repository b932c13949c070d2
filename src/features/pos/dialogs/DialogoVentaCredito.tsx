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

export interface VentaFiada {
  /** The ticket may still be that of whoever came before. */
  cliente: string
  porPagar: number
  /** By how much the customer would owe more than he may: the owner is asked nothing else about it. */
  sobreCredito: number
}

interface Propiedades extends VentaFiada {
  cerrar: (confirmada?: boolean) => void
}

/** Credit must not be mistaken for cash: it is orange. */
export const DialogoVentaCredito = ({ cliente, porPagar, sobreCredito, cerrar }: Propiedades) => (
  <MarcoDialogo
    titulo="VENTA DE CREDITO"
    subtitulo={`${cliente} · ${formatearDinero(porPagar)}`}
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
