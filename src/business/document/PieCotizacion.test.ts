/*
 * Checks the notes of a quote as one text: a footer is written and read back, then texts with
 * missing, damaged or older JSON are read, and at last the headings that people see are compared.
 * The footers to read are built by hand behind the mark, so they can hold what the writer never
 * produces, such as a blank line in the list. Expected counts of three conditions stand for the
 * factory ones.
 */
import { expect, it } from 'vitest'
import { escribirPieCotizacion, leerPieCotizacion, notasParaLeer, type PieCotizacion } from './PieCotizacion'

/**
 * Spelled out here, so a change to the mark in the code fails these tests: notes already stored
 * carry this one.
 */
const marca = '__PIE_COT_V1__'
const conJson = (json: object) => leerPieCotizacion(marca + JSON.stringify(json))

it('writes what it reads, in capitals and without placeholders', () => {
  const pie: PieCotizacion = {
    incluirPie: true,
    factura: ' incluye factura ',
    advertencia: '',
    lineas: ['valida 5 dias', 'Linea azul 2', ' ', 'b', 'c', 'd'],
    notas: 'entregar atrás',
    datosBancarios: {
      incluir: true,
      tipo: 'fiscal',
      banco: 'BX',
      titular: '',
      clabe: '',
      cuenta: '12',
      rfc: '',
    },
  }
  const notas = escribirPieCotizacion(pie)
  expect(notas.split('\n')[0]).toBe('ENTREGAR ATRÁS')
  // The placeholder and the blank line are gone, yet the fourth condition survives, because the
  // list holds more than the three single keys.
  expect(leerPieCotizacion(`\uFEFF${notas}`)).toEqual({
    ...pie,
    factura: 'INCLUYE FACTURA',
    notas: 'ENTREGAR ATRÁS',
    lineas: ['VALIDA 5 DIAS', 'B', 'C', 'D'],
  })
  // Ticked but blank: the key itself is left out of the JSON.
  const vacio = { ...pie.datosBancarios!, banco: ' ', cuenta: '' }
  expect(escribirPieCotizacion({ ...pie, datosBancarios: vacio })).not.toContain('datosBancarios')
})

it.each([
  ['no notes', leerPieCotizacion(''), 3, '', true],
  ['notes alone', leerPieCotizacion('hola'), 3, 'hola', true],
  ['broken JSON', leerPieCotizacion(`hola\n${marca}{`), 3, 'hola', true],
  ['an empty object', conJson({}), 3, '', true],
  ['blank lines', conJson({ lineasAzules: ['a', ' ', 'b'] }), 2, '', true],
  ['said to have none', conJson({ sinLineasAzules: true, lineasAzules: ['a'] }), 0, '', true],
  ['old form', conJson({ lineasAzules: [], validez: 'a' }), 1, '', true],
  ['none at all', conJson({ lineasAzules: [] }), 0, '', true],
  ['a text is no yes', conJson({ incluirPie: 'true' }), 3, '', false],
])('reads %s', (_caso, pie, lineas, notas, incluirPie) => {
  // Only the number of lines is compared, so the factory wording may change.
  expect([pie.lineas.length, pie.notas, pie.incluirPie]).toEqual([lineas, notas, incluirPie])
})

it('tells a missing warning from an empty one', () => {
  expect(conJson({}).advertencia).toContain('SE COTIZO')
  expect(conJson({ advertencia: '' }).advertencia).toBe('')
})

it('tells people what is in the notes, without what the shop left out', () => {
  const datosBancarios = { incluir: true, banco: 'NORTE', clabe: '012' }
  const json = { lineasAzules: ['A', 'B'], advertencia: '', datosBancarios }
  expect(notasParaLeer(`hola\n${marca}${JSON.stringify(json)}`)).toEqual([
    ['Nota libre', 'hola'],
    ['Condiciones', 'A\nB'],
    ['Datos bancarios', 'Banco: NORTE\nCLABE: 012\nTipo: Normal'],
  ])
  // No free text stands before the mark here, so nothing is left at all.
  expect(notasParaLeer(`${marca}${JSON.stringify({ ...json, incluirPie: false })}`)).toEqual([])
  // Once it is sold, nothing is offered any more.
  const vendida = `hola\n${marca}${JSON.stringify({ ...json, factura: 'CON FACTURA' })}`
  expect(notasParaLeer(vendida, { deVenta: true })).toEqual([
    ['Nota libre', 'hola'],
    ['Línea factura', 'CON FACTURA'],
  ])
  expect(notasParaLeer(' sola ')).toEqual([['Notas del documento', 'sola']])
})
