// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { fijarLugares } from '#nav/routes/lugares'
import { abrirRuta, navegador } from '#nav/routes/navegador'
import { ContextoEntrada } from '#nav/routes/pagina'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { obtenerListaHojas, obtenerMaterialesHoja } from '../ListaHojas'
import PantallaHoja from './PantallaHoja'

afterEach(cleanup)

test('a shop that keeps no tasks isn’t offered any on a sheet: nobody would be reminded of them', async () => {
  await abrirCaja()
  registrar('EstadoPestanasVentas', {} as never)
  fijarLugares([{ ruta: '/crm-servicio-detalle', pagina: async () => ({ default: PantallaHoja }) }])
  const hojas = obtenerListaHojas()
  await Promise.all([hojas.carga, obtenerMaterialesHoja().carga])
  const { idUuid } = await hojas.guardar(hojas.nuevo({ titulo: 'Bomba' }))
  void abrirRuta(`/crm-servicio-detalle?id=${idUuid}`)
  const abrir = async (conTareas: boolean) => {
    registrar('ServicioModulos', {
      interruptores: {},
      activo: (clave: string) => clave !== 'tareas' || conTareas,
    } as never)
    render(
      <ContextoEntrada value={navegador.pagina!}>
        <PantallaHoja />
      </ContextoEntrada>,
      { wrapper: RaizInterfaz },
    )
    await screen.findByText('Ventas y cotizaciones')
    const ofrecidas = screen.queryByText('Tareas vinculadas') !== null
    cleanup()
    return ofrecidas
  }
  expect([await abrir(true), await abrir(false)]).toEqual([true, false])
})
