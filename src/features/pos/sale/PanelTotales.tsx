/*
 * Shows how a ticket comes to its total and lets the till switch the VAT and type a discount. Most
 * figures come ready from pestana.totales; the subtotal is worked back from the total here. The
 * rows that move with each article are observers of their own, so that the switch and the discount
 * field need not redraw with them. The big figure is a component apart, TotalDocumento, which
 * shares with the panel nothing but the ticket.
 */
import { styled } from '@mui/material/styles'
import { computed } from 'mobx'
import { observer } from 'mobx-react-lite'
import { ivaPagado } from '#business/document/desglose'
import { nombrarAnticipo } from '#business/document/EncargoVenta'
import { etiquetaIva } from '#business/document/textosDocumento'
import { faltaImpresora } from '#features/printing/impresora'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Interruptor } from '#ui/fields/Interruptor'
import { Ajuste } from '#ui/pages/Ajuste'
import { letraDeCifra } from '#ui/text/anchoCifra'
import { formatearDinero } from '#ui/text/formato'
import type { PestanaVenta } from '../PestanaVenta'

/**
 * The class names are those used by the rows below. Tabular figures are all equally wide, so
 * amounts don't jitter as they change. The scroll margin keeps 12 % of the window's height free
 * above the discount when it is scrolled into view.
 */
const Marco = styled('section')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 2,
  '& .renglon': {
    display: 'flex',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 12,
    minHeight: 30,
  },
  '& .cifra': { fontVariantNumeric: 'tabular-nums', fontWeight: 600 },
  '& .descuento': { width: 120, scrollMarginTop: '12vh' },
  '& .excedido': { color: palette.error.main, fontSize: 13, fontWeight: 600 },
}))

/**
 * The row is a size container: lengths in container units inside it follow its own width and not
 * that of the window. The amount never wraps, so its letter size has to make it fit.
 */
const Total = styled('div')({
  containerType: 'inline-size',
  display: 'flex',
  alignItems: 'baseline',
  justifyContent: 'space-between',
  gap: 12,
  '& span': { fontSize: 16, fontWeight: 700 },
  '& output': {
    fontWeight: 800,
    lineHeight: 1.05,
    letterSpacing: '-0.027em',
    fontVariantNumeric: 'tabular-nums',
    whiteSpace: 'nowrap',
  },
})

/** After a deposit he is only asked for what is left. */
export const rotuloDeTotal = ({ encargo }: PestanaVenta) => (encargo?.anticipo ? 'RESTA' : 'TOTAL')

/** What the customer hears. */
export const TotalDocumento = observer(({ pestana }: { pestana: PestanaVenta }) => {
  // Takes porPagar and not totales.total, to agree with the label, which says RESTA after a
  // deposit. The formatted text is kept because it is both shown and used to choose the letter
  // size.
  const total = formatearDinero(pestana.porPagar)
  return (
    <Total>
      <span>{rotuloDeTotal(pestana)}</span>
      <output style={{ fontSize: letraDeCifra(total, 44, 62) }}>{total}</output>
    </Total>
  )
})

/** Where goods have a rate of their own (8 % along the borders), that of the document isn't theirs. */
const etiquetaAplicar = ({ aplicaIva, totales: { tasaIva }, lineas }: PestanaVenta) =>
  lineas.some(linea => linea.tasaIva)
    ? 'Aplicar IVA'
    : `Aplicar IVA (${!aplicaIva || Math.abs(tasaIva - 16) < 0.05 ? '16' : tasaIva.toFixed(2)}%)`

/**
 * The parts below all take the whole ticket and pick from it what they show, so each redraws only
 * for what it reads.
 */
type PropsTotales = { pestana: PestanaVenta }

/** These change with each article; what can be typed or switched beside them doesn't. */
const Desglose = observer(({ pestana: { aplicaIva, lineas, totales } }: PropsTotales) => {
  // The totals and the document helpers use different names for the same amounts; here they are
  // renamed.
  const { descuento: descuentoMonto, iva: ivaMonto, tasaIva: ivaPorcentaje } = totales
  // What the helpers read as a document: the totals, the lines under items, and the renamed
  // amounts.
  const documento = { ...totales, items: lineas, descuentoMonto, ivaMonto, ivaPorcentaje }
  // Of what the discount above them leaves: together they are the total.
  const iva = ivaPagado(documento)
  // The subtotal is the total less the VAT, not a sum of lines, so that both rows add up to the
  // total even with a discount. A total of 116 with a VAT of 16 gives 100.
  return (
    <>
      <div className="renglon">
        Subtotal <span className="cifra">{formatearDinero(totales.total - iva)}</span>
      </div>
      {aplicaIva && (
        <div className="renglon">
          {etiquetaIva(documento)} <span className="cifra">{formatearDinero(iva)}</span>
        </div>
      )}
    </>
  )
})

/** What was paid on it before, and what it comes to with that. */
const Anticipo = observer(({ pestana: { encargo, totales } }: PropsTotales) =>
  encargo?.anticipo ? (
    <>
      <div className="renglon">
        Total <span className="cifra">{formatearDinero(totales.total)}</span>
      </div>
      <div className="renglon">
        {nombrarAnticipo(encargo)} <span className="cifra">{formatearDinero(-encargo.anticipo)}</span>
      </div>
    </>
  ) : (
    encargo && <small>{encargo.titulo}</small>
  ),
)

/** Switched off once, it stays so: without a word whoever waits for the ticket looks for the fault in the printer. */
const SinImpresion = observer(() => {
  const preferencias = buscar('PreferenciasApp')
  // Nothing is said while printing is on, nor where faltaImpresora finds no printer that could be
  // missed.
  if (!preferencias.deshabilitarImpresion || faltaImpresora(preferencias)) return null
  return (
    <div className="renglon excedido">
      Impresión deshabilitada
      <Boton
        variante="texto"
        icono="print_outlined"
        etiqueta="Activar"
        alPresionar={() => preferencias.cambiar({ deshabilitarImpresion: false })}
      />
    </div>
  )
})

/** How the document comes to its total. */
export const PanelTotales = observer(({ pestana }: PropsTotales) => {
  // The warning about credit is left out for a quote. The line about a note on credit needs both
  // the flag and a document, from which it takes folio, state and balance.
  const { aplicaIva, documento, notaCredito, esCotizacion } = pestana
  // The label of the switch reads lines and totals, so computed lets only a changed text redraw
  // the panel. A rate of 16.03 is within 0.05 of 16 and reads 16%; one of 8 reads 8.00%. With the
  // VAT off it reads 16%, and with a line that has its own rate no figure is given.
  return (
    <Marco aria-label="Totales">
      <Ajuste nombre="aplicaIva">
        <Interruptor
          etiqueta={computed(() => etiquetaAplicar(pestana)).get()}
          valor={aplicaIva}
          alCambiar={pestana.cambiarIva}
        />
      </Ajuste>
      <div className="renglon">
        Descuento (opcional)
        <span className="descuento" data-campo="descuento">
          <CampoTexto
            tipo="dinero"
            pista="Descuento"
            compacto
            valor={pestana.textoDescuento}
            alCambiar={pestana.fijarDescuento}
            error={pestana.fallaDescuento}
          />
        </span>
      </div>
      <Desglose pestana={pestana} />
      <Anticipo pestana={pestana} />
      {!esCotizacion && pestana.creditoExcedido && (
        <small className="excedido">
          Crédito insuficiente: lo rebasa por {formatearDinero(pestana.sobreCredito)}
        </small>
      )}
      {notaCredito && documento && (
        <small>
          Editando nota a crédito {documento.folio && `#${documento.folio} `}— se cierra al liquidar
          <br />
          Estado cobro: {documento.estadoCobro} | Saldo pendiente: {formatearDinero(documento.saldoPendiente)}
        </small>
      )}
      <SinImpresion />
    </Marco>
  )
})
