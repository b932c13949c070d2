/*
 * Shows what the drawer took and gave since the last cut, as sums and as the rows behind them.
 * `DesgloseCaja` waits until the cash service has been read, then `Cifras` settles whose money is
 * shown and `leerDesglose` sorts that person's movements, or everybody's, into sales, payments and
 * the rest for `Desglosado` to list. The lists depend on each other: a movement whose sale or
 * payment has its place in this period is struck out among the rest, so that adding up the rows
 * doesn't count it twice.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { type AbonoCobrado, conLoQueDejo, estaAnulado, textoMetodoPago } from '#business/document/AbonoVenta'
import { textoFormaPago } from '#business/document/cobros'
import {
  esCredito,
  estaCancelada,
  nombreComprador,
  type ResumenVenta,
  seDebe,
} from '#business/document/DocumentoVenta'
import { nombreMovimiento } from '#business/document/textosDocumento'
import { anulados, type MovimientoCaja, seAnula } from '#business/drawer/MovimientoCaja'
import { type DeQuien, nombreDePersona } from '#business/drawer/PersonaCaja'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { veTodasLasVentas } from '#nav/access/permisos'
import { seLeOfrece } from '#nav/routes/lugares'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { confirmar } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { hoy } from '#ui/hoy'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaEsqueleto } from '#ui/lists/ListaEsqueleto'
import { leerFila } from '#ui/lists/leerFila'
import { contar } from '#ui/lists/NombreRegistros'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { ANCHO_MAXIMO, ANCHO_PAGINA } from '#ui/pantalla'
import { fechaDiaMes, formatearDinero, formatearHora } from '#ui/text/formato'
import { conAnteriores } from '../conAnteriores'
import { mostrarDetalleDocumento } from '../history/mostrarDetalleDocumento'
import { estadoCobro } from '../history/textosHistorial'
import { CajaPorUsuario } from './CajaPorUsuario'
import { FilasCaja, Tocable } from './FilasCaja'
import { hayDinero, renglonesCaja, sumasDeAbonos, ventasPorForma } from './renglonesCaja'
import type { ResumenCaja } from './resumirCaja'
import { TablaRenglones } from './TablaRenglones'
import { textoDesde } from './TarjetaCaja'
import { formasDe, textoFormas, textosDe } from './textosMovimiento'

/**
 * Scrolls by itself: `minHeight: 0` lets it become smaller than its content inside a flex column.
 * The zero in `minmax(0, …)` does the same for the width, so a long text can't push a column
 * wider. Rows have a fixed height of 46, and from `ANCHO_PAGINA` on the sums and the lists stand
 * side by side at 2 to 3.
 */
const Area = styled('div')({
  flex: '1 1 0',
  minHeight: 0,
  overflowY: 'auto',
  '& > div': {
    display: 'grid',
    gridTemplateColumns: 'minmax(0, 1fr)',
    gap: 14,
    maxWidth: ANCHO_MAXIMO,
    margin: '0 auto',
    padding: 14,
  },
  '& .columna': {
    display: 'grid',
    gridTemplateColumns: 'minmax(0, 1fr)',
    gap: 14,
    alignContent: 'start',
    minWidth: 0,
  },
  '& .filas': { display: 'grid', gridTemplateColumns: 'minmax(0, 1fr)', gap: 4, gridAutoRows: 46 },
  '& .fila': {
    display: 'block',
    width: '100%',
    height: '100%',
    textAlign: 'start',
    borderRadius: 10,
  },
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: {
    '& > div': { gridTemplateColumns: 'minmax(0, 2fr) minmax(0, 3fr)' },
  },
})

/** "10:05 a. m."; with its day where that isn't today, as there may be weeks between two cuts. */
const cuandoFue = (fecha: Date | undefined): string =>
  [fecha?.toDateString() !== hoy().toDateString() && fechaDiaMes(fecha), formatearHora(fecha)]
    .filter(Boolean)
    .join(', ')

/** Why a sale counts no longer. What it brought in is still in this drawer. */
function comoSeCancelo({ idUuid, folioUnion, total }: ResumenVenta, anotado: number): string {
  // Asked first, so a note that names its union is done here without a search through the list.
  if (folioUnion) return `Unida en ${folioUnion}`
  // Joined notes go with the one that they became, whose return stands among the other movements.
  const union = buscar('ListaVentas').todos.findLast(otra => otra.unionDe?.includes(idUuid))
  if (union) return `Cancelada con ${union.folio}`
  // The amount is added where it differs, in either direction: with a total of 534 and 582 noted
  // here, the row says "Cancelada en otra caja: aquí $582.00". With equal sums the figure of the
  // row is enough.
  return `Cancelada en otra caja${hayDinero(total - anotado) ? `: aquí ${formatearDinero(anotado)}` : ''}`
}

/** `anotado`: what it counts for in this drawer. */
const FilaDocumento = ({ venta, anotado }: { venta: ResumenVenta; anotado: number }) => (
  <Tocable nombre={`Folio ${venta.folio}`} alTocar={() => mostrarDetalleDocumento(venta)}>
    <FilaLista
      titulo={`Folio ${venta.folio}`}
      datos={[
        nombreComprador(venta),
        textoFormaPago(venta),
        cuandoFue(venta.fechaDocumento),
        !estaCancelada(venta) && estadoCobro(venta),
      ]}
      cifra={formatearDinero(venta.total)}
      estado={
        estaCancelada(venta)
          ? comoSeCancelo(venta, anotado)
          : hayDinero(venta.total - anotado)
            ? `Cambió: aquí ${formatearDinero(anotado)}`
            : seDebe(venta) && `Saldo ${formatearDinero(venta.saldoPendiente)}`
      }
      tono="aviso"
    />
  </Tocable>
)

/**
 * A payment without a date counts as 0 and so ends up last in the list, which has the newest
 * first.
 */
const cuando = ({ abono }: AbonoCobrado) => abono.fechaAbono?.getTime() ?? 0

function FilaAbono({ pago }: { pago: AbonoCobrado }) {
  const { abono, folioVenta, nombreCliente } = pago
  // Without a sale's UUID the payment went to the customer's running account, so there is no folio
  // to show or to open.
  const deCinta = !pago.uuidVenta
  const titulo = `${nombreMovimiento(abono)} · ${deCinta ? 'Cinta' : `Folio ${folioVenta}`}`
  const abrir = () => {
    // With no customer number it looks for 0; when no customer is found, the tap ends in the
    // notice below.
    const cliente = deCinta && buscar('ListaClientes').porNumero(pago.idCliente ?? 0)
    if (cliente && seLeOfrece('/cobranza/cinta')) return abrirRegistro('/cobranza/cinta', cliente)
    // Deleted since, or not for whoever counts the money.
    if (deCinta) return mostrarAviso('Cobranza', 'Cobro de cinta CxC (sin folio de venta)')
    // UUID and folio are enough to open the detail, so this works for a sale that the list doesn't
    // hold.
    return mostrarDetalleDocumento({ idUuid: pago.uuidVenta, folio: folioVenta })
  }
  // An entry that brought no money shows its discount as the figure, and one without a note shows
  // the reason of the adjustment.
  return (
    <Tocable nombre={titulo} alTocar={abrir}>
      <FilaLista
        titulo={titulo}
        datos={[
          nombreCliente || 'Público general',
          textoMetodoPago(abono),
          cuandoFue(abono.fechaAbono),
          abono.nota || abono.motivoAjuste,
        ]}
        cifra={formatearDinero(abono.montoAbono || abono.montoDescuento)}
        estado={estaAnulado(abono) && 'Eliminado en otra caja'}
        tono="aviso"
      />
    </Tocable>
  )
}

/**
 * Asks before it voids a movement and leaves everything as it is on a no.
 */
async function anular(movimiento: MovimientoCaja): Promise<void> {
  const [titulo] = textosDe(movimiento)
  // Money that left has a negative `efectivo`, so the sign is turned. What was set aside is added,
  // while a negative `reserva`, taken out of the reserve, is left out by `Math.max`. With
  // `efectivo` -50 and `reserva` 30 the question names $80.00; with -30 and -30 it names $30.00.
  const monto = formatearDinero(-movimiento.efectivo + Math.max(0, movimiento.reserva))
  const acepta = await confirmar('Anular', `${titulo}: ${monto} vuelven a contar como dinero en la caja.`, {
    confirmar: 'Anular',
    destructiva: true,
  })
  if (!acepta) return
  // The notice waits for the service, so a voiding that fails is not reported as done.
  await buscar('ServicioCaja').anular(movimiento)
  mostrarAviso('Caja', `Anulado: ${titulo}`)
}

interface PropsMovimiento {
  movimiento: MovimientoCaja
  /**
   * Voided by a later movement. It stays in the list, struck out and without its button, and its
   * label wins over "Ya contado".
   */
  anulado: boolean
  /** Its sale or payment is of this period, too, and stands there as it is now, or no longer: who adds up leaves it out. */
  yaContado: boolean
}

/** Money that moved without a new sale or payment. */
function FilaMovimiento({ movimiento, anulado, yaContado }: PropsMovimiento) {
  const { fecha, reserva } = movimiento
  const [titulo, detalle] = textosDe(movimiento)
  // Movements that belong to no sale, or to one the list doesn't hold, find nothing here and don't
  // count as paid on the spot.
  const venta = buscar('ListaVentas').porUuid(movimiento.documento)
  const formas = formasDe(movimiento, { deContado: venta !== undefined && !esCredito(venta) })
  // The sign of `reserva` tells the direction: above zero money was set aside, below zero it was
  // taken from there. The text carries the direction, so the amount is shown without a sign.
  const datos = [
    detalle,
    textoFormas(formas),
    hayDinero(reserva) &&
      `${reserva > 0 ? 'Reserva' : 'De la reserva'} ${formatearDinero(Math.abs(reserva))}`,
    cuandoFue(fecha),
  ]
  // The figure is the first form's amount, or 0 where there is none; further forms appear just in
  // the text.
  return (
    <FilaLista
      titulo={titulo}
      datos={datos}
      alTocar={() => leerFila(titulo, datos)}
      cifra={formatearDinero(formas[0]?.[1] ?? 0)}
      anulada={anulado || yaContado}
      estado={anulado ? 'Anulado' : yaContado && 'Ya contado'}
      botonesFijos
      botones={
        seAnula(movimiento) && !anulado
          ? [{ icono: 'undo', etiqueta: 'Anular', alPresionar: () => anular(movimiento) }]
          : undefined
      }
    />
  )
}

/** The sales and payments (UUID) that these movements brought, but for those that were taken back here. */
function enPie(movimientos: readonly MovimientoCaja[], tipo: 'venta' | 'abono'): Set<string> {
  // Keeps a balance for each document. A sale adds its `documentos`; a payment adds 1 with its own
  // movement and takes 1 away with each other movement that points to it. Paid and taken back
  // gives 1 - 1 = 0, and a return whose payment lies before the last cut gives -1, so both stay
  // out.
  const cuantos = new Map<string, number>()
  // `tipo` is already the name of the parameter, so the movement's own kind is left in the rest
  // object and read from there.
  for (const { idUuid, documento, documentos, ...movimiento } of movimientos) {
    const suma = tipo === 'venta' ? documentos : idUuid === documento ? 1 : -1
    if (movimiento.tipo === tipo) cuantos.set(documento, (cuantos.get(documento) ?? 0) + suma)
  }
  return new Set([...cuantos].filter(([, n]) => n > 0).map(([uuid]) => uuid))
}

/** With his balance he paid a part of a cash sale, which says so itself. */
function pagoAlComprar({ abono, uuidVenta }: AbonoCobrado): boolean {
  // While the sale is not in the list this answers no, and the payment is shown as a row of its
  // own.
  const venta = conLoQueDejo(abono) && buscar('ListaVentas').porUuid(uuidVenta)
  return venta ? !esCredito(venta) : false
}

/**
 * Adds up over the forms of payment, since one sale may be split among several, and over each
 * movement of the sale, so a later change or return is already in the sum.
 */
const anotadoDe = (uuid: string, movimientos: readonly MovimientoCaja[]): number =>
  ventasPorForma(movimientos.filter(({ documento }) => documento === uuid)).reduce(
    (suma, { monto }) => suma + monto,
    0,
  )

/** All that the drawer has taken and given since the last cut, of one person or of everybody. */
function leerDesglose(deQuien: DeQuien | undefined, ahora: Date) {
  const [caja, lista] = [buscar('ServicioCaja'), buscar('ListaVentas')]
  const desde = caja.desde(ahora)
  const { mismo } = caja.cuentas(ahora)
  const todos = caja.delPeriodo(ahora)
  // Without a chosen person everybody's movements pass.
  const suyo = (otro: DeQuien) => !deQuien || mismo(otro, deQuien)
  // Looked for among everybody's movements, since the one that voids may be another person's than
  // the one it voids.
  const fuera = anulados(todos)
  const movimientos = todos.filter(movimiento => suyo(movimiento.quien))
  // A sale that the list doesn't hold is skipped, so the rows can be fewer than the sums suggest
  // until the earlier ones have been fetched.
  const documentos = [...enPie(movimientos, 'venta')].flatMap(uuid => lista.porUuid(uuid) ?? [])
  const pagados = enPie(movimientos, 'abono')
  // A payment gets in on either of two grounds: a movement of this drawer still stands for it, or
  // it moved no money and was made on this device since the last cut. The part of a cash sale paid
  // with a balance stays out on both, because the sale's own row tells it.
  const abonos = lista.abonos.filter(
    pago =>
      !pagoAlComprar(pago) &&
      (pagados.has(pago.idUuid) ||
        // What brought no money, as an adjustment.
        (!pago.deNube &&
          !estaAnulado(pago.abono) &&
          (pago.abono.fechaAbono ?? 0) >= desde &&
          suyo({ idUsuario: pago.idUsuario ?? 0, usuario: '' }))),
  )
  // A sale or payment itself, whose `documento` is its own UUID, is left out because it has its
  // place in the lists above; what changed or returned it stays. Of a voided movement the original
  // stays, to be shown struck out, and the one that voids it is dropped.
  const otros = movimientos.filter(
    ({ tipo, documento, idUuid, saldoFavor }) =>
      // What went back to his balance was never in the drawer.
      saldoFavor === 0 &&
      (tipo === 'venta' || tipo === 'abono'
        ? documento !== idUuid
        : !fuera.has(documento) || documento === idUuid),
  )
  // Sales and payments that began in this period, even if taken back since. Take a sale of 133.20
  // cancelled before the cut: its row is gone from the documents, so its return must be struck out
  // too, or the rows would come out 133.20 short. Read from everybody's movements, as the sale may
  // be one person's and the return another's.
  const cobrados = new Set(
    todos.flatMap(({ tipo, idUuid, documento }) =>
      (tipo === 'venta' || tipo === 'abono') && idUuid === documento ? idUuid : [],
    ),
  )
  return { todos, movimientos, documentos, abonos, otros, fuera, cobrados }
}

interface PropsDesglosado {
  /**
   * Follows whatever `leerDesglose` returns, so a field added there is available here without a
   * second declaration.
   */
  desglose: ReturnType<typeof leerDesglose>
  /** Only what is one person's. */
  deUno: boolean
  /**
   * Empty, or a phrase with its leading space, since it is put directly after a word.
   */
  traCorte: string
}

/** Whoever sees everybody's money has some of his own to hand over, too. */
const MiCaja = ({ caja }: { caja: ResumenCaja }) => (
  <Seccion titulo="Mi caja (para entregar)" icono="account_balance_wallet_outlined">
    <TablaRenglones renglones={renglonesCaja(caja).filter(({ monto, fuerte }) => fuerte || monto)} />
  </Seccion>
)

/** One by one, what those sums are made of. */
const Desglosado = observer(({ desglose, deUno, traCorte }: PropsDesglosado) => {
  const { todos, documentos, abonos, otros, fuera, cobrados } = desglose
  // The sales have a loading state apart from the drawer's, so the sums can already stand while
  // this list is still being read or has failed.
  const { cargada, falla } = buscar('ListaVentas')
  return (
    <div className="columna">
      <Seccion
        titulo={deUno ? 'Documentos del usuario' : `Documentos${traCorte}`}
        icono="receipt_long_outlined"
      >
        {cargada ? (
          <FilasCaja
            todos={documentos.toReversed()}
            vacio={`No hay ventas cerradas${traCorte}.`}
            dibujar={venta => (
              <FilaDocumento key={venta.idUuid} venta={venta} anotado={anotadoDe(venta.idUuid, todos)} />
            )}
          />
        ) : falla ? (
          <CajaAviso tono="error">{falla}</CajaAviso>
        ) : (
          <ListaEsqueleto />
        )}
      </Seccion>
      {(abonos.length > 0 || moduloEnUso('credito')) && (
        <Seccion
          titulo={deUno ? 'Abonos del usuario' : `Abonos${traCorte}`}
          subtitulo="Aunque la venta sea de otro día."
          icono="payments_outlined"
        >
          {abonos.length > 0 && (
            <TablaRenglones renglones={sumasDeAbonos(abonos.map(({ abono }) => abono))} />
          )}
          <FilasCaja
            todos={abonos.toSorted((uno, otro) => cuando(otro) - cuando(uno))}
            vacio={`Sin abonos registrados${traCorte}.`}
            dibujar={pago => <FilaAbono key={pago.idUuid} pago={pago} />}
          />
        </Seccion>
      )}
      {otros.length > 0 && (
        <Seccion titulo="Otros movimientos" icono="outbox_outlined">
          <FilasCaja
            todos={otros.toReversed()}
            vacio=""
            dibujar={movimiento => (
              <FilaMovimiento
                key={movimiento.idUuid}
                movimiento={movimiento}
                anulado={fuera.has(movimiento.idUuid)}
                yaContado={cobrados.has(movimiento.documento)}
              />
            )}
          />
        </Seccion>
      )}
    </div>
  )
})

/**
 * Kept apart from `DesgloseCaja` so that its state and its effect begin once the drawer has been
 * read.
 */
const Cifras = observer(() => {
  // Holds who was chosen, not the figures: these are worked out again as money moves, and the
  // matching entry is looked up by person further down.
  const [quien, setQuien] = useState<DeQuien>()
  const ahora = hoy()
  const caja = buscar('ServicioCaja')
  const desde = caja.desde(ahora)
  const traCorte = caja.cortes.length > 0 ? ' desde el último corte' : ''
  const todas = veTodasLasVentas()
  const yo = buscar('EstadoSesion').usuarioActual
  // Whoever may not see all the sales is held to their own money, whatever `quien` says.
  const deQuien = todas ? quien : yo
  const { total, personas, de, mismo } = caja.cuentas(ahora)
  const elegido = quien && personas.find(persona => mismo(persona, quien))
  // Shown beside everybody's sums and left out when one person is chosen. With a single person it
  // would repeat the total.
  const mia = todas && !elegido && personas.length > 1 && personas.find(persona => mismo(persona, yo))
  const desglose = leerDesglose(deQuien, ahora)
  const { movimientos, documentos } = desglose
  // Built from the movements already narrowed to the person, unlike the amounts noted in the rows.
  const porForma = ventasPorForma(movimientos)
  // Who cuts once in a while has sales from before what the list holds by itself.
  const inicio = desde.getTime()
  // Depends on the time as a number, because a `Date` is compared by identity and a new object of
  // the same moment would fetch again. `void` drops the promise, as React takes what an effect
  // returns for its cleanup function.
  useEffect(() => void conAnteriores(ventas => ventas.traerPeriodo(new Date(inicio), new Date())), [inicio])

  return (
    <Area>
      <div>
        <div className="columna">
          <Seccion
            titulo={elegido ? nombreDePersona(elegido) : `${todas ? 'Desglose' : 'Mi caja'}${traCorte}`}
            subtitulo={[
              textoDesde(desde, ahora),
              buscar('ListaVentas').cargada && contar(documentos.length, ['documento', 'documentos']),
            ]
              .filter(Boolean)
              .join(' · ')}
            icono="point_of_sale"
          >
            <TablaRenglones renglones={renglonesCaja(deQuien ? de(deQuien) : total)} />
            {moduloEnUso('credito') && <small>El crédito no suma al dinero real: aún no está cobrado.</small>}
          </Seccion>
          {porForma.length > 0 && (
            <Seccion
              titulo="Ventas por forma de pago"
              subtitulo={
                elegido
                  ? 'Desglose filtrado del usuario seleccionado.'
                  : 'Desglose de documentos cerrados (incluye crédito).'
              }
              icono="pie_chart_outline"
            >
              <TablaRenglones renglones={porForma} />
            </Seccion>
          )}
          {todas && (
            <CajaPorUsuario
              gente={personas}
              enCaja={total.pendiente}
              traCorte={traCorte}
              elegido={elegido}
              alElegir={setQuien}
            />
          )}
          {mia && <MiCaja caja={mia} />}
        </div>
        <Desglosado desglose={desglose} deUno={elegido !== undefined} traCorte={traCorte} />
      </div>
    </Area>
  )
})

/** What the figures of the cash card are made of. */
export const DesgloseCaja = observer(() => {
  // Once the drawer has been read its figures stay on screen, even if `falla` is set as well.
  // `leer` is taken off the service and passed on as a handler, so it has to work without being
  // called on its object.
  const { cargada, falla, leer } = buscar('ServicioCaja')
  if (cargada) return <Cifras />
  return (
    <Area>
      <div>
        <div style={{ gridColumn: '1 / -1' }}>
          {falla ? (
            <CajaAviso tono="error">
              {falla} <Boton variante="texto" etiqueta="Reintentar" alPresionar={leer} />
            </CajaAviso>
          ) : (
            <ListaEsqueleto />
          )}
        </div>
      </div>
    </Area>
  )
})
