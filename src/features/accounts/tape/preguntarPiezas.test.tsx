// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { leerArticuloJson } from '#business/article/Articulo'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { navegador } from '#nav/routes/navegador'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { preguntarPiezas } from './preguntarPiezas'

const foco = { ...leerArticuloJson({}), nombre: 'Foco', stock: 5 }

afterEach(cleanup)

it('takes half a piece out of the stock only of what is sold in parts', async () => {
  await abrirBaseDePrueba()
  // Opens the question with 1.5 pieces, accepts it as it stands and hands back the promise, which
  // stays pending where the dialog refuses.
  const preguntar = (permiteDecimales: boolean) => {
    const pedido = preguntarPiezas({ ...foco, permiteDecimales }, 1.5)
    const dialogo = navegador.tope!
    const cerrar = (respuesta?: unknown) => navegador.cerrarEntrada(dialogo, respuesta)
    render(dialogo.dibujar!(cerrar), { wrapper: RaizInterfaz })
    fireEvent.click(screen.getByRole('button', { name: 'Ligar producto' }))
    return pedido
  }
  expect(await preguntar(true)).toEqual({ piezas: 1.5, descontar: true })
  // The test rendered the dialog itself, so answering it doesn't take it off the page. With a
  // second "Ligar producto" button there, getByRole would throw.
  cleanup()
  const pieza = preguntar(false)
  await screen.findByText(/debe ser entera/)
  // A fraction is refused only where it would leave the stock, so unticking lets the same 1.5
  // through.
  fireEvent.click(screen.getByRole('checkbox', { name: /Descontar/ }))
  fireEvent.click(screen.getByRole('button', { name: 'Ligar producto' }))
  expect(await pieza).toEqual({ piezas: 1.5, descontar: false })
})
