// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { buscar, registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { FICHAS } from '../fichasTecnicas'
import { obtenerListaHojas } from '../ListaHojas'
import { CampoDeFicha } from './CampoDeFicha'
import { EdicionHoja } from './EdicionHoja'

afterEach(cleanup)

// A real form and a real encrypted store take part here, so what is tested is the path from a
// keystroke to the store and back into a newly opened page.
test('the password of a received machine is kept, though its page closes while the cursor is still in it', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual())
  buscar('EstadoSesion').activarUsuarioLocal({ idUsuario: -1, usuario: 'ana', rol: 'ADMINISTRADOR' })
  buscar('RolActual').fijarRol('ADMINISTRADOR')
  const lista = obtenerListaHojas()
  await lista.carga
  const hoja = await lista.guardar(lista.nuevo({ titulo: 'Laptop', tipo: 'COMPUTO' }))
  const campo = FICHAS.COMPUTO.campos.find(({ forma }) => forma === 'secreto')!
  const edicion = new EdicionHoja(hoja)
  const abrir = () =>
    render(<CampoDeFicha f={edicion.f} campo={campo} hoja={hoja.idUuid} />, { wrapper: RaizInterfaz })
  const pagina = abrir()
  const casilla = screen.getByLabelText(campo.etiqueta)
  // No change is awaited, so three saves are under way when the page closes; the last one, '123',
  // has to be what remains.
  for (const value of ['1', '12', '123']) fireEvent.change(casilla, { target: { value } })
  pagina.unmount()
  // The second page shares the form with the first but starts with an empty text, so '123' can
  // reach it only through the store.
  abrir()
  expect(await screen.findByDisplayValue('123')).toBeTruthy()
  // The sheet itself gets the mark 'S', not the password.
  expect(edicion.f.datos[campo.clave]).toBe('S')
  edicion.alCerrar()
})
