import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { colorCss } from '#data/settings/colorArgb'
import { buscar } from '#registry'
import { porTema } from '#ui/porTema'
import { formatearDinero, formatearHora } from '#ui/textos/formato'
import { InsigniaIcono } from '#ui/textos/InsigniaIcono'
import { esCredito, estaCancelada, estaTimbrada, esVenta, type ResumenVenta } from '../DocumentoVenta'
import { colorTarjeta } from './colorTarjeta'

const Fila = styled('div')(
  porTema(({ palette }) => ({
    display: 'grid',
    gridTemplateColumns: 'auto minmax(0, 1fr) auto',
    alignItems: 'center',
    gap: '1px 12px',
    padding: '8px 14px 8px 12px',
    border: `1px solid ${palette.marca.contorno}`,
    borderRadius: 14,
    background: `color-mix(in srgb, var(--tarjeta) 12%, ${palette.background.paper})`,
    '@media (hover: hover)': { '&:hover': { borderColor: palette.marca.acento } },
    '& .insignia': { gridRow: 'span 2' },
    '& .nombre, & .detalle': { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
    '& .nombre': { fontSize: 14.5, fontWeight: 600 },
    '& .detalle': { fontSize: 12.5, color: palette.text.secondary },
    '& .total': {
      fontSize: 16,
      fontWeight: 700,
      textAlign: 'right',
      fontVariantNumeric: 'tabular-nums',
    },
    '& .estado': { fontSize: 12, fontWeight: 600, textAlign: 'right', color: palette.text.secondary },
    '&.debe .estado': { color: palette.warning.main },
    '&.cancelada .total': { textDecoration: 'line-through', color: palette.text.secondary },
    '&.cancelada .estado': { color: palette.error.main },
  })),
)

const FORMAS: Record<string, string> = {
  TARJETA: 'Tarjeta',
  TRANSFERENCIA: 'Transferencia',
  MIXTO: 'Mixto',
  CREDITO: 'Crédito',
}

export function estadoVenta(venta: ResumenVenta): string {
  if (estaCancelada(venta)) return 'Cancelada'
  if (!esVenta(venta)) return 'Cotización'
  if (venta.saldoPendiente > 0.009) return `Debe ${formatearDinero(venta.saldoPendiente)}`
  const forma = FORMAS[venta.formaPago.trim().toUpperCase()] ?? 'Contado'
  return estaTimbrada(venta) ? `${forma} · Facturada` : forma
}

function icono(venta: ResumenVenta): string {
  if (estaCancelada(venta)) return 'block'
  if (!esVenta(venta)) return 'request_quote_outlined'
  return esCredito(venta) ? 'credit_score_outlined' : 'receipt_long_outlined'
}

/** One document of the history. */
export const FilaVenta = observer(({ venta }: { venta: ResumenVenta }) => {
  const { folio, nombreCliente, descripcion, fechaDocumento, nombreUsuarioCreador, total } = venta
  const clase = estaCancelada(venta) ? 'cancelada' : venta.saldoPendiente > 0.009 ? 'debe' : undefined
  const color = colorCss(buscar('PreferenciasApp')[colorTarjeta(venta)])
  return (
    <Fila className={clase} style={{ ['--tarjeta' as string]: color }}>
      <InsigniaIcono icono={icono(venta)} color={color} />
      <span className="nombre">{nombreCliente || 'Público general'}</span>
      <span className="total">{formatearDinero(total)}</span>
      <span className="detalle">
        {[formatearHora(fechaDocumento), folio, nombreUsuarioCreador, descripcion]
          .filter(Boolean)
          .join(' · ')}
      </span>
      <span className="estado">{estadoVenta(venta)}</span>
    </Fila>
  )
})
