import { expect, test } from 'vitest'
import { exigirBase } from '#data/database/BaseLocal'
import { leerColaSinSubir } from '#data/sync/cuidarCola'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { ListaClientes } from '#features/customers/ListaClientes'
import { obtenerServicioClientes } from '#features/customers/ServicioClientes'
import { RolActual } from '#nav/access/RolActual'
import { buscar, registrar } from '#registry'
import { hacerValerArticulos, hacerValerClientes } from './hacerValer'

const SUBIDA = 'https://x.mx/v1/medios/imagen/a'

test('what a copy says otherwise goes to the cloud as a change, and what was deleted since comes back', async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  await registrar('ListaArticulos', new ListaArticulos()).carga
  await registrar('ListaClientes', new ListaClientes()).carga
  const [articulos, clientes] = [obtenerServicioArticulos(), obtenerServicioClientes()]
  const clavo = await articulos.crearArticuloLocal({
    nombre: 'Clavo',
    precioVenta: 10,
    imagenUrl: 'media/productos/a.jpg',
  })
  const taza = await articulos.crearArticuloLocal({ nombre: 'Taza' })
  const rosa = await clientes.crearClienteLocal({ nombreCliente: 'Rosa' })
  const copia = await exigirBase().consultar('SELECT * FROM articulo_cache')
  const suyos = await exigirBase().consultar('SELECT * FROM cliente_cache')

  await articulos.actualizarArticuloSinConexion(clavo, {
    precioVenta: 99,
    ubicacion: 'P9',
    imagenUrl: SUBIDA,
  })
  await articulos.ocultarArticulos([taza])
  await clientes.guardarCliente(rosa, { nombreCliente: 'Otra' })
  const nuevo = await articulos.crearArticuloLocal({ nombre: 'Nuevo' })
  await exigirBase().ejecutar("UPDATE outbox SET estado = 'hecho'")
  await hacerValerArticulos(copia)
  await hacerValerClientes(suyos)

  const lista = buscar('ListaArticulos')
  expect(lista.porUuid(clavo.idUuid)).toMatchObject({ precioVenta: 10, ubicacion: '', imagenUrl: SUBIDA })
  expect([taza, nuevo].map(({ idUuid }) => lista.porUuid(idUuid)?.nombre)).toEqual(['Taza', 'Nuevo'])
  expect(buscar('ListaClientes').porUuid(rosa.idUuid)?.nombreCliente).toBe('Rosa')
  const { operaciones } = await leerColaSinSubir()
  const dichos = JSON.stringify(operaciones)
  for (const { idUuid } of [clavo, taza, rosa]) expect(dichos).toContain(idUuid)
  expect(dichos).not.toContain(nuevo.idUuid)
})
