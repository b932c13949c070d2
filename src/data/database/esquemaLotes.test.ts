/*
 * Fills a file at schema step 30 with a product, its batches, sales and a return, then opens it
 * again with the full schema and checks what became of them. The batch's sum is followed through
 * three cancellations, which shows that sales and receipt reach it through their documents.
 */
import { expect, test } from 'vitest'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { esquema, esquemaDe } from './esquema'
import { nuevoUuid } from './ids'

test('an older file keeps what is left of its batches, and an old sale that is cancelled fills them again', async () => {
  const { bases } = await plataformaDePrueba()
  const vieja = await bases.abrir('lotes.db', esquemaDe(30))
  const [crema, lote, perdido, ingreso, venta, enCola, devuelta] = Array.from({ length: 7 }, nuevoUuid)
  // Leaves `vale` at its default of 1, which `cancelar` later sets to 0.
  const asentar = (id: string, cantidad: number, documento: string) =>
    vieja.ejecutar(
      "INSERT INTO libro (id, cuenta, de, cantidad, linea, tipo, documento, fecha) VALUES (?, 'articulo', ?, ?, 1, 'x', ?, '2026')",
      [id, crema!, cantidad, documento],
    )
  // The 7 is what ties the batch to this product: batches name it by `serverId`, the ledger by
  // `localId`.
  await vieja.ejecutar(
    "INSERT INTO articulo_cache (localId, serverId, json, updatedAt) VALUES (?, 7, '{}', '')",
    [crema!],
  )
  // 12 came, one of them sold before; 3 were sold out of the batch, and 2 by a sale that still waits for the cloud.
  const [deCompra, deVenta, deCola] = Array.from({ length: 3 }, nuevoUuid)
  await asentar(deCompra!, 12, ingreso!)
  await asentar(deVenta!, -3, venta!)
  await asentar(deCola!, -2, enCola!)
  // The ledger row doesn't name its batch; this record under the same id does.
  await vieja.ejecutar(
    "INSERT INTO sync_hecho (tabla, id, json, updatedAt) VALUES ('venta_detalle', ?, ?, '')",
    [deVenta!, JSON.stringify({ id: deVenta, id_lote: lote })],
  )
  // This line has no record in `sync_hecho`, so its batch can be found only through the queue.
  const filas = [{ tabla: 'venta_detalle', id: deCola, campos: { id_lote: lote } }]
  await vieja.ejecutar(
    "INSERT INTO outbox (entityType, localId, op, payloadJson, estado, createdAt, updatedAt) VALUES ('sync_op', ?, 'x', ?, 'pendiente', '', '')",
    [enCola!, JSON.stringify({ filas })],
  )
  // The opening amount of the first comes to 6 + 1 + 5 = 12: what is left, what was sold before,
  // and the 3 and 2 sold since. The second names product 8, which has no local record, so it is
  // passed over.
  for (const [id, json] of [
    [
      lote!,
      {
        idArticulo: 7,
        costoUnitario: 20,
        existencia: 6,
        vendidoAntes: 1,
        idIngreso: ingreso,
        calidad: 'primera',
      },
    ],
    // Nobody knows any more what it was.
    [perdido!, { idArticulo: 8, existencia: 5 }],
  ] as const)
    await vieja.ejecutar("INSERT INTO lotes_local (id, json, updatedAt) VALUES (?, ?, '')", [
      id,
      JSON.stringify({ id, ...json }),
    ])
  await vieja.ejecutar(
    "INSERT INTO sync_hecho (tabla, id, json, updatedAt) VALUES ('devoluciones_proveedor', ?, ?, '')",
    [devuelta!, JSON.stringify({ id: devuelta, id_devolucion: 'd' })],
  )
  // Has no document yet; the schema step takes it from `id_devolucion`.
  await vieja.ejecutar(
    "INSERT INTO libro (id, cuenta, de, cantidad, tipo, fecha) VALUES (?, 'articulo', ?, -1, 'DEVOLUCION_PROVEEDOR', '2026')",
    [devuelta!, crema!],
  )
  await vieja.cerrar()

  const base = await bases.abrir('lotes.db', esquema)
  const queda = async () =>
    (
      await base.consultar<{ de: string; suma: number }>(
        "SELECT de, suma FROM libro_sumas WHERE cuenta = 'lote'",
      )
    ).map(({ de, suma }) => [de, suma])
  const cancelar = (documento: string) =>
    base.ejecutar('UPDATE libro SET vale = 0 WHERE documento = ?', [documento])
  // One was sold without a batch: the stock tells that it is gone.
  expect(await queda()).toEqual([[lote, 7]])
  expect(
    await base.consultar(
      "SELECT id, json ->> 'id_producto' articulo, json ->> 'calidad' calidad FROM sync_hecho WHERE tabla = 'lotes'",
    ),
  ).toEqual([{ id: lote, articulo: crema, calidad: 'primera' }])
  expect(await base.consultar("SELECT documento FROM libro WHERE tipo = 'DEVOLUCION_PROVEEDOR'")).toEqual([
    { documento: 'd' },
  ])
  // The batch row copied the document of the sale's line, so its 3 come back: 7 + 3 = 10.
  await cancelar(venta!)
  expect(await queda()).toEqual([[lote, 10]])
  await cancelar(enCola!)
  // The opening row carries the receipt as its document. With both sales cancelled the sum is 12,
  // and this takes it to 0.
  await cancelar(ingreso!)
  expect(await queda()).toEqual([[lote, 0]])
  expect(await revisarLibro(base)).toEqual([])
  // Still 12 after the cancellations, since the payload was written when the file was opened.
  expect(
    await base.consultar(
      "SELECT localId, payloadJson ->> '$.filas[0].campos.existencia_inicial' hay FROM outbox WHERE op = 'lote.sync'",
    ),
  ).toEqual([{ localId: lote, hay: 12 }])
})
