import { runInAction } from 'mobx'
import { type DetalleVenta, esVenta, sigueAbierta } from '#business/document/DocumentoVenta'
import { esEnEspera } from '#business/document/marcaEspera'
import { nuevoUuid } from '#data/database/ids'
import { cotizacionUnidaEn } from '#features/sales/cotizacionesComunes'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { formatearDinero } from '#ui/text/formato'
import { comoQueda } from './lines/comoQueda'
import type { PestanaVenta } from './PestanaVenta'
import { pestanaDe } from './pestanaDe'
import { ventaDeEncargo } from './ventaDeEncargo'

type Cambiar = (otra: PestanaVenta) => void

/** What stands here is in another one by now, and would be sold with that once more. */
function avisarUnida(folio: string, folioUnion: string, unida: DetalleVenta | undefined, cambiar: Cambiar) {
  const accion = unida &&
    sigueAbierta(unida) && {
      etiqueta: `Abrir ${folioUnion}`,
      alPresionar: () => cambiar(pestanaDe(unida, 'continuar')),
    }
  mostrarAviso('Ventas', `${folio} se unió con otras: sus artículos están en ${folioUnion}.`, {
    accion: accion || undefined,
  })
}

/** Tells of the quote in which this one goes on, whichever device has joined them; false where there is none. */
async function sigueEnOtra(pestana: PestanaVenta, guardada: DetalleVenta | undefined, cambiar: Cambiar) {
  if (guardada && !guardada.folioUnion) return false
  const uuid = guardada
    ? buscar('ListaVentas').porNumero(guardada.idVentaUnion ?? 0)?.idUuid
    : await cotizacionUnidaEn(pestana.uuid)
  const unida = uuid ? await buscar('ServicioVentas').cargarVentaLocal(uuid) : undefined
  const folioUnion = guardada?.folioUnion ?? unida?.folio
  if (folioUnion) avisarUnida(guardada?.folio ?? pestana.documento?.folio ?? '', folioUnion, unida, cambiar)
  return folioUnion !== undefined
}

/**
 * A stored document may have been gone on with since it came on screen here: at another device, or in the history. Answers whether
 * this one can be saved or charged as it is; `cambiar` puts another one in its place.
 */
export async function cotizacionVigente(pestana: PestanaVenta, cambiar: Cambiar): Promise<boolean> {
  if (!pestana.edicion && !pestana.documento) return true
  const { uuid, totales, encargo } = pestana
  const guardada = await buscar('ServicioVentas').cargarVentaLocal(uuid)
  const folio = guardada?.folio ?? pestana.documento?.folio ?? ''
  if (guardada && esVenta(guardada)) {
    mostrarAviso(
      'Ventas',
      `La cotización ${folio} ya se cobró${guardada.guardadaAqui ? '' : ' en otro equipo'}. Limpia esta venta para seguir.`,
    )
    return false
  }
  if (await sigueEnOtra(pestana, guardada, cambiar)) return false
  if (!guardada || !sigueAbierta(guardada)) {
    const nuevo = encargo ? (await ventaDeEncargo(encargo)).uuid : nuevoUuid()
    runInAction(() => pestana.soltarCotizacion(nuevo))
    const cual =
      guardada && esEnEspera(guardada.descripcion)
        ? `${folio} ya no está en espera`
        : `La cotización ${folio} ya no está abierta`
    const mensaje = `${cual}: se canceló, o sus artículos se vendieron aparte. Si el cliente los quiere, cóbralos como venta nueva.`
    mostrarAviso('Ventas', mensaje)
    return false
  }
  if (!pestana.edicion || guardada.edicion === pestana.edicion) return true
  const cual = await elegirOpcion(`La cotización ${folio} cambió en otro equipo`, [
    {
      valor: 'otra',
      etiqueta: `Usar la nueva: ${formatearDinero(guardada.total)}`,
      detalle: [guardada.nombreUsuarioCreador, guardada.origenNombre].filter(Boolean).join(' · '),
      icono: 'sync_alt',
    },
    {
      valor: 'esta',
      etiqueta: `Seguir con la que está aquí: ${formatearDinero(totales.total)}`,
      icono: 'request_quote_outlined',
    },
  ])
  if (cual === 'otra') {
    cambiar(pestanaDe(guardada, 'continuar'))
  }
  return cual === 'esta'
}

const piezas = (lineas: DetalleVenta['items']) => {
  const suma = new Map<string, number>()
  for (const { idArticulo, idVariante, nombreArticulo, cantidad } of lineas) {
    const que = idArticulo ? `${idArticulo}:${idVariante ?? ''}` : nombreArticulo
    suma.set(que, (suma.get(que) ?? 0) + cantidad)
  }
  return suma
}

/**
 * The open quote (UUID) that ends with this sale, since its own customer takes all that was quoted. Whoever only began with its
 * articles leaves it open.
 */
export async function cotizacionQueTermina(pestana: PestanaVenta): Promise<string> {
  const { deCotizacion, comprador, lineas } = pestana
  const cotizacion = deCotizacion && (await buscar('ServicioVentas').cargarVentaLocal(deCotizacion))
  if (!cotizacion || !sigueAbierta(cotizacion)) return ''
  const deOtro =
    comprador.idCliente !== (cotizacion.idCliente ?? 0) ||
    (!comprador.idCliente && comprador.nombreDocumento !== cotizacion.nombreCliente)
  const lleva = piezas(lineas)
  const entera = [...piezas(cotizacion.items.map(comoQueda))].every(
    ([que, cantidad]) => (lleva.get(que) ?? 0) >= cantidad,
  )
  return entera && !deOtro ? deCotizacion : ''
}
