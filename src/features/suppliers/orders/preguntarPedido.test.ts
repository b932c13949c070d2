/*
 * Saves receipts through the warehouse form and watches whether the open supplier order is ended
 * by them. The services work on a test database, and the order is carried from one receipt to the
 * next, so the later expectations depend on those before them.
 */
import '#app/lugares'
import { expect, test } from 'vitest'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { responder } from '#features/pos/pruebas'
import { ControladorIngreso } from '#features/warehouse/receipts/ControladorIngreso'
import { obtenerIngresos } from '#features/warehouse/receipts/ServicioIngresos'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { ListaProveedores } from '../ListaProveedores'
import { pedirPedido } from './permisoPedido'
import { ServicioPedidosProveedor } from './ServicioPedidosProveedor'

test('goods that came with an invoice are asked for their order, and end it', async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
  await registrar('ListaArticulos', new ListaArticulos()).carga
  const crear = (nombre: string, cambios = {}) =>
    obtenerServicioArticulos().crearArticuloLocal(
      { nombre, precioCompra: 1, precioVenta: 9, ...cambios },
      { deltaStock: 0 },
    )
  registrar('ServicioModulos', { activo: () => true } as never)
  registrar('PreferenciasApp', new PreferenciasApp())
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  const [norte, sur] = await Promise.all(
    ['NORTE', 'SUR'].map(nombre => proveedores.guardar(proveedores.nuevo({ nombre }))),
  )
  // A product names its supplier by number, while the receipt form further down is given the UUID.
  const martillo = await crear('Martillo', { idProveedorPreferido: norte!.idProveedor })
  const otro = await crear('Foco')
  const servicio = registrar('ServicioPedidosProveedor', new ServicioPedidosProveedor())
  const { idUuid } = await servicio.crear(
    'Enero',
    [{ articulo: martillo, cantidad: 10 }],
    (await pedirPedido(''))!,
  )
  // Without respuesta no question is expected, and one that came up would leave the saving
  // unanswered. With it the saving and the answer have to run together, since the first waits for
  // the second.
  const recibir = async (idProveedor: string, articulos: (typeof martillo)[], respuesta?: boolean) => {
    const c = new ControladorIngreso()
    c.elegirProveedor(idProveedor)
    for (const articulo of articulos) c.renglones.agregar(articulo, 10)
    await Promise.all([
      c.f.guardar(),
      respuesta !== undefined && responder(['app-modal-pantalla-completa', respuesta]),
    ])
    return servicio.pedidos.porUuid(idUuid)!.estado
  }
  // From somebody else, or with more than was ordered, it isn't that one.
  expect(await recibir(sur!.idUuid, [martillo])).toBe('ABIERTO')
  // The order waits for the hammer but not for the other product, and one stranger among the goods
  // rules it out.
  expect(await recibir(norte!.idUuid, [martillo, otro])).toBe('ABIERTO')
  expect(await recibir(norte!.idUuid, [martillo], false)).toBe('ABIERTO')
  expect(await recibir(norte!.idUuid, [martillo], true)).toBe('COMPLETADO')
  // A completed order is no longer among the open ones, so nobody is asked.
  expect(await recibir(norte!.idUuid, [martillo])).toBe('COMPLETADO')
  // Of the receipts saved so far one was tied to the order, the one answered with yes; cancelling
  // it takes its ten pieces back.
  const ultimo = obtenerIngresos().ingresos.todos.find(({ idPedido }) => idPedido)!
  await obtenerIngresos().cancelarIngreso(ultimo, {} as never)
  expect(servicio.pedidos.porUuid(idUuid)!.estado).toBe('ABIERTO')
})
