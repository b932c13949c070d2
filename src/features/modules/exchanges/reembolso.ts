import { dineroDe } from '#business/document/AbonoVenta'
import { cobradoEn, type FormaCobro, formaDeCobro, pagadoConSaldo } from '#business/document/cobros'
import { type DetalleVenta, seDebe } from '#business/document/DocumentoVenta'
import { idDeRegreso } from '#business/drawer/anticipos'
import { idDeCobro } from '#business/drawer/cobroSinVenta'
import { exigirBase } from '#data/database/BaseLocal'
import { leerCantidad, leerJson, leerObjeto, redondear2 } from '#data/database/valores'
import { porDevolver } from '#features/sales/changes/puertas'
import { type Cambio, obtenerCambios } from './ListaCambios'

/** Money by the form in which it was paid, or goes back. */
export type PorForma = Readonly<Record<FormaCobro, number>>

const SIN_DINERO: PorForma = { EFECTIVO: 0, TARJETA: 0, TRANSFERENCIA: 0 }

/** What moved for these records and not by a sale, by the UUIDs of its movements. */
async function movidoPor(uuids: readonly string[]): Promise<PorForma> {
  const filas = await exigirBase().consultar<{ json: string }>(
    `WITH suyos AS (SELECT value id FROM json_each(?))
     SELECT payloadJson json FROM caja_mov_local WHERE uuid IN suyos
     UNION ALL SELECT json FROM sync_hecho WHERE tabla = 'movimientos_caja' AND borradoEn IS NULL
       AND id IN suyos AND id NOT IN (SELECT uuid FROM caja_mov_local WHERE uuid IN suyos)`,
    [JSON.stringify(uuids)],
  )
  return filas.reduce((suma, { json }) => {
    const { tipo, monto, tarjeta, transferencia } = leerObjeto(leerJson(json))
    return {
      EFECTIVO: suma.EFECTIVO + (tipo === 'salida' ? -1 : 1) * leerCantidad(monto),
      TARJETA: suma.TARJETA + leerCantidad(tarjeta),
      TRANSFERENCIA: suma.TRANSFERENCIA + leerCantidad(transferencia),
    }
  }, SIN_DINERO)
}

/** What he has paid of a ticket in each form, before, with and after it, less what he got back for it in that form. */
export async function pagadoPor(venta: DetalleVenta): Promise<PorForma> {
  const cambios = obtenerCambios().por('venta', venta.idUuid)
  const aparte = await movidoPor([
    ...(venta.encargo ? [idDeCobro(venta.encargo.id)] : []),
    ...cambios.flatMap(({ idUuid }) => [idDeCobro(idUuid), idDeRegreso(idUuid)]),
  ])
  const en = (forma: FormaCobro) =>
    redondear2(
      venta.abonos
        .filter(({ metodoPago }) => formaDeCobro(metodoPago) === forma)
        .reduce((suma, abono) => suma + dineroDe(abono), cobradoEn(venta, forma) + aparte[forma]),
    )
  return { EFECTIVO: en('EFECTIVO'), TARJETA: en('TARJETA'), TRANSFERENCIA: en('TRANSFERENCIA') }
}

/** Of what no card has paid. Where two tills have given back too much cash, nobody has paid by transfer for that. */
const elResto = ({ EFECTIVO, TRANSFERENCIA }: PorForma) =>
  TRANSFERENCIA > Math.max(0, EFECTIVO) ? 'TRANSFERENCIA' : 'EFECTIVO'

/**
 * So much goes back the way it came: what a card has paid never lay in the drawer, and what his balance paid, or he hasn't paid at
 * all, brought no money. Nor does anybody expect money who still owes for the rest.
 */
export function formaDeReembolso(venta: DetalleVenta, pagado: PorForma, monto: number): Cambio['forma'] {
  const { EFECTIVO, TARJETA, TRANSFERENCIA } = pagado
  const sinDinero = monto > EFECTIVO + TARJETA + TRANSFERENCIA + 0.009
  if (venta.idCliente && (sinDinero || seDebe(venta) || pagadoConSaldo(venta) > venta.total / 2))
    return 'abono_cuenta_taller'
  const mayor = Math.max(EFECTIVO, TARJETA, TRANSFERENCIA)
  // Where no form has paid that much alone, his card gets its part of it.
  if (TARJETA > 0 && (TARJETA === mayor || monto > mayor + 0.009)) return 'tarjeta'
  return elResto(pagado) === 'TRANSFERENCIA' ? 'transferencia' : 'efectivo'
}

/** A card gets back no more than it has paid; the rest he gets as he has paid most of that. */
export function repartirReembolso(forma: Cambio['forma'], monto: number, pagado?: PorForma): PorForma {
  if (forma === 'abono_cuenta_taller') return SIN_DINERO
  if (forma !== 'tarjeta' || !pagado) return { ...SIN_DINERO, [formaDeCobro(forma)]: monto }
  const TARJETA = Math.min(monto, Math.max(0, pagado.TARJETA))
  return { ...SIN_DINERO, TARJETA, [elResto(pagado)]: redondear2(monto - TARJETA) }
}

/** "$300.00 a su tarjeta y $200.00 en efectivo". */
export const textoDevuelto = ({ devuelto }: Pick<Cambio, 'devuelto'>): string =>
  porDevolver(como => devuelto.find(({ forma }) => forma === como)?.monto ?? 0)
