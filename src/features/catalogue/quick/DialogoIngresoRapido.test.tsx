// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, expect, it } from 'vitest'
import { leerArticuloJson } from '#business/article/Articulo'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import { ListaArticulos } from '../ListaArticulos'
import { DialogoIngresoRapido } from './DialogoIngresoRapido'

beforeAll(precargarVistas)
afterEach(cleanup)

it('takes the number that is typed right after choosing what is counted', async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('PreferenciasApp', new PreferenciasApp())
  // Answers that every module is off.
  registrar('ServicioModulos', { activo: () => false } as never)
  registrar('ListaArticulos', new ListaArticulos())
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  // Stored before rendering, so the dialog opens with a supplier on record.
  await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
  const articulo = leerArticuloJson({ idArticulo: 1, nombre: 'Huevo', stock: 9 })
  render(<DialogoIngresoRapido articulo={articulo} cerrar={() => {}} />, { wrapper: RaizInterfaz })
  // Text of the first label of whatever has the focus. An element without a label gives undefined,
  // and the expectation fails.
  const conCursor = () => (document.activeElement as HTMLInputElement).labels?.[0]?.textContent
  // Adjusting comes first, so the second round is sure to change the mode and mount the other
  // field.
  for (const [modo, campo] of [
    ['Ajustar stock', 'Stock total que debe quedar'],
    ['Ingresar cantidad', 'Cantidad a ingresar'],
  ] as const) {
    const eleccion = screen.getByRole('radio', { name: modo })
    // As any click does.
    act(() => eleccion.focus())
    // `fireEvent.click` sends the click alone and moves no focus, hence the step before it. With
    // the focus on the radio button, the expectation holds only if the newly shown field takes the
    // cursor from it.
    fireEvent.click(eleccion)
    expect(conCursor()).toContain(campo)
  }
})
