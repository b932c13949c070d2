/*
 * Holds the catalogue against the program's own source text and pins down what ticking a module
 * gives. The first test collects the quoted keys from the sources and looks each one up; the other
 * two run marcarPermiso on empty or small sets.
 */
import { expect, it } from 'vitest'
import { escribirPoliticaEnClaves, politicaDesdeClaves } from '#data/session/PoliticaAutorizaciones'
import { clavesConocidas, marcarPermiso } from './catalogoPermisos'

const fuentes = import.meta.glob<string>(['../../../**/*.{ts,tsx}', '!../../../**/*.test.*'], {
  query: '?raw',
  import: 'default',
  eager: true,
})

/** What stands in the program as 'acc.ventas.cancelar', or several of them in one text as the places name them. */
const CLAVES = /'((?:(?:mod|pag|acc|campo)\.[a-z_]+(?:\.[a-z_]+)* ?)+)'/g

it('every right that the program demands can be granted', () => {
  const otorgables = new Set(clavesConocidas)
  // The keys of the authorisation policy aren't in the catalogue; a policy with everything allowed
  // writes them into the set.
  escribirPoliticaEnClaves(politicaDesdeClaves({ has: () => true }), otorgables)
  // One quoted text may hold several keys, hence the split; the file name tells where a missing
  // key is used.
  const faltan = Object.entries(fuentes).flatMap(([archivo, texto]) =>
    [...texto.matchAll(CLAVES)]
      .flatMap(([, claves = '']) => claves.trim().split(' '))
      .filter(clave => !otorgables.has(clave))
      .map(clave => `${clave} (${archivo})`),
  )
  expect(faltan).toEqual([])
})

it('a module brings its everyday rights along, and takes away all of them', () => {
  const conModulo = marcarPermiso(new Set(), 'mod.ventas', true)
  expect(['pag.ventas.crear', 'acc.ventas.cancelar'].map(clave => conModulo.has(clave))).toEqual([
    true,
    false,
  ])
  // A delicate key has to be ticked by itself, yet clearing the module removes it too.
  const conTodo = marcarPermiso(conModulo, 'acc.ventas.cancelar', true)
  expect([...marcarPermiso(conTodo, 'mod.ventas', false)]).toEqual([])
})

it('what the shop earns, owes and holds is shown to nobody who only got the reports as a whole', () => {
  const reportes = [...marcarPermiso(new Set(), 'mod.reportes', true)].sort()
  expect(reportes).toEqual([
    'acc.reportes.anomalias',
    'acc.reportes.nl',
    'acc.reportes.proyecciones',
    'mod.reportes',
    'pag.reportes.menu',
  ])
})
