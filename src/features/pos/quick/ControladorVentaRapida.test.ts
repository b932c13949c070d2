import { runInAction } from 'mobx'
import { expect, it } from 'vitest'
import { abrirCaja, alContado, responder, ultimoAviso } from '../pruebas'
import { ControladorVentaRapida } from './ControladorVentaRapida'

const jitomate = {
  nombre: 'Jitomate',
  precioVenta: 50 / 1.16,
  usaBascula: true,
  permiteDecimales: true,
  kilosPorEmpaque: 2.5,
  precioEmpaque: 100,
}
const refresco = { nombre: 'Refresco', precioVenta: 20 / 1.16 }

async function abrirRapida() {
  const tienda = await abrirCaja({ rol: 'VENDEDOR', articulos: [jitomate, refresco] })
  const rapida = new ControladorVentaRapida(tienda.caja)
  const poner = async (pesoKg: number, estable = true) => {
    runInAction(() => {
      const { bascula } = rapida
      if (pesoKg < 0.02) bascula.devolverCarga()
      bascula.lectura = { pesoKg, estable, sobrecarga: false }
    })
    rapida.alPesar()
    await tienda.caja.lista()
    await new Promise(seguir => setTimeout(seguir, 5))
    return tienda.caja.actual.lineas.map(({ cantidad }) => cantidad)
  }
  return { ...tienda, rapida, poner }
}

it('takes a bag from the scale once, with what is added to it, and no article that isn’t weighed', async () => {
  const { rapida, articulo, poner } = await abrirRapida()
  expect(await poner(1)).toEqual([])
  await poner(0)
  await rapida.tocar(articulo('Refresco'))
  expect(await poner(1)).toEqual([1])
  await poner(0)
  await rapida.tocar(articulo('Jitomate'))
  expect(await poner(1.25, false)).toEqual([1])
  expect(await poner(1.25)).toEqual([1, 1.25])
  expect(await poner(1.26)).toEqual([1, 1.25])
  expect(await poner(1.5)).toEqual([1, 1.5])
  expect(await poner(0.7)).toEqual([1, 1.5])
  await poner(0)
  expect(await poner(0.5)).toEqual([1, 2])
})

it('a whole box costs what the shop has set, beside what is sold loose, and nobody has to agree', async () => {
  const { rapida, caja, articulo } = await abrirRapida()
  await rapida.venderEmpaque()
  expect(ultimoAviso()).toBe('Caja: Elige un artículo')
  rapida.elegido = articulo('Jitomate')
  await rapida.venderEmpaque()
  await caja.agregarArticulo(articulo('Jitomate'), 1)
  await rapida.venderEmpaque()
  expect(caja.actual.lineas.map(({ nombreArticulo, cantidad }) => [nombreArticulo, cantidad])).toEqual([
    ['JITOMATE · EMPAQUE DE 2.5 KG', 5],
    ['JITOMATE', 1],
  ])
  expect(caja.actual.totales.total).toBe(250)
  const [venta] = await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  expect(venta?.total).toBe(250)
  expect(articulo('Jitomate').stock).toBe(94)
})
