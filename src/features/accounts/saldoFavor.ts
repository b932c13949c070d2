import type { Permiso } from '#business/consent/pedirPermiso'
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { METODO_SALDO_FAVOR } from '#business/document/AbonoVenta'
import type { FormaCobro } from '#business/document/cobros'
import { seDebe } from '#business/document/DocumentoVenta'
import { uuidDevuelto } from '#business/drawer/anotarEnCaja'
import { dineroEn, moverCaja } from '#business/drawer/moverCaja'
import { llevaCuentas } from '#business/drawer/puedeCobrar'
import { fechaDeUuid, nuevoUuid, uuidDeNombre } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { redondear2 } from '#data/database/valores'
import { SALDO_FAVOR, TITULAR_CLIENTE } from '#data/ledger/asientosDeFilas'
import { leerEstadoCuenta, type MovimientoLibro } from '#data/ledger/leerLibro'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { exigirMismoMonto } from '#data/records/ErrorGuardadoDistinto'
import type { ParteOperacion } from '#data/records/Registros'
import { nombreUsuario } from '#data/session/nombreUsuario'
import { abrirEnEspejo } from '#data/sync/espejo'
import type { CambioFila } from '#data/sync/filasPendientes'
import { registrarOperacion } from '#data/sync/operaciones'
import { buscar, buscarOpcional } from '#registry'
import { fechaCorta, formatearDinero, formatearHora } from '#ui/text/formato'
import { idEnCinta } from './traspaso'

/** Money that the shop keeps for a customer: one movement of it, which is its receipt too. */
export interface MovimientoSaldoFavor {
  readonly idUuid: string
  /** Counts the movements of this customer. */
  readonly folio: number
  /** "DEPOSITO", "REEMBOLSO", "APLICACION", "REVERSA", or "PAGO_DE_MAS" for what was paid beyond a debt. */
  readonly tipo: string
  readonly fecha?: Date
  readonly monto: number
  readonly metodoPago: string
  readonly saldoAnterior: number
  readonly saldoNuevo: number
  readonly nota: string
  readonly atendio: string
}

export interface NuevoMovimientoSaldo {
  readonly tipo: 'DEPOSITO' | 'REEMBOLSO'
  readonly monto: number
  readonly metodoPago: string
  readonly nota: string
  /** Its identity: noted a second time, it is still one movement. */
  readonly uuid?: string
}

/** Its message is for the user. */
export class ErrorSaldoFavor extends ErrorExplicado {}

const PAGO_DE_MAS = 'PAGO_DE_MAS'
/** In place of how it came in: for goods that came back before he had paid them. */
const SIN_PAGAR = 'SIN_PAGAR'

const TIPOS: Readonly<Record<string, string>> = {
  DEPOSITO: 'Depósito',
  APLICACION: 'Aplicación',
  REEMBOLSO: 'Reembolso',
  REVERSA: 'Reversa',
  [PAGO_DE_MAS]: 'Pago de más',
}

export const METODOS_SALDO = [
  { valor: 'EFECTIVO', etiqueta: 'Efectivo' },
  { valor: 'TRANSFERENCIA', etiqueta: 'Transferencia' },
  { valor: 'TARJETA', etiqueta: 'Tarjeta' },
  { valor: 'CHEQUE', etiqueta: 'Cheque' },
  { valor: 'OTRO', etiqueta: 'Otro' },
] as const

/** Where the money is: a cheque is paid into the bank. Of any other form nobody knows. */
const FORMA_DE_COBRO: Readonly<Record<string, FormaCobro>> = {
  EFECTIVO: 'EFECTIVO',
  TARJETA: 'TARJETA',
  TRANSFERENCIA: 'TRANSFERENCIA',
  CHEQUE: 'TRANSFERENCIA',
}

export const etiquetaTipoMovimientoSaldo = (tipo: string): string => TIPOS[tipo.trim().toUpperCase()] ?? tipo

export function etiquetaMetodoPagoSaldo(metodo: string): string {
  const clave = metodo.trim().toUpperCase()
  if (!clave) return 'Sin método'
  if (clave === METODO_SALDO_FAVOR) return 'Saldo a favor'
  if (clave === SIN_PAGAR) return 'Mercancía sin pagar'
  return METODOS_SALDO.find(({ valor }) => valor === clave)?.etiqueta ?? metodo.trim()
}

const leer = (movimiento: MovimientoLibro, lugar: number): MovimientoSaldoFavor => ({
  idUuid: movimiento.id,
  folio: lugar + 1,
  tipo: movimiento.anulado ? 'REVERSA' : movimiento.tipo,
  fecha: movimiento.fecha,
  monto: Math.abs(movimiento.cantidad),
  metodoPago: movimiento.motivo,
  saldoAnterior: redondear2(movimiento.saldo - (movimiento.anulado ? 0 : movimiento.cantidad)),
  saldoNuevo: redondear2(movimiento.saldo),
  nota: movimiento.nota,
  atendio: movimiento.usuario,
})

/** Newest first. */
export const movimientosSaldoFavor = async ({ idUuid }: Cliente): Promise<MovimientoSaldoFavor[]> =>
  (await leerEstadoCuenta(SALDO_FAVOR, idUuid)).map(leer).reverse()

interface CambioSaldo extends Pick<NuevoMovimientoSaldo, 'metodoPago' | 'nota'> {
  tipo: string
  /** Below 0 it leaves. */
  cantidad: number
  cuando?: Date
}

/** What all stations must learn of a movement: the shop owes this customer more, or less. */
const filaSaldoFavor = (
  id: string,
  cliente: Cliente,
  { tipo, cantidad, metodoPago, nota, cuando }: CambioSaldo,
) => ({
  tabla: 'movimientos_deuda',
  id,
  campos: {
    id_titular: cliente.idUuid,
    tipo_titular: TITULAR_CLIENTE,
    tipo: tipo.toLowerCase(),
    monto: cantidad,
    motivo: metodoPago,
    nota: nota.trim(),
    nombre_usuario: nombreUsuario(),
    fecha_movimiento: isoUtc(cuando),
  },
})

const idAplicacion = (uuidAbono: string) => uuidDeNombre(`saldo_favor:${uuidAbono}`)

/** Pays with what is kept for the customer: a part of those payments (by UUID), saved with them or not at all. */
export async function aplicarSaldoFavor(
  pagos: readonly { readonly id: string; readonly monto: number }[],
  idCliente: number | undefined,
  nota: string,
): Promise<ParteOperacion> {
  await buscar('ListaClientes').carga
  const cliente = buscar('ListaClientes').porNumero(idCliente ?? 0)
  const suma = redondear2(pagos.reduce((total, { monto }) => total + monto, 0))
  if (!cliente || suma > cliente.saldoFavor + 0.005)
    throw new ErrorSaldoFavor(
      `El cliente sólo tiene ${formatearDinero(cliente?.saldoFavor ?? 0)} a su favor.`,
    )
  const pagadoDeMas = Math.max(0, -buscar('ListaClientes').cuentaDe(cliente))
  const falta = redondear2(suma - (cliente.saldoFavor - pagadoDeMas))
  const deMas = falta > 0 ? pasarPagoDeMas(cliente, pagadoDeMas, await movimientosSaldoFavor(cliente)) : []
  const aplicaciones = pagos.map(({ id, monto }) =>
    filaSaldoFavor(idAplicacion(id), cliente, {
      tipo: 'APLICACION',
      cantidad: -monto,
      metodoPago: METODO_SALDO_FAVOR,
      nota,
    }),
  )
  return { enEquipo: tx => abrirEnEspejo(tx, deMas), filas: [...deMas, ...aplicaciones] }
}

interface Devuelto extends Pick<NuevoMovimientoSaldo, 'monto' | 'nota'> {
  /** He still owes it: it pays what he owes, and leaves no drawer before that. */
  readonly sinPagar?: boolean
}

/** What he gets back and leaves here: a part of the operation that gives it. */
export const abonarSaldoFavor = (
  uuid: string,
  cliente: Cliente,
  { monto, nota, sinPagar = false }: Devuelto,
): CambioFila => {
  const metodoPago = sinPagar ? SIN_PAGAR : 'OTRO'
  return filaSaldoFavor(uuid, cliente, { tipo: 'DEPOSITO', cantidad: monto, metodoPago, nota })
}

export const quitarSaldoFavor = (id: string): CambioFila => ({
  tabla: 'movimientos_deuda',
  id,
  campos: { tipo_titular: TITULAR_CLIENTE, borrado_en: isoUtc() },
})

/** The payment was taken back, so he has the money again. */
export const devolverSaldoFavor = (uuidAbono: string): CambioFila => quitarSaldoFavor(idAplicacion(uuidAbono))

/**
 * Only money that the shop keeps can be given back or pay something: what was paid beyond a debt becomes such first, all of it. Two
 * tills that do so before they hear of one another do one thing: `movimientos` are those that both know.
 */
function pasarPagoDeMas(
  cliente: Cliente,
  monto: number,
  movimientos: readonly MovimientoSaldoFavor[],
): CambioFila[] {
  const nota = 'Pago de más, pasado a saldo a favor'
  const anterior = movimientos.find(({ tipo }) => tipo === PAGO_DE_MAS)?.idUuid ?? ''
  const id = uuidDeNombre(`pago_de_mas:${cliente.idUuid}:${anterior}`)
  const cargo = {
    id_cliente: cliente.idUuid,
    nombre_cliente: nombreVisible(cliente),
    tipo: 'cargo',
    monto,
    nota,
    id_saldo_favor: id,
    fecha_abono: isoUtc(),
  }
  // Other tills get the rows of a moment in any order: what leaves because of this one is numbered after it there, too.
  const cuando = new Date(Date.now() - 1)
  return [
    filaSaldoFavor(id, cliente, { tipo: PAGO_DE_MAS, cantidad: monto, metodoPago: '', nota, cuando }),
    { tabla: 'abonos', id: uuidDeNombre(`${id}:cargo`), campos: cargo },
  ]
}

/** A deposit, or money given back: the cut tells of it, in whatever form it came. The answer is the receipt. */
export const registrarSaldoFavor = deUnoEnUno(
  async (
    cliente: Cliente,
    { tipo, monto, metodoPago, nota, uuid = nuevoUuid() }: NuevoMovimientoSaldo,
  ): Promise<MovimientoSaldoFavor> => {
    if (!llevaCuentas())
      throw new ErrorSaldoFavor('Necesitas permiso de cobranza para registrar depósitos o reembolsos.')
    // What he has comes from there: unread, it would be nothing, and what is kept for him would look paid out.
    await buscar('ListaClientes').carga
    const movimientos = await movimientosSaldoFavor(cliente)
    const yaEsta = movimientos.find(({ idUuid }) => idUuid === uuid)
    if (yaEsta) {
      exigirMismoMonto(yaEsta.monto, monto)
      return yaEsta
    }
    const [antes] = movimientos
    const disponible = saldoFavorActual(cliente)
    const entra = tipo === 'DEPOSITO'
    if (!(monto > 0)) throw new ErrorSaldoFavor('Ingresa un monto mayor a 0')
    if (!entra && monto > disponible + 0.005)
      throw new ErrorSaldoFavor('El reembolso excede el saldo disponible')
    const libre = entra ? 0 : await porDevolver(cliente)
    if (!entra && monto > libre + 0.005)
      throw new ErrorSaldoFavor(
        `Sólo se pueden devolver ${formatearDinero(libre)}: el resto respalda lo que debe. Aplícalo a su deuda en Abonos.`,
      )
    // Half a cent more than there is leaves nothing, not less.
    const cantidad = entra ? redondear2(monto) : -Math.min(redondear2(monto), disponible)
    // Part of what he has, so of what his receipt says that he had.
    const pagadoDeMas = redondear2(disponible - (antes?.saldoNuevo ?? 0))

    const concepto = `${etiquetaTipoMovimientoSaldo(tipo)} de saldo a favor · ${nombreVisible(cliente)}`
    const forma = FORMA_DE_COBRO[metodoPago]
    const enCaja =
      forma &&
      moverCaja(uuid, {
        ...dineroEn(forma, entra ? 'entrada' : 'salida', Math.abs(cantidad)),
        concepto,
        categoria: 'Saldo a favor',
      })
    const deMas = pagadoDeMas ? pasarPagoDeMas(cliente, pagadoDeMas, movimientos) : []
    await registrarOperacion({
      tipo: 'caja.movimiento',
      uuid,
      registro: uuid,
      descripcion: concepto,
      enEquipo(tx) {
        // His tape has it at once.
        abrirEnEspejo(tx, deMas)
        enCaja?.enEquipo(tx)
      },
      filas: [
        ...deMas,
        filaSaldoFavor(uuid, cliente, { tipo, cantidad, metodoPago, nota }),
        ...(enCaja?.filas ?? []),
      ],
    })
    const recibo = (await movimientosSaldoFavor(cliente)).find(({ idUuid }) => idUuid === uuid)
    return recibo!
  },
)

/** As if it had never been: what it brought into the drawer goes out of it again, or the other way round. */
export async function retirarSaldoFavor(
  cliente: Cliente,
  { id, cantidad, tipo, motivo }: MovimientoLibro,
  _permiso: Permiso<'acc.ventas.eliminar_abono'>,
): Promise<void> {
  const forma = FORMA_DE_COBRO[motivo]
  const concepto = `Anulado: ${etiquetaTipoMovimientoSaldo(tipo).toLowerCase()} de ${nombreVisible(cliente)}`
  const enCaja =
    forma &&
    moverCaja(uuidDevuelto(id), {
      ...dineroEn(forma, cantidad > 0 ? 'salida' : 'entrada', Math.abs(cantidad)),
      concepto,
      categoria: 'Saldo a favor',
    })
  await registrarOperacion({
    tipo: 'caja.movimiento',
    registro: id,
    descripcion: concepto,
    // The cloud never heard of the money either.
    enEquipo: tx => enCaja?.enEquipo(tx),
    filas: [quitarSaldoFavor(id)],
  })
}

export const saldoFavorActual = ({ idUuid }: Cliente): number =>
  buscar('ListaClientes').porUuid(idUuid)?.saldoFavor ?? 0

/** What can be paid out again in any case: money for which he was given credit stays until that is paid. */
export function reembolsable({ idUuid }: Cliente): number {
  const {
    saldoFavor = 0,
    deudaCliente = 0,
    creditoCliente = 0,
  } = buscar('ListaClientes').porUuid(idUuid) ?? {}
  const sinLimite = Math.max(0, deudaCliente - Math.max(0, creditoCliente))
  return redondear2(Math.max(0, saldoFavor - sinLimite))
}

/** When the notes that he owes last got other lines, by UUID: in the ledger they keep the date on which they were made. */
async function notasAmpliadas({ idCliente }: Cliente): Promise<ReadonlyMap<string, number>> {
  const ventas = buscarOpcional('ListaVentas')
  await ventas?.traerPorCobrar()
  const debidas = ventas?.deCliente(idCliente).filter(seDebe) ?? []
  return new Map(
    debidas.flatMap(({ idUuid, edicion }) => (edicion ? [[idUuid, Number(fechaDeUuid(edicion))]] : [])),
  )
}

/** A note that has moved to his tape is owed as before: that it was settled and charged anew is one step, and paid nothing. */
function sinTraspasos(deuda: readonly MovimientoLibro[]): readonly MovimientoLibro[] {
  const lineas = new Map(deuda.map(paso => [paso.id, paso]))
  const pasos = deuda.map(paso => {
    const id = paso.cantidad < 0 ? idEnCinta(paso.id) : ''
    const enCinta = lineas.get(id)
    lineas.delete(id)
    return enCinta ? { ...paso, cantidad: redondear2(paso.cantidad + enCinta.cantidad) } : paso
  })
  return pasos.filter(({ id }) => lineas.has(id))
}

/**
 * For how much of what is kept for him he was given credit above his limit. What he owed before he left it never rested on it, nor did
 * anything on what he has left here since. `sinPagar`: how much of it is no money, but goods that he still owes.
 */
async function respaldaDeuda(cliente: Cliente): Promise<{ respalda: number; sinPagar: number }> {
  const [deuda, saldo, ampliadas] = await Promise.all([
    leerEstadoCuenta('cliente', cliente.idUuid),
    leerEstadoCuenta(SALDO_FAVOR, cliente.idUuid),
    notasAmpliadas(cliente),
  ])
  const cuando = ({ fecha, documento = '', cantidad }: MovimientoLibro) =>
    Math.max(Number(fecha ?? 0), (cantidad > 0 && ampliadas.get(documento)) || 0)
  const vale = ({ anulado }: MovimientoLibro) => !anulado
  const pasos = [
    ...saldo.filter(vale).map(paso => ({ paso, deja: paso.cantidad, debe: 0 })),
    ...sinTraspasos(deuda.filter(vale)).map(paso => ({ paso, deja: 0, debe: paso.cantidad })),
  ].toSorted((uno, otro) => cuando(uno.paso) - cuando(otro.paso))
  const limite = Math.max(0, buscar('ListaClientes').porUuid(cliente.idUuid)?.creditoCliente ?? 0)
  let [tiene, debido, respalda, sinPagar] = [0, 0, 0, 0]
  const suyo = () => tiene + Math.max(0, -debido)
  for (const { paso, deja, debe } of pasos) {
    if (deja > 0) respalda = Math.min(respalda, suyo())
    const antes = Math.max(0, debido - limite)
    tiene += deja
    debido += debe
    const fiado = Math.max(0, debido - limite) - antes
    // Where he pays with it, it leaves before the debt does: that takes nothing from what the rest stands for.
    respalda = fiado > 0 ? Math.min(respalda + fiado, suyo()) : Math.max(0, respalda + fiado)
    if (paso.motivo === SIN_PAGAR) sinPagar += deja
    sinPagar = Math.max(0, Math.min(sinPagar, debido, tiene))
  }
  return { respalda, sinPagar }
}

/** What he may have back, whatever he owes. */
export async function porDevolver(cliente: Cliente): Promise<number> {
  const disponible = saldoFavorActual(cliente)
  const { respalda, sinPagar } = await respaldaDeuda(cliente)
  const libre = Math.min(disponible, Math.max(reembolsable(cliente), disponible - respalda))
  const deuda = buscar('ListaClientes').porUuid(cliente.idUuid)?.deudaCliente ?? 0
  // Both may rest on the same debt.
  return redondear2(Math.max(0, Math.min(libre, Math.max(disponible - deuda, libre - sinPagar))))
}

/** The receipt as text, for a chat. */
export function textoComprobanteSaldoFavor(movimiento: MovimientoSaldoFavor, cliente: Cliente): string {
  const { folio, tipo, fecha, monto, metodoPago, saldoAnterior, saldoNuevo, nota, atendio } = movimiento
  const nombre = nombreVisible(cliente)
  return [
    'COMPROBANTE DE SALDO A FAVOR',
    `Folio: #${folio} · ${etiquetaTipoMovimientoSaldo(tipo)}`,
    fecha && `Fecha: ${fechaCorta(fecha)} ${formatearHora(fecha)}`,
    nombre ? `Cliente: ${nombre} (#${cliente.idCliente})` : `Cliente: #${cliente.idCliente}`,
    `Monto: ${formatearDinero(monto)} (${etiquetaMetodoPagoSaldo(metodoPago)})`,
    `Saldo anterior: ${formatearDinero(saldoAnterior)}`,
    `Saldo nuevo: ${formatearDinero(saldoNuevo)}`,
    nota.trim() && `Nota: ${nota.trim()}`,
    atendio.trim() && `Atendió: ${atendio.trim()}`,
  ]
    .filter(Boolean)
    .join('\n')
}
