import { runInAction } from 'mobx'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { sigueAbierta } from '#business/document/DocumentoVenta'
import { esEnEspera } from '#business/document/marcaEspera'
import { conCuenta, esperaInternet } from '#data/sync/operaciones'
import { cambiarEstadoCotizacion } from '#features/sales/changes/puertas'
import { buscar, buscarOpcional } from '#registry'
import { avisos, mostrarAviso } from '#ui/dialogs/avisos'
import { formatearDinero } from '#ui/text/formato'
import type { ControladorVenta } from './ControladorVenta'
import type { PestanaVenta } from './PestanaVenta'

export const sePuedeApartar = ({ actual }: ControladorVenta) =>
  actual.lineas.length > 0 && !actual.notaCredito

/** Puts the document on screen aside: it is safe, and the next customer has the till. */
export async function dejarEnEspera(caja: ControladorVenta): Promise<void> {
  const { actual, cobro } = caja
  const guardada = await cobro.guardarEnEspera()
  if (!guardada) return
  const mensaje = `${guardada.nombreCliente} · ${formatearDinero(guardada.total)}`
  const accion = {
    etiqueta: 'Continuar',
    alPresionar: () => void continuar(caja, guardada),
    mientras: () => !cobro.ocupado,
  }
  const lugares = esperaInternet()
    ? '. Los otros equipos la verán cuando vuelva internet.'
    : '. Puedes continuarla desde cualquier dispositivo.'
  // What ends a record, as a layaway, waits where that is charged.
  const donde = conCuenta() && guardada.edicion ? lugares : ''
  mostrarAviso('Venta en espera', mensaje + donde, { accion })
  caja.terminar(actual, { mensaje: `En espera: ${mensaje}`, accion }, cobro.escrito)
}

/**
 * What only waited here and is thrown away now needn't be offered again; what a customer was quoted stays open for him. Answers how to
 * take that back.
 */
export async function descartarEnEspera(pestana: PestanaVenta): Promise<() => Promise<void>> {
  const { uuid, esCotizacion } = pestana
  const lista = buscarOpcional('ListaVentas')
  await lista?.traer([uuid])
  const guardada = lista?.porUuid(uuid)
  const soloEspera = guardada && !esCotizacion && esEnEspera(guardada.descripcion)
  if (!soloEspera || !sigueAbierta(guardada)) return async () => {}
  await cambiarEstadoCotizacion(uuid, 'CANCELADA')
  return async () => {
    await cambiarEstadoCotizacion(uuid, 'ABIERTA')
    // Which is a new version of it: the other devices had it no longer.
    const documento = await buscar('ServicioVentas').cargarVentaLocal(uuid)
    runInAction(() => pestana.fijarDocumento(documento))
  }
}

async function continuar(caja: ControladorVenta, { idUuid }: Pick<ResumenVenta, 'idUuid'>): Promise<void> {
  const { ponerDocumento } = await import('./abrirDocumento')
  const documento = await buscar('ServicioVentas').cargarVentaLocal(idUuid)
  if (!documento) return mostrarAviso('En espera', 'Esa nota ya no está en este equipo.')
  // Beside the bill it would still say that this one waits.
  if (avisos.banner?.titulo === 'Venta en espera') avisos.retirar(avisos.banner.mensaje)
  await ponerDocumento(caja, documento, 'continuar')
}

/** Picks up a sale on hold, or an open quote: those on hold come first, and quotes that nobody has taken pile up for years. */
export async function continuarEnEspera(caja: ControladorVenta): Promise<void> {
  if (caja.cobro.ocupado) return
  const ventas = buscar('ListaVentas')
  await ventas.traerCotizaciones()
  if (!ventas.todos.some(sigueAbierta))
    return mostrarAviso('En espera', 'No hay ventas en espera ni cotizaciones abiertas')
  const { elegirDocumentoVenta } = await import('#features/sales/elegirDocumentoVenta')
  const elegida = await elegirDocumentoVenta({
    titulo: 'Continuar en espera / cotización abierta',
    probable: ({ descripcion }) => esEnEspera(descripcion),
    sirve: sigueAbierta,
    conArticulos: true,
  })
  if (elegida) await continuar(caja, elegida)
}
