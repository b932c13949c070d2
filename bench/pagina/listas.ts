/*
 * Builds the program's local data layer in the page, without its screens, and measures how long
 * the shop takes to open and a sale to be stored. The services go into the registry first, because
 * `abrir` and `vender` look them up there. The records are counted before the 200 sales, which
 * could otherwise add to the number.
 */
import { leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { BaseLocal } from '#data/database/BaseLocal'
import { asignarNumero, nuevoUuid } from '#data/database/ids'
import { RepositorioLocal } from '#data/database/RepositorioLocal'
import { registrarOperacion } from '#data/sync/operaciones'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { ListaClientes } from '#features/customers/ListaClientes'
import { filasDeVenta } from '#features/sales/filasVenta'
import { ListaVentas } from '#features/sales/ListaVentas'
import { documentoAFilaLocal } from '#features/sales/ventaGuardada'
import { conectarPuertos } from '#platform/host/conectarPuertos'
import { instalarPlataforma, type Plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { mediana } from '../Medida'

/** Opens the shop as the program does; the second time counts, when its code has run once. */
async function abrir() {
  const base = buscar('BaseLocal')
  // Without this the second call would find the base already open and have nothing to measure.
  await base.cerrar()
  // The browser tells of every time that it could neither draw nor take a key for more than 50 ms.
  let pausa = 0
  const vigia = new PerformanceObserver(lista => {
    for (const { duration } of lista.getEntries()) pausa = Math.max(pausa, duration)
  })
  vigia.observe({ type: 'longtask' })
  const inicio = performance.now()
  await base.abrir()
  await buscar('ListaArticulos').carga
  // Counted from the same start as `total`, so it is a part of that time and must not be added to
  // it.
  const articulos = performance.now() - inicio
  await Promise.all([buscar('ListaClientes').carga, buscar('ListaVentas').carga])
  const total = performance.now() - inicio
  // Long tasks are reported a little later than they happen, and `disconnect` drops what has not
  // been delivered yet.
  await new Promise(seguir => setTimeout(seguir, 100))
  vigia.disconnect()
  return { articulos, total, pausa }
}

/** A sale of three products with all that goes with it: stock, lists, and what the cloud must learn. */
function vender(vuelta: number) {
  const { todos } = buscar('ListaArticulos')
  const items = [1, 2, 3].map(i => {
    // Three neighbours in each round: round 2 takes the positions 163, 164 and 165. The remainder
    // starts again at the front of a shorter list, but the list must not be empty.
    const { idArticulo, nombre, precioVenta } = todos[(vuelta * 31 + i + 100) % todos.length]!
    return { idArticulo, nombreArticulo: nombre, precioUnitario: precioVenta, cantidad: 1 }
  })
  const idUuid = nuevoUuid()
  // Both the local row and the rows for the cloud are made from this one object, so they agree on
  // id and date.
  const venta = {
    ...leerDocumentoVenta({ idUuid, idVenta: asignarNumero('venta', idUuid), tipoDocumento: 'VENTA', items }),
    fechaDocumento: new Date(),
  }
  return registrarOperacion({
    tipo: 'venta.crear',
    descripcion: 'Venta',
    uuid: idUuid,
    enEquipo: tx => tx.guardar('venta_local', documentoAFilaLocal(venta)),
    filas: filasDeVenta(venta),
  })
}

export default async function listas(llave: string) {
  const puertos = await conectarPuertos({ origen: location.origin, llave })
  instalarPlataforma(puertos as unknown as Plataforma)
  registrar('BaseLocal', new BaseLocal())
  registrar('RepositorioLocal', new RepositorioLocal())
  const todas = [
    registrar('ListaArticulos', new ListaArticulos()),
    registrar('ListaClientes', new ListaClientes()),
    registrar('ListaVentas', new ListaVentas()),
  ]
  await abrir()
  const apertura = await abrir()
  const registros = todas.reduce((suma, lista) => suma + lista.todos.length, 0)
  return { ...apertura, registros, operacion: await mediana(200, vender) }
}
