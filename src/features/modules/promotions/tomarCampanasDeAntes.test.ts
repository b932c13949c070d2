/*
 * Runs the move of old campaigns twice over the same stored key, against a till with one product.
 * The first round holds an entry that can't be read and must keep the list; the second holds the
 * good one alone and must clear it.
 */
import { expect, it } from 'vitest'
import { obtenerCampanas } from '#business/price/ListaCampanas'
import { ListaTaxonomia } from '#features/catalogue/taxonomy/ListaTaxonomia'
import { abrirCaja } from '#features/pos/pruebas'
import { plataforma } from '#platform/Plataforma'
import { registrar } from '#registry'
import { tomarCampanasDeAntes } from './tomarCampanasDeAntes'

const CLAVE = 'vavo.promociones'

it('campaigns of one device go to all tills once, and an unreadable one keeps the old list', async () => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'Foco' }] })
  registrar('ListaTaxonomia', new ListaTaxonomia())
  const { idArticulo, idUuid } = articulo('Foco')
  // The product is named by its local number, as text; the result must name it by its uuid.
  const item = { id: 'r', id_producto: String(idArticulo), modo: 'precio_fijo', valor: 12 }
  const buena = { id: 'a', titulo: 'Verano', extra: { tipo: 'porcentaje', items: [item] } }
  // An empty title makes the second entry unreadable.
  for (const [guardadas, queda] of [
    [[buena, { id: 'b', titulo: '' }], true],
    [[buena], false],
  ] as const) {
    await plataforma().preferencias.guardar(CLAVE, JSON.stringify(guardadas))
    await tomarCampanasDeAntes()
    expect(Boolean(plataforma().preferencias.leer(CLAVE))).toBe(queda)
  }
  const { todos } = obtenerCampanas()
  // The campaign was read in both rounds and yet is there once, since its old id gives the same
  // uuid each time.
  expect(todos).toMatchObject([{ titulo: 'Verano', reglas: [{ idProducto: idUuid, valor: 12 }] }])
})
