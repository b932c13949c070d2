/** Payments on a customer's tape, for whoever collects his notes. */
import type { Permiso } from '#business/consent/pedirPermiso'
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import type { AbonoCobrado, AbonoVenta } from '#business/document/AbonoVenta'
import { type DetalleVenta, leerDocumentoVenta, type ResumenVenta } from '#business/document/DocumentoVenta'
import { uuidDeNombre } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import type { ParteOperacion } from '#data/records/Registros'
import { entregarComprobanteAbono } from '#features/documents/puertas'
import { conSuDescuento, parteAjuste } from '#features/sales/changes/puertas'
import { debidaDesde } from '#features/sales/debidaDesde'
import { enFacturas, sinAbonos } from './tape/facturasPorPagar'
import { abonoDeRenglon, leerRenglones, OTROS, SALDO_ANTERIOR } from './tape/RenglonCinta'
import { parteQuitar, parteRenglon } from './tape/renglones'
import { idEnCinta, TRASPASO } from './traspaso'

interface PagoCinta {
  readonly monto: number
  /** Empty for a discount, which brings no money. */
  readonly metodoPago: string
  readonly concepto?: string
  /** The same press again makes the same payments. */
  readonly uuid: string
  /** Of what was paid with it, too. */
  readonly fecha?: Date
}

/** Of a payment that was more than his new charges: the line with which the rest paid his old balance. */
export const idDeResto = (uuidAbono: string): string => uuidDeNombre(`${uuidAbono}:anterior`)

/** What pays so much of what he owes beside his notes, subgroup by subgroup. */
export async function prepararPagoCinta(
  cliente: Cliente,
  { monto, metodoPago, uuid, concepto = 'Liquidación', fecha = new Date() }: PagoCinta,
  permiso?: Permiso<'acc.ventas.ajustar_saldo'>,
): Promise<{ partes: ParteOperacion[]; movimientos: AbonoCobrado[] }> {
  const totales = new Map<string, number>()
  // What was put away is paid, though perhaps from another subgroup.
  const idDePago = (i: number) => uuidDeNombre(`${uuid}:cinta:${i}`)
  const todos = await leerRenglones(cliente)
  const grupos = new Set(todos.map(({ grupo }) => grupo))
  const escritos = sinAbonos(
    todos,
    [SALDO_ANTERIOR, ...grupos].map((_, i) => idDePago(i)),
  )
  for (const { grupo, monto, guardado } of escritos)
    if (!guardado) totales.set(grupo, redondear2((totales.get(grupo) ?? 0) + monto))
  let queda = redondear2(monto)
  const pagos = [...totales].flatMap(([grupo, debe]): [string, number][] => {
    const pago = Math.min(queda, debe)
    if (pago <= 0.009) return []
    queda = redondear2(queda - pago)
    return [[grupo, redondear2(pago)]]
  })
  if (queda > 0.009) pagos.push([SALDO_ANTERIOR, queda])
  const renglones = []
  for (const [i, [grupo, pago]] of pagos.entries())
    renglones.push(
      ...(await enFacturas(escritos, {
        id: idDePago(i),
        monto: -pago,
        concepto,
        texto: `-${pago} ${concepto}`,
        grupo,
        metodoPago,
        fecha,
      })),
    )
  return {
    partes: renglones.map(renglon => parteRenglon(cliente, renglon, permiso)),
    movimientos: renglones.map(renglon => ({
      idUuid: renglon.id,
      uuidVenta: '',
      folioVenta: `Cinta · ${renglon.grupo}`,
      idCliente: cliente.idCliente,
      nombreCliente: nombreVisible(cliente),
      abono: abonoDeRenglon(renglon),
    })),
  }
}

/** What takes these payments (UUID) off his tape, with others that were made in the same moment: all of them, or it fails. */
export async function quitarPagosCinta(
  cliente: Pick<Cliente, 'idUuid'>,
  ids: readonly string[],
  permiso: Permiso<'acc.ventas.eliminar_abono'>,
  opciones?: Parameters<typeof parteQuitar>[2],
): Promise<ParteOperacion[]> {
  const suyos = (await leerRenglones(cliente)).filter(({ id }) => ids.includes(id))
  if (suyos.length < ids.length)
    throw new ErrorExplicado('Una parte ya no está en su cinta. Revisa sus abonos otra vez.')
  return Promise.all(suyos.map(renglon => parteQuitar(renglon, permiso, opciones)))
}

/**
 * Moves what is left of a note onto the tape: it is settled by an adjustment (`ajuste`, its UUID), and stands as a line that
 * goes away with that adjustment. What he owes stays the same.
 */
export function pasarACinta(
  cliente: Cliente,
  nota: ResumenVenta,
  ajuste: string,
  grupo = OTROS,
  /** Where something that he has paid too much stands there already, and pays it. */
  metodoPago?: string,
): ParteOperacion[] {
  const { saldoPendiente: monto, folio } = nota
  const concepto = `venta #${folio}`
  return [
    parteAjuste(nota, { monto, sube: false, motivo: TRASPASO, metodoPago, uuid: ajuste }),
    parteRenglon(cliente, {
      id: idEnCinta(ajuste),
      monto,
      concepto,
      texto: `${monto} ${concepto}`,
      grupo,
      deNota: nota,
      debidaDesde: debidaDesde(nota),
    }),
  ]
}

type Comprador = Pick<Cliente, 'idCliente' | 'nombreCliente'> & Partial<Pick<Cliente, 'aliasCliente'>>

/** What the receipt of a payment that belongs to no sale tells: the discount that came with it, too. */
export function reciboDeCinta(cliente: Comprador, abono: AbonoVenta): [DetalleVenta, AbonoVenta] {
  const abonos = conSuDescuento(abono)
  const [, { montoDescuento } = abono] = abonos
  const cinta = leerDocumentoVenta({
    folio: 'CINTA',
    tipoDocumento: 'CINTA',
    estadoDocumento: 'CERRADA',
    formaPago: 'CREDITO',
    idCliente: cliente.idCliente,
    nombreCliente: cliente.aliasCliente?.trim() || cliente.nombreCliente,
    descripcion: 'Cinta CxC',
  })
  return [
    { ...cinta, abonos },
    { ...abono, montoDescuento },
  ]
}

export const comprobanteDeCinta = (
  cliente: Comprador,
  abono: AbonoVenta,
  forma: 'abrir' | 'compartir' = 'abrir',
): Promise<void> => entregarComprobanteAbono(...reciboDeCinta(cliente, abono), forma)
