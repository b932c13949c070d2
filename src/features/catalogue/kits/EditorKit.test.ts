import { expect, it } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { abrirCaja } from '#features/pos/pruebas'
import { obtenerListaKits } from '../ListaKits'
import { EditorKit } from './EditorKit'

it('a kit is put together, leads to its first fault, and costs at the till what was typed', async () => {
  const { caja, articulo } = await abrirCaja({
    articulos: [
      { nombre: 'Balata', sku: 'BAL', precioVenta: 100, precioCompra: 60 },
      { nombre: 'Líquido', sku: 'LIQ', precioVenta: 50, precioCompra: 20 },
    ],
  })
  const lista = obtenerListaKits()
  await lista.carga
  const parte = (nombre: string, cantidad: number) => ({
    clave: nuevoUuid(),
    articulo: articulo(nombre).idUuid,
    nombre,
    cantidad,
  })
  const editor = new EditorKit(undefined)
  const faltaEn = async () => {
    const guardado = await editor.f.guardar()
    return editor.f.falla?.campo ?? guardado?.nombreKit
  }
  const pasos = [
    ['nombre', () => editor.f.cambiar('nombre', 'Frenos')],
    ['sku', () => editor.f.cambiar('sku', 'liq')],
    ['sku', () => editor.f.cambiar('sku', 'kit-1')],
    ['precio', () => editor.f.cambiar('precio', '250')],
    ['descripcion', () => editor.f.cambiar('descripcion', 'Frenos delanteros')],
    ['lineas', () => editor.f.cambiar('lineas', [parte('Balata', 2), parte('Líquido', 1)])],
  ] as const
  for (const [campo, escribir] of pasos) {
    expect(await faltaEn()).toBe(campo)
    escribir()
  }
  expect([editor.costo, editor.ganancia]).toEqual([140, 75.52])
  expect(await faltaEn()).toBe('Frenos')

  const [kit] = lista.todos
  expect(kit).toMatchObject({ sku: 'KIT-1', totalItems: 2 })
  expect(caja.conjuntos.pagaPor(kit!)).toBe(250)
  const copia = new EditorKit(undefined, kit)
  expect(copia.f.datos).toMatchObject({ nombre: 'Copia de Frenos', sku: '', precio: '250.00' })
  expect(copia.renglones.piezas).toBe(3)
})
