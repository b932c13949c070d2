// @vitest-environment happy-dom
import { cleanup, render, waitFor } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { obtenerListaUnidades } from '../ListaUnidades'
import { papelesDe } from '../papeles'
import { FotoUnidad, RetratoUnidad } from './FotoUnidad'

afterEach(cleanup)

/**
 * 64 hexadecimal characters, as the pair is repeated 32 times.
 */
const id = 'ab'.repeat(32)
const direccion = `https://nube.example/v1/medios/imagen/${id}`

// Runs twice, with the bare id and with the full address, and both must end in the same picture
// source.
it.each([id, direccion])('shows a vehicle that another device has photographed, as %s', async imagen => {
  await abrirBaseDePrueba()
  plataforma().nube.direcciones.api = 'https://nube.example'
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const unidad = await obtenerListaUnidades().guardar(obtenerListaUnidades().nuevo({ nombre: 'Van' }))
  // The papers of this vehicle are loaded before the list behind them is looked up by its
  // registered name.
  await papelesDe('flota_unidad', unidad.idUuid).cargar()
  const comunes = buscar('ListaPapelesUnidad')
  // Only a reference is stored, without any image data on this device, as when the photo was taken
  // elsewhere. `registro` ties it to the vehicle.
  await comunes.guardar(comunes.nuevo({ registro: unidad.idUuid, imagen }))
  const { container } = render(
    <>
      <FotoUnidad unidad={unidad} />
      <RetratoUnidad unidad={unidad} />
    </>,
    { wrapper: RaizInterfaz },
  )
  // Waits because the sources may not be there at the first render. Two equal addresses are
  // expected, one from the row's picture and one from the portrait.
  await waitFor(() =>
    expect([...container.querySelectorAll('img')].map(({ src }) => src)).toEqual([direccion, direccion]),
  )
})
