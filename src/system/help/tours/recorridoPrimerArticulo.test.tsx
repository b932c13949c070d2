// @vitest-environment happy-dom
import { cleanup, render } from '@testing-library/react'
import { createRef } from 'react'
import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ColumnaFicha, ColumnaVenta } from '#features/catalogue/editor/columnasArticulo'
import { EditorArticulo } from '#features/catalogue/editor/EditorArticulo'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { RolActual } from '#nav/access/RolActual'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import { recorridoPrimerArticulo } from './recorridoPrimerArticulo'

beforeAll(precargarVistas)
afterEach(cleanup)

// Each of these kinds has an entry in `EXTRAS`, and each entry points at another control:
// technical sheet, size, bar code and stock.
it.each(['refaccionaria', 'ropa', 'farmacia', 'muebleria'])(
  'the first product of a shop of kind “%s”: each step in its form points at one control',
  async giro => {
    await abrirBaseDePrueba()
    registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
    registrar('PreferenciasApp', new PreferenciasApp())
    registrar('ListaArticulos', new ListaArticulos())
    registrar('ListaProveedores', new ListaProveedores())
    const modulos = registrar('ServicioModulos', new ServicioModulos())
    // The extra steps for spare parts and for clothes point at controls of their own, so the
    // matching module is switched on for that kind and off for the others.
    await modulos.guardar({ compatibilidad: giro === 'refaccionaria', variantes: giro === 'ropa' })
    const editor = new EditorArticulo(undefined, {}, { completo: true })
    render(
      <>
        <ColumnaVenta editor={editor} marco={createRef()} />
        <ColumnaFicha editor={editor} />
      </>,
      { wrapper: RaizInterfaz },
    )
    // The step that saves is left out, since only the two columns of the form are rendered here.
    const enFicha = recorridoPrimerArticulo(giro).pasos.filter(
      ({ sobreVentanas, clave }) => sobreVentanas && clave !== 'guardar_articulo',
    )
    // Name, price and the extra of the trade; a kind without an entry in `EXTRAS` would give 2.
    expect(enFicha).toHaveLength(3)
    // Polls until the form has settled. A 0 means that a label or field name no longer fits its
    // selector, a 2 that the selector is ambiguous; where a selector lists two alternatives, both
    // together must give 1.
    await vi.waitFor(() =>
      expect(enFicha.map(({ ancla }) => document.querySelectorAll(ancla!).length)).toEqual([1, 1, 1]),
    )
  },
)
