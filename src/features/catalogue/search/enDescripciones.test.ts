/*
 * Opens a till with two products and checks, through ofrecerArticulos, that the words of a
 * description count only once the names have given nothing.
 */
import { expect, test } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { ofrecerArticulos } from './ofrecerArticulos'

test('what only the description of a product tells finds it, where nothing else does, and never by a mere Enter', async () => {
  await abrirCaja({
    articulos: [
      { nombre: 'SIERRA', descripcion: '<p>Para <b>madera</b> y melamina</p>' },
      { nombre: 'TABLA DE PINO', descripcion: 'Se corta con sierra' },
    ],
  })
  const ofrecer = (texto: string) => {
    const { articulos, nota, seguro } = ofrecerArticulos(texto, { maximo: 15 })
    return [articulos.map(({ nombre }) => nombre), nota, seguro]
  }
  expect(ofrecer('MADERA melamina')).toEqual([['SIERRA'], 'Lo dice su descripción:', false])
  // TABLA DE PINO has "sierra" in its description too, but a name already fits, so it is left out
  // and no note comes.
  expect(ofrecer('sierra')).toEqual([['SIERRA'], undefined, true])
  expect(ofrecer('unicornio')).toEqual([[], undefined, false])
})
