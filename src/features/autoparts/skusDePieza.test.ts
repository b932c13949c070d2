/*
 * Registers one product with its own part number, a maker's number and an equivalent code, then
 * searches for it under several spellings. Both changes go through a single operation, and the
 * searches read the index that it leaves behind.
 */
import { expect, it } from 'vitest'
import { unirPartes } from '#data/records/Registros'
import { registrarOperacion } from '#data/sync/operaciones'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar } from '#registry'
import { idDeEquivalente, obtenerRefacciones } from './IndiceRefacciones'
import { skusDePieza } from './skusDePieza'

it('knows a part by its own number and by the code of any other maker', async () => {
  await abrirCaja({ modulos: { compatibilidad: true }, articulos: [{ nombre: 'Balata', sku: 'BAL-9' }] })
  const articulo = buscar('ListaArticulos').todos[0]!
  const refacciones = obtenerRefacciones()
  await refacciones.cargar()
  // Declared apart because its identifier is worked out from these same fields.
  const equivalente = {
    idProducto: articulo.idUuid,
    tipo: 'intercambio',
    marcaReferencia: '',
    codigo: 'D-8223',
  }
  await registrarOperacion({
    tipo: 'articulo.actualizar',
    descripcion: '',
    ...unirPartes(
      [
        refacciones.cambioFicha(articulo, { numero_parte: 'BP 1234', oem_principal: '0449' }) ?? [],
        refacciones.equivalentes.cambio({ idUuid: idDeEquivalente(equivalente), ...equivalente }) ?? [],
      ].flat(),
    ),
  })
  // Case, spaces and hyphens don't count: "bp-1234" finds "BP 1234". A beginning is no match, so
  // "bp-123" passes the four-character minimum and still finds nothing, while "d8" is turned away
  // by its length.
  for (const [codigo, skus] of [
    ['bp-1234', ['BAL-9']],
    ['0449', ['BAL-9']],
    ['d 8223', ['BAL-9']],
    ['bp-123', []],
    ['d8', []],
  ] as const)
    expect(await skusDePieza(codigo), codigo).toEqual(skus)
})
