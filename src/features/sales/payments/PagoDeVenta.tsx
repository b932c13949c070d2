/*
 * Takes payments on one sale: shows what is owed, registers an amount with its method and
 * discount, and lists what was paid before. RegistrarPago draws the balance and the form, and
 * `useAbono` holds what is typed and what happens once it is saved. "Liquidar" in the balance
 * fills in the amount of that form; saving it is a separate step. `accionesPago` gives the header
 * its actions, among them the adjustment of the balance, which asks its questions one by one
 * before it changes anything. What is owed comes from the sale and from `porCobrar`, which can be
 * less than the sale says.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useRef, useState } from 'react'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import {
  type AbonoVenta,
  abonosEnOrden,
  estaAnulado,
  METODO_SALDO_FAVOR,
  METODOS,
} from '#business/document/AbonoVenta'
import { estaCancelada, nombreComprador, type ResumenVenta, seDebe } from '#business/document/DocumentoVenta'
import { formaDePago } from '#business/document/formaDePago'
import { hayMostrador, llevaCuentas } from '#business/drawer/puedeCobrar'
import { mensajeDeError } from '#data/cloud/errores'
import { nuevoUuid } from '#data/database/ids'
import { conEspera } from '#data/sync/operaciones'
import { sigueEnCinta } from '#features/accounts/traspaso'
import { ofrecerComplementos, useCfdi } from '#features/invoicing/puertas'
import { abrirDocumentoEnVenta } from '#features/pos/abrirDocumento'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { seLeOfrece } from '#nav/routes/lugares'
import { buscar, buscarOpcional } from '#registry'
import { avisoError, mostrarAviso } from '#ui/dialogs/avisos'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { elegirOpcion, ingresarTexto } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { enfocarCampo } from '#ui/fields/enfocarSiguiente'
import { Par } from '#ui/fields/Par'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { Campo } from '#ui/forms/Campo'
import { useFormulario } from '#ui/forms/useFormulario'
import { contar } from '#ui/lists/NombreRegistros'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import type { AccionEncabezado } from '#ui/pages/accionesEncabezado'
import { Seccion } from '#ui/pages/Seccion'
import { fechaConHora, formatearDinero, leerDinero } from '#ui/text/formato'
import { ajustarSaldo } from '../changes/ajustarSaldo'
import { conSuDescuento } from '../changes/anularAbono'
import { creditoEditable } from '../changes/guardarCredito'
import { mostrarDetalleDocumento } from '../history/mostrarDetalleDocumento'
import { estadoCobro, estadoVenta } from '../history/textosHistorial'
import { porCobrar } from '../porCobrar'
import { cubrirNota } from '../registrarAbono'
import { aceptaConFactura } from './aceptaConFactura'
import { aFavorDe, formularioAbono, SIN_DATOS } from './formularioAbono'
import { entregarComprobante, MovimientoAbono } from './MovimientoAbono'

/** A word and its figure, at both ends of a line; under a long name the figure has one of its own. */
export const Cifra = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'baseline',
  gap: '0 12px',
  '& > :last-child:not(:first-child)': { marginLeft: 'auto' },
  '& output': { fontSize: 30, fontWeight: 800, letterSpacing: -0.8, fontVariantNumeric: 'tabular-nums' },
  '& .tenue': { color: palette.text.secondary },
}))

/** Whoever has just taken it back doesn't read once more that it was registered. */
export function sigueVigente({ idUuid }: Pick<AbonoVenta, 'idUuid'>): boolean {
  // A payment that the list doesn't have counts as valid: it takes a cancelled one to say no.
  const cobrado = buscar('ListaVentas').abono(idUuid)
  return !cobrado || !estaAnulado(cobrado.abono)
}

/** The customer may want it on paper. */
const conComprobante = (venta: ResumenVenta, abono: AbonoVenta) => ({
  accion: {
    etiqueta: 'Comprobante',
    // Asked anew each time, so the offer of a receipt ends when the payment is taken back
    // meanwhile.
    mientras: () => sigueVigente(abono),
    alPresionar: () => void entregarComprobante(venta, abono, 'abrir'),
  },
})

/** Whoever looks at it later wants to know. */
export const pedirMotivo = (texto: string) => (texto.trim() ? undefined : 'Escribe el motivo')

/**
 * Every question can be closed without an answer, and then nothing has changed. The permission
 * comes last, because it names the amount, the sale and the reason.
 */
async function ajustar(venta: ResumenVenta): Promise<void> {
  if (!(await aceptaConFactura([venta]))) return
  const sube = await elegirOpcion('Ajustar saldo', [
    // Nobody can owe less than nothing.
    ...(seDebe(venta)
      ? [
          {
            valor: false,
            etiqueta: 'Debe menos',
            detalle: 'Un error de precio, algo que regresó',
            icono: 'remove',
          },
        ]
      : []),
    { valor: true, etiqueta: 'Debe más', detalle: 'Un flete, algo que faltó', icono: 'add' },
  ])
  // Compared with undefined, because `false` is an answer too: "Debe menos".
  if (sube === undefined) return
  const texto = await ingresarTexto({
    titulo: '¿De cuánto es el ajuste?',
    tipo: 'dinero',
    // More can be added without a limit, but no more taken off than is owed: of 116.00 up to
    // 116.00, and 116.01 is refused. The 0.009 lets differences below a cent pass that come from
    // calculating with fractions.
    validar(escrito) {
      const monto = leerDinero(escrito) ?? 0
      if (!(monto > 0)) return 'Escribe un monto mayor a 0'
      return !sube && monto > venta.saldoPendiente + 0.009
        ? `Sólo debe ${formatearDinero(venta.saldoPendiente)}`
        : undefined
    },
  })
  // Undefined where the dialog was closed. An amount of 0 doesn't get here: `validar` has refused
  // it.
  const monto = texto === undefined ? undefined : leerDinero(texto)
  if (monto === undefined) return
  const motivo = await ingresarTexto({ titulo: 'Motivo del ajuste', validar: pedirMotivo })
  if (!motivo) return
  const lineas = [`Ajuste de ${formatearDinero(monto)}`, `Venta ${venta.folio} · ${motivo}`]
  const permiso = await pedirPermiso('acc.ventas.ajustar_saldo', { titulo: 'Ajustar saldo', lineas })
  if (!permiso) return
  try {
    // Made here and handed over, so that the adjustment can be found by it afterwards, for its
    // receipt.
    const uuid = nuevoUuid()
    await ajustarSaldo(venta, { monto, sube, motivo, uuid }, permiso)
    // Where it isn't found, the notice appears without the button for a receipt.
    const ajuste = buscar('ListaVentas').abono(uuid)?.abono
    mostrarAviso('Abonos', conEspera('Ajuste aplicado'), ajuste && conComprobante(venta, ajuste))
  } catch (error) {
    await avisoError(mensajeDeError(error), { titulo: 'Ajustar saldo', error })
  }
}

/** What is done with a sale that is being paid. */
export const accionesPago = (venta: ResumenVenta): AccionEncabezado[] => [
  {
    icono: 'receipt_long_outlined',
    etiqueta: 'Ver venta',
    alPresionar: () => mostrarDetalleDocumento(venta),
  },
  // One that was cancelled is owed by nobody.
  ...(estaCancelada(venta)
    ? []
    : [{ icono: 'tune', etiqueta: 'Ajustar saldo', alPresionar: () => ajustar(venta) }]),
  // He takes something more along, or brings something back, while he pays.
  ...(hayMostrador() && creditoEditable(venta)
    ? [
        {
          icono: 'edit_outlined',
          etiqueta: 'Editar artículos',
          // Needs a counter to sell at and a credit that can still be edited.
          alPresionar: () => abrirDocumentoEnVenta(venta, 'credito'),
        },
      ]
    : []),
]

/** By card or from afar: it is a payment once the customer has paid. */
const CobrarAhora = observer(({ alCobrar }: { alCobrar: (como: 'terminal' | 'link') => unknown }) => {
  // Without this service, or while it offers no link, nothing is drawn; the terminal is a second
  // button beside the link.
  const cobrador = buscarOpcional('ServicioMercadoPago')
  // `void` keeps the promise from being returned: React takes what an effect returns for its
  // cleanup.
  useEffect(() => void cobrador?.refrescarConfig(), [cobrador])
  if (!cobrador?.ofreceLink) return null
  return (
    <Par>
      {cobrador.ofreceTerminal && (
        <Boton
          ancho
          icono="point_of_sale"
          etiqueta="Cobrar con terminal"
          alPresionar={() => alCobrar('terminal')}
        />
      )}
      <Boton ancho icono="link" etiqueta="Cobrar con link" alPresionar={() => alCobrar('link')} />
    </Par>
  )
})

interface PropsRegistrar {
  venta: ResumenVenta
  enfocar?: boolean
  /** What else is done with it, where the page is about more than this sale. */
  acciones?: readonly AccionEncabezado[]
}

/** The payment that is being typed: once registered, the next one begins. */
function useAbono(venta: ResumenVenta) {
  // Made once, for the UUID of the sale that was there first. Whoever shows another sale has to
  // mount the component anew, or the form would still belong to the one before.
  const [formulario] = useState(() => formularioAbono(venta.idUuid))
  const [enMonto, setEnMonto] = useState(false)
  const { marco, guardar } = useFormulario(formulario, {
    etiqueta: 'Registrar abono',
    titulo: 'Abonos de venta',
    recordar: false,
    // Works with the `abono` it was given and not with the form, which is emptied first and is
    // ready for the next payment while the notice is on the screen.
    alGuardar: abono => {
      formulario.reiniciar(SIN_DATOS)
      // The next amount is a payment too, and no discount.
      enfocarCampo(marco.current, 'monto')
      // An amount of 0 means that there was a discount alone: then the notice says "Descuento" and
      // gives its figure instead.
      const { montoAbono, montoDescuento, tipoMovimiento } = abono
      const que =
        tipoMovimiento === 'LIQUIDACION'
          ? 'Nota liquidada'
          : `${montoAbono ? 'Abono' : 'Descuento'} registrado`
      // The second element is the discount that came along with a payment. With 50 paid and 10
      // off, the notice names the 50 and adds "y $10.00 de descuento".
      const [, rebaja] = conSuDescuento(abono)
      const menos = rebaja ? `, y ${formatearDinero(rebaja.montoDescuento)} de descuento` : ''
      mostrarAviso(
        'Abonos',
        conEspera(`${que}: ${formatearDinero(montoAbono || montoDescuento)}${menos}`),
        conComprobante(venta, abono),
      )
      // Complements are offered for what the list knows of; a payment that isn't in it is passed
      // over.
      const cobrado = buscar('ListaVentas').abono(abono.idUuid)
      if (cobrado) void ofrecerComplementos([cobrado])
    },
  })
  // What he has in his favour is a method of payment too, but only from more than half a cent:
  // otherwise the choice would read as nothing.
  const aFavor = aFavorDe(venta)
  const metodos =
    aFavor > 0.005
      ? [...METODOS, { valor: METODO_SALDO_FAVOR, etiqueta: `A favor ${formatearDinero(aFavor)}` }]
      : METODOS
  // Enter pays. One too many would lead to the discount, and the money that is typed next would be given away.
  const pedirMonto = () => {
    // Marks the field and puts the cursor there, in place of saving.
    formulario.marcar({ campo: 'monto', mensaje: 'Escribe cuánto paga' })
    enfocarCampo(marco.current, 'monto')
  }
  // Active while the cursor is in the amount, which `enFoco` tells: in other fields this Enter
  // does nothing.
  useAtajos(
    11,
    [
      {
        tecla: 'Enter',
        // With an amount it saves, and with an untouched form too. When something was entered
        // elsewhere but no amount, as a discount of 10 alone, it asks for the amount.
        accion: () => (formulario.datos.monto || !formulario.tocado ? guardar() : pedirMonto()),
        etiqueta: 'Registrar abono',
        alEscribir: true,
        enBarra: false,
      },
    ],
    { titulo: 'Monto abono', activo: enMonto },
  )
  const elegirMetodo = (metodo: string) => {
    // Paying from his favour fills in what can be paid from it, at most what is owed: with 150 in
    // favour and 116 owed, "116.00". An amount that was typed before stays.
    formulario.cambiar('metodoPago', metodo)
    if (metodo === METODO_SALDO_FAVOR && !formulario.datos.monto)
      formulario.cambiar('monto', Math.min(aFavor, venta.saldoPendiente).toFixed(2))
  }
  // What settles it, as long as nobody types another amount: with a discount he pays the rest.
  const todo = useRef('')
  // Fills in the amount and leaves saving to the button or to Enter.
  const liquidar = () => {
    const rebaja = leerDinero(formulario.datos.descuento) ?? 0
    // With 116 to pay and a discount of 16 it is "100.00"; a discount above the debt gives "0.00"
    // and no negative amount. It is kept in the ref as text, to be compared with the field later.
    todo.current = Math.max(0, porCobrar([venta]) - rebaja).toFixed(2)
    formulario.cambiar('monto', todo.current)
  }
  const { descuento } = formulario.datos
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a discount changes it
  useEffect(() => {
    // If the field still has "116.00" from "Liquidar", a discount of 16 makes it "100.00". If
    // somebody typed 50 instead, the 50 stay. Before "Liquidar" was pressed the ref is empty and
    // nothing happens.
    if (todo.current && formulario.datos.monto === todo.current) liquidar()
  }, [descuento])
  const cobrarCon = async (como: 'terminal' | 'link') => {
    // A charge needs an amount: empty or 0 is asked for, and a discount alone can't go to the
    // terminal.
    if (!leerDinero(formulario.datos.monto)) return pedirMonto()
    formulario.cambiar('cobrarCon', como)
    // `guardar` reads from the form how to charge, so that has to be set before it. It is emptied
    // afterwards, or the next plain payment would be charged in the same way.
    await guardar()
    formulario.cambiar('cobrarCon', '')
  }
  return {
    formulario,
    marco,
    guardar,
    metodos,
    elegirMetodo,
    liquidar,
    cobrarCon,
    enFoco: { alEntrar: () => setEnMonto(true), alSalir: () => setEnMonto(false) },
  }
}

/** What is owed on one sale, and what comes in now. */
export const RegistrarPago = observer(({ venta, enfocar = true, acciones = [] }: PropsRegistrar) => {
  // Called whether or not the form is drawn: hooks have to run in the same order at each render.
  const { formulario, marco, guardar, metodos, elegirMetodo, liquidar, cobrarCon, enFoco } = useAbono(venta)
  // Who may not take money sees the balance and a notice in place of the form. On a sale without a
  // debt there is neither.
  const cobra = seDebe(venta) && llevaCuentas()
  return (
    <div ref={marco} style={{ display: 'contents' }}>
      <Saldo venta={venta} acciones={acciones} alLiquidar={cobra ? liquidar : undefined} />
      {cobra && (
        <Seccion titulo="Registrar abono" icono="add_card">
          <Campo
            de={formulario}
            campo="monto"
            etiqueta="Monto abono"
            tipo="dinero"
            autoFocus={enfocar}
            {...enFoco}
          />
          <SelectorSegmentos
            etiqueta="Método"
            valor={formulario.datos.metodoPago}
            opciones={metodos}
            alCambiar={elegirMetodo}
          />
          <Campo
            de={formulario}
            campo="descuento"
            etiqueta="Descuento (opcional)"
            tipo="dinero"
            ayuda="Lo que ya no tiene que pagar"
          />
          <Campo de={formulario} campo="nota" etiqueta="Nota" pista="Opcional" />
          <Boton
            ancho
            variante="relleno"
            icono="payments_outlined"
            etiqueta="Registrar abono"
            ocupado={formulario.guardando}
            alPresionar={guardar}
          />
          <CobrarAhora alCobrar={cobrarCon} />
        </Seccion>
      )}
      {seDebe(venta) && !llevaCuentas() && (
        <CajaAviso tono="aviso">Solo lectura: necesitas permiso de cobranza para registrar abonos.</CajaAviso>
      )}
    </div>
  )
})

/**
 * Without `alLiquidar` the balance is just for reading: both buttons that settle something are
 * left out.
 */
interface PropsSaldo extends Pick<PropsRegistrar, 'venta' | 'acciones'> {
  /** Only for who may take money. */
  alLiquidar?: () => void
}

const Saldo = observer(({ venta, acciones = [], alLiquidar }: PropsSaldo) => {
  // What he really has to pay for this note. If it says 116 and 20.10 are in his favour on the
  // tape, this is 95.90: the notice below explains it, and "Descontar" takes the 20.10 off the
  // note through `cubrirNota`.
  const enTotal = porCobrar([venta])
  // Who comes with such a note pays it there.
  const deCinta =
    sigueEnCinta(venta) && seLeOfrece('/cobranza/cinta')
      ? buscar('ListaClientes').porNumero(venta.idCliente ?? 0)
      : undefined
  // The original total is named only where it differs from the balance, so a note without payments
  // doesn't show the same figure twice.
  return (
    <Seccion
      icono="person_outlined"
      titulo={nombreComprador(venta)}
      subtitulo={[
        `Folio ${venta.folio}`,
        formaDePago(venta),
        // Without a balance it would look like one that was paid.
        estaCancelada(venta) ? estadoVenta(venta) : estadoCobro(venta),
      ].join(' · ')}
      accesorio={
        acciones.length > 0 &&
        acciones.map(({ icono, etiqueta, alPresionar }) => (
          <BotonIcono key={etiqueta} icono={icono} etiqueta={etiqueta} alPresionar={alPresionar} />
        ))
      }
    >
      <Cifra>
        <span>Saldo pendiente</span>
        <output>{formatearDinero(venta.saldoPendiente)}</output>
      </Cifra>
      {seDebe(venta) && enTotal < venta.saldoPendiente - 0.009 && (
        <>
          <CajaAviso tono="aviso">
            {`En total sólo debe ${formatearDinero(enTotal)}: lo demás ya lo pagó de más en otra nota o en su cinta.`}
          </CajaAviso>
          {alLiquidar && (
            <Boton
              etiqueta={`Descontar ${formatearDinero(venta.saldoPendiente - enTotal)} ya pagados`}
              alPresionar={() => cubrirNota(venta)}
            />
          )}
        </>
      )}
      <Cifra>
        <span className="tenue">
          {venta.saldoPendiente !== venta.total && `De ${formatearDinero(venta.total)} · `}
          {fechaConHora(venta.fechaDocumento)}
        </span>
        {alLiquidar && enTotal > 0.009 && (
          <Boton etiqueta={`Liquidar ${formatearDinero(enTotal)}`} alPresionar={alLiquidar} />
        )}
        {deCinta && (
          <Boton
            etiqueta="Abrir su cinta"
            alPresionar={() => void abrirRegistro('/cobranza/cinta', deCinta)}
          />
        )}
      </Cifra>
    </Seccion>
  )
})

/** What was paid on it before. */
export const HistorialPagos = observer(({ venta }: { venta: ResumenVenta }) => {
  // Read once for the whole history and handed to each row, which needs it to tell whether a
  // complement can be stamped.
  const cfdi = useCfdi(venta)
  // The numbers of the rows follow this order. An annulled payment that is in the list takes a
  // number as well.
  const abonos = abonosEnOrden(
    buscar('ListaVentas')
      .abonosDe(venta)
      .map(({ abono }) => abono),
  )
  return (
    <Seccion
      titulo="Historial de abonos"
      icono="history"
      subtitulo={contar(abonos.length, ['movimiento', 'movimientos'])}
    >
      {abonos.length === 0 && <span>Sin abonos registrados</span>}
      {abonos.map((abono, i) => (
        <MovimientoAbono key={abono.idUuid} venta={venta} abono={abono} numero={i + 1} cfdi={cfdi} />
      ))}
    </Seccion>
  )
})
