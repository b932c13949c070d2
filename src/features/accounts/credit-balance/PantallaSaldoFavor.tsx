/*
 * Shows what a customer has in his favour, lets him be given more or paid back, and lists the
 * movements behind the figure. The default component settles the customer first; only with a full
 * record in hand does Pagina run its query and shortcuts. Pagina makes the two actions once and
 * gives them to the buttons and to the keys alike. Both go through moverSaldoFavor, so this page
 * books nothing itself. Touching a row opens the receipt of that movement.
 */
import ButtonBase from '@mui/material/ButtonBase'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { llevaCuentas } from '#business/drawer/puedeCobrar'
import { elegirCliente, PaginaElegirCliente } from '#features/customers/puertas'
import { marca } from '#nav/keyboard/marcas'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { seLeOfrece } from '#nav/routes/lugares'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { Boton } from '#ui/fields/Boton'
import { Consulta } from '#ui/lists/Consulta'
import { FilaLista } from '#ui/lists/FilaLista'
import { contar } from '#ui/lists/NombreRegistros'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { useRegistro } from '#ui/pages/useRegistro'
import { fechaConHora, formatearDinero } from '#ui/text/formato'
import {
  etiquetaMetodoPagoSaldo,
  etiquetaTipoMovimientoSaldo,
  type MovimientoSaldoFavor,
  movimientosSaldoFavor,
  saldoFavorActual,
} from '../saldoFavor'
import { mostrarComprobanteSaldoFavor, moverSaldoFavor } from './dialogosSaldo'

/**
 * Spread into all three pages that can come up here, so that the heading stays the same while a
 * customer is being chosen, is not found or is shown.
 */
const TITULO = { titulo: 'Saldo a favor', icono: 'account_balance_wallet_outlined' }

/**
 * The amount takes what width the buttons leave, and the debt asks for a whole row, so it wraps
 * below them. The figure is grey until Disponible gives it the class `hay`.
 */
const Saldo = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'end',
  gap: 12,
  '& .disponible': { flex: '1 1 auto', fontSize: 13, color: palette.text.secondary },
  '& strong': {
    display: 'block',
    fontSize: 34,
    lineHeight: 1.1,
    fontVariantNumeric: 'tabular-nums',
    color: palette.text.secondary,
  },
  '& strong.hay': { color: palette.success.main },
  // Both buttons stand beside each other.
  '@media (max-width: 599.95px)': { '& .disponible': { flexBasis: '100%' } },
  '& .debe': { flexBasis: '100%', color: palette.error.main, fontWeight: 600 },
}))

/**
 * Rows are 42px high whatever they hold. The 0 in minmax lets the column get narrower than its
 * content, so a long note cannot push the page wider.
 */
const Filas = styled('div')({
  display: 'grid',
  gridTemplateColumns: 'minmax(0, 1fr)',
  gridAutoRows: '42px',
  gap: 4,
})

/** What was kept for him and given back; asked again with each movement. */
const consultarMovimientos = (cliente: Cliente) =>
  new Consulta(
    () => movimientosSaldoFavor(cliente),
    () => saldoFavorActual(cliente),
  )

/**
 * A missing list and an empty one are different answers: without a list it is still loading or has
 * failed, with an empty one he really has no movements. That is why absence is tested before the
 * length. If a list is there along with a failure, this text keeps counting, and the box in Pagina
 * tells what went wrong.
 */
const textoMovimientos = ({ vigente, falla }: ReturnType<typeof consultarMovimientos>) => {
  if (!vigente) return falla ? 'No se pudieron leer.' : 'Cargando…'
  if (!vigente.length) return 'Este cliente aún no tiene movimientos de saldo a favor.'
  return `${contar(vigente.length, ['movimiento', 'movimientos'])}. Toca uno para ver su comprobante.`
}

const Fila = ({ movimiento, cliente }: { movimiento: MovimientoSaldoFavor; cliente: Cliente }) => {
  const { tipo, folio, fecha, metodoPago, nota, saldoAnterior, saldoNuevo, monto } = movimiento
  // The direction comes from the two balances and not from the type, so a REVERSA also shows which
  // way it moved the balance. From 100 to 60 gives the outgoing arrow and a minus before the
  // amount; an unchanged balance counts as incoming.
  const entra = saldoNuevo >= saldoAnterior
  const anulada = tipo === 'REVERSA'
  return (
    <ButtonBase
      {...marca('tarjeta', `${etiquetaTipoMovimientoSaldo(tipo)} #${folio}`)}
      onClick={() => void mostrarComprobanteSaldoFavor({ cliente, movimiento })}
      sx={{ display: 'block', width: '100%', textAlign: 'start', borderRadius: '10px' }}
    >
      <FilaLista
        icono={entra ? 'south_west' : 'north_east'}
        titulo={`${etiquetaTipoMovimientoSaldo(tipo)} #${folio}`}
        datos={[fecha && fechaConHora(fecha), etiquetaMetodoPagoSaldo(metodoPago), nota]}
        cifra={`${entra ? '' : '-'}${formatearDinero(monto)}`}
        estado={anulada ? 'Ya no cuenta' : `Saldo ${formatearDinero(saldoNuevo)}`}
        anulada={anulada}
      />
    </ButtonBase>
  )
}

interface PropsDisponible {
  cliente: Cliente
  /** Nothing for who only reads. */
  mover?: Record<'depositar' | 'reembolsar', () => unknown>
}

/**
 * Without `mover` both buttons are gone, while balance and debt still show. The way to Abonos
 * needs two things: a debt, and that the route is offered to this user.
 */
const Disponible = observer(({ cliente, mover }: PropsDisponible) => {
  const { saldoFavor, deudaCliente, idCliente } = cliente
  // Half a cent is the border for balance and debt alike: a remainder of 0.004 from adding
  // decimals counts as nothing, so it neither enables the refund nor turns the figure green.
  const hay = saldoFavor > 0.005
  return (
    <Seccion titulo={nombreVisible(cliente)} subtitulo={`Cliente #${idCliente}`} icono="person_outlined">
      <Saldo>
        <span className="disponible">
          Disponible
          <strong className={hay ? 'hay' : undefined}>{formatearDinero(saldoFavor)}</strong>
        </span>
        {mover && (
          <>
            <Boton icono="undo" etiqueta="Reembolsar" deshabilitado={!hay} alPresionar={mover.reembolsar} />
            <Boton variante="relleno" icono="add" etiqueta="Agregar saldo" alPresionar={mover.depositar} />
          </>
        )}
        {deudaCliente > 0.005 && <span className="debe">Deuda actual: {formatearDinero(deudaCliente)}</span>}
      </Saldo>
      {deudaCliente > 0.005 && seLeOfrece('/cobranza/abonar') && (
        <Boton
          variante="texto"
          icono="payments_outlined"
          etiqueta="Ir a Abonos"
          alPresionar={() => abrirRegistro('/cobranza/abonar', cliente)}
        />
      )}
    </Seccion>
  )
})

const Pagina = observer(({ cliente }: { cliente: Cliente }) => {
  const movimientos = useControlador('MovimientosSaldoFavor', () => consultarMovimientos(cliente))
  // One answer rules three things that have to agree: the buttons through `mover`, the shortcuts
  // through `activo`, and the read-only notice.
  const puede = llevaCuentas()
  const depositar = () => moverSaldoFavor(cliente, 'DEPOSITO')
  const reembolsar = () => moverSaldoFavor(cliente, 'REEMBOLSO')
  // F3 is listed under the same condition as the enabled refund button; if the two differed, the
  // key would open a refund that the button refuses.
  useAtajos(
    10,
    [
      { tecla: 'F2', accion: depositar, etiqueta: 'Agregar saldo' },
      ...(cliente.saldoFavor > 0.005 ? [{ tecla: 'F3', accion: reembolsar, etiqueta: 'Reembolsar' }] : []),
    ],
    { titulo: 'Saldo a favor', activo: puede },
  )
  // The failure and the rows are drawn independently of each other, so rows that are still held
  // stay visible below the error and its retry button.
  return (
    <PaginaColumnas
      {...TITULO}
      introduccion={
        <p style={{ margin: 0, fontSize: 13.5 }}>
          Registra depósitos o reembolsos de saldo a favor. Los movimientos en efectivo mueven caja y el saldo
          disponible puede aplicarse al cobrar ventas o abonos.
        </p>
      }
      columna1={
        <>
          <Disponible cliente={cliente} mover={puede ? { depositar, reembolsar } : undefined} />
          {!puede && (
            <CajaAviso tono="aviso">
              Solo lectura: necesitas permiso de cobranza para registrar depósitos o reembolsos.
            </CajaAviso>
          )}
        </>
      }
      columna2={
        <Seccion titulo="Movimientos recientes" icono="history" subtitulo={textoMovimientos(movimientos)}>
          {movimientos.falla && (
            <CajaAviso tono="error">
              {movimientos.falla}
              <Boton variante="texto" etiqueta="Reintentar" alPresionar={movimientos.recargar} />
            </CajaAviso>
          )}
          <Filas>
            {movimientos.vigente?.map(movimiento => (
              <Fila key={movimiento.idUuid} movimiento={movimiento} cliente={cliente} />
            ))}
          </Filas>
        </Seccion>
      }
    />
  )
})

async function elegirDeQuien() {
  const cliente = await elegirCliente({ titulo: 'Saldo a favor de…', puedeCrear: false })
  // If no customer was chosen, the empty answer is passed on as it is; otherwise just his id goes
  // on, not the record.
  return cliente && { id: cliente.idUuid }
}

/** What the shop keeps for a customer: deposits, refunds and their receipts. */
export default observer(function PantallaSaldoFavor() {
  const cliente = useRegistro(buscar('ListaClientes'))
  // This has to come before the test for text: no customer yet is no failure, and the user is
  // asked for one.
  if (!cliente)
    return (
      <PaginaElegirCliente
        {...TITULO}
        alElegir={elegirDeQuien}
        pregunta="¿De quién es el saldo?"
        mensaje="Elige al cliente para ver lo que tiene a su favor."
      />
    )
  // A text here is a state and not a record. Past this line the type is a Cliente, so Pagina needs
  // no check of its own and its hooks never run without one.
  if (typeof cliente === 'string')
    return <PaginaSinRegistro {...TITULO} estado={cliente} rutaAlterna="/listar-clientes" />
  return <Pagina cliente={cliente} />
})
