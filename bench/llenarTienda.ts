import { numerosSinGuardar, vaciarNumeros } from '#data/database/ids'
import { isoLocal } from '#data/database/tiempo'
import { CambiosEnTransaccion, type FilaLocal } from '#data/sync/Cambios'
import { articuloACacheJson } from '#features/catalogue/Articulo'
import { clienteAJson } from '#features/customers/Cliente'
import { documentoAFilaLocal } from '#features/sales/ventaGuardada'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { generarTienda, type MedidasTienda, type TiendaGenerada } from './generarTienda'

const porTransaccion = 5000

/** Puts a generated shop into an open, empty database of a business, as if it had all been synchronised. */
export async function llenarTienda(
  base: BaseAbierta,
  medidas?: Partial<MedidasTienda>,
): Promise<TiendaGenerada> {
  vaciarNumeros()
  const tienda = generarTienda(medidas)
  const updatedAt = isoLocal(medidas?.hoy)

  const guardar = async (tabla: string, filas: Iterable<FilaLocal>) => {
    let tx = new CambiosEnTransaccion()
    for (const fila of filas) {
      tx.guardar(tabla, fila)
      if (tx.sentencias.length < porTransaccion) continue
      await base.transaccion(tx.sentencias)
      tx = new CambiosEnTransaccion()
    }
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
  const { numeros, confirmar } = numerosSinGuardar()
  await guardar(
    'id_map',
    numeros.map(({ tipo, id, numero }) => ({ entityType: tipo, localId: id, serverId: numero })),
  )
  confirmar()
  return tienda
}

function* filasDeVentas(tienda: TiendaGenerada): Generator<FilaLocal> {
  for (const venta of tienda.ventas()) yield documentoAFilaLocal(venta)
}
