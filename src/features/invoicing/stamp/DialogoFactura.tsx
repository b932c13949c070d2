/*
 * Shows the final review of an invoice and answers through `cerrar` with the user's choices, or
 * with nothing when it is dismissed. A single `ControladorFactura` holds the state: the selectors
 * write to it, and the amounts, hints and checks are getters that the observer components read
 * again after a change. Stamping has to pass the check of the SAT keys and then the question of
 * the amount, while the previews ask only for the amount. The dialog sends no request to stamp; it
 * hands `eleccion` and `preajuste` to whoever opened it. Keys captured for a line are the
 * exception to waiting for the answer: they are stored at once and the sale is read again.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useRef, useState } from 'react'
import { nombrarVenta } from '#business/document/DocumentoVenta'
import { formasPagoCobro, metodosPago } from '#business/sat/CatalogosSat'
import { avisoValidacion } from '#ui/dialogs/avisos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Desplegable } from '#ui/fields/Desplegable'
import { enfocarCampo } from '#ui/fields/enfocarSiguiente'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { EtiquetaColor } from '#ui/text/EtiquetaColor'
import { formatearDinero } from '#ui/text/formato'
import { TONOS_AVISO } from '#ui/tonos'
import { revisionLista } from '../revisarFacturacion'
import { ConceptosFactura } from './ConceptosFactura'
import {
  ControladorFactura,
  type DatosFactura,
  ELIGE_MONTO,
  type EleccionFactura,
} from './ControladorFactura'
import { capturarClavesRenglon } from './capturarClavesRenglon'
import type { PreajusteFactura } from './PreajusteFactura'
import { verDetalle } from './verDetalle'
import { verPrevia } from './verPrevia'

const FALTAN_CLAVES = 'Captura las claves SAT de los conceptos marcados antes de timbrar'

/** What the user wants of the review: to stamp, or another receiver first. What he chose until then stays. */
export interface RespuestaFactura {
  /**
   * Values for this very invoice: under PPD its form of payment is already 99.
   */
  readonly eleccion: EleccionFactura
  /**
   * Start values for another round of the review. It keeps the form the user picked even while PPD
   * shows 99, and leaves out the CFDI use.
   */
  readonly preajuste: PreajusteFactura
  readonly otroReceptor?: true
}

const Datos = styled('dl')(({ theme: { palette } }) => ({
  display: 'grid',
  gridTemplateColumns: 'minmax(96px, auto) 1fr',
  gap: '4px 12px',
  margin: 0,
  fontSize: 14,
  '& dt': { color: palette.text.secondary },
  '& dd': { margin: 0, fontWeight: 500, overflowWrap: 'anywhere' },
}))

/**
 * Two columns fit from 744 px on (360 + 24 + 360); below that they stack. The inner `min(100%,
 * 360px)` keeps a column from being wider than a narrow screen.
 */
const Columnas = styled('div')({
  display: 'grid',
  gridTemplateColumns: 'repeat(auto-fit, minmax(min(100%, 360px), 1fr))',
  gap: '14px 24px',
  '& > div': { display: 'grid', alignContent: 'start', gap: 14, minWidth: 0 },
})

/**
 * Spans must come in pairs of label and amount, because the even ones are aligned to the right.
 * Rows wrapped in their own div count from one again, so they don't disturb the pairs after them.
 */
const Importes = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gridTemplateColumns: '1fr auto',
  gap: '2px 16px',
  fontSize: 14,
  fontVariantNumeric: 'tabular-nums',
  '& span:nth-of-type(even)': { textAlign: 'right' },
  '& .total': { fontSize: 22, fontWeight: 800, letterSpacing: -0.4 },
  '& .tenue': { color: palette.text.secondary },
}))

const Pista = styled('p')(({ theme: { palette } }) => ({
  margin: 0,
  fontSize: 13,
  lineHeight: 1.35,
  color: palette.text.secondary,
}))

const conClave = (claves: readonly { clave: string; descripcion: string }[]) =>
  claves.map(({ clave, descripcion }) => ({ valor: clave, etiqueta: `${clave} — ${descripcion}` }))

const etiquetaTasa = (tasa: number | 'exento') => (tasa === 'exento' ? 'Exento' : `IVA ${tasa}%`)

/**
 * The label doubles as React key, so no two entries may share one. With `display: contents` the
 * wrapper takes no cell itself, and `dt` and `dd` land directly in the grid of `Datos`.
 */
const ListaDatos = ({ datos }: { datos: readonly (readonly [string, string])[] }) => (
  <Datos>
    {datos.map(([etiqueta, valor]) => (
      <div key={etiqueta} style={{ display: 'contents' }}>
        <dt>{etiqueta}</dt>
        <dd>{valor}</dd>
      </div>
    ))}
  </Datos>
)

const Cuentas = observer(({ de }: { de: ControladorFactura }) => {
  // While the choice between total and balance is open, `modoIva` is computed as for the total, so
  // these amounts are those of the total until the user picks the balance.
  const { subTotal, descuento, traslados, total } = de.importes
  return (
    <Importes>
      <span>Subtotal</span>
      <span>{formatearDinero(subTotal)}</span>
      {descuento > 0 && (
        <>
          <span>Descuento</span>
          <span>−{formatearDinero(descuento)}</span>
        </>
      )}
      {traslados
        .filter(({ importe }) => importe > 0)
        .map(({ tasa, base, importe }) => (
          <div key={tasa} style={{ display: 'contents' }}>
            <span className="tenue">
              {etiquetaTasa(tasa)} sobre {formatearDinero(base)}
            </span>
            <span>{formatearDinero(importe)}</span>
          </div>
        ))}
      <span className="total">Total</span>
      <span className="total">{formatearDinero(total)}</span>
    </Importes>
  )
})

const COMPLETA = {
  texto: 'Validación completa',
  color: TONOS_AVISO.exito.color,
  icono: 'check_circle_outline',
}
const INCOMPLETA = {
  texto: 'Faltan claves SAT por capturar',
  color: TONOS_AVISO.aviso.color,
  icono: 'edit_outlined',
}

/** A long list shows only its first lines. */
const Listos = observer(({ de }: { de: ControladorFactura }) => {
  // A concept is ready when its `faltantes` is empty: with three concepts and one lacking
  // something, the text says 2 de 3. The coloured label asks `revisionLista` instead, the same
  // check that `timbrar` makes, so label and button agree.
  const { conceptos } = de.revision
  const listos = conceptos.filter(({ faltantes }) => !faltantes.length).length
  return (
    <Pista role="status">
      <EtiquetaColor {...(revisionLista(de.revision) ? COMPLETA : INCOMPLETA)} />{' '}
      {listos === conceptos.length
        ? `${listos} concepto(s) listos para CFDI`
        : `${listos} de ${conceptos.length} concepto(s) listos — revisa los marcados`}
    </Pista>
  )
})

/** How it is paid, what it is for, and what becomes of the VAT. */
const Elecciones = observer(({ de }: { de: ControladorFactura }) => (
  <>
    {de.esPublico && (
      <>
        <Pista>
          Público en general: RFC XAXX010101000, régimen 616, uso S01 y PUE fijos (sin 99). Elige la forma
          real en que pagó. Para cambiarlos asigna un cliente con RFC propio.
        </Pista>
        {de.pistaMetodo && <Pista>{de.pistaMetodo}</Pista>}
      </>
    )}
    {!de.esPublico && (
      <Desplegable
        etiqueta="Método de pago"
        valor={de.metodoPago}
        opciones={conClave(metodosPago)}
        alCambiar={metodo => de.elegirMetodo(metodo as 'PUE' | 'PPD')}
        ayuda={de.pistaMetodo}
      />
    )}
    <Desplegable
      etiqueta="Forma de pago"
      valor={de.formaPago}
      opciones={
        de.metodoPago === 'PPD' ? [{ valor: '99', etiqueta: '99 — Por definir' }] : conClave(formasPagoCobro)
      }
      alCambiar={de.elegirForma}
      deshabilitado={de.metodoPago === 'PPD'}
      ayuda={de.metodoPago === 'PPD' ? 'Con PPD la forma es siempre 99' : undefined}
    />
    {!de.esPublico && (
      <Desplegable
        etiqueta="Uso CFDI (solo esta factura)"
        valor={de.usoCfdi}
        opciones={conClave(de.usos)}
        alCambiar={de.elegirUso}
      />
    )}
    {de.opcionesIva.length > 0 && (
      <Desplegable
        etiqueta="IVA"
        valor={de.opcionIva}
        opciones={de.opcionesIva}
        alCambiar={de.elegirIva}
        ayuda={de.pistaIva}
      />
    )}
    {de.eligeMonto && (
      <div data-campo="monto">
        <SelectorSegmentos
          etiqueta="Monto a facturar (la venta tiene abonos)"
          conRotulo
          valor={de.soloSaldo === undefined ? '' : de.soloSaldo ? 'saldo' : 'total'}
          opciones={[
            { valor: 'total', etiqueta: `Total ${formatearDinero(de.venta.total)}` },
            { valor: 'saldo', etiqueta: `Solo el saldo ${formatearDinero(de.venta.saldoPendiente)}` },
          ]}
          alCambiar={monto => de.elegirMonto(monto === 'saldo')}
        />
      </div>
    )}
  </>
))

interface PropsDialogo {
  datos: DatosFactura
  /** Of a cash sale the receiver may still be changed. */
  otroReceptor: boolean
  /**
   * Without an argument the review was dismissed, and nothing chosen in it is passed on.
   */
  cerrar: (respuesta?: RespuestaFactura) => void
}

/** The last look at an invoice: who gets it, what it says and what it comes to. */
export const DialogoFactura = observer(({ datos, otroReceptor, cerrar }: PropsDialogo) => {
  // The initializer runs once per mounting, so choices survive every render. A later change of the
  // `datos` prop doesn't reach the controller.
  const [de] = useState(() => new ControladorFactura(datos))
  // Taken from the controller and not from `datos`, because `releer` replaces the sale there after
  // keys were captured.
  const { revision, venta } = de
  // Reads the choices at the moment of closing, so it must be called after the checks and not
  // prepared before them.
  const responder = (mas: Partial<RespuestaFactura> = {}) =>
    cerrar({ eleccion: de.eleccion, preajuste: de.preajuste, ...mas })
  const cuerpo = useRef<HTMLDivElement>(null)
  // Wraps an action so that it runs only when the amount is settled. It gives back a handler,
  // which is why `timbrar` calls the result once more. After the notice the action is not resumed:
  // the user picks an amount and presses the button again.
  const conMonto = (ver: (de: ControladorFactura) => unknown) => async () => {
    if (!de.faltaMonto) return ver(de)
    // Focus moves only after the notice has been answered, and one frame later. The name `monto`
    // is the `data-campo` of the block in `Elecciones`; both have to change together.
    await avisoValidacion(ELIGE_MONTO, { titulo: 'Monto a facturar' })
    // On a phone it lies below what is seen.
    requestAnimationFrame(() => enfocarCampo(cuerpo.current, 'monto'))
  }
  // Keys are checked first: with one missing, the user gets that notice and is not asked for the
  // amount yet.
  const timbrar = () =>
    revisionLista(de.revision)
      ? conMonto(() => responder())()
      : avisoValidacion(FALTAN_CLAVES, { titulo: 'Claves SAT' })
  return (
    <MarcoDialogo
      titulo="Revisión previa"
      subtitulo={`${nombrarVenta(venta)} · Total ${formatearDinero(de.importes.total)} · El folio fiscal (serie) se asignará al timbrar`}
      icono="receipt_long_outlined"
      ancho={900}
      cerrar={() => cerrar()}
      otras={[
        { etiqueta: 'Previa', icono: 'picture_as_pdf_outlined', alPresionar: conMonto(verPrevia) },
        {
          etiqueta: 'Ver detalle del timbrado',
          icono: 'data_object',
          alPresionar: conMonto(de => void verDetalle(de)),
        },
        otroReceptor && {
          etiqueta: 'Otro receptor',
          icono: 'person_search_outlined',
          // Goes past both checks on purpose of the answer: missing keys or an open amount don't
          // matter while the receiver is still to change.
          alPresionar: () => responder({ otroReceptor: true }),
        },
      ]}
      principal={{ etiqueta: 'Timbrar CFDI', icono: 'verified_user_outlined', alPresionar: timbrar }}
    >
      <Columnas ref={cuerpo}>
        <div>
          <ListaDatos datos={de.datosFijos} />
          <Listos de={de} />
          <ConceptosFactura
            conceptos={revision.conceptos}
            conClaves={!de.esPublico}
            alCapturar={async concepto => {
              // The keys are stored by the time this is true, so the sale has to be read again for
              // `revision` to see them. Saving one line writes all lines of the sale it is given;
              // a second capture from the old sale would put the first line's former keys back.
              if (await capturarClavesRenglon(venta, concepto)) await de.releer()
            }}
          />
        </div>
        <div>
          <Elecciones de={de} />
          <Cuentas de={de} />
        </div>
      </Columnas>
    </MarcoDialogo>
  )
})
