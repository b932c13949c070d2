import {
  type AbonoVenta,
  abonosEnOrden,
  dineroDe,
  efectoEnSaldo,
  estaAnulado,
} from '#business/document/AbonoVenta'
import { estaCancelada, fiado, type ResumenVenta } from '#business/document/DocumentoVenta'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { esCancelada, perdonado } from '#data/database/indices'
import { isoUtc } from '#data/database/tiempo'
import { leerFechaFlexible, leerJson, leerObjeto, leerTexto, textoONulo } from '#data/database/valores'
import type { Cambios } from '#data/sync/Cambios'
import type { CambioFila } from '#data/sync/filasPendientes'
import { registrarOperacion } from '#data/sync/operaciones'
import { esTraspaso } from '#features/accounts/traspaso'
import { buscar, buscarOpcional } from '#registry'
import { abonoDesdeFila } from '../filasAbono'
import { alAnular } from './anularAbono'

/**
 * Before the UUID of each sale of which one till may have taken something off that another one has cancelled. Kept until that is put
 * right: the program may be closed before.
 */
const POR_REVISAR = 'ajustes.'

/** Longer no till is without a line; a new device gets the books of years, which nobody disputes. */
const MARGEN_MS = 60 * 86_400_000
const esReciente = (fecha: unknown) => Number(leerFechaFlexible(fecha) ?? 0) > Date.now() - MARGEN_MS

export function revisarAjustes(tx: Cambios, { tabla, id, campos }: CambioFila): void {
  const venta = tabla === 'ventas' ? id : leerTexto(campos.id_venta)
  const toca =
    tabla === 'ventas'
      ? leerTexto(campos.estado).toLowerCase() === 'cancelada' && esReciente(campos.cancelada_en)
      : !textoONulo(campos.borrado_en) &&
        /^(ajuste|descuento|cargo)$/i.test(leerTexto(campos.tipo)) &&
        esReciente(campos.fecha_abono)
  // Told once more while it is being looked at, it is looked at again.
  if (venta && toca) tx.guardar('sync_estado', { clave: POR_REVISAR + venta, valor: nuevoUuid() })
}

/** What stands beside these sales without any money. */
const AJUSTES = `FROM sync_hecho INDEXED BY idx_sync_hecho_ajustado
  WHERE ${perdonado} AND borradoEn IS NULL AND coalesce(json ->> '$.grupo', '') = ''`

/** Whoever took it off puts it right: one till alone has nothing to, and a new device no say in what others did. */
const DE_AQUI = `EXISTS (SELECT 1 FROM abono_local
  WHERE uuid = sync_hecho.id AND json_valid(payloadJson) AND coalesce(payloadJson ->> '$.body.eliminado', 'N') <> 'S')`

/** Of joined notes what was taken off is owed less in the new one. */
const DE_CANCELADAS = `SELECT id, json ${AJUSTES} AND ${DE_AQUI} AND json ->> '$.id_venta' IN (
    SELECT id FROM sync_hecho WHERE tabla = 'ventas' AND id IN (SELECT value FROM json_each(?)) AND ${esCancelada}
      AND coalesce(json ->> '$.folio_union', '') = '')`

/** For a neutral one he gave something, such as an old battery. */
const CON_VARIOS = `SELECT json ->> '$.id_venta' venta ${AJUSTES}
  AND json ->> '$.id_venta' IN (SELECT value FROM json_each(?))
  GROUP BY 1 HAVING sum(${DE_AQUI}) BETWEEN 1 AND count(*) - 1 AND count(json ->> '$.neutro') = 0`

/**
 * What was taken off this note though another till had taken it off already. What he had paid by then, or pays later though he needn't,
 * is his.
 */
function quitadoDeMas(venta: ResumenVenta, abonos: readonly AbonoVenta[]): number {
  let debe = fiado(venta)
  let sinPagar = debe
  let deMas = 0
  for (const abono of abonosEnOrden(abonos)) {
    const quita = -efectoEnSaldo(abono)
    if (!esAjuste(abono)) sinPagar -= quita
    else if (quita <= sinPagar + 0.005) deMas += Math.max(0, quita - Math.max(0, debe))
    debe -= quita
  }
  return Math.min(deMas, buscar('ListaVentas').pagadoDeMas(venta))
}

const esAjuste = (abono: AbonoVenta) => !estaAnulado(abono) && !dineroDe(abono) && abono.montoDescuento > 0

/** Two tills that took off what was owed on a note: without one of them it is settled, too, and he has paid nothing by it. */
function queSobran(venta: ResumenVenta): AbonoVenta[] {
  const abonos = buscar('ListaVentas')
    .abonosDe(venta)
    .map(({ abono }) => abono)
  const quedan = abonos
    .filter(esAjuste)
    .sort((uno, otro) => uno.montoDescuento - otro.montoDescuento || (uno.idUuid < otro.idUuid ? -1 : 1))
  // What stands on his tape now is owed there; of a note with other lines nobody knows any more what was owed when.
  if (venta.edicion || quedan.some(esTraspaso)) return []
  const sobran: AbonoVenta[] = []
  let deMas = quitadoDeMas(venta, abonos)
  while (deMas > 0.009 && quedan.length > 1) {
    const cabe = quedan.findLastIndex(({ montoDescuento }) => montoDescuento <= deMas + 0.005)
    const [sobra] = quedan.splice(Math.max(0, cabe), 1)
    sobran.push(sobra!)
    deMas -= sobra!.montoDescuento
  }
  return sobran
}

/**
 * Two tills without a line between them may take the same off what a customer owes, or one of them what the other one has cancelled: that
 * would be money of his that he has never paid. What he did pay stays his.
 */
export async function quitarAjustes(): Promise<void> {
  const ventas = buscarOpcional('ListaVentas')
  if (!ventas) return
  const base = exigirBase()
  const marcas = await base.consultar<{ clave: string; valor: string }>(
    `SELECT clave, valor FROM sync_estado WHERE clave GLOB '${POR_REVISAR}*'`,
  )
  if (!marcas.length) return
  const revisadas = JSON.stringify(marcas.map(({ clave }) => clave.slice(POR_REVISAR.length)))
  const deCanceladas = await base.consultar<{ id: string; json: string }>(DE_CANCELADAS, [revisadas])
  const conVarios = (await base.consultar<{ venta: string }>(CON_VARIOS, [revisadas])).map(
    ({ venta }) => venta,
  )
  if (conVarios.length) await ventas.traer(conVarios)
  const sobrantes = [
    ...deCanceladas.map(({ id, json }) => ({
      abono: abonoDesdeFila({ ...leerObjeto(leerJson(json)), id }),
      porque: 'Su venta se canceló en otra caja',
    })),
    ...conVarios.flatMap(uuid => {
      const venta = ventas.porUuid(uuid)
      if (!venta || estaCancelada(venta)) return []
      return queSobran(venta).map(abono => ({ abono, porque: 'También se quitó en otra caja' }))
    }),
  ]
  for (const { abono, porque } of sobrantes) {
    const folio = ventas.porNumero(abono.idVenta)?.folio ?? ''
    await registrarOperacion({
      tipo: 'venta.abono',
      descripcion: `Ajuste de ${folio}`.trim(),
      registro: abono.idUuid,
      ...alAnular([abono], folio, { fecha: isoUtc(), constancia: porque }),
    })
  }
  await base.ejecutar(
    `DELETE FROM sync_estado WHERE clave GLOB '${POR_REVISAR}*' AND valor IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(marcas.map(({ valor }) => valor))],
  )
}
