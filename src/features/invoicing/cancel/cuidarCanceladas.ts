import {
  estaCancelada,
  nombrarVenta,
  nombreComprador,
  type ResumenVenta,
} from '#business/document/DocumentoVenta'
import { estadoFactura } from '#business/invoice/tieneFactura'
import { exigirBase } from '#data/database/BaseLocal'
import { leerCantidad, leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import { alCambiarTabla } from '#data/sync/Cambios'
import { ivaCobrado, ivaDebido } from '#features/sales/changes/puertas'
import { buscar } from '#registry'
import { avisarHecho, avisoError, mostrarBannerAviso, type OpcionesAviso } from '#ui/dialogs/avisos'
import { devolverIvaAgregado, type IvaDevuelto, textoIvaDevuelto } from '../stamp/cobrarIvaAgregado'

/** Whoever cancels an invoice on another device says right afterwards out of which drawer its VAT goes back. */
const PAUSA_MS = 10_000

const anotarFalla = (traza: unknown) =>
  buscar('ConsolaSistema').logError({
    fuente: 'Facturas',
    mensaje: 'No se pudo quitar el IVA de una factura cancelada',
    traza,
  })

const avisar = (venta: ResumenVenta, devuelto: IvaDevuelto, accion?: OpcionesAviso['accion']) =>
  mostrarBannerAviso({
    titulo: 'Factura cancelada',
    mensaje: `${textoIvaDevuelto(devuelto)} · ${nombrarVenta(venta)} · ${nombreComprador(venta)}`,
    tono: 'aviso',
    segundos: 15,
    insiste: true,
    accion,
  })

/** Money that lies here only goes back when somebody hands it over. */
async function recordarDevolucion(venta: ResumenVenta) {
  const cobrado = await ivaCobrado(venta)
  if (!cobrado?.guardadaAqui) return
  avisar(
    venta,
    { deCaja: cobrado.monto, aFavor: 0 },
    {
      etiqueta: 'Ya lo devolví',
      alPresionar: () =>
        void devolverIvaAgregado(venta)
          .then(({ deCaja }) => deCaja > 0 && avisarHecho('Anotado en la caja'))
          .catch(error =>
            avisoError('No se pudo anotar la devolución.', { titulo: 'Factura cancelada', error }),
          ),
    },
  )
}

async function revisar(uuid: string) {
  const ventas = buscar('ListaVentas')
  await ventas.traer([uuid])
  const venta = ventas.porUuid(uuid)
  if (!venta || estadoFactura(venta) !== 'CANCELADA' || estaCancelada(venta)) return
  if (!ivaDebido(venta)) return recordarDevolucion(venta)
  const devuelto = await devolverIvaAgregado(venta)
  if (devuelto.aFavor > 0) avisar(venta, devuelto)
}

/** A sale whose cancelled invoice still asks something of the customer. */
function pideIva({ tabla, json }: Record<string, unknown>): boolean {
  if (tabla !== 'ventas' || !/"estado_factura":\s*"cancelada"/i.test(leerTexto(json))) return false
  const { uuid_fiscal, iva_cobrado } = leerObjeto(leerJson(json))
  return (
    Boolean(ivaDebido({ uuidCfdi: leerTexto(uuid_fiscal) })) ||
    leerCantidad(leerObjeto(iva_cobrado).monto) > 0
  )
}

/** Of these sales, those whose VAT still lies in a drawer. */
async function conIvaCobrado(ventas: readonly ResumenVenta[]): Promise<string[]> {
  if (!ventas.length) return []
  const filas = await exigirBase().consultar<{ id: string }>(
    `SELECT id FROM sync_hecho WHERE tabla = 'ventas' AND id IN (SELECT value FROM json_each(?))
       AND json ->> '$.iva_cobrado.monto' > 0`,
    [JSON.stringify(ventas.map(({ idUuid }) => idUuid))],
  )
  return filas.map(({ id }) => id)
}

/**
 * An invoice may be cancelled on another device, or the tax authority accepts it days later: the VAT that it had put on top of
 * a debt then goes, whoever hears of it first. The answer ends it.
 */
export function cuidarCanceladas(): () => void {
  const relojes = new Set<ReturnType<typeof setTimeout>>()
  let terminado = false
  const revisarLuego = (uuid: string) => {
    if (terminado) return
    const reloj = setTimeout(() => {
      relojes.delete(reloj)
      void revisar(uuid).catch(anotarFalla)
    }, PAUSA_MS)
    relojes.add(reloj)
  }
  // Some may have been heard of right before the program ended, or while nobody looked.
  const canceladas = buscar('ListaVentas').todos.filter(venta => estadoFactura(venta) === 'CANCELADA')
  for (const venta of canceladas) if (ivaDebido(venta)) revisarLuego(venta.idUuid)
  void conIvaCobrado(canceladas)
    .then(uuids => uuids.forEach(revisarLuego))
    .catch(anotarFalla)
  const soltar = alCambiarTabla('sync_hecho', ({ guardadas }) => {
    for (const fila of guardadas) if (pideIva(fila)) revisarLuego(leerTexto(fila.id))
  })
  return () => {
    terminado = true
    soltar()
    for (const reloj of relojes) clearTimeout(reloj)
  }
}
