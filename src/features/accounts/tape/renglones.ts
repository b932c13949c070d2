/** How lines get onto a customer's tape, are put right and leave it. */

import type { Permiso } from '#business/consent/pedirPermiso'
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { METODO_SALDO_FAVOR } from '#business/document/AbonoVenta'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { anotarAbono, anotarAbonoEliminado } from '#business/drawer/anotarEnCaja'
import { columnasDeCaja } from '#business/drawer/cajaDeCobro'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { redondear2 } from '#data/database/valores'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import { abrirEnEspejo, conLoQueHabia } from '#data/sync/espejo'
import { registrarOperacion } from '#data/sync/operaciones'
import {
  CON_COMPLEMENTO,
  complementoTimbrado,
  conSuDescuento,
  encargarDevolucion,
  textoAnulacion,
} from '#features/sales/changes/puertas'
import { buscar } from '#registry'
import { formatearDinero } from '#ui/text/formato'
import { devolverSaldoFavor } from '../saldoFavor'
import { devolverArticulo } from './articuloDeRenglon'
import { exigirLibres } from './candado'
import type { CargoCapturado } from './leerCargo'
import {
  type ArticuloRenglon,
  abonoDeRenglon,
  camposDeArticulo,
  exigirRenglon,
  ivaDe,
  type RenglonCinta,
} from './RenglonCinta'

interface Nuevo extends CargoCapturado {
  readonly grupo: string
  /** Of a payment; "" for a discount, which brings no money. */
  readonly metodoPago?: string
  /** Its identity: written a second time, it is still one line. */
  readonly id?: string
  /** UUID of the automatic charge that writes it. */
  readonly cargoAuto?: string
  /** It was written before, and taken back to be written again some day. */
  readonly deNuevo?: boolean
  /** VAT comes on top of the amount. */
  readonly conIva?: boolean
  /** The note that moves here. */
  readonly deNota?: Pick<ResumenVenta, 'idUuid' | 'folio'>
  /** When that note fell due: its debt is as old as before. */
  readonly debidaDesde?: Date
  readonly articulo?: ArticuloRenglon
  /** Of a payment: the invoiced document that it pays, see `partirPago`. */
  readonly paga?: string
  readonly orden?: number
  /** When it was paid; now where missing. */
  readonly fecha?: Date
}

/** What writes a line, for an operation that does more than that. */
export function parteRenglon(
  cliente: Cliente,
  nuevo: Nuevo & { id: string },
  permiso?: Permiso<'acc.ventas.ajustar_saldo'>,
): ParteOperacion {
  const { id, monto, concepto, texto, grupo, metodoPago = '', cargoAuto, deNota, articulo, orden } = nuevo
  const { fecha = new Date() } = nuevo
  if (monto < 0 && !metodoPago && !permiso)
    throw new ErrorExplicado('Quitar deuda sin dinero necesita permiso.')
  const tipo = monto > 0 ? 'cargo' : metodoPago ? 'abono' : 'descuento'
  const iva = nuevo.conIva && monto > 0 ? ivaDe(monto) : 0
  const fila = {
    tabla: 'abonos',
    id,
    campos: {
      id_cliente: cliente.idUuid,
      nombre_cliente: nombreVisible(cliente),
      tipo,
      ...(metodoPago && { forma_pago: metodoPago.toLowerCase() }),
      monto: redondear2(Math.abs(monto) + iva),
      // Charged anew, it may have had some.
      ...((iva || nuevo.deNuevo) && { iva }),
      nota: concepto,
      texto_captura: texto,
      grupo,
      ...(nuevo.paga && { id_venta: nuevo.paga }),
      ...(permiso && { constancia: permiso.constancia }),
      ...(cargoAuto && { id_cargo_auto: cargoAuto }),
      ...(nuevo.deNuevo && { borrado_en: null, anulacion: null, deshecho: null }),
      ...(deNota && { folio_origen: deNota.folio, id_origen: deNota.idUuid }),
      ...(nuevo.debidaDesde && { debida_desde: isoUtc(nuevo.debidaDesde) }),
      ...(articulo && camposDeArticulo(articulo)),
      ...(orden !== undefined && { orden }),
      ...(metodoPago && columnasDeCaja()),
      fecha_abono: isoUtc(fecha),
    },
    // Another till may put it right before this one hears that the cloud has it, or may have charged the same by itself. A note that two
    // tills have moved here is as large as what settled it: of both rows the last word holds.
    ...(!nuevo.deNuevo && !deNota && { nueva: true as const }),
  }
  return {
    enEquipo(tx) {
      abrirEnEspejo(tx, [fila])
      if (metodoPago)
        anotarAbono(tx, {
          idUuid: id,
          abono: abonoDeRenglon({ id, monto, metodoPago, concepto, fecha }),
          uuidVenta: '',
          folioVenta: `Cinta ${nombreVisible(cliente)}`,
          nombreCliente: nombreVisible(cliente),
        })
    },
    filas: [fila],
  }
}

/**
 * Writes a line. A payment enters the drawer of this till; what takes a debt away without money needs somebody's consent.
 * `ademas` belongs to it, as the goods that leave the stock.
 */
export const agregarRenglon = deUnoEnUno(
  async (
    cliente: Cliente,
    { id = nuevoUuid(), ...nuevo }: Nuevo,
    permiso?: Permiso<'acc.ventas.ajustar_saldo'>,
    ademas: readonly ParteOperacion[] = [],
  ): Promise<void> => {
    const { monto, metodoPago } = nuevo
    const [escrito] = await exigirBase().consultar('SELECT 1 FROM libro WHERE id = ?', [id])
    if (escrito) return
    await buscar('ListaClientes').carga
    const debe = Math.max(0, buscar('ListaClientes').cuentaDe(cliente))
    // Another till may have been paid while somebody was asked how he pays here.
    if (metodoPago && -monto > debe + 0.005)
      throw new ErrorExplicado(`${nombreVisible(cliente)} sólo debe ${formatearDinero(debe)}.`)
    await registrarOperacion({
      tipo: monto > 0 ? 'cliente.cargo' : 'venta.abono',
      uuid: id,
      registro: id,
      descripcion: `${monto > 0 ? 'Cargo' : 'Abono'} ${formatearDinero(Math.abs(monto))} · ${nombreVisible(cliente)}`,
      ...unirPartes([parteRenglon(cliente, { ...nuevo, id }, permiso), ...ademas]),
    })
  },
)

const SALDO = 'Ese dinero ya está en su saldo a favor.'

/** Puts a charge right. Money that came in is taken back and typed anew instead. */
export const corregirRenglon = deUnoEnUno(
  async (
    visto: RenglonCinta,
    { monto, concepto, texto }: CargoCapturado,
    _permiso: Permiso<'acc.ventas.ajustar_saldo'> | 'no baja',
  ): Promise<void> => {
    const renglon = await exigirRenglon(visto)
    const { id, enSaldo, iva } = renglon
    if (enSaldo) throw new ErrorExplicado(SALDO)
    await exigirLibres([renglon])
    if (!(monto > 0))
      throw new ErrorExplicado('Un cargo no puede volverse abono: bórralo y captura el abono.')
    // The ledger reads from the kind of a row whether its amount is owed or paid.
    const ivaNuevo = iva ? ivaDe(monto) : 0
    const campos = {
      tipo: 'cargo',
      monto: redondear2(monto + ivaNuevo),
      iva: ivaNuevo,
      nota: concepto,
      texto_captura: texto,
    }
    await registrarOperacion({
      tipo: 'cliente.cargo',
      registro: id,
      descripcion: `Corregir cargo ${formatearDinero(monto)}`,
      filas: await conLoQueHabia(exigirBase(), [{ tabla: 'abonos', id, campos }]),
    })
  },
)

/** What takes a line away, for an operation that does more than that. */
export async function parteQuitar(
  visto: RenglonCinta,
  permiso: Permiso<'acc.ventas.ajustar_saldo'> | Permiso<'acc.ventas.eliminar_abono'>,
  { devuelveOtraCaja = false } = {},
): Promise<ParteOperacion> {
  const renglon = await exigirRenglon(visto)
  const { id, monto, metodoPago, enSaldo } = renglon
  if (enSaldo) throw new ErrorExplicado(SALDO)
  // Unread, it knows neither the invoice of that payment nor the discount that came with it.
  await buscar('ListaVentas').carga
  const cobrado = renglon.paga && buscar('ListaVentas').abono(id)
  if (cobrado && complementoTimbrado(cobrado.abono)) throw new ErrorExplicado(CON_COMPLEMENTO)
  await exigirLibres([renglon])
  // What he needn't have paid then goes with what he paid.
  const [, descuento] = metodoPago ? conSuDescuento(abonoDeRenglon(renglon)) : []
  const borrado = { borrado_en: isoUtc(), anulacion: textoAnulacion(permiso) }
  return unirPartes([
    {
      enEquipo(tx) {
        if (metodoPago && !devuelveOtraCaja) anotarAbonoEliminado(tx, abonoDeRenglon(renglon), 'la cinta')
      },
      filas: [
        {
          tabla: 'abonos',
          id,
          campos: {
            ...borrado,
            ...(renglon.deNota && { perdonado: monto }),
            ...(devuelveOtraCaja && encargarDevolucion(renglon)),
          },
        },
        ...(descuento ? [{ tabla: 'abonos', id: descuento.idUuid, campos: borrado }] : []),
        ...(metodoPago === METODO_SALDO_FAVOR ? [devolverSaldoFavor(id)] : []),
      ],
    },
    ...(await devolverArticulo(renglon)),
  ])
}

/**
 * Takes a line away: a charge is no longer owed, a payment is owed again and its money given back, goods are in stock again. What
 * a note had sold stays sold, unpaid: `perdonado` tells it to the statement.
 */
export const quitarRenglon = deUnoEnUno(
  async (
    visto: RenglonCinta,
    permiso: Parameters<typeof parteQuitar>[1],
    /** The money comes out of the drawer that it went into, at another till. */
    opciones: Parameters<typeof parteQuitar>[2] = {},
  ): Promise<void> => {
    const { id, monto } = visto
    await registrarOperacion({
      tipo: monto > 0 ? 'cliente.cargo' : 'venta.abono',
      registro: id,
      descripcion: `Quitar renglón de ${formatearDinero(monto)}`,
      ...(await parteQuitar(visto, permiso, opciones)),
    })
  },
)
