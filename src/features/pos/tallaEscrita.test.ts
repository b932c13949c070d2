/*
 * Sells one shirt four times by typed text and checks which size and colour end up on the ticket.
 * The mocked dialog takes the first option, so the variant on the line shows how the options were
 * ordered.
 */
import { expect, test, vi } from 'vitest'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import type { OpcionLista } from '#ui/dialogs/preguntas'
import { abrirCaja } from './pruebas'

/** Somebody in a hurry: Enter, without looking. */
vi.mock(import('#ui/dialogs/dialogos'), async original => ({
  ...(await original()),
  // Ignores the question and returns the value of the first option, or undefined when there is
  // none.
  elegirOpcion: async <V>(_: string, opciones: readonly OpcionLista<V>[]) => opciones[0]?.valor,
}))

test('a size that was typed with the name is the first one offered', async () => {
  const { caja, articulo } = await abrirCaja({
    articulos: [{ nombre: 'Playera polo', precioVenta: 100, stock: 40 }],
    modulos: { variantes: true },
  })
  const lista = obtenerListaVariantes()
  await lista.carga
  const { idUuid: idProducto } = articulo('Playera polo')
  // XG Azul is saved first and no case expects it, so an order that ignored the typed words would
  // fail.
  for (const talla of ['XG', 'CH', 'M', 'G'])
    for (const color of ['Azul', 'Rojo'])
      await lista.guardar(lista.nuevo({ idProducto, talla, color, stock: 5 }))
  const vendida = async (escrito: string, conEnter: boolean) => {
    caja.buscador.escribir(escrito)
    await (conEnter ? caja.buscador.enviar() : caja.buscador.elegir({ articulo: articulo('Playera polo') }))
    await caja.buscador.enCurso
    // Each sale adds to the same ticket, so the newest line is the one to read.
    const { tallaVariante, colorVariante } = caja.actual.lineas.at(-1)!
    return `${tallaVariante} ${colorVariante}`
  }
  expect(await vendida('playera polo roja mediana', false)).toBe('M Rojo')
  expect(await vendida('polo grande azul', false)).toBe('G Azul')
  expect(await vendida('polo extra grande roja', true)).toBe('XG Rojo')
  expect(await vendida('playera chica azul', true)).toBe('CH Azul')
})
