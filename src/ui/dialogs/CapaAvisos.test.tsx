// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { observable, runInAction } from 'mobx'
import { expect, it } from 'vitest'
import { RaizInterfaz } from '../RaizInterfaz'
import { mostrarAviso } from './avisos'

it('offers what a notice can do only while it can be done', async () => {
  const caja = observable({ ocupada: false })
  render(<RaizInterfaz>{null}</RaizInterfaz>)
  const accion = { etiqueta: 'Deshacer', alPresionar: () => {}, mientras: () => !caja.ocupada }
  const boton = () => screen.queryByRole('button', { name: 'Deshacer' })
  const ocupar = (ocupada: boolean) =>
    runInAction(() => {
      caja.ocupada = ocupada
    })
  mostrarAviso('Carrito', 'Refresco eliminado', { accion })
  await expect.poll(boton).not.toBeNull()
  ocupar(true)
  await expect.poll(boton).toBeNull()
  expect(screen.getByRole('status').textContent).toContain('Refresco eliminado')
  ocupar(false)
  await expect.poll(boton).not.toBeNull()
})
