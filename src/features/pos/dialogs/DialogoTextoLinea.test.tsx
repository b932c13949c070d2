// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import type { LineasVenta } from '../lines/LineasVenta'
import { abrirLinea, lineaLibre } from '../lines/lineas'
import { DialogoTextoLinea } from './DialogoTextoLinea'
import { conFormato, faltaEnTexto } from './textoConFormato'

afterEach(cleanup)

it('keeps the format of a line that came with one, and gives it back after a look at its plain text', async () => {
  const cambiar = vi.fn()
  const nombreArticulo = '<p>Bomba <strong>1 HP</strong></p>'
  // A free line starts as plain text, so name and flag are both replaced to get one with format.
  const linea = { ...abrirLinea(lineaLibre('x', 1, 1)), nombreArticulo, nombreArticuloEsHtml: true }
  render(<DialogoTextoLinea lineas={{ cambiar } as never as LineasVenta} linea={linea} cerrar={() => {}} />, {
    wrapper: RaizInterfaz,
  })
  const formato = screen.getByRole('switch', { name: 'Usar formato HTML' })
  // cerrar does nothing here, so the dialog stays mounted and can be saved again and again; only
  // the last call counts.
  const seGuarda = async (texto: string, nombreArticuloEsHtml: boolean) => {
    fireEvent.click(screen.getByRole('button', { name: 'Guardar' }))
    await waitFor(() =>
      expect(cambiar).toHaveBeenLastCalledWith(linea, { nombreArticulo: texto, nombreArticuloEsHtml }),
    )
  }
  await seGuarda(nombreArticulo, true)
  // Off: the plain text is taken from the HTML, without its bold and in capitals.
  fireEvent.click(formato)
  await seGuarda('BOMBA 1 HP', false)
  // On again: the text still says what the HTML says, so the old HTML comes back with its bold.
  fireEvent.click(formato)
  await seGuarda(nombreArticulo, true)
  fireEvent.click(formato)
  // Now the text differs, so switching builds a new paragraph from it: the bold is gone, and < and
  // & are escaped while the quote stays.
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'TUBO < 2" & TAPA' } })
  fireEvent.click(formato)
  await seGuarda('<p>TUBO &lt; 2" &amp; TAPA</p>', true)
})

it('takes a number that is scanned right away as one more word', async () => {
  const cambiar = vi.fn()
  const linea = abrirLinea(lineaLibre('Taladro', 1, 1))
  render(<DialogoTextoLinea lineas={{ cambiar } as never as LineasVenta} linea={linea} cerrar={() => {}} />, {
    wrapper: RaizInterfaz,
  })
  const campo = screen.getByRole<HTMLTextAreaElement>('textbox')
  const guardar = async (texto: string) => {
    fireEvent.change(campo, { target: { value: texto } })
    fireEvent.click(screen.getByRole('button', { name: 'Guardar' }))
    await waitFor(() => expect(cambiar).toHaveBeenCalled())
    return cambiar.mock.lastCall?.[1].nombreArticulo
  }
  // The field opens as 'TALADRO ' with a space behind it, so the code doesn't stick to the name.
  // The line break that the scanner sends is trimmed on saving.
  expect(await guardar(`${campo.value}AB65\n`)).toBe('TALADRO AB65')
})

// Plain text may have exactly 600 characters. With format that limit doesn't apply, but the tags
// count: 50,000 letters and the 7 characters of their paragraph make 50,007, which is too much.
it.each([
  ['', false, 'El texto no puede quedar vacío'],
  ['<p> </p><p><br></p>', true, 'El texto no puede quedar vacío'],
  ['x'.repeat(600), false, undefined],
  ['x'.repeat(601), false, 'Máximo 600 caracteres'],
  [conFormato('x'.repeat(601)), true, undefined],
  [conFormato('x'.repeat(50_000)), true, 'Máximo 50000 caracteres en HTML'],
])('says what is wrong with %.20s', (texto, esHtml, falta) => expect(faltaEnTexto(texto, esHtml)).toBe(falta))
