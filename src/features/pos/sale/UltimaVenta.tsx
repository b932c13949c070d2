/*
 * Shows how the last sale ended, taken from `caja.cobro.ultimo`. `UltimaVenta` keeps the announced
 * place mounted and puts a `Resultado` in it while there is such a sale. `Resultado` derives a
 * heading, a detail line and one big figure from `venta` and `pago`: for cash the change is big
 * and the total small, otherwise the amount is big beside the customer's name.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { METODO_SALDO_FAVOR } from '#business/document/AbonoVenta'
import { volverDe } from '#business/document/conVentas'
import { esCredito, seDebe } from '#business/document/DocumentoVenta'
import { anticipoDe } from '#business/document/EncargoVenta'
import { formaDePago } from '#business/document/formaDePago'
import { mostrarCartaVenta, mostrarPdfDocumento } from '#features/documents/puertas'
import { Boton } from '#ui/fields/Boton'
import { ANCHO_PAGINA } from '#ui/pantalla'
import { formatearDinero } from '#ui/text/formato'
import type { ControladorVenta } from '../ControladorVenta'

/**
 * On a narrow screen the buttons take a full row below the text and the figure; from
 * `ANCHO_PAGINA` on, order 0 puts them back between the two.
 */
const Marco = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'space-between',
  gap: 12,
  padding: '10px 16px',
  borderRadius: 12,
  backgroundColor: palette.success.main,
  color: palette.success.contrastText,
  '& output': { fontSize: 40, fontWeight: 800, letterSpacing: -1, fontVariantNumeric: 'tabular-nums' },
  '&:has(.botones)': { flexWrap: 'wrap', gap: '0 12px' },
  '& .botones': { display: 'flex', justifyContent: 'end', order: 1, flex: '1 0 100%' },
  '& .botones .MuiButton-root': { color: 'inherit' },
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: { '& .botones': { order: 0, flex: '1 0 auto' } },
}))

/** Always there: a screen reader hears what comes into it, not that it came. */
const Lugar = styled('div')({ outline: 'none', '&:empty': { marginBottom: -10 } })

/** What the last customer gets back or has paid, readable from across the counter until the next article comes in. */
export const UltimaVenta = observer(({ caja }: { caja: ControladorVenta }) => {
  // Read inside the observer, so a new sale redraws it; `Resultado` is no observer and follows
  // only through its prop.
  const { ultimo } = caja.cobro
  return (
    <Lugar role="status" tabIndex={-1} data-ultima-venta>
      {ultimo && <Resultado ultimo={ultimo} />}
    </Lugar>
  )
})

const Resultado = ({ ultimo }: { ultimo: NonNullable<ControladorVenta['cobro']['ultimo']> }) => {
  const { venta, pago } = ultimo
  // An amount left out counts as 0, which drops its part of the detail line.
  const { cambio = 0, recibido = 0, aFavor = 0 } = pago
  // Decides the buttons, while `debe` decides the heading: a credit sale with nothing left to pay
  // still offers both papers.
  const fiada = esCredito(venta)
  const conSaldo = fiada || venta.formaPago === METODO_SALDO_FAVOR
  const debe = seDebe(venta)
  // With 500 sold and an advance of 200, a sale that owes nothing shows 300.
  const total = formatearDinero(debe ? venta.saldoPendiente : venta.total - anticipoDe(venta))
  const enEfectivo = pago.tipoCobro === 'EFECTIVO'
  const volver = volverDe(venta)
  return (
    <Marco>
      <span>
        <strong>
          {debe ? 'A crédito' : conSaldo ? 'Pagado con su saldo' : enEfectivo ? 'Cambio' : formaDePago(venta)}
        </strong>
        <br />
        {enEfectivo ? total : venta.nombreCliente}
        {aFavor > 0 && !conSaldo && ` · ${formatearDinero(aFavor)} de su saldo`}
        {recibido > 0 && ` · recibido ${formatearDinero(recibido)}`}
      </span>
      {(fiada || volver) && (
        <span className="botones">
          {fiada && (
            <>
              <Boton variante="texto" etiqueta="Ticket" alPresionar={() => mostrarPdfDocumento(venta)} />
              <Boton variante="texto" etiqueta="Carta" alPresionar={() => mostrarCartaVenta(venta)} />
            </>
          )}
          {volver && <Boton variante="texto" {...volver} />}
        </span>
      )}
      <output>{enEfectivo ? formatearDinero(cambio) : total}</output>
    </Marco>
  )
}
