// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { observer } from 'mobx-react-lite'
import { afterEach, expect, test } from 'vitest'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { ServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { ControladorRevisionPrecarga } from './ControladorRevisionPrecarga'
import { leerDocumentoCompra } from './DocumentoCompra'
import { candidatoDe } from './LineaPrecarga'
import { TarjetaLineaPrecarga } from './TarjetaLineaPrecarga'

// Takes the card of the last test off the page; otherwise `screen` would find the fields and
// buttons of both.
afterEach(cleanup)

test('whoever took the wrong one of several products still finds the others, and may make a new one', async () => {
  await abrirBaseDePrueba()
  // "Crear artículo" is drawn only for those who may edit products, so the role must be set before
  // the card is rendered.
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  await registrar('ListaArticulos', new ListaArticulos()).carga
  const candidatos = []
  // Real products in the catalogue, not invented candidates: the card looks each one up by its
  // number to write its name on the button.
  for (const nombre of ['Clavo', 'Clavija'])
    candidatos.push(candidatoDe(await new ServicioArticulos().crearArticuloLocal({ nombre })))
  const revision = new ControladorRevisionPrecarga(
    leerDocumentoCompra({ lineas: [{ descripcion: 'CLAV', candidatos }] }),
  )
  // The line is read inside an observer, so that the card gets the current one after each choice
  // and not the one it was first rendered with.
  const Tarjeta = observer(() => <TarjetaLineaPrecarga linea={revision.lineas[0]!} revision={revision} />)
  render(<Tarjeta />, { wrapper: RaizInterfaz })
  // The chosen product loses its button while the other keeps its own. Choosing "Clavija" must
  // therefore bring "Clavo" back.
  fireEvent.click(screen.getByRole('button', { name: 'Clavo' }))
  await screen.findByRole('button', { name: 'Cambiar' })
  screen.getByRole('button', { name: 'Crear artículo' })
  fireEvent.click(screen.getByRole('button', { name: 'Clavija' }))
  await screen.findByRole('button', { name: 'Clavo' })
  expect(revision.lineas).toMatchObject([{ articulo: { nombreArticulo: 'Clavija' } }])
  revision.alCerrar()
})

test('a quantity that can’t be is not left standing beside the one that comes in', async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  await registrar('ListaArticulos', new ListaArticulos()).carga
  const revision = new ControladorRevisionPrecarga(
    leerDocumentoCompra({ lineas: [{ descripcion: 'CLAVO', cantidad: 3 }] }),
  )
  const Tarjeta = observer(() => <TarjetaLineaPrecarga linea={revision.lineas[0]!} revision={revision} />)
  render(<Tarjeta />, { wrapper: RaizInterfaz })
  const campo = screen.getByLabelText<HTMLInputElement>('Cantidad')
  // Gives the text while the field still has the focus and again after leaving it; the first must
  // be read before `blur`.
  const escribir = (texto: string) => {
    fireEvent.focus(campo)
    fireEvent.change(campo, { target: { value: texto } })
    const escrito = campo.value
    fireEvent.blur(campo)
    return [escrito, campo.value]
  }
  // "0" and an empty text stay while typed, then the line's 3 returns. 4.5 is accepted, so it
  // remains and reaches the line.
  expect(escribir('0')).toEqual(['0', '3'])
  expect(escribir('')).toEqual(['', '3'])
  expect(escribir('4.5')).toEqual(['4.5', '4.5'])
  expect(revision.lineas).toMatchObject([{ cantidad: 4.5 }])
  revision.alCerrar()
})
