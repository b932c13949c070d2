/*
 * Charges a vehicle as it leaves. The chosen ticket, the tariff and the lost-ticket mark come from
 * the controller, which also works out the charge; the switch and the button only call back into
 * it. Without a chosen ticket a hint takes the place of all this. The page finds the button
 * through the data-cobrar wrapper to give it the focus, so that attribute has to stay around it.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { Boton } from '#ui/fields/Boton'
import { Interruptor } from '#ui/fields/Interruptor'
import { Seccion } from '#ui/pages/Seccion'
import { letraDeCifra } from '#ui/text/anchoCifra'
import { formatearDinero } from '#ui/text/formato'
import { nombreVehiculo } from '../Boleto'
import type { ControladorPatio } from './ControladorPatio'

/**
 * containerType lets sizes inside the row be measured against its width, and tabular-nums keeps
 * the digits equally wide while the amount changes.
 */
const Marco = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 8,
  '& .total': { containerType: 'inline-size', display: 'flex', alignItems: 'baseline', gap: 12 },
  '& output': { flex: '1 1 0', fontWeight: 800, lineHeight: 1.1, fontVariantNumeric: 'tabular-nums' },
  '& .duracion': { fontSize: 18, fontWeight: 700, whiteSpace: 'nowrap' },
  '& p': { margin: 0, fontSize: 13.5, color: palette.text.secondary },
}))

/** A vehicle leaves: what it pays, and how that comes about. */
export const PanelSalida = observer(({ patio }: { patio: ControladorPatio }) => {
  const { elegido, tarifa, perdido } = patio
  // Everything below needs a ticket, so this return has to come before cobroDe.
  if (!elegido)
    return (
      <Seccion titulo="Salida" icono="logout">
        <Marco>
          <p>Selecciona un vehículo en patio para cobrar la salida.</p>
        </Marco>
      </Seccion>
    )
  // The page's F6 check passes the same two arguments, so the button's label and what the key does
  // follow one amount.
  const { duracion, importe, detalle } = patio.cobroDe(elegido, perdido)
  const total = formatearDinero(importe)
  return (
    <Seccion titulo={`Boleto #${elegido.folio} · ${nombreVehiculo(elegido)}`} icono="logout">
      <Marco>
        <div className="total">
          <output style={{ fontSize: letraDeCifra(total, 44, 110) }}>{total}</output>
          <span className="duracion">{duracion}</span>
        </div>
        <p>{detalle}</p>
        <Interruptor
          etiqueta={`Boleto perdido (${formatearDinero(tarifa.boletoPerdido)})`}
          valor={perdido}
          alCambiar={patio.marcarPerdido}
        />
        <div data-cobrar>
          <Boton
            variante="relleno"
            icono="point_of_sale"
            etiqueta={importe > 0 ? `Cobrar ${total}` : 'Dar salida sin cobro'}
            ancho
            alPresionar={patio.cobrarSalida}
          />
        </div>
      </Marco>
    </Seccion>
  )
})
