/*
 * Names and draws the buttons that finish a ticket, and the bar that sets the charge button beside
 * the total. The labels are worked out from the current document inside observers, so they change
 * with it. Pressing is left to caja.cobro, which also says when it is busy: the charge button then
 * shows it, and the quote button is disabled.
 */
import { observer } from 'mobx-react-lite'
import { Boton } from '#ui/fields/Boton'
import { letraDeCifra } from '#ui/text/anchoCifra'
import { formatearDinero } from '#ui/text/formato'
import type { ControladorVenta } from '../ControladorVenta'
import { rotuloDeTotal } from './PanelTotales'

/**
 * The first match wins. An order of a credit customer therefore reads 'Generar Venta', even with
 * nothing left to pay. For other customers an order with 0 left reads 'Entregar', and with 50 left
 * 'Cobrar'.
 */
export const rotuloDeCobro = ({ actual }: ControladorVenta) =>
  actual.notaCredito
    ? 'Guardar cambios'
    : actual.comprador.esCredito
      ? 'Generar Venta'
      : actual.encargo && actual.porPagar === 0
        ? 'Entregar'
        : 'Cobrar'

/**
 * A credit note can't become a quote: BotonCotizar then draws nothing.
 */
export const seCotiza = ({ actual }: ControladorVenta) => !actual.notaCredito
export const rotuloDeCotizar = ({ actual }: ControladorVenta) =>
  actual.esCotizacion ? 'Actualizar Cotizacion' : actual.encargo ? 'Guardar Cotizacion' : 'Generar Cotizacion'

/** The big button does what the charge key does. Beside the total there is no room to say what is saved. */
export const BotonCobrar = observer(({ caja, corto }: { caja: ControladorVenta; corto?: boolean }) => (
  <div className={caja.actual.notaCredito && !corto ? 'cobrar con-nombre' : 'cobrar'}>
    <Boton
      ancho
      variante="relleno"
      icono="point_of_sale"
      etiqueta={`${rotuloDeCobro(caja)}${caja.actual.notaCredito && !corto ? ' en nota a crédito' : ''}`}
      ocupado={caja.cobro.ocupado}
      alPresionar={caja.cobro.accionCobrar}
    />
  </div>
))

export const BotonCotizar = observer(
  ({ caja }: { caja: ControladorVenta }) =>
    seCotiza(caja) && (
      <Boton
        ancho
        icono="request_quote_outlined"
        etiqueta={rotuloDeCotizar(caja)}
        deshabilitado={caja.cobro.ocupado}
        alPresionar={caja.cobro.accionCotizar}
      />
    ),
)

export const BarraCobro = observer(({ caja }: { caja: ControladorVenta }) => {
  // The formatted text is kept because the font size is chosen by it too, starting from 28.
  const total = formatearDinero(caja.actual.porPagar)
  return (
    <div className="barra-cobro" data-avisos-abajo>
      <span>
        {rotuloDeTotal(caja.actual)}
        <output style={{ fontSize: letraDeCifra(total, 28) }}>{total}</output>
      </span>
      <BotonCobrar caja={caja} corto />
    </div>
  )
})
