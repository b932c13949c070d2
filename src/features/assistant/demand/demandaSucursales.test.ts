/*
 * Sells in two branches through a real till, then checks the demand read from those sales and how
 * an answer of the cloud is turned into suggestions. Only the current branch and the cloud's
 * answers are faked. The sales must come first, since the suggestions are asked for with the
 * demand they produce.
 */
import { expect, it, vi } from 'vitest'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { nuevoUuid } from '#data/database/ids'
import { MATRIZ } from '#data/database/matriz'
import { asentar } from '#data/ledger/asentar'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirCaja, alContado, responder } from '#features/pos/pruebas'
import { LineasVendidas } from '#features/sales/LineasVendidas'
import { registrar } from '#registry'
import { leerDemanda, pedirSugerencias } from './demandaSucursales'

it('tells what each branch sold and has, and the cloud says what to move', async () => {
  // Vela is never sold and Instalación is a service, so neither may turn up in the demand.
  const { caja, articulo } = await abrirCaja({
    articulos: [
      { nombre: 'Foco', precioVenta: 10, stock: 9 },
      { nombre: 'Pila', precioVenta: 10, stock: 5 },
      { nombre: 'Instalación', precioVenta: 10, esServicio: true },
      { nombre: 'Vela', precioVenta: 10, stock: 7 },
    ],
  })
  const sucursales = registrar('ListaSucursales', new ListaSucursales())
  registrar('LineasVendidas', new LineasVendidas())
  await sucursales.carga
  const norte = sucursales.nuevo({ nombre: 'Norte', activa: true })
  await sucursales.guardar(norte)
  const foco = articulo('Foco').idUuid
  // Gives Norte 4 Foco of its own through the ledger; the 9 from above lie in Matriz.
  await guardarEnEquipo(tx =>
    asentar(tx, [{ id: nuevoUuid(), cuenta: 'articulo', de: foco, cantidad: 4, sucursal: norte.idUuid }]),
  )
  // Charging waits for the dialogs to be answered, so both have to run together.
  const vender = async (nombre: string, cantidad: number) => {
    await caja.agregarArticulo(articulo(nombre), cantidad)
    await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  }
  await vender('Foco', 2)
  await vender('Instalación', 5)
  await vender('Pila', 1)
  // The next sale counts for Norte while the getter is replaced.
  const enNorte = vi.spyOn(sucursales, 'aqui', 'get').mockReturnValue(norte)
  await vender('Foco', 3)
  enNorte.mockRestore()

  const demanda = await leerDemanda(7)
  expect(demanda.map(({ articulo: { nombre }, vendidas }) => [nombre, vendidas])).toEqual([
    ['Foco', 5],
    ['Pila', 1],
  ])
  // Matriz had 9 and sold 2, Norte had 4 and sold 3.
  expect(demanda[0]!.sucursales).toEqual([
    { idSucursal: MATRIZ, nombre: 'Matriz', vendidas: 2, existencia: 7 },
    { idSucursal: norte.idUuid, nombre: 'Norte', vendidas: 3, existencia: 1 },
  ])

  const post = vi.spyOn(ClienteApi.prototype, 'post')
  // The bare 3 is dropped, an unknown action counts as an order, and a missing name becomes
  // 'Producto'.
  post.mockResolvedValueOnce({
    ok: true,
    sugerencias: [{ accion: 'traspasar', id_producto: foco }, { accion: '?' }, 3],
  })
  const { sugerencias } = await pedirSugerencias(demanda)
  expect(sugerencias.map(({ traspasar, nombre }) => [traspasar, nombre])).toEqual([
    [true, 'Producto'],
    [false, 'Producto'],
  ])
  // A refusal has to reject, not look like an empty list.
  post.mockResolvedValueOnce({ ok: false })
  await expect(pedirSugerencias(demanda)).rejects.toThrow('IA no disponible en este momento')
})
