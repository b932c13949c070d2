import type { Permiso } from '#business/consent/pedirPermiso'
import { type AbonoCobrado, leerAbonoVenta, METODO_SALDO_FAVOR } from '#business/document/AbonoVenta'
import { nombreComprador, type ResumenVenta, seDebe } from '#business/document/DocumentoVenta'
import { anotarAbono } from '#business/drawer/anotarEnCaja'
import { columnasDeCaja } from '#business/drawer/cajaDeCobro'
import { asignarNumero, buscarLocalId, nuevoUuid, uuidDeNombre } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { redondear2 } from '#data/database/valores'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { exigirMismoMonto } from '#data/records/ErrorGuardadoDistinto'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import type { CambioFila } from '#data/sync/filasPendientes'
import { documentoLocal, registrarOperacion } from '#data/sync/operaciones'
import { pasarACinta } from '#features/accounts/pagarCinta'
import { aplicarSaldoFavor } from '#features/accounts/saldoFavor'
import { buscar, buscarOpcional } from '#registry'
import { formatearDinero } from '#ui/text/formato'
import { cargaAbono, idDescuento } from './filasAbono'
import { listasLeidas } from './listasLeidas'
import { porCobrar } from './porCobrar'

interface PagoVenta {
  /** Money that came in. */
  readonly monto: number
  /** What he needn't pay any more. */
  readonly descuento?: number
  /** Who agreed to that discount. */
  readonly permiso?: Permiso<'acc.ventas.ajustar_saldo'>
  /** "EFECTIVO", "TARJETA", "TRANSFERENCIA" … */
  readonly metodoPago: string
  readonly nota?: string
  /** Its identity: registered a second time, it is still one payment. */
  readonly uuid?: string
  readonly folioPagoTerminal?: string
  readonly last4Terminal?: string
  /** What the terminal's charge cost the shop. */
  readonly comisionTerminal?: number
}

type Movimientos = readonly [AbonoCobrado, ...AbonoCobrado[]]

/** What a payment on a sale writes; it may be more than there is left to pay. */
async function prepararAbono(venta: ResumenVenta, pago: PagoVenta & { uuid: string; fecha?: Date }) {
  const { uuid, fecha = new Date() } = pago
  const [monto, descuento] = [redondear2(pago.monto), redondear2(pago.descuento ?? 0)]
  const usuario = buscarOpcional('EstadoSesion')?.usuarioActual
  const { idVenta, idUuid: uuidVenta, folio: folioVenta, idCliente } = venta
  const nombreCliente = nombreComprador(venta)
  const liquida = monto + descuento >= venta.saldoPendiente - 0.009
  const movimiento = (idUuid: string, tipoMovimiento: string, campos: object): AbonoCobrado => ({
    idUuid,
    uuidVenta,
    folioVenta,
    idCliente,
    nombreCliente,
    idUsuario: usuario?.idUsuario || undefined,
    abono: {
      ...leerAbonoVenta({ ...pago, ...campos, idUuid, idVenta, tipoMovimiento }),
      idVentaAbono: asignarNumero('abono', idUuid),
      fechaAbono: fecha,
    },
  })
  // A discount brings no money, so it is a movement of its own; the cloud has one amount a row.
  const movimientos = [
    ...(monto ? [movimiento(uuid, liquida ? 'LIQUIDACION' : 'ABONO', { montoAbono: monto })] : []),
    ...(descuento
      ? [
          movimiento(monto ? idDescuento(uuid) : uuid, 'DESCUENTO', {
            montoDescuento: descuento,
            // He left nothing of it here, though his balance pays the rest.
            metodoPago: '',
            constancia: pago.permiso?.constancia,
          }),
        ]
      : []),
  ] as readonly AbonoCobrado[] as Movimientos

  const deSaldo = pago.metodoPago === METODO_SALDO_FAVOR && monto > 0
  const aplicado = deSaldo ? await aplicarSaldoFavor([{ id: uuid, monto }], idCliente, folioVenta) : undefined
  const tipo = liquida ? 'venta.liquidar' : 'venta.abono'
  const descripcion = `${liquida ? 'Liquidación' : `Abono ${formatearDinero(monto)}`} · ${folioVenta}`
  const parte: ParteOperacion = {
    enEquipo: tx => {
      aplicado?.enEquipo(tx)
      for (const una of movimientos) {
        tx.guardar('abono_local', documentoLocal(tipo, una.idUuid, descripcion, cargaAbono(una)))
        anotarAbono(tx, una)
      }
    },
    filas: [...movimientos.map(filaDeAbono), ...(aplicado?.filas ?? [])],
  }
  return { tipo, descripcion, movimientos, parte }
}

const filaDeAbono = ({ idUuid, abono, ...de }: AbonoCobrado): CambioFila => ({
  tabla: 'abonos',
  id: idUuid,
  campos: {
    id_venta: de.uuidVenta,
    id_cliente: (de.idCliente && buscarLocalId('cliente', de.idCliente)) || null,
    folio_venta: de.folioVenta,
    nombre_cliente: de.nombreCliente,
    tipo: abono.tipoMovimiento.toLowerCase(),
    forma_pago: abono.metodoPago.toLowerCase(),
    monto: abono.montoAbono + abono.montoDescuento,
    nota: abono.nota,
    ...(abono.constancia && { constancia: abono.constancia }),
    fecha_abono: isoUtc(abono.fechaAbono!),
    ...columnasDeCaja(),
  },
})

/**
 * Books a payment on a sale, and a discount with it: document, customer's debt and what the cloud must learn, or nothing.
 * The answer is the payment.
 */
export const registrarAbono = deUnoEnUno(
  async (venta: ResumenVenta, pago: PagoVenta): Promise<AbonoCobrado> => {
    const { monto, descuento = 0, uuid = nuevoUuid(), permiso } = pago
    const suma = redondear2(monto + descuento)
    if (!(monto >= 0 && descuento >= 0 && suma > 0))
      throw new ErrorExplicado('El monto del abono debe ser mayor a cero.')
    if (descuento > 0 && !permiso)
      throw new ErrorExplicado(`Descontar de lo que se debe de ${venta.folio} necesita permiso.`)
    await listasLeidas()
    const suyos = buscar('ListaVentas')
      .abonosDe(venta)
      .filter(({ idUuid }) => idUuid === uuid || idUuid === idDescuento(uuid))
    const yaEsta = suyos.find(({ idUuid }) => idUuid === uuid)
    if (yaEsta) {
      const guardado = suyos.reduce((total, { abono }) => total + abono.montoAbono + abono.montoDescuento, 0)
      exigirMismoMonto(guardado, suma)
      return yaEsta
    }
    const actual = buscar('ListaVentas').porUuid(venta.idUuid) ?? venta
    if (suma > actual.saldoPendiente + 0.009)
      throw new ErrorExplicado(`${actual.folio} sólo debe ${formatearDinero(actual.saldoPendiente)}.`)
    const { parte, tipo, descripcion, movimientos } = await prepararAbono(actual, { ...pago, uuid })
    await registrarOperacion({ tipo, uuid, registro: uuid, descripcion, ...parte })
    return movimientos[0]
  },
)

interface DeTodas extends Pick<PagoVenta, 'metodoPago' | 'nota'> {
  readonly uuid: string
  /** One moment for all of them: that they belong together is known by it, see `pagadoJunto`. */
  readonly fecha?: Date
}

/** Parts an amount among these sales, the oldest first. */
function repartir(
  ventas: readonly ResumenVenta[],
  hasta: number,
  { uuid, fecha = new Date(), ...pago }: DeTodas,
  enQue: (monto: number) => Pick<PagoVenta, 'monto' | 'descuento' | 'permiso'>,
) {
  let queda = hasta
  const pagos = ventas.toSorted(masAntigua).flatMap(venta => {
    const monto = redondear2(Math.min(venta.saldoPendiente, queda))
    queda = redondear2(queda - monto)
    // The same press again makes the same payments.
    const suyo = uuidDeNombre(`${uuid}:${venta.idUuid}`)
    return monto > 0 ? prepararAbono(venta, { ...pago, ...enQue(monto), fecha, uuid: suyo }) : []
  })
  return Promise.all(pagos)
}

const comoEstan = (ventas: readonly ResumenVenta[]) =>
  ventas.flatMap(({ idUuid }) => buscar('ListaVentas').porUuid(idUuid) ?? []).filter(seDebe)

/**
 * Two tills may have taken one debt's money: then he owes less than his notes say. Once `pago` has paid what is owed, the oldest
 * first, the rest of them goes where that money stands.
 */
function cubrirConLoDeMas(ventas: readonly ResumenVenta[], pago: number, uuid: string): ParteOperacion[] {
  let queda = pago
  return ventas.toSorted(masAntigua).flatMap(venta => {
    const pagado = Math.min(venta.saldoPendiente, queda)
    queda = redondear2(queda - pagado)
    const saldoPendiente = redondear2(venta.saldoPendiente - pagado)
    const cliente = buscar('ListaClientes').porNumero(venta.idCliente ?? 0)
    return cliente && saldoPendiente > 0
      ? pasarACinta(
          cliente,
          { ...venta, saldoPendiente },
          uuidDeNombre(`${uuid}:${venta.idUuid}:de mas`),
          undefined,
          METODO_SALDO_FAVOR,
        )
      : []
  })
}

/** Takes off a note what its customer has paid too much of something else. */
export const cubrirNota = deUnoEnUno(async (venta: ResumenVenta): Promise<void> => {
  await listasLeidas()
  const [actual] = comoEstan([venta])
  if (!actual) return
  const deMas = redondear2(actual.saldoPendiente - porCobrar([actual]))
  const uuid = nuevoUuid()
  const partes = cubrirConLoDeMas([{ ...actual, saldoPendiente: deMas }], 0, uuid)
  if (partes.length)
    await registrarOperacion({
      tipo: 'venta.ajustar_saldo',
      uuid,
      descripcion: `Cubrir ${formatearDinero(deMas)} · ${actual.folio}`,
      ...unirPartes(partes),
    })
})

/**
 * Pays all that is left on these sales of one customer, the oldest first, at once or not at all; no more than he owes in all.
 * The answers are the payments.
 */
export const liquidarVentas = deUnoEnUno(
  async (
    ventas: readonly ResumenVenta[],
    pago: DeTodas,
    /** What he pays besides, in the same moment. */
    ademas: readonly ParteOperacion[] = [],
  ): Promise<readonly AbonoCobrado[]> => {
    await listasLeidas()
    const actuales = comoEstan(ventas)
    const debe = porCobrar(actuales)
    const pagos = await repartir(actuales, debe, pago, monto => ({ monto }))
    if (!pagos.length && !ademas.length) throw new ErrorExplicado('No hay saldos pendientes.')
    await registrarOperacion({
      tipo: 'venta.liquidar',
      uuid: pago.uuid,
      descripcion: `Liquidación · ${actuales.map(({ folio }) => folio).join(', ') || 'Cinta'}`,
      ...unirPartes([
        ...pagos.map(({ parte }) => parte),
        ...cubrirConLoDeMas(actuales, debe, pago.uuid),
        ...ademas,
      ]),
    })
    return pagos.flatMap(({ movimientos }) => movimientos)
  },
)

/** Takes so much off what is owed on these sales, the oldest first, without any money. */
export const descontarVentas = deUnoEnUno(
  async (
    ventas: readonly ResumenVenta[],
    { monto, nota, ...de }: { monto: number; nota: string } & Pick<DeTodas, 'uuid' | 'fecha'>,
    permiso: Permiso<'acc.ventas.ajustar_saldo'>,
    ademas: readonly ParteOperacion[] = [],
  ): Promise<void> => {
    await listasLeidas()
    const actuales = comoEstan(ventas)
    const debe = porCobrar(actuales)
    const pagos = await repartir(actuales, monto, { metodoPago: '', nota, ...de }, descuento => ({
      monto: 0,
      descuento,
      permiso,
    }))
    await registrarOperacion({
      tipo: 'venta.abono',
      uuid: de.uuid,
      descripcion: `Descuento ${formatearDinero(monto)} · ${nota}`,
      ...unirPartes([
        ...pagos.map(({ parte }) => parte),
        ...(monto >= debe - 0.009 ? cubrirConLoDeMas(actuales, monto, de.uuid) : []),
        ...ademas,
      ]),
    })
  },
)

const masAntigua = (una: ResumenVenta, otra: ResumenVenta) =>
  Number(una.fechaDocumento ?? 0) - Number(otra.fechaDocumento ?? 0)
