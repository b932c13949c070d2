import { autorun } from 'mobx'
import { expect, it } from 'vitest'
import { obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import { SIN_PERFIL } from '#business/customer/PerfilTallerCliente'
import { abrirCaja } from '#features/pos/pruebas'
import { ServicioClientes } from '../ServicioClientes'
import { ControladorListaClientes } from './ControladorListaClientes'

it('finds a customer by the vehicle that stands outside, also one that was noted during the search', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }, { nombreCliente: 'Beto' }] })
  const { lista } = new ControladorListaClientes()
  const alaVista = autorun(() => lista.visibles)
  const hallados = (texto: string) => {
    lista.buscar(texto)
    return lista.visibles.map(({ nombreCliente }) => nombreCliente)
  }
  expect(hallados('camioneta')).toEqual([])
  const vehiculo = { id: 'v', idVehiculoCatalogo: '', vin: '', anio: undefined, motor: '', notas: '' }
  const vehiculos = [{ ...vehiculo, placa: 'ABC-123', aliasUnidad: 'Camioneta' }]
  await new ServicioClientes().guardarCliente(cliente('Beto'), {}, { perfil: { ...SIN_PERFIL, vehiculos } })
  expect(obtenerPerfilesTaller().unidades.get(cliente('Beto').idUuid)).toEqual(['ABC-123 (Camioneta)'])
  expect(hallados('camioneta')).toEqual(['Beto'])
  expect(hallados('abc-123')).toEqual(['Beto'])
  alaVista()
})
