import { expect, test, vi } from 'vitest'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { registrar } from '#registry'
import { compartirPapeles, cuidarPapeles, papelesDe } from './papeles'

const foto = { nombre: 'a.jpg', tipo: 'image/jpeg', bytes: new Uint8Array([1]) }
const nota = { nombre: 'nota.pdf', tipo: 'application/pdf', bytes: new Uint8Array([2]) }

test.each(['flota_unidad', 'flota_servicio', 'flota_hoja'] as const)(
  'another device sees the photos and papers of a %s',
  async de => {
    await abrirBaseDePrueba()
    const propios = papelesDe(de, 'x')
    await propios.agregar(foto, 'Golpe')
    await propios.agregar(nota)
    await compartirPapeles()
    expect(propios.deOtros).toEqual([])
    // The same business, on a device that holds none of these files.
    registrar('ListaAdjuntos', { cargada: true, por: () => [] } as never)
    expect(propios.deOtros).toMatchObject([
      { registro: 'x', leyenda: 'Golpe', papel: '', imagen: '' },
      { registro: 'x', leyenda: '', papel: 'nota.pdf', imagen: '' },
    ])
  },
)

test('what is taken away at once is left on no device', async () => {
  await abrirBaseDePrueba()
  cuidarPapeles()
  const papeles = papelesDe('flota_servicio', 'x')
  await papeles.quitar(await papeles.agregar(nota))
  const { idUuid } = await papeles.agregar(foto)
  const vistos = () => {
    const deOtro = papelesDe('flota_servicio', 'x')
    vi.spyOn(deOtro, 'todos', 'get').mockReturnValue([])
    return deOtro.deOtros.map(uno => uno.idUuid)
  }
  // They are told of in the order in which they came.
  await vi.waitUntil(() => vistos().includes(idUuid))
  expect(vistos()).toEqual([idUuid])
})
