/*
 * Checks the words for the scope of a campaign, one row for each way through textoAlcance.
 */
import { expect, it } from 'vitest'
import type { Promocion } from '#business/price/Promocion'
import { registrar } from '#registry'
import { textoAlcance } from './textoAlcance'

const regla = { id: 'r', idProducto: 'a', modo: 'porcentaje', valor: 10 } as const
const ferreteria = { idUuid: 'd', nombre: 'FERRETERÍA' }

it.each<[string, Partial<Promocion>]>([
  ['1 prod.', { reglas: [regla] }],
  ['2 prod.', { alcance: 'productos', idsProductos: ['a', 'b'] }],
  ['Todos los productos', { alcance: 'todos' }],
  ['Todo FERRETERÍA', { alcance: 'departamento', idDepartamento: 'd' }],
  ['Un departamento', { alcance: 'departamento', idDepartamento: 'borrado' }],
])('says "%s" of %j', (texto, campos) => {
  // This taxonomy knows the id "d" alone, so "borrado" stands for a department that is gone and
  // gets the general words.
  registrar('ListaTaxonomia', { porUuid: (id: string) => (id === 'd' ? ferreteria : undefined) } as never)
  // Both lists are given as empty unless the row sets them, because the function asks for their
  // length.
  expect(textoAlcance({ reglas: [], idsProductos: [], ...campos } as Promocion)).toBe(texto)
})
