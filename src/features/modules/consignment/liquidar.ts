import type { Permiso } from '#business/consent/pedirPermiso'
import { columnasDeCaja } from '#business/drawer/cajaDeCobro'
import { moverCaja } from '#business/drawer/moverCaja'
import {
  type Consignacion,
  type FORMAS,
  obtenerConsignaciones,
  productorDe,
} from '#business/goods/ListaConsignaciones'
import { uuidDeNombre } from '#data/database/ids'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { type CuentaConsignacion, cuentaDe } from './cuentaDe'

/**
 * The producer gets his part, once, or pays what he owes where less was sold than his expenses came to: what is sold of his
 * goods from now on belongs to the next consignment.
 */
export const liquidar = deUnoEnUno(
  async (
    vista: Consignacion,
    forma: keyof typeof FORMAS,
    cuenta: CuentaConsignacion,
    _permiso: Permiso<'acc.deudas.mutar'>,
  ): Promise<Consignacion> => {
    const lista = obtenerConsignaciones()
    const actual = lista.porUuid(vista.idUuid)
    if (!actual) throw new ErrorExplicado('Consignación no encontrada')
    if (actual.estado !== 'abierta') throw new ErrorExplicado('Solo se liquida una consignación abierta')
    const ahora = await cuentaDe(actual)
    if (ahora.neto !== cuenta.neto)
      throw new ErrorExplicado('Se vendió algo más mientras tanto: revisa el neto otra vez.')
    const { neto, lotes } = ahora
    const { origen_equipo_id: caja = '' } = columnasDeCaja()
    return lista.guardar(
      { ...actual, estado: 'liquidada', liquidada: new Date(), forma, caja, lotes },
      actual,
      neto !== 0 &&
        forma === 'efectivo' &&
        // Two tills that pay him are one payment.
        moverCaja(uuidDeNombre(`consignacion:${actual.idUuid}`), {
          tipo: neto > 0 ? 'salida' : 'entrada',
          monto: Math.abs(neto),
          concepto: `Consignación ${actual.folio} · ${productorDe(actual)}`,
          categoria: 'Consignación',
          id_registro: actual.idUuid,
        }),
    )
  },
)
