import { type AbonoCobrado, type AbonoVenta, leerAbonoVenta } from '#business/document/AbonoVenta'
import { asignarNumero, buscarLocalId, uuidONulo } from '#data/database/ids'
import {
  leerCantidad,
  leerEnteroFlexible,
  leerFechaFlexible,
  leerJson,
  leerObjeto,
  leerRealFlexible,
  leerTexto,
  textoONulo,
} from '#data/database/valores'
import type { FilaSql } from '#platform/BaseSqlite'

type Json = Record<string, unknown>

/** The discount that was given with a payment: always the same, and right after it in order. */
export const idDescuento = (uuidAbono: string): string => {
  const siguiente = (Number.parseInt(uuidAbono.slice(24), 16) + 1) % 2 ** 48
  return uuidAbono.slice(0, 24) + siguiente.toString(16).padStart(12, '0')
}

const tipos: Record<string, string> = { 'venta.liquidar': 'LIQUIDACION', 'venta.ajustar_saldo': 'AJUSTE' }

/** The document of a row of `abono_local`, see `documentoLocal`. */
export function cargaAbono({ abono, ...venta }: AbonoCobrado): Json {
  return { ...venta, idVenta: abono.idVenta, body: { ...abono, fechaAbono: abono.fechaAbono?.toISOString() } }
}

/** A payment made here. An adjustment that raises the balance has its amount as `montoAbono`, any other as discount. */
export function abonoDesdeFilaLocal(fila: FilaSql): AbonoCobrado {
  // An unreadable one is still a payment of that day.
  const documento = leerObjeto(leerJson(fila.payloadJson))
  const cuerpo = 'body' in documento ? leerObjeto(documento.body) : documento
  const idUuid = leerTexto(fila.uuid)
  const idVenta = leerEnteroFlexible(documento.idVenta ?? cuerpo.idVenta) ?? 0
  const ajuste = leerCantidad(cuerpo.montoAjuste)
  const sube = leerTexto(cuerpo.sentido).trim().toUpperCase() === 'INCREMENTO'
  const abono = leerAbonoVenta(cuerpo)
  return {
    idUuid,
    abono: {
      ...abono,
      idVentaAbono: asignarNumero('abono', idUuid),
      idUuid,
      idVenta,
      montoAbono: leerCantidad(
        cuerpo.montoAbono ?? cuerpo.montoEfectivo ?? cuerpo.monto ?? (sube ? ajuste : 0),
      ),
      montoDescuento: leerCantidad(cuerpo.montoDescuento ?? (sube ? 0 : ajuste)),
      metodoPago: leerTexto(cuerpo.metodoPago ?? 'EFECTIVO'),
      tipoMovimiento: leerTexto(cuerpo.tipoMovimiento ?? tipos[leerTexto(fila.tipo)] ?? 'ABONO'),
      fechaAbono: abono.fechaAbono ?? leerFechaFlexible(fila.createdAt),
    },
    uuidVenta: uuidONulo(documento.uuidVenta) ?? buscarLocalId('venta', idVenta) ?? '',
    folioVenta: leerTexto(documento.folioVenta ?? documento.folio),
    idCliente: leerEnteroFlexible(documento.idCliente ?? cuerpo.idCliente) || undefined,
    nombreCliente: leerTexto(documento.nombreCliente),
    idUsuario: leerEnteroFlexible(documento.idUsuario) || undefined,
  }
}

/** Only lines of a tape have a subgroup; of these a sale's UUID tells just on which invoice the debt stood. */
const deCinta = ({ grupo }: Json) => leerTexto(grupo).trim() !== ''

const borrada = ({ borrado_en }: Json) => Boolean(textoONulo(borrado_en))

/** What was taken back from a sale stays on its record, struck out, with who did it; of a tape `leerQuitadosDeCinta` tells. */
export const seRecuerda = (fila: Json): boolean =>
  !borrada(fila) || (Boolean(textoONulo(fila.anulacion)) && !deCinta(fila))

/** Cash has two names there, and one here. */
const metodoDeNube = (forma: string) => (/^(contado)?$/i.test(forma) ? 'EFECTIVO' : forma.toUpperCase())

/** From a row of the cloud table "abonos". */
export function abonoDesdeFila(fila: Json): AbonoVenta {
  const texto = (...claves: string[]) => claves.map(c => leerTexto(fila[c]).trim()).find(Boolean) ?? ''
  const tipo = (texto('tipo') || 'abono').toUpperCase()
  const monto = leerRealFlexible(fila.monto) ?? 0
  const sinDinero = tipo === 'DESCUENTO' || tipo === 'AJUSTE'
  // What raises a balance is an adjustment with an amount, what lowers it one with a discount.
  const ajuste = tipo === 'AJUSTE' || tipo === 'CARGO'
  return {
    ...leerAbonoVenta({
      idUuid: fila.id,
      eliminado: borrada(fila) ? 'S' : fila.eliminado,
      anulacion: fila.anulacion,
    }),
    idVentaAbono: asignarNumero('abono', texto('id')),
    idVenta: deCinta(fila) ? 0 : asignarNumero('venta', texto('id_venta')),
    tipoMovimiento: ajuste ? 'AJUSTE' : tipo,
    metodoPago: metodoDeNube(texto('forma_pago')),
    montoAbono: sinDinero ? 0 : monto,
    montoDescuento: sinDinero ? monto : 0,
    nota: ajuste ? '' : texto('nota'),
    motivoAjuste: ajuste ? texto('nota') : '',
    constancia: texto('constancia') || undefined,
    fechaAbono: leerFechaFlexible(fila.fecha_abono),
    uuidCfdiPago: texto('uuid_cfdi_pago', 'uuidCfdiPago'),
    estadoFacturaPago: texto('estado_factura_pago', 'estadoFacturaPago').toUpperCase(),
    ...(texto('origen_equipo_id') && {
      origenEquipoId: texto('origen_equipo_id'),
      origenNombre: texto('origen_nombre'),
    }),
  }
}

export function abonoCobradoDesdeFila(fila: Json): AbonoCobrado {
  const cliente = uuidONulo(fila.id_cliente)
  const venta = uuidONulo(fila.id_venta) ?? ''
  return {
    idUuid: leerTexto(fila.id).trim().toLowerCase(),
    abono: abonoDesdeFila(fila),
    uuidVenta: deCinta(fila) ? '' : venta,
    ...(deCinta(fila) && venta && { factura: venta }),
    folioVenta: leerTexto(fila.folio_venta).trim(),
    idCliente: cliente ? asignarNumero('cliente', cliente) : undefined,
    nombreCliente: leerTexto(fila.nombre_cliente).trim(),
    deNube: true,
  }
}
