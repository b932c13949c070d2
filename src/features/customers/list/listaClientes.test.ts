/*
 * Tests the list controller against a till set up by abrirCaja, with real saving of customers and
 * containers. Both tests change data after the controller was made, to show that it follows along
 * without being built again.
 */
import { autorun } from 'mobx'
import { expect, it, vi } from 'vitest'
import { obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import { SIN_PERFIL } from '#business/customer/PerfilTallerCliente'
import { abrirCaja } from '#features/pos/pruebas'
import { obtenerEnvases, registrarMovimientoEnvase } from '#features/warehouse/containers/envases'
import { ServicioClientes } from '../ServicioClientes'
import { ControladorListaClientes } from './ControladorListaClientes'

it('finds a customer by the vehicle that stands outside, also one that was noted during the search', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }, { nombreCliente: 'Beto' }] })
  const { lista } = new ControladorListaClientes()
  // Keeps the list observed, as an open page would. The later search must then notice the saved
  // vehicle by itself.
  const alaVista = autorun(() => lista.visibles)
  const hallados = (texto: string) => {
    lista.buscar(texto)
    return lista.visibles.map(({ nombreCliente }) => nombreCliente)
  }
  // Nothing matches yet, so the later find can only come from the vehicle.
  expect(hallados('camioneta')).toEqual([])
  const vehiculo = { id: 'v', idVehiculoCatalogo: '', vin: '', anio: undefined, motor: '', notas: '' }
  const vehiculos = [{ ...vehiculo, placa: 'ABC-123', aliasUnidad: 'Camioneta' }]
  await new ServicioClientes().guardarCliente(cliente('Beto'), {}, { perfil: { ...SIN_PERFIL, vehiculos } })
  expect(obtenerPerfilesTaller().unidades.get(cliente('Beto').idUuid)).toEqual(['ABC-123 (Camioneta)'])
  expect(hallados('camioneta')).toEqual(['Beto'])
  // The same vehicle is found by its plate, in small letters though it was saved in capitals.
  expect(hallados('abc-123')).toEqual(['Beto'])
  alaVista()
})

it('tells what containers a customer has, also once he took some while another page was open', async () => {
  const { cliente } = await abrirCaja({
    clientes: [{ nombreCliente: 'Ana' }],
    modulos: { envases_retornables: true },
  })
  const lista = new ControladorListaClientes()
  const envase = await obtenerEnvases().guardar(obtenerEnvases().nuevo({ nombre: 'REJA' }))
  const parte = { columna: 'id_cliente', id: cliente('Ana').idUuid } as const
  // Recorded after the controller exists, so its first reading alone can't be relied on to hold
  // these three.
  await registrarMovimientoEnvase({ envase, parte, tipo: 'prestamo', cantidad: 3, nota: '' })
  // The controller reads the containers again without anyone awaiting it, so the test has to wait
  // for the result.
  await vi.waitFor(() => expect(lista.envases.get(parte.id)).toBe('REJA: 3'))
  lista.alCerrar()
})
