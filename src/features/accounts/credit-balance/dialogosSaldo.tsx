/*
 * Takes a deposit or a refund from the question to the receipt. moverSaldoFavor finds out what may
 * be paid back, opens the form and, if that closes with a movement, shows its receipt; the receipt
 * can also be opened alone for an older movement. The form keeps the amount as text, checks it,
 * asks whether the drawer can pay and only then books. The balance is read anew at each check,
 * whereas `libre` stays as it was when the dialog opened.
 */
import { observer } from 'mobx-react-lite'
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { alcanzaLaCaja } from '#business/drawer/alcanzaLaCaja'
import { useControlador } from '#nav/routes/pagina'
import { copiarTexto } from '#ui/dialogs/avisos'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { BotonTodo } from '#ui/fields/BotonTodo'
import { Desplegable } from '#ui/fields/Desplegable'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { fechaCorta, formatearDinero, formatearHora, leerDinero } from '#ui/text/formato'
import {
  ErrorSaldoFavor,
  etiquetaMetodoPagoSaldo,
  etiquetaTipoMovimientoSaldo,
  METODOS_SALDO,
  type MovimientoSaldoFavor,
  type NuevoMovimientoSaldo,
  porDevolver,
  registrarSaldoFavor,
  saldoFavorActual,
  textoComprobanteSaldoFavor,
} from '../saldoFavor'

interface DatosSaldo {
  monto: string
  metodoPago: string
  nota: string
}

/**
 * Serves as the hint below the field and as the error for too high an amount, so both say the
 * same. With 40 free of 100 it names the 40; with half a cent or less it points to Abonos instead.
 */
const textoLibre = (libre: number) =>
  libre > 0.005
    ? `Se pueden devolver ${formatearDinero(libre)}: el resto respalda lo que debe`
    : 'No se puede devolver: respalda lo que debe. Aplícalo a su deuda en Abonos'

/** What is wrong with an amount; only whole cents change hands. `libre`: how much of what he has may be paid out. */
export function fallaMontoSaldo(texto: string, disponible?: number, libre = disponible): string | undefined {
  // Text that cannot be read as money becomes 0 and gets the same message as an empty field.
  const monto = leerDinero(texto) ?? 0
  if (monto <= 0) return 'Ingresa un monto mayor a 0'
  // Decimals are seldom exact in binary: 1.15 * 100 gives 114.99999999999999, which a strict
  // comparison would refuse. The tolerance lets that pass, while 1.155 is half a cent off and is
  // refused.
  if (Math.abs(monto * 100 - Math.round(monto * 100)) > 0.0001) return 'El monto admite máximo dos decimales'
  // A deposit passes no `disponible`, and since `libre` defaults to it, neither ceiling applies.
  // For a refund with 100 kept and 40 free, 120 fails here and 60 fails at the next test, each
  // with its own reason.
  if (disponible !== undefined && monto > disponible + 0.005)
    return `Excede el saldo disponible (${formatearDinero(disponible)})`
  return libre !== undefined && monto > libre + 0.005 ? textoLibre(libre) : undefined
}

interface PropsDialogo {
  cliente: Cliente
  tipo: NuevoMovimientoSaldo['tipo']
  /** Of what is kept for him, how much he may have back. */
  libre: number
  /**
   * Called without a receipt, it means that nothing was booked.
   */
  cerrar: (recibo?: MovimientoSaldoFavor) => void
}

function nuevoFormularioSaldo({ cliente, tipo, libre }: Omit<PropsDialogo, 'cerrar'>) {
  const reembolso = tipo === 'REEMBOLSO'
  // guardar marks errors on `f` itself, which works because it runs only after the constructor has
  // returned. The type is written out since it could not be inferred from an initializer that
  // mentions `f`.
  const f: Formulario<DatosSaldo, MovimientoSaldoFavor> = new Formulario<DatosSaldo, MovimientoSaldoFavor>(
    { monto: '', metodoPago: 'EFECTIVO', nota: '' },
    {
      revisar({ monto }) {
        const mensaje = reembolso
          ? fallaMontoSaldo(monto, saldoFavorActual(cliente), libre)
          : fallaMontoSaldo(monto)
        return mensaje === undefined ? undefined : { campo: 'monto', mensaje }
      },
      async guardar({ monto: texto, ...datos }, uuid) {
        // The `!` leans on revisar, which treats an unreadable amount as 0 and refuses it.
        const monto = leerDinero(texto)!
        // Just a refund in cash takes money out of the drawer: 50 in EFECTIVO asks for 50, while a
        // deposit or another method asks for 0.
        const sale = reembolso && datos.metodoPago === 'EFECTIVO' ? monto : 0
        // Has to be asked before booking. On a no the amount is marked and undefined goes back, so
        // no movement comes into being.
        if (!(await alcanzaLaCaja(sale, 'El reembolso'))) {
          f.marcar({ campo: 'monto', mensaje: 'Corrige el monto' })
          return undefined
        }
        try {
          // The await is needed: if the bare promise were returned, a rejection would get past
          // this catch.
          return await registrarSaldoFavor(cliente, { tipo, monto, ...datos, uuid })
        } catch (error) {
          // An ErrorSaldoFavor carries a message fit for the field. Whatever else goes wrong is
          // thrown on to the form.
          if (!(error instanceof ErrorSaldoFavor)) throw error
          f.marcar({ campo: 'monto', mensaje: error.message })
          return undefined
        }
      },
      alFallar: reembolso ? 'No se pudo registrar el reembolso' : 'No se pudo registrar el depósito',
    },
  )
  return f
}

const DialogoSaldoFavor = observer(({ cliente, tipo, libre, cerrar }: PropsDialogo) => {
  const reembolso = tipo === 'REEMBOLSO'
  const disponible = saldoFavorActual(cliente)
  // Made through the hook and not in the body, where each render would start an empty form and
  // lose what was typed.
  const de = useControlador('FormularioSaldoFavor', () => nuevoFormularioSaldo({ cliente, tipo, libre }))
  const enEfectivo = reembolso ? 'Sale de caja en efectivo' : 'Entra a caja en efectivo'
  // The button for the whole amount writes `libre` as text with two decimals, 40 as "40.00",
  // because the form holds strings. The hint shows only if less is free than he has.
  return (
    <DialogoFormulario
      de={de}
      titulo={reembolso ? 'Reembolsar saldo a favor' : 'Agregar saldo a favor'}
      subtitulo={`${nombreVisible(cliente)} · Saldo disponible: ${formatearDinero(disponible)}`}
      icono="account_balance_wallet_outlined"
      ancho={420}
      etiqueta={reembolso ? 'Reembolsar' : 'Registrar depósito'}
      cerrar={cerrar}
    >
      <Campo
        de={de}
        campo="monto"
        etiqueta="Monto"
        tipo="dinero"
        requerido
        autoFocus
        final={
          reembolso && libre > 0 && <BotonTodo alPresionar={() => de.cambiar('monto', libre.toFixed(2))} />
        }
        ayuda={reembolso && libre < disponible - 0.005 ? textoLibre(libre) : undefined}
      />
      <Desplegable
        etiqueta="Método de pago"
        valor={de.datos.metodoPago}
        opciones={METODOS_SALDO}
        alCambiar={metodo => de.cambiar('metodoPago', metodo)}
        ayuda={de.datos.metodoPago === 'EFECTIVO' ? enEfectivo : 'No mueve efectivo de caja'}
      />
      <Campo
        de={de}
        campo="nota"
        etiqueta="Nota (opcional)"
        pista="Ej. Anticipo para próximo servicio"
        maximo={500}
        lineas={2}
        deCorrido
      />
    </DialogoFormulario>
  )
})

const Comprobante = ({ cliente, movimiento, cerrar }: ReciboDe & { cerrar: () => void }) => {
  const { folio, tipo, fecha, monto, metodoPago, saldoAnterior, saldoNuevo, nota, atendio } = movimiento
  // The third entry sets a row in bold. Rows with empty text are dropped further down, and thanks
  // to trim a note of mere blanks counts as empty.
  const filas: [string, string, boolean?][] = [
    ['Monto', formatearDinero(monto), true],
    ['Método', etiquetaMetodoPagoSaldo(metodoPago)],
    ['Saldo anterior', formatearDinero(saldoAnterior)],
    ['Saldo nuevo', formatearDinero(saldoNuevo), true],
    ['Nota', nota.trim()],
    ['Atendió', atendio.trim()],
  ]
  // The copied text is made by textoComprobanteSaldoFavor and not from the rows above, so a row
  // added there does not reach the clipboard.
  const copiar = () =>
    copiarTexto(
      textoComprobanteSaldoFavor(movimiento, cliente),
      'Comprobante copiado al portapapeles',
      'Comprobante',
    )
  return (
    <MarcoDialogo
      titulo={`${etiquetaTipoMovimientoSaldo(tipo)} #${folio}`}
      subtitulo={[nombreVisible(cliente), fecha && `${fechaCorta(fecha)} · ${formatearHora(fecha)}`]
        .filter(Boolean)
        .join(' · ')}
      icono="check_circle"
      ancho={400}
      cerrar={cerrar}
      otras={[{ etiqueta: 'Copiar comprobante', icono: 'content_copy', alPresionar: copiar }]}
    >
      <dl style={{ display: 'grid', gridTemplateColumns: '2fr 3fr', gap: 6, margin: 0 }}>
        {filas
          .filter(([, valor]) => valor)
          .map(([etiqueta, valor, resaltar]) => (
            <div key={etiqueta} style={{ display: 'contents' }}>
              <dt>{etiqueta}</dt>
              <dd style={{ margin: 0, textAlign: 'right', fontWeight: resaltar ? 700 : 400 }}>{valor}</dd>
            </div>
          ))}
      </dl>
    </MarcoDialogo>
  )
}

interface ReciboDe {
  cliente: Cliente
  movimiento: MovimientoSaldoFavor
}

/**
 * The wrapped cerrar drops whatever it is called with, so the promise resolves to nothing.
 */
export const mostrarComprobanteSaldoFavor = (recibo: ReciboDe): Promise<void> =>
  abrirDialogo<void>(cerrar => <Comprobante {...recibo} cerrar={() => cerrar()} />)

/** Asks for a deposit or a refund, books it and shows its receipt. */
export async function moverSaldoFavor(cliente: Cliente, tipo: NuevoMovimientoSaldo['tipo']): Promise<void> {
  // Must be known before the form opens, as it is fixed from then on. The 0 for a deposit limits
  // nothing: form and dialog look at `libre` for refunds alone.
  const libre = tipo === 'REEMBOLSO' ? await porDevolver(cliente) : 0
  const movimiento = await abrirDialogo<MovimientoSaldoFavor>(cerrar => (
    <DialogoSaldoFavor cliente={cliente} tipo={tipo} libre={libre} cerrar={cerrar} />
  ))
  // Giving up the form ends here quietly. Otherwise the caller waits until the receipt is closed,
  // too.
  if (movimiento) await mostrarComprobanteSaldoFavor({ cliente, movimiento })
}
