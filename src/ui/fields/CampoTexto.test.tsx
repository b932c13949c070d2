// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { RaizInterfaz } from '../RaizInterfaz'
import { CampoTexto, type PropsCampoTexto } from './CampoTexto'

afterEach(cleanup)

it.each<[string, Partial<PropsCampoTexto>, string]>([
  ['a number', { tipo: 'dinero' }, '1250'],
  ['a name that is mostly another one', { deNuevo: true }, '1250'],
  ['any other text', {}, ''],
])('marks %s for whoever comes to write over it', async (_texto, props, marcado) => {
  render(<CampoTexto etiqueta="Campo" valor="1250" {...props} />, { wrapper: RaizInterfaz })
  const campo = screen.getByLabelText<HTMLInputElement>('Campo')
  campo.focus()
  await Promise.resolve()
  expect(campo.value.slice(campo.selectionStart!, campo.selectionEnd!)).toBe(marcado)
})
