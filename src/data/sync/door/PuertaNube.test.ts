/*
 * Checks that rows with columns the cloud has no place for still reach other tills whole, whether
 * the cloud keeps, drops or refuses such columns. Most tests go the whole way: a change is queued
 * here, a till's `sincronizar` sends and fetches, and a till opened later on the same `nube` shows
 * what others would read. Some call `subir` and `bajar` of `PuertaNube` themselves, to fix what is
 * sent before anything is seen again. Writing straight to `nube` plays another till or an older
 * program, and a change of `nube.temple` halfway plays a cloud that changes its ways.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { buscar } from '#registry'
import { type CambioFila, cambioDeFila, claveDeFila } from '../filasPendientes'
import { registrarOperacion } from '../operaciones'
import { abrirBaseDePrueba } from '../pruebas'
import { PuertaNube } from './PuertaNube'
import { abrirCaja, NubeConTablas, type Temple } from './pruebas'
import { conLoDeAqui } from './restos'

/**
 * No base is named, so the change goes to the till opened last. The order in which tests open
 * tills therefore decides who makes a change.
 */
const guardar = (...filas: CambioFila[]) => registrarOperacion({ tipo: 'x', descripcion: 'x', filas })

describe.each<Temple>(['guarda', 'tira', 'rechaza'])(
  'a cloud that "%s" what it has no column for',
  temple => {
    let nube: NubeConTablas
    let venta: CambioFila
    let linea: CambioFila
    beforeEach(() => {
      nube = new NubeConTablas(temple)
      const id = nuevoUuid()
      venta = {
        tabla: 'ventas',
        id,
        campos: { folio: 'V-1', total: 100, pago_efectivo: 40, encargo: { anticipo: 20 }, notas: '' },
        nueva: true,
      }
      linea = {
        tabla: 'venta_detalle',
        id: nuevoUuid(),
        campos: { id_venta: id, cantidad: 2, nombre_usuario: 'Ana' },
        nueva: true,
      }
    })

    test('gives each till the whole row, also after somebody changed it, and loses nothing of it here', async () => {
      const caja = await abrirCaja(nube)
      await guardar(venta, linea)
      await caja.sincronizar()
      // The first round sends; what the cloud made of it can be judged only from rows that come
      // back through `bajar`. Rows that come back short mustn't wipe their columns here, which the
      // reads below check.
      await caja.sincronizar()
      expect(await caja.cola()).toEqual([])
      expect(await caja.leer(venta)).toMatchObject({
        folio: 'V-1',
        pago_efectivo: 40,
        encargo: { anticipo: 20 },
      })
      expect(await caja.leer(linea)).toMatchObject({ cantidad: 2, nombre_usuario: 'Ana' })

      const otra = await abrirCaja(nube)
      await otra.sincronizar()
      expect(await otra.leer(venta)).toMatchObject({
        folio: 'V-1',
        pago_efectivo: 40,
        encargo: { anticipo: 20 },
      })
      expect(await otra.leer(linea)).toMatchObject({ cantidad: 2, nombre_usuario: 'Ana' })
      // From here on it is `otra` that changes the rows, having them from the cloud alone.
      const { id, tabla } = venta
      await guardar(...cambioDeFila({ id, tabla }, { pago_efectivo: 40 }, { pago_efectivo: 60 }))
      await guardar(...cambioDeFila(linea, { nombre_usuario: 'Ana' }, { nombre_usuario: 'Luis' }))
      await otra.sincronizar()
      expect(await otra.cola()).toEqual([])

      // This till has seen neither the first rows nor the change. It must find the new 60 together
      // with the `anticipo` of 20, which the change didn't mention: telling one column beside a
      // row may not push out the others.
      const tercera = await abrirCaja(nube)
      await tercera.sincronizar()
      expect(await tercera.leer(venta)).toMatchObject({ pago_efectivo: 60, encargo: { anticipo: 20 } })
      expect(await tercera.leer(linea)).toMatchObject({ cantidad: 2, nombre_usuario: 'Luis' })
    })

    test('has settings and deleted rows as the tills have them', async () => {
      const id = nuevoUuid()
      const ajuste = {
        tabla: 'configuracion',
        id,
        campos: { clave: `kit.${id}`, color: 'rojo', orden: 3 },
      }
      const caja = await abrirCaja(nube)
      await guardar(ajuste, venta)
      await caja.sincronizar()
      // Only `color` is told of the setting. Folded settings go up whole, so `clave` and `orden`
      // have to come from the copy kept of the last upload. `nueva: undefined` takes back the mark
      // that the spread of `venta` brings along, as this is a change to a row already sent.
      await guardar(
        { ...ajuste, campos: { color: 'azul' } },
        { ...venta, campos: { borrado_en: '2027-01-01' }, nueva: undefined },
      )
      await caja.sincronizar()
      const otra = await abrirCaja(nube)
      await otra.sincronizar()
      expect(await otra.leer(ajuste)).toMatchObject({ clave: `kit.${id}`, color: 'azul', orden: 3 })
      expect(await otra.leer(venta)).toMatchObject({ folio: 'V-1', borrado_en: '2027-01-01' })
    })
  },
)

test('a cloud that keeps all gets each row once, and nothing beside it', async () => {
  const nube = new NubeConTablas('guarda')
  const caja = await abrirCaja(nube)
  for (let i = 0; i < 5; i++) {
    await guardar({
      tabla: 'ventas',
      id: nuevoUuid(),
      campos: { folio: `V-${i}`, usuario: 'ana' },
      nueva: true,
    })
    await caja.sincronizar()
  }
  // Five sales with a sync after each: a sixth upload would mean that something was sent twice,
  // and a row of another table that the door split a sale without need.
  expect([nube.subidas, [...nube.filas.values()].filter(({ fila }) => fila.tabla !== 'ventas')]).toEqual([
    5,
    [],
  ])
})

test('what a cloud has dropped or refused for years gets there, too', async () => {
  const nube = new NubeConTablas('tira')
  const fila: CambioFila = { tabla: 'movimientos_caja', id: nuevoUuid(), campos: { monto: 100, tarjeta: 30 } }
  // Goes past the door, as a row sent whole by an older program would.
  await nube.subir([fila])
  const caja = await abrirCaja(nube)
  // The till has the row as already settled, with no change in its queue. So nothing would send it
  // again by itself: `completar` has to come upon it while walking the rows that are here.
  await caja.base.transaccion([
    {
      sql: "INSERT INTO sync_hecho (tabla, id, json, updatedAt) VALUES (?, ?, ?, '')",
      args: [fila.tabla, fila.id, JSON.stringify({ ...fila.campos, id: fila.id })],
    },
  ])
  await caja.sincronizar()
  const otra = await abrirCaja(nube)
  await otra.sincronizar()
  expect(await otra.leer(fila)).toMatchObject({ monto: 100, tarjeta: 30 })
  expect(buscar('ServicioSincronizacion').ultimoError).toBeUndefined()
})

test('a setting that the cloud has in columns from an earlier version is what was said of it last', async () => {
  const nube = new NubeConTablas('guarda')
  const id = nuevoUuid()
  const ajuste = { tabla: 'configuracion', id, campos: { clave: `kit.${id}`, color: 'rojo', orden: 3 } }
  // Written without the door, the setting lies there in plain columns. The change to 'azul' goes
  // up folded, so both forms are then in the cloud: the later colour must win, and `orden` must
  // still be found.
  await nube.subir([ajuste])
  const caja = await abrirCaja(nube)
  await caja.sincronizar()
  await guardar({ ...ajuste, campos: { color: 'azul' }, antes: { color: 'rojo' } })
  await caja.sincronizar()
  const otra = await abrirCaja(nube)
  await otra.sincronizar()
  expect(await otra.leer(ajuste)).toMatchObject({ clave: `kit.${id}`, color: 'azul', orden: 3 })
})

test('a cloud that begins to refuse what it kept until now gets each row all the same', async () => {
  const nube = new NubeConTablas('guarda')
  const caja = await abrirCaja(nube)
  const venta = () => ({
    tabla: 'ventas',
    id: nuevoUuid(),
    campos: { folio: 'V-1', usuario: 'ana' },
    nueva: true as const,
  })
  await guardar(venta())
  await caja.sincronizar()
  // Lets the door see `usuario` come back, so that it counts as a column the cloud has. The
  // refusal below must overturn that.
  await caja.sincronizar()
  nube.temple = 'rechaza'
  const nueva = venta()
  await guardar(nueva)
  await caja.sincronizar()
  // One round is enough: `subir` itself sends refused rows again, split, and forgets for that
  // table which columns came back before.
  expect(await caja.cola()).toEqual([])
  const otra = await abrirCaja(nube)
  await otra.sincronizar()
  expect(await otra.leer(nueva)).toMatchObject({ folio: 'V-1', usuario: 'ana' })
})

test('what somebody left empty is told where another till may have filled it', async () => {
  const nube = new NubeConTablas('rechaza')
  const caja = await abrirCaja(nube)
  const fila = { tabla: 'notas_despacho', id: nuevoUuid() }
  await guardar({ ...fila, campos: { folio: 'D-1', origen: null }, nueva: true })
  await caja.sincronizar()
  // `origen` was null and stays null, yet it is named. Were it left out as no change, a value that
  // another till had put there would go on standing.
  await guardar({ ...fila, campos: { folio: 'D-2', origen: null }, antes: { folio: 'D-1', origen: null } })
  await caja.sincronizar()
  // The `valor` of an entry is keyed by row, since a document and its lines share one entry.
  const restos = [...nube.filas.values()].map(({ fila }) => fila.campos.valor)
  expect(restos).toContainEqual({ [claveDeFila(fila)]: { origen: null } })
})

test('a cloud that without a word no longer keeps a column gets it beside the row, also of what it dropped until that was seen', async () => {
  const nube = new NubeConTablas('guarda')
  const caja = await abrirCaja(nube)
  const vender = async () => {
    const venta = { tabla: 'ventas', id: nuevoUuid(), campos: { folio: 'V-1', usuario: 'ana' } }
    await guardar({ ...venta, nueva: true })
    return venta
  }
  await vender()
  await caja.sincronizar()
  await caja.sincronizar()
  // From now on the answers still say that rows were taken, so the loss shows only when they come
  // back.
  nube.temple = 'tira'
  // Several, because once a column is known to return, a door keeps just one new row that fills it
  // as a sample. The others have to be found after that sample has given the cloud away.
  const perdidas = [await vender(), await vender(), await vender()]
  await caja.sincronizar()
  await caja.sincronizar()
  const otra = await abrirCaja(nube)
  await otra.sincronizar()
  for (const venta of perdidas) expect(await otra.leer(venta)).toMatchObject({ usuario: 'ana' })
})

test('thousands of rows of which it isn’t known yet whether the cloud keeps them whole take little room, and none is lost', async () => {
  const nube = new NubeConTablas('tira')
  const caja = await abrirCaja(nube)
  // `dudarDe` stops keeping new rows of a table at 500, so 1500 go well past that and the rest are
  // left to `completar`. The notes alone make 300,000 characters, and even 500 whole rows would
  // break the limit of 100,000 below: what is kept must be both few rows and only their unnamed
  // columns.
  const ventas = Array.from({ length: 1500 }, (_, i) => ({
    tabla: 'ventas',
    id: nuevoUuid(),
    campos: { folio: `V-${i}`, nota: 'x'.repeat(200), usuario: 'ana' },
  }))
  await caja.base.transaccion(
    ventas.map(({ tabla, id, campos }) => ({
      sql: "INSERT INTO sync_hecho (tabla, id, json, updatedAt) VALUES (?, ?, ?, '')",
      args: [tabla, id, JSON.stringify({ ...campos, id })],
    })),
  )
  await caja.subirTodo()
  let mayor = 0
  const subir = nube.subir.bind(nube)
  // Measures at each upload, as the rows in doubt are forgotten once they have come back. `total`
  // gives 0 where there are none, while `sum` would give null.
  nube.subir = async filas => {
    const [fila] = await caja.base.consultar<{ largo: number }>(
      "SELECT total(length(json)) largo FROM sync_hecho WHERE tabla LIKE 'en_duda %'",
    )
    mayor = Math.max(mayor, fila!.largo)
    return subir(filas)
  }
  await caja.sincronizar()
  // Without this, a query that matched nothing would pass the upper limit, too.
  expect(mayor).toBeGreaterThan(0)
  expect(mayor).toBeLessThan(100_000)
  const otra = await abrirCaja(nube)
  await otra.sincronizar()
  for (const venta of [ventas[0]!, ventas[1499]!])
    expect(await otra.leer(venta)).toMatchObject({ usuario: 'ana' })
})

test('of two versions that a cloud has cut short before that was seen, the later one is told whole', async () => {
  const nube = new NubeConTablas('tira')
  const { base } = await abrirBaseDePrueba()
  const puerta = await PuertaNube.abrir(base, nube)
  const venta = { tabla: 'ventas', id: nuevoUuid() }
  const primera = { edicion: 'a', tasa_iva: 16 }
  const segunda = { edicion: 'b', tasa_iva: 8 }
  await puerta.subir([{ ...venta, campos: primera, nueva: true }])
  // Sent before any `bajar`, so the door has both versions in doubt at once. A mixture, such as
  // 'b' with the 16 of 'a', would be a sale that nobody made.
  await puerta.subir([{ ...venta, campos: segunda, antes: { edicion: 'a' } }])
  await puerta.bajar('ventas', undefined, 500)
  const restos = [...nube.filas.values()].map(({ fila }) => fila.campos.valor)
  expect(restos).toContainEqual({ [claveDeFila(venta)]: segunda })
})

test('a version that another till has taken the place of fills no gap of that, whatever the cloud drops later', async () => {
  const nube = new NubeConTablas('guarda')
  const caja = await abrirCaja(nube)
  const venta = { tabla: 'ventas', id: nuevoUuid() }
  await guardar({ ...venta, campos: { folio: 'V-1', total: 10 }, nueva: true })
  await guardar({
    ...venta,
    campos: { total: 20, edicion: 'b', ya_vendido: [{ pagado: 10 }] },
    antes: { edicion: null },
  })
  await caja.sincronizar()
  // Another till's version 'c' takes the place of 'b', and says outright that `ya_vendido` is
  // empty.
  await nube.subir([{ ...venta, campos: { total: 30, edicion: 'c', ya_vendido: null } }])
  await caja.sincronizar()
  nube.temple = 'tira'
  // Losing `usuario` of this sale makes the door go through its sent queue again, where 'b' still
  // lies. `loPerdido` compares the `edicion` here, 'c', with the null that stood before 'b': they
  // differ, so no column of 'b' is told again.
  await guardar({ tabla: 'ventas', id: nuevoUuid(), campos: { usuario: 'ana' }, nueva: true })
  await caja.sincronizar()
  await caja.sincronizar()
  const otra = await abrirCaja(nube)
  await otra.sincronizar()
  expect(await otra.leer(venta)).toMatchObject({ total: 30, edicion: 'c', ya_vendido: null })
})

describe('a cloud that keeps all isn’t taken for one that drops columns', () => {
  // An entry in the configuration is the sign that the door has begun to split rows.
  const restos = (nube: NubeConTablas) =>
    [...nube.filas.values()].filter(({ fila }) => fila.tabla === 'configuracion')

  test('where a row didn’t get there, and another till’s word of it did', async () => {
    const nube = new NubeConTablas('guarda')
    const caja = await abrirCaja(nube)
    const compra = { tabla: 'compras', id: nuevoUuid() }
    await guardar({ ...compra, campos: { total: 10, piezas: 3 }, nueva: true })
    const subir = nube.subir.bind(nube)
    // The upload fails before any answer, so `subir` never gets to `dudarDe`. Were the row noted
    // as sent, the cancelled one that comes next without `total` and `piezas` would look like a
    // cloud that drops them.
    nube.subir = async () => {
      throw Object.assign(new Error('sin red'), { falla: 'sin-red' })
    }
    await caja.sincronizar()
    nube.subir = subir
    await nube.subir([{ ...compra, campos: { estado: 'cancelada' } }])
    await caja.sincronizar()
    await caja.sincronizar()
    expect(restos(nube)).toEqual([])
  })

  // Each case gives the value before, the one sent and the one that comes back. In the first,
  // `mismo` must not take null for 0, although `Number('')` is 0; in the second, 'a' coming back
  // looks just like a change that was dropped.
  test.each([
    ['nothing was before, and now 0 is', null, 0, 0],
    ['another till has put the old value back', 'a', 'b', 'a'],
  ])('where %s', async (_, antes, ahora, luego) => {
    const nube = new NubeConTablas('guarda')
    const { base } = await abrirBaseDePrueba()
    const puerta = await PuertaNube.abrir(base, nube)
    const venta = { tabla: 'ventas', id: nuevoUuid() }
    await puerta.subir([{ ...venta, campos: { propina: ahora }, antes: { propina: antes } }])
    // The foreign device id is what tells the old value put back by somebody from one that the
    // cloud never replaced.
    await nube.subir([{ ...venta, campos: { propina: luego, id_dispositivo_origen: 'otra' } }])
    await puerta.bajar('ventas', undefined, 500)
    expect(restos(nube)).toEqual([])
  })
})

test.each([
  ['the same', 'b', { ya_vendido: [{ pagado: 10 }] }],
  ['another', 'c', {}],
])(
  'where %s version of a sale comes, what the cloud doesn’t speak of is that version’s, too',
  (_, edicion, queda) => {
    // `folio` is filled in from here in both cases. `ya_vendido` belongs to version 'b', so it may
    // join the incoming row only if that is 'b' as well; beside 'c' it would tell of payments from
    // another version.
    const aqui = { folio: 'V-1', total: 20, edicion: 'b', ya_vendido: [{ pagado: 10 }] }
    const campos = { total: 30, edicion }
    const fila = { tabla: 'ventas', id: nuevoUuid(), campos }
    expect(conLoDeAqui(fila, aqui)).toEqual({ ...fila, campos: { folio: 'V-1', ...campos, ...queda } })
  },
)
