/*
 * Lets several tills make, change and synchronise random rows against a cloud that loses messages,
 * and then demands that they all hold the same. What they should hold is in `debe`, which follows
 * each write once a till has saved it. After the random steps nothing gets lost any more: the
 * tills synchronise in rounds, the cloud is emptied and filled again from the first till, and a
 * new till joins. Then each till is compared with `debe`, and `historia` tells what led to a
 * difference.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Azar } from '#bench/Azar'
import { nuevoUuid } from '#data/database/ids'
import { mismo } from '../disputas'
import { type CambioFila, cambioDeFila, claveDeFila } from '../filasPendientes'
import { estaVacio } from './entradasDobladas'
import { NubeConTablas, type Temple } from './pruebas'

/** `SEMILLAS=7,8 PASOS=400 npx vitest run puertaAlAzar` makes it others, with more to do. */
const SEMILLAS = process.env.SEMILLAS?.split(',').map(Number) ?? [1, 2, 3]
const PASOS = Number(process.env.PASOS ?? 120)
/**
 * COLUMNAS needs one list per till in each table, so a fourth till here needs a fourth list there.
 */
const CAJAS = 3

type Modulo = typeof import('./pruebas')
const modulos: Modulo[] = []
/** A till has modules of its own, as if it were another machine. */
async function abrir(caja: number, nube: NubeConTablas) {
  vi.resetModules()
  // Kept from one test to the next: a till's number gets its copy once, and abrirCaja registers a
  // new session and service in it each time.
  modulos[caja] ??= await import('./pruebas')
  return modulos[caja].abrirCaja(nube)
}

// Only the date is faked, so hours can pass at once while real timers still run out.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())
const pasar = (ms: number) => vi.setSystemTime(Date.now() + ms)

/** Columns that the cloud has, and others. Each till writes its own: nobody's word stands against another's. */
const COLUMNAS: Readonly<Record<string, readonly [string[], string[], string[]]>> = {
  ventas: [
    ['folio', 'pago_efectivo', 'encargo'],
    ['nota', 'usuario', 'notas'],
    ['total', 'propina', 'ruta'],
  ],
  venta_detalle: [
    ['cantidad', 'nombre_usuario'],
    ['importe', 'medida'],
    ['nombre', 'series'],
  ],
  movimientos_caja: [
    ['monto', 'tarjeta'],
    ['concepto', 'corte'],
    ['categoria', 'denominaciones'],
  ],
  notas_despacho: [
    ['nombre_cliente', 'origen'],
    ['nota', 'peso'],
    ['estado', 'turno'],
  ],
  configuracion: [
    ['color', 'telefono'],
    ['orden', 'lista'],
    ['tamano', 'direccion'],
  ],
}

interface Nube {
  temple: Temple
  /** What it is from the middle on, without a word. */
  luego?: Temple
  /** Some clouds have more columns than anybody told us. */
  ademas?: readonly string[]
}

/**
 * Table, space, column: NubeConTablas compares the whole text.
 */
const ADEMAS = ['ventas usuario', 'ventas encargo', 'venta_detalle medida', 'movimientos_caja corte']
const NUBES: readonly Nube[] = [
  { temple: 'guarda' },
  { temple: 'tira' },
  { temple: 'rechaza' },
  { temple: 'tira', ademas: ADEMAS },
  { temple: 'rechaza', ademas: ADEMAS },
  { temple: 'guarda', luego: 'tira' },
  { temple: 'guarda', luego: 'rechaza' },
]

const lleno = (azar: Azar): unknown =>
  azar.uno([
    azar.entero(1, 999),
    `t${azar.entero(1, 999)}`,
    { a: azar.entero(1, 9) },
    [azar.entero(1, 9)],
    true,
  ])
const valor = (azar: Azar): unknown => (azar.entero(0, 5) ? lleno(azar) : azar.uno<unknown>([null, '', []]))

/**
 * Whatever estaVacio takes for empty becomes null on both sides, so the kind of emptiness may
 * change on the way, but a value may not get lost.
 */
const comparable = (campos: CambioFila['campos'] = {}, columnas: readonly string[]) =>
  Object.fromEntries(columnas.map(columna => [columna, estaVacio(campos[columna]) ? null : campos[columna]]))

// Three seeds and seven clouds make 21 runs unless SEMILLAS says otherwise.
test.each(SEMILLAS.flatMap(semilla => NUBES.map(como => ({ semilla, ...como }))))(
  'what each of several tills writes is there whole at all of them in the end: %o',
  async ({ semilla, temple, luego, ademas }) => {
    const azar = new Azar(semilla)
    const nube = new NubeConTablas(temple, ademas)
    const cajas: Awaited<ReturnType<Modulo['abrirCaja']>>[] = []
    // One after another, because each opening resets the modules before it imports its own.
    for (let caja = 0; caja < CAJAS; caja++) cajas.push(await abrir(caja, nube))
    const debe = new Map<string, CambioFila>()
    const historia: string[] = []
    // Losses come from the same generator as the steps, so one message more or less changes all
    // that a seed draws afterwards.
    nube.sePierde = () => azar.entero(0, 19) === 0

    for (let paso = 0; paso < PASOS; paso++) {
      // Of 120 steps, the first 60 meet the former temper. Rows stored by then keep their extra
      // columns in the cloud.
      if (luego && paso === PASOS >> 1) nube.temple = luego
      pasar(azar.uno([50, 2000, 10_000, 3_600_000]))
      const n = azar.entero(0, CAJAS - 1)
      const caja = cajas[n]!
      const que = azar.entero(0, 9)
      if (que < 2) {
        const id = nuevoUuid()
        const venta = azar.uno([...debe.values()].filter(({ tabla }) => tabla === 'ventas'))
        // A line needs a sale to belong to, which may have been made at another till and not be
        // known at this one.
        const tabla = azar.uno(Object.keys(COLUMNAS).filter(una => venta || una !== 'venta_detalle'))
        const campos: CambioFila['campos'] = Object.fromEntries(
          COLUMNAS[tabla]!.flat().map(columna => [columna, valor(azar)]),
        )
        if (tabla === 'venta_detalle') campos.id_venta = venta!.id
        // A name of its own for each entry, and one that can't begin with 'resto.', which would
        // make it pass for the rest of another row.
        if (tabla === 'configuracion') campos.clave = `kit.${id}`
        historia.push(`${n} new ${tabla} ${id.slice(-4)} ${JSON.stringify(campos)}`)
        await caja.guardar({ tabla, id, campos, nueva: true })
        // The copy matters: later changes are written into these columns, and must not reach the
        // object that the till was given.
        debe.set(claveDeFila({ tabla, id }), { tabla, id, campos: { ...campos } })
      } else if (que < 6 && debe.size) {
        const fila = azar.uno([...debe.values()])
        const aqui = await caja.leer(fila)
        const columna = azar.uno([...COLUMNAS[fila.tabla]![n]!])
        // Nobody changes what hasn't come whole yet.
        if (!aqui || !mismo(aqui[columna], fila.campos[columna])) continue
        const nuevo = valor(azar)
        historia.push(`${n} ${fila.tabla} ${fila.id.slice(-4)} ${columna} = ${JSON.stringify(nuevo)}`)
        const cambios = cambioDeFila(fila, { [columna]: aqui[columna] }, { [columna]: nuevo })
        if (!cambios.length) continue
        await caja.guardar(...cambios)
        fila.campos[columna] = nuevo
      } else {
        historia.push(`${n} sync`)
        await caja.sincronizar()
      }
    }
    nube.sePierde = () => false
    // What the last till sends up reaches the first one only in the next round, so a single round
    // wouldn't do.
    for (let ronda = 0; ronda < 4; ronda++)
      for (const caja of cajas) {
        pasar(2 * 3_600_000)
        await caja.sincronizar()
      }
    // The cloud of the shop was deleted, and one till tells it all again.
    nube.filas.clear()
    await cajas[0]!.subirTodo()
    await cajas[0]!.sincronizar()
    cajas.push(await abrir(CAJAS, nube))
    await cajas.at(-1)!.sincronizar()
    for (const [n, caja] of cajas.entries()) {
      expect(await caja.cola()).toEqual([])
      for (const fila of debe.values()) {
        const columnas = Object.keys(fila.campos)
        // Lines of a sale show up in its history too, since they carry its id.
        const suya = historia.filter(linea => linea.includes(fila.id.slice(-4)) || linea.endsWith('sync'))
        expect(
          comparable(await caja.leer(fila), columnas),
          `till ${n}, ${claveDeFila(fila)}\n${suya.join('\n')}`,
        ).toEqual(comparable(fila.campos, columnas))
      }
    }
  },
)
