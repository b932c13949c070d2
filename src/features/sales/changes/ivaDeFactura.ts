import { type AbonoVenta, estaAnulado } from '#business/document/AbonoVenta'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { anotarEntradaDevuelta, uuidDevuelto } from '#business/drawer/anotarEnCaja'
import type { CajaDeCobro } from '#business/drawer/cajaDeCobro'
import { exigirBase } from '#data/database/BaseLocal'
import { uuidDeNombre } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { leerCantidad, leerJson, leerObjeto, leerTexto, redondear2 } from '#data/database/valores'
import type { Cambios } from '#data/sync/Cambios'
import type { CambioFila } from '#data/sync/filasPendientes'
import { buscar } from '#registry'
import { fechaConHora } from '#ui/text/formato'
import { anularGuardado } from './anularAbono'

/** The VAT that an invoice put on top of its sale, be it owed or paid: one for each invoice. */
export const uuidDelIva = (folioFiscal: string): string => uuidDeNombre(`iva_factura:${folioFiscal}`)

/** Where it is owed. */
export function ivaDebido({ uuidCfdi }: Pick<ResumenVenta, 'uuidCfdi'>): AbonoVenta | undefined {
  const abono = uuidCfdi.trim() && buscar('ListaVentas').abono(uuidDelIva(uuidCfdi))?.abono
  return abono && !estaAnulado(abono) ? abono : undefined
}

/** It is owed no longer. Said twice, by two devices, it is so once. */
export const perdonarIva = ({ idUuid }: AbonoVenta, constancia = 'Se canceló su factura') => {
  const anulacion = `${fechaConHora(new Date())} · ${constancia}`
  return {
    enEquipo: (tx: Cambios) => anularGuardado(tx, idUuid, anulacion),
    filas: [{ tabla: 'abonos', id: idUuid, campos: { borrado_en: isoUtc(), anulacion } }],
  }
}

/** It was paid, and lies in a drawer. */
export interface IvaCobrado extends CajaDeCobro {
  readonly uuid: string
  readonly monto: number
}

/** What was paid of it and hasn't been given back, and where: in this drawer, or in that of another till. */
export async function ivaCobrado({
  idUuid,
  uuidCfdi,
}: Pick<ResumenVenta, 'idUuid' | 'uuidCfdi'>): Promise<IvaCobrado | undefined> {
  if (!uuidCfdi.trim()) return undefined
  const uuid = uuidDelIva(uuidCfdi)
  const [aqui, nube] = await Promise.all([
    exigirBase().consultar('SELECT payloadJson FROM caja_mov_local WHERE uuid IN (?, ?)', [
      uuid,
      uuidDevuelto(uuid),
    ]),
    exigirBase().consultar(
      "SELECT json -> '$.iva_cobrado' cobrado FROM sync_hecho WHERE tabla = 'ventas' AND id = ?",
      [idUuid],
    ),
  ])
  const enCaja = aqui.reduce(
    (suma, { payloadJson }) => suma + leerCantidad(leerObjeto(leerJson(payloadJson)).monto),
    0,
  )
  const dicho = leerObjeto(leerJson(nube[0]?.cobrado))
  const monto = redondear2(dicho.uuid === uuid ? leerCantidad(dicho.monto) : enCaja)
  if (!(monto > 0)) return undefined
  return {
    uuid,
    monto,
    guardadaAqui: enCaja > 0,
    origenEquipoId: leerTexto(dicho.origen_equipo_id),
    origenNombre: leerTexto(dicho.origen_nombre),
  }
}

/** It goes back, out of this drawer or of the one that it went into: for the operation that changes the sale's row. */
export function alDevolverIva({ uuid, monto, ...cobro }: IvaCobrado, folio: string, otraCaja: boolean) {
  const concepto = `Devuelto: IVA de ${folio}`
  const alla = otraCaja && !cobro.guardadaAqui && cobro.origenEquipoId
  return {
    enEquipo(tx: Cambios) {
      if (!alla) anotarEntradaDevuelta(tx, { uuid, monto, concepto })
    },
    campos: {
      // Nothing is left of it, which every device must know.
      iva_cobrado: { uuid, monto: 0 },
      ...(alla && { devuelve_iva: { equipo: alla, uuid, monto, concepto } }),
    } satisfies CambioFila['campos'],
  }
}
