// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { observable, runInAction } from 'mobx'
import { afterEach, expect, it } from 'vitest'
import { RaizInterfaz } from '../RaizInterfaz'
import { mostrarAviso, mostrarBannerAviso } from './avisos'

afterEach(cleanup)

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

it.each([
  ['Proveedor', 'Proveedor creado', 'Proveedor creado'],
  ['Sucursales', 'Sucursal creada', 'Sucursal creada'],
  ['Sucursales', 'Operativa: Norte', 'Sucursales Operativa: Norte'],
  ['Mes', 'Mapa guardado', 'Mes Mapa guardado'],
])('says no word twice: %s, %s', async (titulo, mensaje, dicho) => {
  render(<RaizInterfaz>{null}</RaizInterfaz>)
  mostrarBannerAviso({ titulo, mensaje })
  await expect.poll(() => screen.getByRole('status').querySelector('.texto')?.textContent).toBe(dicho)
})
