// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { observable, runInAction } from 'mobx'
import { afterEach, expect, it, vi } from 'vitest'
import { RaizInterfaz } from '../RaizInterfaz'
import { mostrarAviso, mostrarBannerAviso } from './avisos'

/**
 * Vitest lifts `vi.mock` above the imports, so what its factory uses has to be hoisted as well.
 */
const capas = vi.hoisted(() => ({ deArriba: [] as HTMLElement[] }))
vi.mock('#nav/routes/capas', async original => ({
  ...(await original<object>()),
  // Reads the field at each call, so a test can put in its own layers after the mock is set up.
  capaDeArriba: () => capas.deArriba,
}))

afterEach(() => {
  capas.deArriba = []
  cleanup()
})

it('offers what a notice can do only while it can be done', async () => {
  const caja = observable({ ocupada: false })
  render(<RaizInterfaz>{null}</RaizInterfaz>)
  // `mientras` is called while the banner renders as an observer, so a change of `ocupada` is
  // enough to draw it again.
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
  // Only the button goes; the notice itself stays.
  expect(screen.getByRole('status').textContent).toContain('Refresco eliminado')
  ocupar(false)
  await expect.poll(boton).not.toBeNull()
})

// A plural ending is cut from the title only after four letters: "Sucursales" becomes "Sucursal",
// which the message already starts with. "Mes" stays whole, or "M" would match "Mapa" and the
// title would be lost.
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

// At top 0 the header counts, being less than its height of 50 down. The title ends at 600 and the
// buttons start at 900, which leaves 892 - 612 = 280, just the least width allowed. At 230 no
// header is found and no width is set.
it.each([
  ['of a page', 0, '280px'],
  ['of a question in the middle of the screen', 230, ''],
])('gives way to the header %s', async (_, top, ancho) => {
  const capa = document.createElement('div')
  capa.innerHTML = '<header><div class="barra"><h1></h1><div class="acciones"></div></div></header>'
  const poner = (parte: string, left: number, width: number) =>
    Object.assign(capa.querySelector(parte)!, {
      getBoundingClientRect: () => new DOMRect(left, top, width, 50),
    })
  // Nothing is laid out here, so sizes are made up; `clientHeight` has only a getter and must be
  // defined, not assigned.
  Object.defineProperty(poner('.barra', 360, 560), 'clientHeight', { value: 50 })
  poner('h1', 400, 200)
  poner('.acciones', 900, 0)
  capas.deArriba = [capa]
  window.innerWidth = 1280
  render(<RaizInterfaz>{null}</RaizInterfaz>)
  mostrarBannerAviso({ titulo: 'Caja', mensaje: 'Corte registrado' })
  const aviso = () => screen.getByRole('status').querySelector<HTMLElement>(':has(> .texto)')
  await expect.poll(() => aviso()?.style.width).toBe(ancho)
})
