// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { abrirCaja, ultimoAviso } from '#features/pos/pruebas'
import { navegador } from '#nav/routes/navegador'
import { Emergentes } from '#ui/dialogs/Emergentes'
import { Formulario } from '#ui/forms/Formulario'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { PaginaRenglones } from './PaginaRenglones'
import type { Renglon } from './Renglon'
import { Renglones } from './Renglones'

afterEach(cleanup)

/** Saves two nails; while that is under way one more is scanned, and four brushes. */
async function guardarMientrasSeEscanea(pagina: { siempreNuevo?: boolean; rutaAlterna?: string }) {
  const { caja, articulo } = await abrirCaja({ articulos: [{ nombre: 'Clavo' }, { nombre: 'Brocha' }] })
  const f = new Formulario<{ lineas: readonly Renglon[] }, string>(
    { lineas: [] },
    {
      // Runs only on the click below, by which time `de` is assigned. It calls `agregar` and not
      // `escanear`, so nothing is queued by `mientras`: the pieces enter the lines while the save
      // is under way, and the nail line grows from 2 to 3.
      guardar: async () => {
        await de.agregar(articulo('Clavo'))
        await de.agregar(articulo('Brocha'), 4)
        return 'guardado'
      },
    },
  )
  const de = new Renglones<Renglon>({
    leer: () => f.datos.lineas,
    poner: lineas => f.cambiar('lineas', lineas),
  })
  await de.agregar(articulo('Clavo'), 2)
  const alGuardar = vi.fn()
  render(
    <PaginaRenglones
      formulario={f}
      de={de}
      titulo="Ingreso"
      etiqueta="Guardar"
      alGuardar={alGuardar}
      {...pagina}
    >
      <p>Proveedor</p>
    </PaginaRenglones>,
    { wrapper: RaizInterfaz },
  )
  fireEvent.click(screen.getByRole('button', { name: /Guardar/ }))
  // The page awaits `alGuardar` after it has begun the next document, but before it resets the
  // form or closes. With `siempreNuevo` the lines are settled here; with `rutaAlterna` there is
  // more to wait for.
  await vi.waitFor(() => expect(alGuardar).toHaveBeenCalledWith('guardado'))
  caja.alCerrar()
  return f
}

it('leaves of a document that was saved only what was scanned meanwhile: all of it would be saved once more', async () => {
  const f = await guardarMientrasSeEscanea({ siempreNuevo: true })
  // Of 3 nails 2 were saved, so 1 is left; none of the 4 brushes was in the saved document.
  expect(f.cambios.lineas?.map(({ nombre, cantidad }) => [nombre, cantidad])).toEqual([
    ['Clavo', 1],
    ['Brocha', 4],
  ])
})

it('tells what a record that closes with its page was saved without, and leaves no second one behind', async () => {
  const f = await guardarMientrasSeEscanea({ rutaAlterna: '/kits-ventas' })
  await vi.waitFor(() => expect(ultimoAviso()).toContain('Falta agregar Clavo, Brocha.'))
  // `dejarFuera` resets the form before it shows the banner, so once the notice is there the form
  // must be untouched.
  expect(f.tocado).toBe(false)
})

it('a line whose quantity is 0 goes with the cursor, but not behind a notice that asks for its quantity', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [{ nombre: 'Clavo' }] })
  // The form and its lines refer to each other, but only inside functions that run once both
  // exist.
  const f: Formulario<{ lineas: readonly Renglon[] }, string> = new Formulario(
    { lineas: [] as readonly Renglon[] },
    { revisar: () => de.falla, guardar: async () => 'guardado' },
  )
  const de = new Renglones<Renglon>({
    leer: () => f.datos.lineas,
    poner: lineas => f.cambiar('lineas', lineas),
  })
  await de.agregar(articulo('Clavo'), 2)
  render(
    <>
      <PaginaRenglones formulario={f} de={de} titulo="Ajuste" etiqueta="Guardar" alGuardar={() => {}}>
        <p>Motivo</p>
      </PaginaRenglones>
      <Emergentes />
    </>,
    { wrapper: RaizInterfaz },
  )
  const campo = screen.getByLabelText('Cantidad de Clavo')
  fireEvent.change(campo, { target: { value: '0' } })
  fireEvent.click(screen.getByRole('button', { name: /Guardar/ }))
  // A nail allows no decimals, so 0 gets the message for whole quantities, and `revisar` keeps the
  // form from being saved.
  await screen.findByText('Clavo: escribe una cantidad entera mayor a cero')
  fireEvent.blur(campo)
  // Leaving the field while the notice is open must not remove the line that the notice asks to
  // have corrected.
  expect(de.todos).toHaveLength(1)
  // Takes what is open off the navigation stack, so that the same blur now removes the line.
  act(() => navegador.retirar([...navegador.pila]))
  fireEvent.blur(campo)
  expect(de.todos).toEqual([])
  caja.alCerrar()
})
