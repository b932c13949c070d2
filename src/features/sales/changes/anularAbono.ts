import type { Permiso } from '#business/consent/pedirPermiso'
import { type AbonoVenta, deSaldoFavor, estaAnulado } from '#business/document/AbonoVenta'
import { anotarAbonoEliminado } from '#business/drawer/anotarEnCaja'
import { isoLocal, isoUtc } from '#data/database/tiempo'
import { leerFechaFlexible } from '#data/database/valores'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import type { Cambios } from '#data/sync/Cambios'
import type { CambioFila } from '#data/sync/filasPendientes'
import { registrarOperacion } from '#data/sync/operaciones'
import { devolverSaldoFavor } from '#features/accounts/saldoFavor'
import { esTraspaso, idEnCinta } from '#features/accounts/traspaso'
import { buscarOpcional } from '#registry'
import { fechaConHora, formatearDinero } from '#ui/text/formato'
import { idDescuento } from '../filasAbono'
import { encargarDevolucion } from './cajaQueDevuelve'

export const CON_COMPLEMENTO =
  'No se puede eliminar: el complemento de pago ya está timbrado. Cancélalo primero.'

export const complementoTimbrado = ({ estadoFacturaPago, uuidCfdiPago }: AbonoVenta): boolean =>
  estadoFacturaPago.trim().toUpperCase() === 'TIMBRADA' && uuidCfdiPago.trim() !== ''

/** Changes a payment that this device keeps. */
export function cambiarGuardado(tx: Cambios, idUuid: string, cambio: Partial<AbonoVenta>): void {
  const campos = JSON.stringify(cambio)
  tx.actualizarCon(
    'abono_local',
    `UPDATE abono_local SET updatedAt = ?, payloadJson = json_patch(payloadJson,
       iif(json_type(payloadJson, '$.body') IS NULL, ?, json_object('body', json(?))))
     WHERE uuid = ? AND json_valid(payloadJson)`,
    [isoLocal(), campos, campos, idUuid],
  )
}

/** Strikes out a payment that this device keeps; `filasAnuladas` does it for everybody. */
export const anularGuardado = (tx: Cambios, idUuid: string, anulacion?: string): void =>
  cambiarGuardado(tx, idUuid, { eliminado: 'S', anulacion })

const filasAnuladas = (abono: AbonoVenta, anulacion: string, devuelve = {}): CambioFila[] => [
  { tabla: 'abonos', id: abono.idUuid, campos: { borrado_en: isoUtc(), anulacion, ...devuelve } },
  ...(deSaldoFavor(abono) ? [devolverSaldoFavor(abono.idUuid)] : []),
  // It stands on the customer's tape: owed there and here, it would be owed twice.
  ...(esTraspaso(abono)
    ? [{ tabla: 'abonos', id: idEnCinta(abono.idUuid), campos: { borrado_en: isoUtc() } }]
    : []),
]

type Autorizado = Pick<Permiso, 'fecha' | 'constancia'>

/** When it was taken back, and who agreed: on the record for good. */
export const textoAnulacion = ({ fecha, constancia }: Autorizado): string =>
  `${fechaConHora(leerFechaFlexible(fecha))} · ${constancia}`

/**
 * What takes these payments of a sale back: they are owed again, the record says who agreed, and what lay in a drawer is given
 * back out of this one.
 */
export function alAnular(
  abonos: readonly AbonoVenta[],
  folio: string,
  permiso: Autorizado,
  /** `enCaja` is false where another drawer gives it back; `devuelve` tells that one to. */
  { enCaja = true, devuelve = {} } = {},
) {
  const anulacion = textoAnulacion(permiso)
  return {
    enEquipo(tx: Cambios) {
      for (const abono of abonos) {
        anularGuardado(tx, abono.idUuid, anulacion)
        if (enCaja) anotarAbonoEliminado(tx, abono, folio)
      }
    },
    filas: abonos.flatMap(abono => filasAnuladas(abono, anulacion, devuelve)),
  }
}

/** Whoever paid got a discount in the same moment: both are taken back together. */
export function conSuDescuento(abono: AbonoVenta): readonly AbonoVenta[] {
  const descuento = buscarOpcional('ListaVentas')?.abono(idDescuento(abono.idUuid))?.abono
  return descuento && estaAnulado(descuento) === estaAnulado(abono) ? [abono, descuento] : [abono]
}

/** Takes a payment back: what it had paid is owed again. */
export const anularAbono = deUnoEnUno(
  async (
    abono: AbonoVenta,
    permiso: Permiso<'acc.ventas.eliminar_abono'>,
    /** The money comes out of the drawer that it went into, at another till. */
    { devuelveOtraCaja = false } = {},
  ): Promise<void> => {
    if (complementoTimbrado(abono)) throw new ErrorExplicado(CON_COMPLEMENTO)
    const ventas = buscarOpcional('ListaVentas')
    // Unread, it knows neither the discount that came with it nor who has given that money back.
    await ventas?.carga
    const actual = ventas?.abono(abono.idUuid)?.abono
    // Whoever gave that money back is told, and keeps his.
    if (actual && estaAnulado(actual)) throw new ErrorExplicado('Ese abono ya se había eliminado.')
    const folio = ventas?.porNumero(abono.idVenta)?.folio ?? ''
    const { enEquipo, filas } = alAnular(conSuDescuento(abono), folio, permiso, {
      enCaja: !devuelveOtraCaja,
      devuelve: devuelveOtraCaja ? encargarDevolucion(abono) : {},
    })
    await registrarOperacion({
      tipo: 'venta.abono',
      descripcion: `Eliminar abono ${formatearDinero(abono.montoAbono + abono.montoDescuento)}`,
      registro: abono.idUuid,
      enEquipo,
      filas,
    })
  },
)
