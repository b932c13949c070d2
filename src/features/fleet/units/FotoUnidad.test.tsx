// @vitest-environment happy-dom
import { render, waitFor } from '@testing-library/react'
import { expect, it } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { obtenerListaUnidades } from '../ListaUnidades'
import { papelesDe } from '../papeles'
import { FotoUnidad, RetratoUnidad } from './FotoUnidad'

it('shows a vehicle that another device has photographed', async () => {
  await abrirBaseDePrueba()
  plataforma().nube.direcciones.api = 'https://nube.example'
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const unidad = await obtenerListaUnidades().guardar(obtenerListaUnidades().nuevo({ nombre: 'Van' }))
  await papelesDe('flota_unidad', unidad.idUuid).cargar()
  const comunes = buscar('ListaPapelesUnidad')
  const imagen = 'ab'.repeat(32)
  await comunes.guardar(comunes.nuevo({ registro: unidad.idUuid, imagen }))
  const { container } = render(
    <>
      <FotoUnidad unidad={unidad} />
      <RetratoUnidad unidad={unidad} />
    </>,
    { wrapper: RaizInterfaz },
  )
  const direccion = `https://nube.example/v1/medios/imagen/${imagen}`
  await waitFor(() =>
    expect([...container.querySelectorAll('img')].map(({ src }) => src)).toEqual([direccion, direccion]),
  )
})
