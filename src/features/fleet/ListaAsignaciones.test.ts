/*
 * Pins down the rules by which `repartir` turns a pile of assignments into who drives what on a
 * day, then checks two questions put to the real list over a test database. The table-driven cases
 * build bare rows with `pasos` and call `repartir` directly, so they need neither database nor
 * session. The last two tests open the base and register a session before they ask for the list,
 * since saving and the current person depend on them.
 */
import { expect, it } from 'vitest'
import { idDePersona, obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { EstadoSesion, USUARIO_DUENO } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { registrar } from '#registry'
import { type Asignacion, obtenerListaAsignaciones, repartir } from './ListaAsignaciones'

type Paso = [dia: number, ms: number, unidad: string, chofer: string, propia?: boolean]
/**
 * The position in the list becomes `idUuid`, which `repartir` uses to break ties of day and `ms`.
 * The cast is needed because `quien` is left out; `repartir` doesn't read it.
 */
const pasos = (...lista: Paso[]) =>
  lista.map(([dia, ms, unidad, chofer, propia = false], i) => ({
    idUuid: String(i),
    dia: `2026-06-${String(dia).padStart(2, '0')}`,
    ms,
    unidad,
    chofer,
    propia,
  })) as Asignacion[]

// Day 10 is asked for throughout, so the row of day 20 is filtered out and leaves nobody. Where
// ana (ms 7) and beto (ms 9) both took the van on day 5, ana's row is sorted first and beto's is
// skipped, as the van has a driver by then.
it.each([
  ['holds until it is changed', pasos([1, 1, 'van', 'ana']), { van: 'ana' }],
  ['ends when the vehicle is left free', pasos([1, 1, 'van', 'ana'], [3, 2, 'van', '']), {}],
  ['says nothing of days before it', pasos([20, 1, 'van', 'ana']), {}],
  ['gives nobody two', pasos([1, 1, 'van', 'ana'], [2, 2, 'moto', 'ana']), { moto: 'ana' }],
  [
    'leaves a van to who took it first, whoever has signal first',
    pasos([5, 9, 'van', 'beto', true], [5, 7, 'van', 'ana', true]),
    { van: 'ana' },
  ],
  [
    'holds for the office over who took it himself, also when his phone tells it late',
    pasos([5, 10, 'van', 'cris'], [5, 7, 'van', 'ana', true]),
    { van: 'cris' },
  ],
])('an assignment %s', (_, asignaciones, esperado) => {
  // Rows arrive in whatever order devices upload them, so the result must be the same forwards and
  // backwards.
  for (const orden of [asignaciones, [...asignaciones].reverse()])
    expect(Object.fromEntries(repartir(orden, '2026-06-10').choferes)).toEqual(esperado)
})

// Looks at the last decision that counted, not the last row: beto's late taking is skipped before
// it reaches `ultimas`, so the van's entry is still ana's from the office, with `propia` false.
it.each([
  [true, 'whoever took it himself', pasos([1, 1, 'van', 'ana', true])],
  [false, 'whoever got it from the office', pasos([1, 1, 'van', 'ana'])],
  [false, 'whom the office gave what he had taken', pasos([1, 1, 'van', 'ana', true], [2, 2, 'van', 'ana'])],
  [false, 'whose taking came too late', pasos([1, 1, 'van', 'ana'], [2, 2, 'van', 'beto', true])],
])('another vehicle is offered (%s) to %s', (esperado, _, asignaciones) =>
  expect(repartir(asignaciones, '2026-06-10').ultimas.get('van')?.propia).toBe(esperado),
)

// An empty `chofer` in the last decision means left free on purpose. When ana moves to the moto,
// the van loses its driver but its last decision still names her, so it doesn't count as left
// free.
it.each([
  [true, 'left free', pasos([1, 1, 'van', 'ana'], [3, 2, 'van', ''])],
  [true, 'left free though nobody had it', pasos([3, 2, 'van', ''])],
  [false, 'that nobody was given yet', pasos([1, 1, 'moto', 'ana'])],
  [false, 'whose driver got another one', pasos([1, 1, 'van', 'ana'], [2, 2, 'moto', 'ana'])],
  [false, 'that somebody has taken since', pasos([3, 2, 'van', ''], [4, 3, 'van', 'beto', true])],
])('one stays in on purpose (%s): %s', (esperado, _, asignaciones) =>
  expect(repartir(asignaciones, '2026-06-10').ultimas.get('van')?.chofer === '').toBe(esperado),
)

it('an owner who gets an account keeps the vehicle that he had without one', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  const asignaciones = obtenerListaAsignaciones()
  const antes = idDePersona({ usuario: USUARIO_DUENO })
  // `choferDe` and `unidadDe` ask for today when no day is given, so this day must not lie after
  // it.
  await asignaciones.guardar(asignaciones.nuevo({ dia: '2026-06-01', unidad: 'van', chofer: antes }))
  expect(asignaciones.choferDe('van')).toBe(antes)
  const cuenta = { usuario: 'ana@x.mx', idCuenta: 'c1', nombre: 'Ana', activo: true, dueno: true }
  // The question above has already filled the day's cached result. The next one finds the van only
  // if the changed list of people makes it reckon anew, with the old id mapped to the account's.
  await obtenerListaUsuarios().anotar([cuenta])
  expect(asignaciones.unidadDe(idDePersona(cuenta))).toBe('van')
})

it('a list of vehicles tells who has one, or whether it stays in', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  const asignaciones = obtenerListaAsignaciones()
  const { yo } = obtenerListaUsuarios()
  const dia = '2026-06-01'
  await asignaciones.guardar(asignaciones.nuevo({ dia, unidad: 'van', chofer: yo }))
  await asignaciones.guardar(asignaciones.nuevo({ dia, unidad: 'moto', chofer: '' }))
  // The van has a driver, the moto a row with an empty one, and the camión no row at all: the
  // three ways `textoChofer` can answer.
  expect(['van', 'moto', 'camión'].map(unidad => asignaciones.textoChofer(unidad, dia))).toEqual([
    obtenerListaUsuarios().nombreDe(yo),
    'Libre (taller / no sale)',
    'Sin chofer',
  ])
})
