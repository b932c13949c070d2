/*
 * Puts damage of two kinds into a till and checks that its lists still show what they should. The
 * first test writes 1500 random rows as if they came from the cloud, then looks at the ledger, the
 * lists and the sales. The second spoils pages of the closed database file, opens it again and
 * compares the same three figures before and after the repair.
 */
import path from 'node:path'
import { expect, test } from 'vitest'
import { Azar } from '#bench/Azar'
import { leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { nuevoUuid } from '#data/database/ids'
import { asentar } from '#data/ledger/asentar'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { guardarDeNube, guardarEnEquipo } from '#data/sync/operaciones'
import { escribirFilas } from '#data/sync/Receptor'
import { tablasDeSync } from '#data/sync/tablas'
import { abrirCaja } from '#features/pos/pruebas'
import { documentoAFilaLocal } from '#features/sales/ventaGuardada'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { estropear } from '#platform/node/sqlite/pruebas'
import { buscar, registrar } from '#registry'
import { receptores } from './receptores'

/**
 * One pool for all tables: a row is drawn without regard to which columns its table has.
 */
const COLUMNAS = [
  ...['nombre', 'codigo_barras', 'precio', 'cantidad', 'id_producto', 'id_venta', 'id_cliente', 'id_envase'],
  ...['id_compra', 'id_proveedor', 'id_titular', 'tipo_titular', 'estado', 'total', 'monto', 'pago_credito'],
  ...['forma_pago', 'fecha_venta', 'tipo', 'importe_deposito', 'tara_kg', 'clave', 'valor', 'borrado_en'],
]
const RAROS = [
  ...[null, '', 0, -1, 3.333, 1e12, '1e999', 'NaN', '12,5', true, [], {}, { a: 1 }, [null, 1, {}], '{"a":'],
  ...['cerrada', 'recibida', 'cancelada', 'credito', 'mixto', 'CLIENTE', 'PROVEEDOR', '2026-02-31'],
  ...['<img src=x onerror=alert(1)>', '\u0000', '\ud800', 'e\u0301', '__proto__'],
]

test('no damaged row of the cloud holds up the others, or makes a figure endless', async () => {
  const azar = new Azar(7)
  const { articulo, cliente, ventas } = await abrirCaja({
    articulos: [{ nombre: 'Clavo' }],
    clientes: [{ nombreCliente: 'Ana' }],
  })
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  // Only 12 ids serve 1500 rows, so the same records are hit over and over. As the ids are also
  // among the values, a damaged row can point to a real product or customer.
  const ids = [articulo('Clavo').idUuid, cliente('Ana').idUuid, ...Array.from({ length: 10 }, nuevoUuid)]
  for (let vez = 0; vez < 1500; vez++) {
    // A column drawn twice keeps its last value, so a row has at most 8 fields.
    const campos = Object.fromEntries(
      Array.from({ length: 8 }, () => [azar.uno(COLUMNAS), azar.uno([...RAROS, ...ids])]),
    )
    const fila = { tabla: azar.uno(tablasDeSync), id: azar.uno(ids), campos }
    await guardarDeNube([fila], (tx, filas) => escribirFilas(tx, filas, receptores))
  }
  expect(await revisarLibro()).toEqual([])
  const listas = [buscar('ListaArticulos'), buscar('ListaClientes'), ventas, proveedores]
  for (const lista of listas) {
    await lista.recargar()
    // NaN and Infinity are of type number too: they pass this filter and are caught by the next.
    const cifras = lista.todos.flatMap(uno => Object.entries(uno).filter(([, v]) => typeof v === 'number'))
    expect([lista.falla, cifras.filter(([, cifra]) => !Number.isFinite(cifra))]).toEqual([undefined, []])
  }
  for (const { idUuid } of ventas.todos)
    expect(await buscar('ServicioVentas').cargarVentaLocal(idUuid)).toMatchObject({ idUuid })
})

test('damaged sums and indexes hide no product and no sale, and are right again after the repair', async () => {
  const articulos = Array.from({ length: 120 }, (_, n) => ({ nombre: `Clavo ${n}`, stock: 5 }))
  const { articulo, plataforma, local, base } = await abrirCaja({ articulos })
  // The copy is made before the sale, with the stock still at 5. Putting it back alone would give
  // 120, 5 and 0 after the repair.
  await plataforma.bases.copiar(base.archivo)
  const { idUuid } = articulo('Clavo 7')
  await guardarEnEquipo(tx => {
    // The stock goes from 5 to 3, the figure expected below.
    asentar(tx, [{ id: nuevoUuid(), cuenta: 'articulo', de: idUuid, cantidad: -2 }])
    const venta = leerDocumentoVenta({ tipoDocumento: 'VENTA', folio: 'V-1' })
    tx.guardar('venta_local', documentoAFilaLocal({ ...venta, idUuid: nuevoUuid() }))
  })
  // The file is changed from outside, so the database has to be closed first.
  await local.cerrar()
  const archivo = path.join(plataforma.carpeta, 'bases', base.archivo)
  for (const nombre of ['libro_sumas', 'sqlite_autoindex_sync_hecho_1'])
    estropear(archivo, nombre, { paginas: 9 })

  const danada = await abrirCaja({ carpeta: plataforma.carpeta })
  const ver = () => [
    buscar('ListaArticulos').todos.length,
    danada.articulo('Clavo 7').stock,
    danada.ventas.todos.length,
  ]
  expect(ver()).toEqual([120, 3, 1])
  await danada.local.recuperar()
  await Promise.all([buscar('ListaArticulos').carga, danada.ventas.carga])
  expect(ver()).toEqual([120, 3, 1])
  expect(await revisarLibro()).toEqual([])
})
