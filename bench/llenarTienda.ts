/*
 * Writes a generated shop into the database in batches: articles, customers, sales, what the
 * drawer took, the ledger and last the map of ids. The sales are generated anew for each of the
 * three passes that need them, which works because each pass gives the same ones and spares
 * keeping them all. The map has to wait until the end, as it stores the numbers handed out on the
 * way.
 */
import { articuloACacheJson } from '#business/article/Articulo'
import { clienteAJson } from '#business/customer/Cliente'
import { estaCancelada } from '#business/document/DocumentoVenta'
import { anotarVenta } from '#business/drawer/anotarEnCaja'
import { numerosSinGuardar, uuidDeNombre, vaciarNumeros } from '#data/database/ids'
import { isoLocal, isoUtc } from '#data/database/tiempo'
import { asentar, asentarDeAqui } from '#data/ledger/asentar'
import { CambiosEnTransaccion, type FilaLocal } from '#data/sync/Cambios'
import { filasDeVenta } from '#features/sales/filasVenta'
import { documentoAFilaLocal } from '#features/sales/ventaGuardada'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { generarTienda, type MedidasTienda, type TiendaGenerada } from './generarTienda'

/**
 * Statements, not rows. It is checked after adding, so a batch can run a little over.
 */
const porTransaccion = 5000

/** Puts a generated shop into an open, empty database of a business, as if it had all been synchronised. */
export async function llenarTienda(
  base: BaseAbierta,
  medidas?: Partial<MedidasTienda>,
): Promise<TiendaGenerada> {
  // Before `generarTienda`, which already hands out numbers for articles and customers.
  vaciarNumeros()
  const tienda = generarTienda(medidas)
  const updatedAt = isoLocal(medidas?.hoy)

  // Takes anything iterable and holds no more than one batch of statements at a time. Each batch
  // needs a new `CambiosEnTransaccion`, or the earlier statements would be written again.
  const guardar = async (tabla: string, filas: Iterable<FilaLocal>) => {
    let tx = new CambiosEnTransaccion()
    for (const fila of filas) {
      tx.guardar(tabla, fila)
      if (tx.sentencias.length < porTransaccion) continue
      await base.transaccion(tx.sentencias)
      tx = new CambiosEnTransaccion()
    }
    // The rest that didn't fill a batch.
    await base.transaccion(tx.sentencias)
  }

  const fila = (localId: string, serverId: number, json: Record<string, unknown>): FilaLocal => ({
    localId,
    serverId,
    json: JSON.stringify(json),
    updatedAt,
  })
  await guardar(
    'articulo_cache',
    tienda.articulos.map(articulo =>
      fila(articulo.idUuid, articulo.idArticulo, articuloACacheJson(articulo)),
    ),
  )
  await guardar(
    'cliente_cache',
    tienda.clientes.map(cliente => fila(cliente.idUuid, cliente.idCliente, clienteAJson(cliente))),
  )
  await guardar('venta_local', filasDeVentas(tienda))
  await guardarCaja(base, tienda)
  await guardarLibro(base, tienda)
  // Read only now, because walking through the sales assigns numbers too.
  const { numeros, confirmar } = numerosSinGuardar()
  await guardar(
    'id_map',
    numeros.map(({ tipo, id, numero }) => ({ entityType: tipo, localId: id, serverId: numero })),
  )
  // Only once the rows are stored: if a write fails, the numbers are not confirmed.
  confirmar()
  return tienda
}

/** What each sale brought into the drawer. */
async function guardarCaja(base: BaseAbierta, tienda: TiendaGenerada) {
  let tx = new CambiosEnTransaccion()
  for (const venta of tienda.ventas()) {
    if (!estaCancelada(venta)) anotarVenta(tx, venta)
    if (tx.sentencias.length < porTransaccion) continue
    await base.transaccion(tx.sentencias)
    tx = new CambiosEnTransaccion()
  }
  await base.transaccion(tx.sentencias)
}

/** Each sale takes its goods out; what was there before is such that today's stock comes out. */
async function guardarLibro(base: BaseAbierta, tienda: TiendaGenerada) {
  // Begins with today's stock and grows by each quantity sold. An article with 12 left and 5 sold
  // opens with 17, and 17 − 5 gives 12 again.
  const iniciales = new Map(tienda.articulos.map(({ idUuid, stock }) => [idUuid, stock]))
  let tx = new CambiosEnTransaccion()
  // Writes once at least `siMas` statements are waiting; 0 writes whatever there is.
  const guardar = async (siMas: number) => {
    if (tx.sentencias.length < siMas) return
    await base.transaccion(tx.sentencias)
    tx = new CambiosEnTransaccion()
  }
  for (const venta of tienda.ventas()) {
    const filas = filasDeVenta(venta)
    // Cancelled sales are passed on to the ledger as well, but their lines don't raise the opening
    // quantity.
    for (const { tabla, campos } of filas)
      if (tabla === 'venta_detalle' && !estaCancelada(venta)) {
        const uuid = String(campos.id_producto)
        iniciales.set(uuid, (iniciales.get(uuid) ?? 0) + Number(campos.cantidad))
      }
    await asentarDeAqui(tx, base, filas)
    await guardar(porTransaccion)
  }
  // Well ahead of the three years of sales, so the opening entries are the oldest.
  const fecha = isoUtc(new Date(2000, 0, 1))
  // After the loop over the sales, since the opening quantities are complete only then.
  for (const [de, cantidad] of iniciales) {
    // The id is derived from the article's, so the same shop gets the same opening entries each
    // time.
    asentar(tx, [
      { id: uuidDeNombre(`inicial:${de}`), cuenta: 'articulo', de, cantidad, tipo: 'INICIAL', fecha },
    ])
    await guardar(porTransaccion)
  }
  await guardar(0)
}

function* filasDeVentas(tienda: TiendaGenerada): Generator<FilaLocal> {
  for (const venta of tienda.ventas()) yield documentoAFilaLocal(venta)
}
