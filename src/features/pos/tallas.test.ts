/*
 * Tests how the till treats articles with sizes: which one is offered first, when one counts as
 * sold out, and when the question is skipped. Variants are saved in the shop's list, articles go
 * through the search box or straight to the ticket, and the resulting lines, notices and stock are
 * read back. The size dialog is mocked to take its first option, so a question leaves its trace
 * only as a size on the line.
 */
import { expect, test, vi } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { EditorArticulo } from '#features/catalogue/editor/EditorArticulo'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { registrarAjusteStock } from '#features/warehouse/registrarAjusteStock'
import { buscar } from '#registry'
import type { OpcionLista } from '#ui/dialogs/preguntas'
import { abrirCaja, alContado, responder, ultimoAviso } from './pruebas'

/** Somebody in a hurry: Enter, without looking. */
vi.mock(import('#ui/dialogs/dialogos'), async original => ({
  ...(await original()),
  // Since the first option wins, these tests depend on the order in which the options are handed
  // over.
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
  for (const talla of ['XG', 'CH', 'M', 'G'])
    for (const color of ['Azul', 'Rojo'])
      await lista.guardar(lista.nuevo({ idProducto, talla, color, stock: 5 }))
  const vendida = async (escrito: string, conEnter: boolean) => {
    caja.buscador.escribir(escrito)
    // Enter submits the typed text alone, while elegir names the article and leaves only the size
    // to be found in the text.
    await (conEnter ? caja.buscador.enviar() : caja.buscador.elegir({ articulo: articulo('Playera polo') }))
    // The line is read once the search has finished its work; before that the last line could
    // still be the previous sale's.
    await caja.buscador.enCurso
    const { tallaVariante, colorVariante } = caja.actual.lineas.at(-1)!
    return `${tallaVariante} ${colorVariante}`
  }
  expect(await vendida('playera polo roja mediana', false)).toBe('M Rojo')
  expect(await vendida('polo grande azul', false)).toBe('G Azul')
  expect(await vendida('polo extra grande roja', true)).toBe('XG Rojo')
  expect(await vendida('playera chica azul', true)).toBe('CH Azul')
})

test('a size that is sold out is no longer sold where the shop gives out no more than it has', async () => {
  const { caja, articulo, ventas } = await abrirCaja({
    articulos: [{ nombre: 'Playera polo', precioVenta: 100, stock: 0 }],
    modulos: { variantes: true },
  })
  // Without this preference the sale of a size with 0 left would not have to be refused.
  await buscar('PreferenciasApp').cambiar({ permitirStockNegativo: false })
  const lista = obtenerListaVariantes()
  await lista.carga
  // A function, so that the article is looked up again at each use.
  const playera = () => articulo('Playera polo')
  const [chica, grande] = await Promise.all(
    ['CH', 'G'].map(talla => lista.guardar(lista.nuevo({ idProducto: playera().idUuid, talla }))),
  )
  // Only CH receives the 3 pieces. G stays at 0 although the shirt as a whole now has stock, so
  // the check has to be made per size.
  await registrarAjusteStock([{ articulo: playera(), variante: chica!.idUuid, delta: 3 }], 'HALLAZGO', {
    uuid: nuevoUuid(),
  })
  await caja.agregarArticulo(playera(), 1, { variante: grande })
  // No answer is prepared, because the sale must stop at the notice before it asks for payment.
  await caja.cobrarVenta()
  expect(ultimoAviso()).toBe('Inventario: No hay existencia suficiente de PLAYERA POLO · G (hay 0)')
  expect(ventas.todos).toEqual([])
  // The refused line is still on the ticket and would block the next sale too.
  caja.lineas.eliminar(caja.lineas.todas[0]!)
  await caja.agregarArticulo(playera(), 3, { variante: chica })
  // Taking 3 of 3 is allowed: the limit is what there is, and CH ends at 0.
  await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  expect(lista.porUuid(chica!.idUuid)?.stock).toBe(0)
})

test('nobody is asked for the size of a service that was goods once', async () => {
  const { caja, articulo } = await abrirCaja({
    articulos: [{ nombre: 'Bordado', precioVenta: 100 }],
    modulos: { variantes: true },
  })
  const lista = obtenerListaVariantes()
  const { idUuid: idProducto } = articulo('Bordado')
  await lista.guardar(lista.nuevo({ idProducto, talla: 'CH' }))
  // Both calls add to the same ticket, so the second result also holds the first line. As a
  // service it has no size; turned back into goods, the variant that was kept all along is asked
  // for again and CH is taken.
  const vender = async (esServicio: boolean) => {
    const editor = new EditorArticulo(articulo('Bordado'))
    editor.cambiarTipo(esServicio)
    await editor.formulario.guardar()
    await caja.agregarArticulo(articulo('Bordado'), 1)
    return caja.actual.lineas.map(({ tallaVariante, cantidad }) => [tallaVariante, cantidad])
  }
  expect(await vender(true)).toEqual([[undefined, 1]])
  expect(await vender(false)).toEqual([
    [undefined, 1],
    ['CH', 1],
  ])
})
