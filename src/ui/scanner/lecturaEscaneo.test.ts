/*
 * Runs raw readings through interpretarEscaneo and compares the name and key that come out, with
 * labels, bare codes and damaged text among them.
 */
import { expect, it } from 'vitest'
import { interpretarEscaneo } from './lecturaEscaneo'

// 'AB12' is a key as up to three letters and digits; 'PIÑA1' is a name, since Ñ fits neither
// pattern of esClave.
it.each<[string, string | undefined, string | undefined]>([
  ['Martillo|MAR-01', 'Martillo', 'MAR-01'],
  ['  Martillo｜MAR-01     ', 'Martillo', 'MAR-01'],
  ['Llave`TOR 1/4', 'Llave', 'TOR 1/4'],
  ['|12345', undefined, '12345'],
  ['Martillo|martillo', 'Martillo', undefined],
  ['Martillo|SIN CLAVE', 'Martillo', undefined],
  ['Martillo|N/A', 'Martillo', undefined],
  ['ofertas\r\nMartillo|MAR-01\r\nhoy', 'Martillo', 'MAR-01'],
  ['7501055300075\nAbarrotes', undefined, '7501055300075'],
  ['\u001d7501055300075\u200e', undefined, '7501055300075'],
  ['7', undefined, '7'],
  ['AB12', undefined, 'AB12'],
  ['TOR-1.5', undefined, 'TOR-1.5'],
  ['PIÑA1', 'PIÑA1', undefined],
  ['CAÃ‘A', 'CANA', undefined],
  ['papel higiénico', 'papel higiénico', undefined],
  ['tornillo-largo', 'tornillo-largo', undefined],
  [' ', undefined, undefined],
])('"%s"', (leido, nombre, clave) => {
  const { texto: _, esQrEtiqueta, ...partes } = interpretarEscaneo(leido)
  // toEqual takes a key that is undefined for one that is absent, as in '|12345', where nombre is
  // there but undefined.
  expect(partes).toEqual({ ...(nombre && { nombre }), ...(clave && { clave }) })
  expect(esQrEtiqueta).toBe(/[|｜`]/.test(leido))
})
