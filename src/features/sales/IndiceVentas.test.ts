import { expect, test } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { type DetalleVenta, leerDocumentoVenta } from './DocumentoVenta'
import { filasDeVenta } from './filasVenta'
import { consultaTexto, IndiceVentas } from './IndiceVentas'
import { documentoAFilaLocal } from './ventaGuardada'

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
  const ajena = venta('V-2', 'Pinzas de punta')
  await guardar(vieja)
  await guardarEnEquipo(tx => {
    for (const { tabla, id, campos } of filasDeVenta(ajena))
      tx.guardar('sync_hecho', { tabla, id, json: JSON.stringify({ id, ...campos }), updatedAt: '' })
  })
  const indice = new IndiceVentas()
  expect(await indice.buscar('pinzas')).toEqual([ajena.idUuid])
  const nueva = venta('V-3', 'Clavo de 3 pulgadas')
  await guardar(nueva)
  expect(await indice.buscar('CLAVO pulg')).toEqual([nueva.idUuid, vieja.idUuid])
  expect(await indice.buscar('nunez clavo')).toEqual([vieja.idUuid])
  expect(await indice.buscar('$1,250.50')).toEqual([vieja.idUuid])
  await guardar({ ...nueva, items: venta('', 'Tornillo').items })
  expect([await indice.buscar('clavo'), await indice.buscar('tornillo')]).toEqual([
    [vieja.idUuid],
    [nueva.idUuid],
  ])
  indice.alCerrar()
})

test.each([
  ['V-0999 josé', '"0999"* "josé"*'],
  ['"; DROP', '"DROP"*'],
  ['7', '"7"*'],
  [' - ', ''],
])('"%s" asks for %s', (texto, consulta) => expect(consultaTexto(texto)).toBe(consulta))
