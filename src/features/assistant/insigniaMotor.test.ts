/*
 * Checks etiquetaMotor with padded and capitalised keys, a model suffix, given names, unknown
 * engines and a key that every object inherits.
 */
import { expect, it } from 'vitest'
import { etiquetaMotor } from './insigniaMotor'

it.each([
  ['GEMINI ', '', 'Gemini'],
  ['gemini:flash', '', 'Gemini'],
  ['cfdi_xml', '', 'XML CFDI'],
  ['openai', ' El de siempre ', 'El de siempre'],
  ['mistral', '', 'Mistral'],
  [':x', '', ':x'],
  ['constructor', '', 'Constructor'],
  ['', ' ', ''],
])('%j with the name %j is called %j', (motor, nombre, etiqueta) =>
  expect(etiquetaMotor(motor, nombre)).toBe(etiqueta),
)
