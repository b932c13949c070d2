/*
 * Checks how a row from the cloud is reconciled with changes that still wait here. `resolverFila`
 * takes the cloud's row and the waiting changes, and gives the row that holds from now on along
 * with the disputed fields. `trasDisputas` then turns a waiting change into what should still be
 * sent. Some tests first join changes with `unirFilas`, since a joined change has to settle just
 * as well as separate ones.
 */
import { expect, test } from 'vitest'
import { resolverFila, trasDisputas } from './disputas'
import { type CambioFila, soloCambios, unirFilas } from './filasPendientes'

const linea = { cantidad: 2, edicion: 'b' }
const tarde = { actualizado_en: '2026-01-02T00:00:00.000Z' }

// Each case gives the marks of the local row, the columns of the cloud, what is left to send and
// the disputed fields. In the last two the cloud has version `a`: a change made on top of `a` is
// sent whole, while one made on top of nothing loses. Then `edicion` alone is disputed, and
// `cantidad` goes with it silently.
test.each([
  [
    'a new line of which the cloud only knows that it is gone',
    { nueva: true as const },
    { borrado_en: 'x' },
    linea,
    [],
  ],
  [
    'a new line that comes with empty columns, since the cloud only knows that it is gone',
    { nueva: true as const },
    { borrado_en: 'x', cantidad: null, edicion: null },
    linea,
    [],
  ],
  ['a new line that the cloud has', { nueva: true as const }, { cantidad: 3, edicion: 'b' }, {}, []],
  [
    'a new version of which only the name of another one has come, without what that one says',
    { nueva: true as const },
    { edicion: 'a' },
    {},
    [],
  ],
  [
    'a version that replaces the one there',
    { antes: { edicion: 'a' } },
    { cantidad: 1, edicion: 'a' },
    linea,
    [],
  ],
  [
    'a version that came too late',
    { antes: { edicion: null } },
    { cantidad: 1, edicion: 'a' },
    {},
    ['edicion'],
  ],
])('what still has to be sent of %s', (_, como, suyos, quedan, disputadas) => {
  const fila = { tabla: 'venta_detalle', id: '1', campos: linea, ...como }
  const { sobran, disputas } = resolverFila({ ...fila, campos: { ...suyos, ...tarde } }, [{ fila, ms: 0 }])
  const perdidas = disputas.filter(d => d.ganador === 'servidor').map(d => d.campo)
  // A column no longer needs sending if it is superfluous or if the cloud won it.
  const faltan = Object.entries(linea).filter(([campo]) => ![...sobran, ...perdidas].includes(campo))
  expect([Object.fromEntries(faltan), disputas.map(d => d.campo)]).toEqual([quedan, disputadas])
})

test('a new row that was changed while it waited is told whole, though the change got there first', () => {
  const articulo = { tabla: 'productos', id: '1' }
  const nuevo = { ...articulo, nueva: true as const, campos: { nombre: 'Clavo 2"', costo: 3 } }
  const cambio = { ...articulo, campos: nuevo.campos, antes: { nombre: 'Clavo', costo: 0 } }
  // The cloud has the cost but no name. That null is neither the old name nor the new one, and
  // still must not count as somebody else's change.
  const enNube = { ...articulo, campos: { nombre: null, costo: 3, ...tarde } }
  const resuelta = resolverFila(enNube, [
    { fila: nuevo, ms: 0 },
    { fila: cambio, ms: 0 },
  ])
  expect([resuelta.campos.nombre, resuelta.disputas]).toEqual(['Clavo 2"', []])
  expect(trasDisputas(nuevo, resuelta).campos).toMatchObject({ nombre: 'Clavo 2"' })
})

test('what was made and deleted here goes, though its first upload got there without an answer', () => {
  const renglon = { tabla: 'venta_detalle', id: '1' }
  // Creation and deletion become one row here, so the deletion has to hold against a cloud row
  // that shows the line as still there.
  const [fila] = unirFilas(
    [{ ...renglon, nueva: true, campos: { cantidad: 1 } }],
    [{ ...renglon, campos: { borrado_en: 'x' } }],
  )
  const enNube = { ...renglon, campos: { cantidad: 1, borrado_en: null, ...tarde } }
  expect(resolverFila(enNube, [{ fila: fila!, ms: 0 }]).campos.borrado_en).toBe('x')
})

test('what an upload without an answer left there is nobody else’s change', () => {
  const articulo = { tabla: 'productos', id: '1' }
  // Four changes in a row, 60 to 70 to 81 to 90 to 95, each starting from the price that the one
  // before left.
  const cambios = [70, 81, 90, 95].map(
    (precio, i, todos): CambioFila => ({
      ...articulo,
      campos: { precio },
      antes: { precio: todos[i - 1] ?? 60 },
    }),
  )
  const fila = cambios.reduce((previa, cambio) => unirFilas([previa], [cambio])[0]!)
  const trasLeer = (precio: number) =>
    resolverFila({ ...articulo, campos: { precio, ...tarde } }, [{ fila, ms: 0 }]).campos.precio
  // 60 is the starting price, and 70, 81 and 90 were set here on the way, so finding one of them
  // in the cloud leaves 95 standing. 77 was never set here, so it is another's change and wins.
  // The joined change must therefore know more than its first and last price.
  expect([60, 70, 81, 90, 77].map(trasLeer)).toEqual([95, 95, 95, 95, 77])
})

test('what was changed here stays a change, also where the cloud has nothing in its place yet', () => {
  const fila = { tabla: 'ventas', id: '1', nueva: true as const, campos: linea, antes: { edicion: 'a' } }
  const resuelta = resolverFila({ ...fila, campos: {} }, [{ fila, ms: 0 }])
  // Going through JSON drops undefined properties, so the change is judged as it would be after
  // being stored as text.
  const guardada = JSON.parse(JSON.stringify(trasDisputas(fila, resuelta)))
  // `edicion` went from `a` to `b`; `cantidad` has no former value here and isn't reported as a
  // change.
  expect(soloCambios(guardada)).toEqual({ edicion: 'b' })
})

test('two reports of the same work both stay, and are joined once', () => {
  const hoja = { tabla: 'crm_servicios', id: '1' }
  const nuestra = { ...hoja, campos: { informe: 'Cambié la fuente' }, antes: { informe: '' } }
  const suya = { ...hoja, campos: { informe: 'Limpié el equipo', ...tarde } }
  const resuelta = resolverFila(suya, [{ fila: nuestra, ms: 0 }])
  const juntos = 'Limpié el equipo\n\nCambié la fuente'
  expect([resuelta.campos.informe, resuelta.disputas]).toEqual([juntos, []])
  const porEnviar = trasDisputas(nuestra, resuelta)
  expect(porEnviar.campos).toEqual({ informe: juntos })
  // The waiting text now contains the cloud's own, so settling it against the same row again must
  // not append anything, and `juntados` stays empty.
  const otraVez = resolverFila(suya, [{ fila: porEnviar, ms: 0 }])
  expect([otraVez.campos.informe, otraVez.juntados]).toEqual([juntos, []])
})

test.each([
  [3, 2, 3],
  [2, 3, 3],
  ['2026-12-29', '2027-01-01', '2027-01-01'],
  ['2027-01-01', '2026-12-29', '2027-01-01'],
])('of what each device counts by itself, %s there and %s here, the furthest holds', (alla, aqui, vale) => {
  // Numbers test the counter and strings the date. ISO dates compare as text, so the turn of the
  // year needs no special care.
  const campo = typeof alla === 'number' ? 'repeticiones_generadas' : 'ultima_generada'
  const serie = { tabla: 'configuracion', id: '1' }
  const nuestra = {
    ...serie,
    campos: { [campo]: aqui },
    antes: { [campo]: typeof alla === 'number' ? 1 : '' },
  }
  const suya = { ...serie, campos: { [campo]: alla, ...tarde } }
  const resuelta = resolverFila(suya, [{ fila: nuestra, ms: 0 }])
  const { campos } = trasDisputas(nuestra, resuelta)
  // Both sides have moved on from the starting value, yet there is no dispute: with 3 there and 2
  // here, 3 is kept and also sent, so the upload can't set the cloud back.
  expect([resuelta.campos[campo], campos[campo], resuelta.disputas]).toEqual([vale, vale, []])
})
