import type { Permiso } from '#business/consent/pedirPermiso'
import { DE_ARTICULOS } from '#business/document/CambioDocumento'
import { fallaConVenta, partesConVenta } from '#business/document/conVentas'
import {
  conPagos,
  type DetalleVenta,
  esCredito,
  estaCancelada,
  esVenta,
  type ResumenVenta,
  seDebe,
} from '#business/document/DocumentoVenta'
import { anticipoDe } from '#business/document/EncargoVenta'
import { lineasPorSucursal } from '#business/document/sucursalDeLineas'
import { anotarCambio } from '#business/drawer/anotarEnCaja'
import { tieneFactura } from '#business/invoice/tieneFactura'
import { exigirBase } from '#data/database/BaseLocal'
import { fechaDeUuid, nuevoUuid } from '#data/database/ids'
import { ventaDeRenglon } from '#data/database/indices'
import { isoUtc } from '#data/database/tiempo'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import { abrirEnEspejo } from '#data/sync/espejo'
import type { CambioFila } from '#data/sync/filasPendientes'
import { registrarOperacion } from '#data/sync/operaciones'
import { buscar } from '#registry'
import { formatearDinero } from '#ui/text/formato'
import { filasDeVenta, idsDeRenglones } from '../filasVenta'
import { vendidoHastaAhora } from '../lineasDeVenta'
import { listasLeidas } from '../listasLeidas'
import { armarDocumento, type NuevoDocumento } from '../ServicioVentas'
import { documentoAFilaLocal } from '../ventaGuardada'
import { cambioMientras } from './cambioMientras'
import { conCambio } from './conCambio'

/** A credit sale that still can be changed: something is owed on it, and no invoice tells what it was. */
export const creditoEditable = (venta: ResumenVenta): boolean =>
  esVenta(venta) && esCredito(venta) && seDebe(venta) && !estaCancelada(venta) && !tieneFactura(venta)

/** A sale of another till may be here before its lines: then these don't come to its total, and changing it would lose some. */
export function exigirRenglones({ guardadaAqui, folio, total, ...venta }: DetalleVenta): void {
  const deLineas = venta.subtotal + venta.ivaMonto - venta.descuentoMonto
  if (!guardadaAqui && Math.abs(deLineas - total) > 1)
    throw new ErrorExplicado(
      `Los artículos de ${folio} aún no llegan a este equipo. Inténtalo en un momento.`,
    )
}

/** All lines that count for the sale: another station may have added some since it was opened here. */
async function renglonesDe(venta: DetalleVenta): Promise<string[]> {
  const filas = await exigirBase().consultar<{ id: string }>(
    `SELECT id FROM sync_hecho WHERE tabla = 'venta_detalle' AND ${ventaDeRenglon} = ? AND borradoEn IS NULL`,
    [venta.idUuid],
  )
  return [...new Set([...idsDeRenglones(venta), ...filas.map(({ id }) => id)])]
}

const textoCambio = (antes: number, ahora: number) =>
  `${DE_ARTICULOS}de ${formatearDinero(antes)} a ${formatearDinero(ahora)}`

/** Whether the customer would owe less: somebody who may has to agree. */
export const bajaLaDeuda = ({ total }: ResumenVenta, { totales }: NuevoDocumento): boolean =>
  totales.total < total - 0.009

/** Says why these lines can't take the place of those from before. */
function exigirCambiable(
  actual: ResumenVenta,
  anterior: DetalleVenta,
  nuevo: NuevoDocumento,
  permiso: Permiso<'acc.ventas.ajustar_saldo'> | undefined,
): void {
  if (!creditoEditable(actual)) throw new ErrorExplicado('Solo notas a crédito con saldo y sin facturar')
  if (actual.edicion !== anterior.edicion) throw new ErrorExplicado(cambioMientras(actual))
  exigirRenglones(anterior)
  const pagado = actual.total - actual.saldoPendiente
  const { total } = nuevo.totales
  if (total < pagado - 0.009)
    throw new ErrorExplicado(
      `El cliente ya abonó ${formatearDinero(pagado)}: el total no puede ser menor. Si regresa mercancía, elimina su abono y cóbrale lo que se queda.`,
    )
  if (bajaLaDeuda(actual, nuevo) && !permiso)
    throw new ErrorExplicado(`Bajar lo que se debe de ${actual.folio} necesita permiso.`)
}

/**
 * Other lines for a credit sale: stock and debt follow, and what was paid stays paid. They are a version of their own:
 * another till may be making one at the same time, see `dejarUnaEdicion`.
 */
export const guardarCredito = deUnoEnUno(
  async (
    anterior: DetalleVenta,
    nuevo: NuevoDocumento,
    permiso?: Permiso<'acc.ventas.ajustar_saldo'>,
  ): Promise<DetalleVenta> => {
    await listasLeidas()
    const actual = buscar('ListaVentas').porUuid(anterior.idUuid) ?? anterior
    exigirCambiable(actual, anterior, nuevo, permiso)
    const pagado = actual.total - actual.saldoPendiente
    const { total } = nuevo.totales

    const {
      idUuid: uuid,
      folio,
      fechaDocumento,
      idUsuarioCreador,
      usuarioCreador,
      nombreUsuarioCreador,
      vence,
      deCotizacion,
      encargo,
      idSucursal,
      origenCanal,
      ramaVersion,
      origenEquipoId,
      origenNombre,
    } = actual
    const lineas = lineasPorSucursal(nuevo.lineas, anterior, idSucursalActual())
    const armado = armarDocumento({ ...nuevo, lineas, uuid, aCredito: true }, 'VENTA')
    const suyo = {
      folio,
      fechaDocumento,
      vence,
      deCotizacion,
      ...(encargo && { encargo }),
      idSucursal,
      idUsuarioCreador,
      usuarioCreador,
      nombreUsuarioCreador,
      // Whoever adds something to it in the office hasn't sold it there.
      origenCanal,
      ramaVersion,
      origenEquipoId,
      origenNombre,
    }
    const edicion = nuevoUuid()
    const { unionDe } = actual
    const anotados = permiso ? conCambio(actual, textoCambio(actual.total, total), permiso) : actual.cambios
    const cambios = nuevo.autorizaciones?.length ? [...(anotados ?? []), ...nuevo.autorizaciones] : anotados
    const yaVendido = vendidoHastaAhora({ ...anterior, unionDe, yaVendido: actual.yaVendido })
    const venta = conPagos(
      { ...armado, ...suyo, idCliente: actual.idCliente, edicion, cambios, unionDe, yaVendido },
      pagado - anticipoDe(actual),
    )
    const [cabecera, ...contenido] = filasDeVenta(venta)
    const { tabla, campos } = cabecera!
    const filas: CambioFila[] = [
      { tabla, id: uuid, campos, antes: { edicion: anterior.edicion ?? null } },
      ...contenido,
    ]
    const sobran = (await renglonesDe(anterior)).map(id => ({
      tabla: 'venta_detalle',
      id,
      campos: { borrado_en: isoUtc(fechaDeUuid(edicion)) },
    }))
    const cambio = { antes: anterior, ahora: venta }
    const porque = await fallaConVenta(cambio)
    if (porque) throw new ErrorExplicado(porque)
    const conVenta = await partesConVenta(cambio)
    await registrarOperacion({
      tipo: 'venta.crear',
      descripcion: `${folio} · ${venta.nombreCliente}`,
      registro: uuid,
      enEquipo: tx => {
        tx.guardar('venta_local', documentoAFilaLocal(venta))
        anotarCambio(tx, edicion, actual, venta)
        abrirEnEspejo(tx, filas)
        conVenta.enEquipo(tx)
      },
      filas: [...filas, ...sobran, ...conVenta.filas],
    })
    return venta
  },
)
