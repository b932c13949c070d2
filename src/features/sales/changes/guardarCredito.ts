import { exigirBase } from '#data/database/BaseLocal'
import { ventaDeRenglon } from '#data/database/indices'
import { isoUtc } from '#data/database/tiempo'
import type { CambioFila } from '#data/sync/filasPendientes'
import { registrarOperacion } from '#data/sync/operaciones'
import { buscar } from '#registry'
import { formatearDinero } from '#ui/textos/formato'
import {
  conPagos,
  type DetalleVenta,
  esCredito,
  estaCancelada,
  estaTimbrada,
  esVenta,
  type ResumenVenta,
  seDebe,
} from '../DocumentoVenta'
import { devolverKits, filasDeVenta, idDeRenglon } from '../filasVenta'
import { consumirLotes, devolverLotes } from '../lotesDeLineas'
import { armarDocumento, listasLeidas, type NuevoDocumento } from '../ServicioVentas'
import { documentoAFilaLocal } from '../ventaGuardada'

/** A credit sale that still can be changed: something is owed on it, and no invoice tells what it was. */
export const creditoEditable = (venta: ResumenVenta): boolean =>
  esVenta(venta) && esCredito(venta) && seDebe(venta) && !estaCancelada(venta) && !estaTimbrada(venta)

/** A line that an earlier change took away may be there again. */
const conVida = (fila: CambioFila): CambioFila =>
  fila.tabla === 'venta_detalle' ? { ...fila, campos: { ...fila.campos, borrado_en: null } } : fila

/** All lines that count for the sale: another station may have added some since it was opened here. */
async function renglonesDe({ idUuid, items }: DetalleVenta): Promise<string[]> {
  const filas = await exigirBase().consultar<{ id: string }>(
    `SELECT id FROM sync_hecho WHERE tabla = 'venta_detalle' AND ${ventaDeRenglon} = ? AND borradoEn IS NULL`,
    [idUuid],
  )
  return [...new Set([...items.map((_, i) => idDeRenglon(idUuid, i)), ...filas.map(({ id }) => id)])]
}

/** Other lines for a credit sale: stock and debt follow, and what was paid stays paid. */
export async function guardarCredito(anterior: DetalleVenta, nuevo: NuevoDocumento): Promise<DetalleVenta> {
  await listasLeidas()
  const actual = buscar('ListaVentas').porUuid(anterior.idUuid) ?? anterior
  if (!creditoEditable(actual)) throw new Error('Solo notas a crédito con saldo y sin facturar')
  const pagado = actual.total - actual.saldoPendiente
  const { total } = nuevo.totales
  if (total < pagado - 0.009)
    throw new Error(`El cliente ya abonó ${formatearDinero(pagado)}: el total no puede ser menor.`)

  const {
    idUuid: uuid,
    folio,
    fechaDocumento,
    idUsuarioCreador,
    usuarioCreador,
    nombreUsuarioCreador,
  } = actual
  const armado = armarDocumento({ ...nuevo, uuid, aCredito: true }, 'VENTA')
  const suyo = { folio, fechaDocumento, idUsuarioCreador, usuarioCreador, nombreUsuarioCreador }
  const venta = conPagos({ ...armado, ...suyo, idCliente: actual.idCliente }, pagado)
  const filas = filasDeVenta(venta, buscar('PreferenciasApp').sucursalOperativa).map(conVida)
  const sobran = (await renglonesDe(anterior))
    .filter(id => !filas.some(fila => fila.id === id))
    .map(id => ({ tabla: 'venta_detalle', id, campos: { borrado_en: isoUtc() } }))
  const kits = await devolverKits(anterior, filas)
  await registrarOperacion({
    tipo: 'venta.crear',
    descripcion: `${folio} · ${venta.nombreCliente}`,
    registro: uuid,
    enEquipo: tx => {
      devolverLotes(tx, anterior.items)
      consumirLotes(tx, venta.items)
      tx.guardar('venta_local', documentoAFilaLocal(venta))
    },
    filas: [...filas, ...sobran, ...kits],
  })
  return venta
}
