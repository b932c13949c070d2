/*
 * Collects what a customer owes, from one note up to the whole account. The route decides what
 * shows: without a customer one is asked for, or told that nobody owes; with one, a NotasCliente
 * holds the list, the current note and the sums that the header actions, the list and the form
 * beside it share. Settling and discounting first wait for its `carga`, then ask, then write
 * through it. Wide screens pay beside the list, narrow ones on the note's own page. Sums are
 * compared with a margin below one cent, so rounding residue doesn't count as debt.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { METODOS } from '#business/document/AbonoVenta'
import { type ResumenVenta, seDebe } from '#business/document/DocumentoVenta'
import { llevaCuentas } from '#business/drawer/puedeCobrar'
import { mensajeDeError } from '#data/cloud/errores'
import { elegirDeudor, estadoCuentaCliente, SubgruposPorCobrar } from '#features/accounts/puertas'
import { sigueEnCinta } from '#features/accounts/traspaso'
import { PaginaElegirCliente } from '#features/customers/puertas'
import { ofrecerComplementos } from '#features/invoicing/puertas'
import { reemplazarRuta } from '#nav/routes/navegador'
import { useRuta } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarHecho, avisoError, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar, elegirOpcion, ingresarTexto } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { hoy } from '#ui/hoy'
import { FilaLista } from '#ui/lists/FilaLista'
import { contar } from '#ui/lists/NombreRegistros'
import { PanelLista } from '#ui/lists/PanelLista'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import type { Acciones } from '#ui/pages/accionesEncabezado'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { mientrasSeLeen, useRegistro } from '#ui/pages/useRegistro'
import { esPantallaAncha, usePantallaAncha } from '#ui/pantalla'
import { fechaCorta, formatearDinero, leerDinero } from '#ui/text/formato'
import { unirMarcados } from '../changes/unirMarcados'
import { sePuedeUnir } from '../changes/unirNotas'
import { debidaDesde } from '../debidaDesde'
import { estadoCobro } from '../history/textosHistorial'
import { aceptaConFactura } from './aceptaConFactura'
import { comprobanteDeTodo } from './elegirJuntos'
import { abrirHistorialAbonos } from './HistorialAbonos'
import { NotasCliente } from './NotasCliente'
import { accionesPago, Cifra, HistorialPagos, pedirMotivo, RegistrarPago, sigueVigente } from './PagoDeVenta'

const TITULO = { titulo: 'Abonos a Notas de Clientes', icono: 'payments_outlined' }

/**
 * minmax(0, …) and minHeight 0 let columns and rows shrink below the size of their content.
 * Without them a long list would stretch the page instead of scrolling inside its own panel.
 */
const Marco = styled('main')({
  display: 'grid',
  gridTemplateColumns: 'minmax(0, 1fr)',
  gap: 12,
  flex: '1 1 0',
  minHeight: 0,
  padding: '8px 10px 0',
  '&.ancha': { gridTemplateColumns: 'minmax(0, 5fr) minmax(360px, 4fr)', padding: '8px 16px 0' },
  '& > div': { display: 'flex', flexDirection: 'column', gap: 8, minHeight: 0 },
  '& > aside': {
    display: 'grid',
    gridTemplateColumns: 'minmax(0, 1fr)',
    alignContent: 'start',
    gap: 12,
    overflowY: 'auto',
    paddingBottom: 12,
  },
})

/**
 * Returns the query for the payment page, or undefined when there is nothing left for the caller
 * to do: either nobody was chosen, or this function has already navigated by itself.
 */
async function elegirQuienAbona() {
  const { cliente, nota } = (await elegirDeudor()) ?? {}
  if (!cliente) return undefined
  const id = cliente.idUuid
  // Without a note, or with room for the form beside the list, the query is enough. Spreading an
  // undefined `nota` adds no key, so `venta` is present only when a note was picked.
  if (!nota || esPantallaAncha()) return { id, ...(nota && { venta: nota.idUuid }) }
  // There is no room for it beside the others, and a paid one isn't among them.
  void reemplazarRuta('/cobranza/abonar', { consulta: { id } })
  // Opened after the route was replaced, so that the customer's account is what lies behind the
  // note.
  void abrirRegistro('/abonos-venta', nota)
  return undefined
}

async function cambiarCliente(): Promise<void> {
  const consulta = await elegirQuienAbona()
  if (consulta) void reemplazarRuta('/cobranza/abonar', { consulta })
}

async function liquidarTodo(cliente: Cliente, notas: NotasCliente): Promise<void> {
  // The sums are complete only after loading; read earlier, the amount asked for could be too
  // small.
  await notas.carga
  // These are copies of the figures at this moment. `porLiquidar` stays the amount read out to the
  // user, while `notas.porLiquidar` further down gives the current one.
  const { pendientes, porLiquidar, deNotas, yaPagado } = notas
  const importe = formatearDinero(porLiquidar)
  const metodo = await elegirOpcion(`¿Cómo paga ${importe}?`, METODOS)
  if (!metodo) return
  const { deCinta } = notas
  // Names what is being paid: the notes, plus the tape's amount if that is at least a cent.
  // Without notes it is just the tape, and needs no amount of its own since the total follows in
  // the sentence.
  const cuantas = pendientes.length
    ? `${contar(pendientes.length, ['nota', 'notas'])}${deCinta > 0.009 ? ` y ${formatearDinero(deCinta)} de cinta` : ''}`
    : 'su cinta'
  const con = METODOS.find(({ valor }) => valor === metodo)!.etiqueta
  // `deNotas` already has `yaPagado` taken off, so both are added to show the full sum: with 300
  // and 50 the text says 350, less 50 already paid.
  const menos =
    yaPagado > 0.009
      ? `\nSus notas suman ${formatearDinero(deNotas + yaPagado)}, menos ${formatearDinero(yaPagado)} que ya pagó de más en su cinta o en otra nota.`
      : ''
  // Credit in the customer's favour isn't part of this settlement, so it is mentioned before he
  // agrees; amounts up to half a cent are left out.
  const aFavor =
    cliente.saldoFavor > 0.005
      ? `\nSus ${formatearDinero(cliente.saldoFavor)} a favor no se tocan: para usarlos, abónalos antes.`
      : ''
  const acepta = await confirmar(
    'Liquidar todo',
    `${nombreVisible(cliente)} paga todo lo que debe: ${cuantas}, ${importe} con ${con.toLowerCase()}.${menos}${aFavor}\n¿Continuar?`,
    { confirmar: 'Liquidar todo' },
  )
  if (!acepta) return
  // Another till may have taken something meanwhile: what was read out is what is paid.
  if (notas.porLiquidar !== porLiquidar)
    return avisoError('El saldo acaba de cambiar en otra caja. Revísalo y vuelve a intentar.', {
      titulo: 'Liquidar todo',
    })
  try {
    // Only the method is passed: the amounts come from `notas` itself. That is why the comparison
    // above comes right before this call, with no await in between during which the balance could
    // move.
    const pagos = await notas.liquidarTodo(metodo)
    mostrarAviso('OK', `Liquidación total ${importe}: ${cuantas}`, {
      accion: {
        etiqueta: 'Comprobante',
        // The receipt stays on offer while at least one of these payments passes sigueVigente.
        mientras: () => pagos.some(sigueVigente),
        alPresionar: () => void comprobanteDeTodo(nombreVisible(cliente), pagos),
      },
    })
    void ofrecerComplementos(pagos)
  } catch (error) {
    await avisoError(mensajeDeError(error), { titulo: 'Liquidar todo', error })
  }
}

/** Off the whole account, whichever note it was for. */
async function descontar(cliente: Cliente, notas: NotasCliente): Promise<void> {
  // The debt is the upper limit of the discount, so it must be fully loaded before it is read.
  await notas.carga
  const debe = notas.porLiquidar
  const escrito = await ingresarTexto({
    titulo: 'Descuento a la cuenta',
    etiqueta: `De ${formatearDinero(debe)} que debe`,
    tipo: 'dinero',
    guardar: 'Seguir',
    // Returns the message to show, or undefined to accept. Unreadable text counts as 0 and is
    // refused. The margin lets the exact debt through: of 100 owed, 100 passes and 100.01 doesn't.
    validar(texto) {
      const monto = leerDinero(texto) ?? 0
      if (!(monto > 0)) return 'Escribe un monto mayor a 0'
      return monto > debe + 0.009
        ? `El descuento no puede exceder la deuda (${formatearDinero(debe)})`
        : undefined
    },
  })
  // The dialog gives back text, so it is parsed again here; going back leaves a falsy value, which
  // ends the function below.
  const monto = escrito && leerDinero(escrito)
  // A discount on the account may touch any of the pending notes, so all of them are checked for
  // an invoice.
  if (!monto || !(await aceptaConFactura(notas.pendientes))) return
  const motivo = await ingresarTexto({ titulo: 'Motivo del descuento', validar: pedirMotivo })
  if (!motivo) return
  const lineas = [nombreVisible(cliente), `Descuento de ${formatearDinero(monto)}`, motivo]
  // Asked last, because the request shows customer, amount and reason in `lineas`. What it grants
  // goes along with the discount; without it nothing is written.
  const permiso = await pedirPermiso('acc.ventas.ajustar_saldo', { titulo: 'Descuento a la cuenta', lineas })
  if (!permiso) return
  try {
    await notas.descontar(monto, motivo, permiso)
    avisarHecho(`Descuento ${formatearDinero(monto)} aplicado`, 'Abonos')
  } catch (error) {
    await avisoError(mensajeDeError(error), { titulo: 'Descuento a la cuenta', error })
  }
}

/** What a customer owes: sales, and what stands in his account besides. */
const Cuenta = observer(({ cliente, notas }: { cliente: Cliente; notas: NotasCliente }) => {
  const { deudaCliente, saldoFavor } = cliente
  // Before his notes are known, all that he owes looks like something else.
  const otros = notas.lista.cargando ? 0 : notas.deCinta
  // A negative debt is shown as 0. Credit in his favour has its own text beside the name, taken
  // from `saldoFavor`.
  return (
    <Cifra>
      <span>
        <strong>{nombreVisible(cliente)}</strong>
        {otros > 0.009 && <span className="tenue">{` · ${formatearDinero(otros)} sin nota`}</span>}
        {saldoFavor > 0.005 && <span className="tenue">{` · A favor ${formatearDinero(saldoFavor)}`}</span>}
      </span>
      <output aria-label="Deuda">{formatearDinero(Math.max(0, deudaCliente))}</output>
    </Cifra>
  )
})

const plazo = (nota: ResumenVenta) => {
  // A note without a due date gives a falsy value here, and so no text.
  const vence = nota.vence && debidaDesde(nota)
  // setHours returns midnight of today in milliseconds. A date at any hour of today is not before
  // it and still reads "Vence"; one from yesterday reads "Venció".
  return vence && `${vence.getTime() < hoy().setHours(0, 0, 0, 0) ? 'Venció' : 'Vence'} ${fechaCorta(vence)}`
}

/** What comes of it is what he pays next. */
const unir = (pagar: (nota: ResumenVenta) => void) => [
  {
    icono: 'merge',
    etiqueta: 'Unir',
    async alPresionar(ventas: readonly ResumenVenta[]) {
      // Nothing comes back when no note was joined; then no payment is opened and the action
      // answers false.
      const unida = await unirMarcados(ventas)
      if (unida) pagar(unida)
      return unida !== undefined
    },
  },
]

/**
 * `cobra` switches off only the two actions that change the account, settling and discounting.
 * Tape, history, statement and change of customer stay available to whoever can't collect, or
 * where nothing is owed.
 */
const accionesDeCuenta = (cliente: Cliente, notas: NotasCliente, cobra: boolean): Acciones => [
  {
    icono: 'done_all',
    etiqueta: 'Liquidar todo',
    estilo: 'destacado',
    habilitado: cobra,
    alPresionar: () => liquidarTodo(cliente, notas),
  },
  {
    icono: 'receipt_long_outlined',
    etiqueta: 'Cinta',
    alPresionar: () => abrirRegistro('/cobranza/cinta', cliente),
  },
  { icono: 'person_search_outlined', etiqueta: 'Otro cliente', alPresionar: cambiarCliente },
  {
    icono: 'money_off',
    etiqueta: 'Descuento a la cuenta',
    enMenu: true,
    habilitado: cobra,
    alPresionar: () => descontar(cliente, notas),
  },
  {
    icono: 'history',
    etiqueta: 'Historial de abonos',
    enMenu: true,
    alPresionar: () => abrirHistorialAbonos(cliente),
  },
  {
    icono: 'picture_as_pdf_outlined',
    etiqueta: 'Estado de cuenta',
    enMenu: true,
    alPresionar: () => estadoCuentaCliente(cliente),
  },
]

const CobroCliente = observer(({ cliente, venta }: { cliente: Cliente; venta?: string }) => {
  // The initializer runs once per mount, so later changes of `cliente` or `venta` would not reach
  // `notas`. The key given in PantallaCobroCliente remounts this component for them.
  const [notas] = useState(() => new NotasCliente(cliente, venta))
  const ancha = usePantallaAncha()
  const { actual } = notas
  // Both are needed: a user who may keep accounts, and at least a cent to settle. Being read
  // inside an observer, it follows the balance as payments come in.
  const cobra = llevaCuentas() && notas.porLiquidar > 0.009
  // Once it is paid it stays in sight, with its receipt.
  useEffect(() => {
    if (actual) notas.elegir(actual)
  }, [actual, notas])
  // Shared by a press on a row, its "Abonar" button and a note just joined. On a wide screen the
  // choice alone brings up the form in the aside; elsewhere the note's page has to be opened as
  // well.
  const abrir = (nota: ResumenVenta) => {
    notas.elegir(nota, true)
    if (!ancha) void abrirRegistro('/abonos-venta', nota)
  }
  // A row shows the balance while the note is owed and the total afterwards. With 60 left of 100
  // it reads 60 and "de 100"; with nothing paid yet it reads 100 alone. The aside stays empty
  // during loading, since its "No debe ninguna nota" would be premature.
  return (
    <>
      <EncabezadoPagina {...TITULO} acciones={accionesDeCuenta(cliente, notas, cobra)} />
      <Marco className={ancha ? 'ancha' : undefined}>
        <div>
          <Cuenta cliente={cliente} notas={notas} />
          <SubgruposPorCobrar cliente={cliente} />
          <PanelLista
            lista={notas.lista}
            registros={['nota', 'notas']}
            pista="Buscar folio, concepto o saldo"
            nombre={({ folio }) => `Nota ${folio}`}
            dibujar={nota => (
              <FilaLista
                icono="receipt_long_outlined"
                titulo={`Folio ${nota.folio}`}
                // On a phone the row ends before the second date: when he has to pay stands first.
                datos={[
                  // Notes are marked to be joined.
                  notas.lista.marcando && !sePuedeUnir(nota) && 'No elegible',
                  seDebe(nota) && plazo(nota),
                  fechaCorta(nota.fechaDocumento),
                  nota.descripcion,
                ]}
                cifra={formatearDinero(seDebe(nota) ? nota.saldoPendiente : nota.total)}
                estado={
                  !seDebe(nota)
                    ? estadoCobro(nota)
                    : nota.saldoPendiente !== nota.total && `de ${formatearDinero(nota.total)}`
                }
                tono={seDebe(nota) || sigueEnCinta(nota) ? 'normal' : 'exito'}
                elegida={ancha && nota === actual}
                // Beside the list there is a form for it; on a phone nothing else would tell where one pays.
                final={
                  !ancha &&
                  cobra &&
                  seDebe(nota) && <Boton variante="tonal" etiqueta="Abonar" alPresionar={() => abrir(nota)} />
                }
              />
            )}
            alAbrir={abrir}
            alRecorrer={ancha ? notas.recorrer : undefined}
            accionesMarcados={llevaCuentas() ? unir(abrir) : undefined}
            vacio={{
              icono: 'task_alt',
              titulo: 'Sin notas a crédito',
              mensaje: 'Aquí estará lo que se lleve fiado.',
            }}
          />
        </div>
        {ancha && (
          <aside aria-label="Abono">{notas.lista.cargando ? null : <AbonoAlLado notas={notas} />}</aside>
        )}
      </Marco>
    </>
  )
})

const AbonoAlLado = observer(({ notas }: { notas: NotasCliente }) => {
  const { actual, pagando, pendientes, deCinta } = notas
  // Another note, or a change of `pagando`, changes the key and mounts the form afresh, so an
  // amount typed for one note can't carry over to the next. `display: contents` takes the wrapper
  // out of the layout, leaving form and history as rows of the aside's grid.
  return actual ? (
    <div key={`${actual.idUuid} ${pagando}`} style={{ display: 'contents' }}>
      <RegistrarPago venta={actual} enfocar={pagando} acciones={accionesPago(actual)} />
      <HistorialPagos venta={actual} />
    </div>
  ) : (
    <TarjetaEstadoVacio
      icono="touch_app_outlined"
      titulo={pendientes.length ? 'Elige una nota' : 'No debe ninguna nota'}
      mensaje={
        deCinta > 0.009
          ? 'Lo que debe sin nota se abona con los botones de arriba de la lista.'
          : 'Aquí se registran sus abonos.'
      }
    />
  )
})

/** For an old receipt nobody has to owe anything, or to be chosen. */
const DE_TODOS: Acciones = [
  { icono: 'history', etiqueta: 'Historial de abonos', alPresionar: () => abrirHistorialAbonos() },
]

/** Whoever comes without a customer is asked who pays: a guess would have his money on somebody else's account. */
const SinCliente = observer(() => {
  const lista = buscar('ListaClientes')
  const { todos, cargada } = lista
  // Until the customers are read, an empty list would look as if nobody owed anything.
  if (!cargada) return <PaginaSinRegistro {...TITULO} estado={mientrasSeLeen(lista)} />
  // One customer owing at least a cent is enough to ask who pays; otherwise the choice would be
  // empty, and only the payment history is offered.
  if (todos.some(({ deudaCliente }) => deudaCliente > 0.009))
    return (
      <PaginaElegirCliente
        {...TITULO}
        acciones={DE_TODOS}
        alElegir={elegirQuienAbona}
        pregunta="¿Quién abona?"
        mensaje="Búscalo por su nombre, o por el folio de su nota."
      />
    )
  return (
    <>
      <EncabezadoPagina {...TITULO} acciones={DE_TODOS} />
      <TarjetaEstadoVacio
        icono="task_alt"
        titulo="Nadie debe por ahora"
        mensaje="Cuando vendas a crédito, aquí se registran los abonos."
      />
    </>
  )
})

/** What a customer pays, note by note or all at once. */
export default observer(function PantallaCobroCliente() {
  // Nothing means that the route names no customer; a string is a state to show in place of the
  // record.
  const cliente = useRegistro(buscar('ListaClientes'))
  const { venta } = useRuta().consulta
  // Fetches the receipt's module early, once per mount. `void` keeps the promise from being
  // returned, as React expects a cleanup function or nothing.
  useEffect(() => void import('#features/documents/pdfComprobanteAbono'), [])
  if (!cliente) return <SinCliente />
  if (typeof cliente === 'string')
    return <PaginaSinRegistro {...TITULO} estado={cliente} rutaAlterna="/cobranza" />
  // NotasCliente is built once per mount, so the key holds customer and sale: a change of either
  // in the route starts over with new notes. Without a sale that part is the constant text
  // "undefined".
  return <CobroCliente key={`${cliente.idUuid} ${venta}`} cliente={cliente} venta={venta} />
})
