import type { Permiso } from '#business/consent/pedirPermiso'
import { deSaldoFavor, dineroDe, estaAnulado } from '#business/document/AbonoVenta'
import { formaDeCobro } from '#business/document/cobros'
import { fiado, type ResumenVenta } from '#business/document/DocumentoVenta'
import { idsConUnidas } from '#business/document/notasUnidas'
import { dineroEn, moverCaja } from '#business/drawer/moverCaja'
import { nuevoUuid, uuidTras } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import { registrarOperacion } from '#data/sync/operaciones'
import { abonarSaldoFavor, quitarSaldoFavor } from '#features/accounts/saldoFavor'
import { alAnular, parteAjuste } from '#features/sales/changes/puertas'
import { listasLeidas } from '#features/sales/listasLeidas'
import { notaVigente } from '#features/sales/puertas'
import { buscar } from '#registry'
import { reglasRefaccionaria } from '../reglasRefaccionaria'
import { type MovimientoCasco, obtenerCascos } from './ListaCascos'

export const FORMAS = {
  efectivo: 'Efectivo de caja',
  transferencia: 'Transferencia',
  saldo_favor: 'Saldo a favor del cliente',
} as const

export const CONDICIONES = {
  reconstruible: 'Reconstruible (completo)',
  danado_parcial: 'Dañado parcial',
  chatarra: 'Fracturado / Chatarra',
} as const

export interface CascoTraido {
  readonly cantidad: number
  /** What the customer gets back for each of them. */
  readonly porPieza: number
  readonly forma: keyof typeof FORMAS
  readonly condicion: keyof typeof CONDICIONES
  readonly notas: string
}

/** What somebody owes that no sale of the till tells of. */
export type CascoPorDevolver = Pick<
  MovimientoCasco,
  'nombrePieza' | 'idCliente' | 'nombreCliente' | 'cantidad' | 'importeDeposito' | 'folioVenta' | 'notas'
>

type PermisoCascos = Permiso<'acc.cascos_cambio.mutar' | 'acc.ventas.cancelar'>
type Estado = MovimientoCasco['tipo']

export const clienteDe = ({ idCliente }: MovimientoCasco) =>
  idCliente ? buscar('ListaClientes').porUuid(idCliente) : undefined

/** As it stands now: another till may have seen to it. */
function actual({ idUuid }: MovimientoCasco, ...estados: Estado[]): MovimientoCasco {
  const casco = obtenerCascos().porUuid(idUuid)
  if (!casco || !estados.includes(casco.tipo)) throw new ErrorExplicado('Ese casco ya se atendió.')
  return casco
}

const SIN_DINERO: ParteOperacion = { enEquipo() {}, filas: [] }

/** His deposit goes back, or comes in again: cash is the drawer's, all else the bank's. */
const mover = (uuid: string, casco: MovimientoCasco, tipo: 'entrada' | 'salida', concepto: string) =>
  moverCaja(uuid, {
    ...dineroEn(formaDeCobro(casco.formaReembolso), tipo, casco.importeReembolsado),
    concepto,
    categoria: 'Cascos',
    id_registro: casco.idUuid,
  })

/** A deposit that nobody has paid yet is no longer owed: as money of his it could be asked for in cash. */
function devolver(uuid: string, casco: MovimientoCasco, sinPagar: ResumenVenta | undefined): ParteOperacion {
  const { importeReembolsado: monto, formaReembolso: forma } = casco
  const concepto = `Depósito devuelto: casco de ${casco.nombrePieza}`
  if (sinPagar) return parteAjuste(sinPagar, { monto, sube: false, motivo: concepto, neutro: true, uuid })
  if (forma !== 'saldo_favor') return mover(uuid, casco, 'salida', concepto)
  const cliente = clienteDe(casco)
  if (!cliente) throw new ErrorExplicado('Solo un cliente registrado puede tener saldo a favor.')
  return { ...SIN_DINERO, filas: [abonarSaldoFavor(uuid, cliente, { monto, nota: concepto })] }
}

const guardar = (casco: MovimientoCasco, que: string, partes: readonly (ParteOperacion | undefined)[]) =>
  registrarOperacion({
    tipo: 'movimiento_casco.guardar',
    titulo: 'Casco a cambio',
    descripcion: `${que}: ${casco.nombrePieza}`,
    registro: casco.idUuid,
    ...unirPartes(partes.flatMap(parte => parte ?? [])),
  })

/** What he has paid for a sale, in money or out of what he had here. */
function pagadoDe(nota: ResumenVenta): number {
  const abonado = buscar('ListaVentas')
    .abonosDe(nota)
    .filter(({ abono }) => !estaAnulado(abono))
    .reduce((suma, { abono }) => suma + (deSaldoFavor(abono) ? abono.montoAbono : dineroDe(abono)), 0)
  return nota.total - fiado(nota) + abonado
}

/** How much of that he hasn't been given back yet for other old parts. */
function porDevolver(nota: ResumenVenta): number {
  const devueltos = idsConUnidas(nota)
    .flatMap(uuid => obtenerCascos().por('venta', uuid))
    .filter(({ idReembolso }) => !buscar('ListaVentas').abono(idReembolso))
  return pagadoDe(nota) - devueltos.reduce((suma, { importeReembolsado }) => suma + importeReembolsado, 0)
}

/**
 * Only noted: its deposit was paid before, and no sale proves it. So whoever gives that money back needs the right to take
 * back a sale.
 */
export const claveParaDevolver = ({ idVenta }: MovimientoCasco) =>
  idVenta ? 'acc.cascos_cambio.mutar' : 'acc.ventas.cancelar'

/** Notes an old part by hand. Its sale has just the folio: what a sale owes by itself would replace it. */
export function registrarCascoPendiente(
  casco: CascoPorDevolver,
  _permiso: PermisoCascos,
): Promise<MovimientoCasco> {
  const lista = obtenerCascos()
  const fecha = new Date()
  const fechaLimite = new Date(+fecha + reglasRefaccionaria().diasCasco * 86_400_000)
  return lista.guardar(lista.nuevo({ ...casco, fecha, fechaLimite }))
}

/** The customer brings old parts, all that he owes or some of them, and gets his deposit back. */
export const recibirCasco = deUnoEnUno(
  async (
    visto: MovimientoCasco,
    { cantidad, porPieza, forma, condicion, notas }: CascoTraido,
    permiso: PermisoCascos,
  ): Promise<void> => {
    await listasLeidas()
    const lista = obtenerCascos()
    const casco = actual(visto, 'pendiente_devolver')
    const quedan = casco.cantidad - cantidad
    if (!(cantidad > 0 && quedan >= 0))
      throw new ErrorExplicado(`Debe ${casco.cantidad}: no puede traer más.`)
    const deposito = redondear2((casco.importeDeposito * cantidad) / casco.cantidad)
    const importe = redondear2(porPieza * cantidad)
    if (!(importe >= 0 && importe <= deposito + 0.005 * cantidad))
      throw new ErrorExplicado('El reembolso no puede exceder el depósito cobrado.')
    if (importe > 0 && !casco.idVenta && permiso.clave !== claveParaDevolver(casco))
      throw new ErrorExplicado(
        'Ese depósito no está en ninguna venta: devolverlo necesita permiso para cancelar ventas.',
      )
    const nota = await notaVigente(casco.idVenta)
    const sinPagar = nota && importe > porDevolver(nota) + 0.005 ? nota : undefined
    if (sinPagar && forma !== 'saldo_favor')
      throw new ErrorExplicado(`${sinPagar.folio} aún no se paga: devuélvelo como saldo a favor.`)
    const idReembolso = importe > 0 ? nuevoUuid() : ''
    const paso = uuidTras(casco.paso)
    const recibido: MovimientoCasco = {
      ...casco,
      paso,
      // The others are still owed.
      idUuid: quedan > 0 ? nuevoUuid() : casco.idUuid,
      tipo: 'recibido_cliente',
      cantidad,
      importeDeposito: deposito,
      importeReembolsado: Math.min(importe, deposito),
      formaReembolso: forma,
      estadoCascoRecibido: condicion,
      notas: notas.trim() || casco.notas,
      idReembolso,
    }
    const resto = {
      ...casco,
      paso,
      cantidad: quedan,
      importeDeposito: redondear2(casco.importeDeposito - deposito),
    }
    await guardar(casco, 'Casco recibido', [
      ...(quedan > 0
        ? [lista.cambio(resto, casco), lista.cambio(recibido)]
        : [lista.cambio(recibido, casco)]),
      idReembolso ? devolver(idReembolso, recibido, sinPagar) : undefined,
    ])
  },
)

/** It was a slip, or the sale is to be cancelled: he owes the old part again, and the shop has his deposit. */
export const deshacerRecepcion = deUnoEnUno(
  async (visto: MovimientoCasco, permiso: PermisoCascos): Promise<void> => {
    const casco = actual(visto, 'recibido_cliente', 'enviado_reconstruccion')
    const { importeReembolsado: monto, formaReembolso: forma, idReembolso, nombrePieza } = casco
    const enNota = buscar('ListaVentas').abono(idReembolso)
    if (!enNota && forma === 'saldo_favor' && monto > (clienteDe(casco)?.saldoFavor ?? 0) + 0.005)
      throw new ErrorExplicado('El cliente ya usó ese saldo a favor.')
    const concepto = `Depósito de vuelta en caja: casco de ${nombrePieza}`
    const pendiente = {
      ...casco,
      paso: uuidTras(casco.paso),
      tipo: 'pendiente_devolver' as const,
      importeReembolsado: 0,
      formaReembolso: '',
      estadoCascoRecibido: '',
      idReembolso: '',
    }
    await guardar(casco, 'Recepción deshecha', [
      obtenerCascos().cambio(pendiente, casco),
      monto > 0 && forma && forma !== 'saldo_favor'
        ? mover(nuevoUuid(), casco, 'entrada', concepto)
        : undefined,
      enNota && alAnular([enNota.abono], enNota.folioVenta, permiso),
      !enNota && idReembolso && forma === 'saldo_favor'
        ? { ...SIN_DINERO, filas: [quitarSaldoFavor(idReembolso)] }
        : undefined,
    ])
  },
)

export async function enviarAReconstruir(visto: MovimientoCasco, _permiso: PermisoCascos): Promise<void> {
  const casco = actual(visto, 'recibido_cliente')
  await obtenerCascos().cambiarUnaVez(casco, 'tipo', {
    tipo: 'enviado_reconstruccion',
    paso: uuidTras(casco.paso),
  })
}
