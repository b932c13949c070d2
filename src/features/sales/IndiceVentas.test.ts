/*
 * Checks the search of sales against a real test database: sales are saved as the program saves
 * them, then `IndiceVentas` is asked for words and must answer with their identities, newest
 * first. Each test opens its own database before it saves, and closes its index at the end. The
 * last table needs no database, as it only looks at the query text that `consultaTexto` makes.
 */
import fs from 'node:fs'
import path from 'node:path'
import { expect, test, vi } from 'vitest'
import { type DetalleVenta, leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { archivoBusqueda } from '#data/database/archivosBase'
import { nuevoUuid } from '#data/database/ids'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { filasDeVenta } from './filasVenta'
import { consultaTexto, IndiceVentas } from './IndiceVentas'
import { documentoAFilaLocal } from './ventaGuardada'

/**
 * `campos` comes last, so it can replace any field, the new identity and date too. Each sale
 * carries the code CLA-1 unless its items are replaced.
 */
const venta = (folio: string, articulo: string, campos = {}): DetalleVenta => ({
  ...leerDocumentoVenta({
    folio,
    tipoDocumento: 'VENTA',
    items: [{ nombreArticulo: articulo, sku: 'CLA-1' }],
  }),
  idUuid: nuevoUuid(),
  fechaDocumento: new Date(),
  ...campos,
})

const guardar = (...ventas: DetalleVenta[]) =>
  guardarEnEquipo(tx => {
    for (const una of ventas) tx.guardar('venta_local', documentoAFilaLocal(una))
  })

test('finds a sale by what was in it, made before the index, after it, changed, or on another station', async () => {
  await abrirBaseDePrueba()
  const vieja = venta('V-1', 'Clavo de 2 pulgadas', { nombreCliente: 'José Núñez', total: 1250.5 })
  const ajena = venta('V-2', 'Pinzas de punta', { notas: 'Vehículo: TSURU · Placa: XYZ-123' })
  await guardar(vieja)
  // Stored only as cloud rows, one for the sale and others for its lines, the way a sale of
  // another station is known here.
  await guardarEnEquipo(tx => {
    for (const { tabla, id, campos } of filasDeVenta(ajena))
      tx.guardar('sync_hecho', { tabla, id, json: JSON.stringify({ id, ...campos }), updatedAt: '' })
  })
  // Made after two sales are stored, so these come from the first fill, while V-3 below has to be
  // noticed as a change.
  const indice = new IndiceVentas()
  expect(await indice.buscar('pinzas')).toEqual([ajena.idUuid])
  // The index holds the plate both as XYZ-123 and as XYZ123, so it is found with a hyphen, without
  // one, or as two words.
  for (const placa of ['xyz-123', 'XYZ123', 'xyz 123'])
    expect(await indice.buscar(placa, { enNotas: true })).toEqual([ajena.idUuid])
  const nueva = venta('V-3', 'Clavo de 3 pulgadas')
  await guardar(nueva)
  expect(await indice.buscar('CLAVO pulg')).toEqual([nueva.idUuid, vieja.idUuid])
  expect(await indice.buscar('nunez clavo')).toEqual([vieja.idUuid])
  expect(await indice.buscar('cla1 clavo')).toEqual([nueva.idUuid, vieja.idUuid])
  // No word begins with "gadas"; only the second half of the query, with "pulgadas" as one word,
  // finds it.
  expect(await indice.buscar('pul-gadas nunez')).toEqual([vieja.idUuid])
  expect(await indice.buscar('$1,250.50')).toEqual([vieja.idUuid])
  // Same identity with other lines: the old words must go, or "clavo" would still find it.
  await guardar({ ...nueva, items: venta('', 'Tornillo').items })
  expect([await indice.buscar('clavo'), await indice.buscar('tornillo')]).toEqual([
    [vieja.idUuid],
    [nueva.idUuid],
  ])
  // The sale is kept here, so its cloud row is not indexed by itself; the invoice's words must
  // reach the entry of the local sale.
  const uuid_fiscal = 'ad662d33-6934-459c-a128-bdf0393e0f44'
  const deFactura = { serie_factura: 'FAC', folio_cfdi: 8125, nombre_cliente_factura: 'CAROLINA COSTA' }
  const factura = { id: vieja.idUuid, uuid_fiscal, ...deFactura }
  await guardarEnEquipo(tx =>
    tx.guardar('sync_hecho', {
      tabla: 'ventas',
      id: vieja.idUuid,
      json: JSON.stringify(factura),
      updatedAt: '',
    }),
  )
  // The text stands in the comparison so that a failure tells which one it was.
  for (const texto of ['FAC-8125', 'carolina', uuid_fiscal, 'AD662D33'])
    expect([texto, await indice.buscar(texto)]).toEqual([texto, [vieja.idUuid]])
  indice.alCerrar()
})

test('of very many it finds the newest, though it reads them a few at a time', async () => {
  await abrirBaseDePrueba()
  const ventas = Array.from({ length: 1300 }, (_, n) => venta(`V-${n}`, 'Clavo'))
  await guardar(...ventas)
  const indice = new IndiceVentas()
  await indice.buscar('clavo')
  const otra = venta('V-1300', 'Clavo')
  await guardar(otra)
  // A search gives at most 300: V-1300 first, then V-1299 down to V-1001.
  const esperadas = [otra, ...ventas.toReversed()].slice(0, 300).map(({ idUuid }) => idUuid)
  expect(await indice.buscar('clavo')).toEqual(esperadas)
  indice.alCerrar()
})

// The last case leaves the first 4096 bytes intact, so the damage begins only after the file's
// start.
test.each<[string, (archivo: string) => void]>([
  ['gone', archivo => fs.rmSync(archivo)],
  ['damaged', archivo => fs.writeFileSync(archivo, 'x'.repeat(9000))],
  ['damaged in the middle', archivo => fs.writeFileSync(archivo, fs.readFileSync(archivo).fill(255, 4096))],
])('an index that is %s is made again', async (_, danar) => {
  const { plataforma, base } = await abrirBaseDePrueba()
  const clavo = venta('V-1', 'Clavo')
  await guardar(clavo)
  const indice = new IndiceVentas()
  expect(await indice.buscar('clavo')).toEqual([clavo.idUuid])
  indice.alCerrar()
  const archivo = path.join(plataforma.carpeta, 'bases', archivoBusqueda(base.archivo))
  // `alCerrar` gives nothing to wait for. SQLite removes the -wal file when the last connection
  // closes, so from then on no late write can undo the damage.
  await vi.waitFor(() => expect(fs.existsSync(`${archivo}-wal`)).toBe(false))
  danar(archivo)
  const otro = new IndiceVentas()
  expect(await otro.buscar('clavo')).toEqual([clavo.idUuid])
  otro.alCerrar()
})

test('old sales that come back from a backup are found, too', async () => {
  const { base } = await abrirBaseDePrueba()
  const vieja = venta('V-1', 'Clavo')
  await guardar(venta('V-2', 'Pinzas'))
  const antes = new IndiceVentas()
  expect(await antes.buscar('pinzas')).toHaveLength(1)
  antes.alCerrar()
  // Made before V-2 but saved only now, after the index read V-2 and was closed.
  await guardar(vieja)
  await base.ejecutar('DELETE FROM sync_estado')
  const indice = new IndiceVentas()
  expect(await indice.buscar('clavo')).toEqual([vieja.idUuid])
  indice.alCerrar()
})

// A single letter is dropped when longer words remain, but "7" alone stays. Pesos must match
// whole, while the last word may be a beginning: "1,250.5" also finds 1250.50. Without any letter
// or digit the query is empty, and `buscar` then returns nothing without asking the index.
test.each([
  ['V-0999 josé', '("0999"* "josé"*) OR ("V0999"* "josé"*)'],
  ['"; DROP', '"DROP"*'],
  ['7', '"7"*'],
  ['$9.00 josé', '"9" "00"* "josé"*'],
  ['1,250.5', '"1250" "5"*'],
  [' - ', ''],
])('"%s" asks for %s', (texto, consulta) => expect(consultaTexto(texto)).toBe(consulta))
