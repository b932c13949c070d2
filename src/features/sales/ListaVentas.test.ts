/*
 * Checks what the sales list shows and what each sale still owes when documents reach it from two
 * sources: rows kept on this machine (`venta_local`, `abono_local`) and rows received from the
 * cloud (`sync_hecho`). Test data goes in through transactions and not straight into the list, and
 * the assertions then read the list or `ServicioVentas`. `prueba` and `lista` are shared by the
 * tests and opened afresh before each one. Several tests repeat their assertions after reopening
 * the same folder, so what is kept up to date while running and what is loaded at the start have
 * to agree.
 */
import { v7 } from 'uuid'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { estaAnulado } from '#business/document/AbonoVenta'
import { type DetalleVenta, leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { asignarNumero, nuevoUuid, numerosSinGuardar, vaciarNumeros } from '#data/database/ids'
import { documentoLocal, guardarEnEquipo } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { buscar, registrar } from '#registry'
import { filasDeVenta } from './filasVenta'
import { ListaVentas } from './ListaVentas'
import { ServicioVentas } from './ServicioVentas'
import { documentoAFilaLocal } from './ventaGuardada'

let prueba: Awaited<ReturnType<typeof abrirBaseDePrueba>>
let lista: ListaVentas

async function abrirLista() {
  lista = registrar('ListaVentas', new ListaVentas())
  registrar('ServicioVentas', new ServicioVentas())
  // Assertions read the list synchronously, so its first load has to be finished before a test
  // goes on.
  await lista.carga
}

beforeEach(async () => {
  prueba = await abrirBaseDePrueba()
  await abrirLista()
})

/**
 * A closed sale whose amounts agree: 2 × 50 = 100, plus 16 of tax, gives 116, the figure the
 * balances below start from. `campos` is spread last and wins; whoever passes another `idUuid`
 * must pass its `idVenta` too, since the number made here belongs to the fresh id.
 */
function venta(campos: Partial<DetalleVenta> = {}): DetalleVenta {
  const idUuid = nuevoUuid()
  return {
    ...leerDocumentoVenta({ tipoDocumento: 'VENTA', estadoDocumento: 'CERRADA', total: 116, subtotal: 100 }),
    idUuid,
    idVenta: asignarNumero('venta', idUuid),
    folio: `A-${idUuid.slice(-6)}`,
    nombreCliente: 'Ana',
    ivaPorcentaje: 16,
    ivaMonto: 16,
    fechaDocumento: new Date(2025, 2, 5, 10),
    pendienteSubir: true,
    items: [leerLineaDocumento({ nombreArticulo: 'Tubo 1/2" PIÑÓN', precioUnitario: 50, cantidad: 2 })],
    ...campos,
  }
}

const guardar = (...ventas: DetalleVenta[]) =>
  guardarEnEquipo(tx => {
    for (const v of ventas) tx.guardar('venta_local', documentoAFilaLocal(v))
  })

/** As other stations and the cloud know them. */
const bajar = (...ventas: DetalleVenta[]) =>
  guardarEnEquipo(tx => {
    // One sale becomes rows of several cloud tables; each is stored as JSON under its own table
    // and id, with the id repeated inside the JSON.
    for (const { tabla, id, campos } of ventas.flatMap(v => filasDeVenta(v)))
      tx.guardar('sync_hecho', { tabla, id, json: JSON.stringify({ id, ...campos }), updatedAt: '' })
  })

/**
 * Passing the `uuid` of an earlier payment writes that payment again instead of adding one, which
 * is how a test annuls it.
 */
const abonar = (v: DetalleVenta, montoAbono: number, mas = {}, uuid = nuevoUuid()) =>
  guardarEnEquipo(tx => {
    const body = { montoAbono, ...mas }
    tx.guardar(
      'abono_local',
      documentoLocal('venta.abono', uuid, '', { idVenta: v.idVenta, folio: v.folio, body }),
    )
  })

/** The same while the program runs and after a restart. */
async function enAmbos(comprobar: () => unknown) {
  // `comprobar` runs twice, so it must not change data, and it has to read `lista` when called:
  // the restart puts a new object in that variable.
  await comprobar()
  await prueba.plataforma.cerrar()
  // The folder is taken from the instance just closed, so the new one finds the same stored rows.
  prueba = await abrirBaseDePrueba({ carpeta: prueba.plataforma.carpeta })
  await abrirLista()
  await comprobar()
}

test('a sale is read back as it was saved, in the list and in full', async () => {
  const completa = venta({
    formaPago: 'CREDITO',
    idCliente: 9,
    descripcion: 'mostrador',
    notas: 'pie',
    descuentoMonto: 5,
    estadoFactura: 'TIMBRADA',
    uuidCfdi: 'u',
    serieFactura: 'A',
    folioCfdi: 7,
    metodoPagoSat: 'PPD',
    formaPagoSat: '99',
    usuarioCreador: 'ana',
    nombreUsuarioCreador: 'Ana Ruiz',
    origenCanal: 'pc_nube',
  })
  await guardar(completa)
  await enAmbos(async () => {
    // The list holds a summary: lines, payments, notes and the tax breakdown are taken out of the
    // expected value here and on the next line, and come back in the full load below.
    const { items, abonos, notas, ...cabecera } = completa
    const { subtotal, ivaPorcentaje, ivaMonto, descuentoMonto, metodoPagoSat, ...resumen } = cabecera
    const cobro = { saldoPendiente: 116, estadoCobro: 'PENDIENTE', guardadaAqui: true }
    const esperado = { ...resumen, ...cobro, nombreClienteVenta: 'Ana' }
    expect(lista.todos).toEqual([esperado])
    // The folio is looked up in lower case to show that the case of its letters doesn't matter.
    expect([lista.porNumero(completa.idVenta), lista.porCodigo(completa.folio.toLowerCase())]).toEqual([
      esperado,
      esperado,
    ])
    expect(lista.deCliente(9)).toEqual([esperado])
    expect(await buscar('ServicioVentas').cargarVentaLocal(completa.idUuid)).toEqual({
      ...completa,
      ...esperado,
    })
  })
})

describe('what is owed', () => {
  test('falls with each payment made here and rises again when one is annulled', async () => {
    const v = venta({ formaPago: 'CREDITO' })
    await guardar(v)
    const uuid = nuevoUuid()
    await abonar(v, 100, {}, uuid)
    await abonar(v, 10, { montoDescuento: 6 })
    // The discount settles debt as well: 116 − 100 − (10 + 6) = 0.
    expect(lista.porUuid(v.idUuid)).toMatchObject({ saldoPendiente: 0, estadoCobro: 'PAGADO' })
    await abonar(v, 100, { eliminado: 'S' }, uuid)
    await enAmbos(() => {
      // With the 100 annulled, just the second payment counts: 116 − 16 = 100. The annulled one
      // stays listed, hence two payments.
      expect(lista.porUuid(v.idUuid)).toMatchObject({ saldoPendiente: 100, estadoCobro: 'PENDIENTE' })
      expect(lista.abonosDe(v)).toHaveLength(2)
    })
  })

  test('counts a payment once that the cloud tells of too, and the cloud knows its invoice', async () => {
    const v = venta({ formaPago: 'CREDITO' })
    await bajar(v)
    const uuid = nuevoUuid()
    await abonar(v, 16, {}, uuid)
    // Same id as the payment made here, so both are one payment: 116 − 16 = 100, where counting it
    // twice would give 84.
    const abono = { id: uuid, id_venta: v.idUuid, monto: 16, forma_pago: 'efectivo' }
    const complemento = { id: nuevoUuid(), id_abono: uuid, estado: 'timbrada', uuid_fiscal: 'f' }
    await guardarEnEquipo(tx => {
      for (const [tabla, json] of [
        ['abonos', abono],
        ['complementos_pago', complemento],
        // Another try that came to nothing takes no mark away.
        ['complementos_pago', { ...complemento, id: nuevoUuid(), estado: 'error', uuid_fiscal: null }],
      ] as const)
        tx.guardar('sync_hecho', { tabla, id: json.id, json: JSON.stringify(json), updatedAt: '' })
    })
    await enAmbos(() => {
      expect(lista.porUuid(v.idUuid)).toMatchObject({ saldoPendiente: 100, guardadaAqui: false })
      // The invoice data comes from the cloud row although the payment itself is the local copy,
      // and the status is read in upper case. The failed try has no `uuid_fiscal`, so it is not
      // noted at all.
      expect(lista.abonos.map(a => a.abono)).toMatchObject([
        { uuidCfdiPago: 'f', estadoFacturaPago: 'TIMBRADA' },
      ])
    })
  })
})

test('a sale that came back from the cloud is still one, and cancelled there it is cancelled here', async () => {
  const [mia, ajena] = [venta({ pendienteSubir: false }), venta()]
  await guardar(mia)
  // The third sale has an id of its own but the folio of `mia`; the list below is expected to
  // leave it out and hold two sales.
  await bajar({ ...mia, estadoDocumento: 'CANCELADA' }, ajena, { ...venta(), folio: mia.folio })
  await enAmbos(() => {
    expect(lista.todos.map(v => [v.idUuid, v.estadoDocumento])).toEqual([
      [mia.idUuid, 'CANCELADA'],
      [ajena.idUuid, 'CERRADA'],
    ])
  })
  // What waits here for the cloud counts more than what the cloud has.
  await guardar({ ...mia, pendienteSubir: true })
  expect(lista.porUuid(mia.idUuid)?.estadoDocumento).toBe('CERRADA')
  // Without the local row the cloud's copy shows through again, cancelled as before.
  await guardarEnEquipo(tx => tx.borrar('venta_local', { localId: mia.idUuid }))
  expect(lista.porUuid(mia.idUuid)).toMatchObject({ estadoDocumento: 'CANCELADA', guardadaAqui: false })
})

test('the number of a sale made elsewhere is kept as soon as it was read', async () => {
  const ajenas = Array.from({ length: 30 }, () => venta())
  await bajar(...ajenas)
  // `venta()` has already given these sales numbers; emptying them makes the reload number the
  // sales anew from what it reads.
  vaciarNumeros()
  await lista.recargar()
  const cuantos = async () =>
    (await prueba.base.consultar("SELECT 1 FROM id_map WHERE entityType = 'venta'")).length
  // Polls, so that the test doesn't depend on the numbers being written by the time `recargar`
  // resolves.
  await vi.waitFor(async () => expect(await cuantos()).toBe(30))
  expect(numerosSinGuardar().numeros).toEqual([])
})

test('another business sees none of it', async () => {
  const v = venta({ formaPago: 'CREDITO' })
  await guardar(v)
  await abonar(v, 10)
  expect([lista.todos.length, lista.abonos.length]).toEqual([1, 1])
  await prueba.local.cerrar()
  expect([lista.todos, lista.abonos, lista.recientes, lista.abonosDe(v).length]).toEqual([[], [], [], 0])
})

test('a document of older form: the row tells what it leaves out', async () => {
  const fila = {
    localId: nuevoUuid(),
    folio: 'OFF-1',
    estadoSync: 'error',
    createdAt: '2025-03-05T10:00:00.000',
    updatedAt: '',
  }
  // The total is text with a thousands separator and has to be read as 1250.5; of the two items,
  // the bare 5 is no line and is dropped.
  const payloadJson = JSON.stringify({ total: '1,250.50', items: [5, { nombreArticulo: 'x' }] })
  await guardarEnEquipo(tx => {
    tx.guardar('venta_local', { ...fila, tipoDocumento: 'COTIZACION', payloadJson })
    // This payload can't be parsed; the row is left out of the list without hindering the one
    // before it.
    tx.guardar('venta_local', { ...fila, localId: nuevoUuid(), tipoDocumento: 'VENTA', payloadJson: '{' })
  })
  await enAmbos(async () => {
    expect(lista.todos).toMatchObject([
      {
        folio: 'OFF-1',
        estadoDocumento: 'ABIERTA',
        estadoCobro: 'PENDIENTE',
        formaPago: 'CONTADO',
        total: 1250.5,
      },
    ])
    // `createdAt` has no zone, so it is local time; month 2 is March.
    expect(lista.todos[0]!.fechaDocumento).toEqual(new Date(2025, 2, 5, 10))
    expect((await buscar('ServicioVentas').cargarVentaLocal(fila.localId))?.items).toHaveLength(1)
  })
})

test('of a shop of many years the latest are there at once, older ones when somebody looks for them', async () => {
  const dia = (hace: number) => new Date(Date.now() - hace * 86_400_000)
  const deHace = (dias: number, campos: Partial<DetalleVenta> = {}) => {
    // The id carries the time of the sale, so a sale can be old by its id and recent by its
    // `fechaDocumento`, as `cotizada` is.
    const idUuid = v7({ msecs: dia(dias).getTime() })
    return venta({ idUuid, idVenta: asignarNumero('venta', idUuid), fechaDocumento: dia(dias), ...campos })
  }
  const [vieja, fiada, cotizada] = [
    deHace(900, { idCliente: 77 }),
    deHace(800, { formaPago: 'CREDITO' }),
    // Quoted long ago, sold today.
    deHace(700, { fechaDocumento: dia(0) }),
  ]
  const recientes = [30, 20, 10, 1, 0].map(dias => deHace(dias))
  await guardar(vieja, fiada, cotizada, ...recientes)
  await bajar(deHace(850, { folio: 'NUBE' }))
  const folios = [deHace(950, { folio: 'B-1' }), deHace(940, { folio: 'B-2' })]
  await guardar(folios[0]!)
  await bajar(folios[1]!)
  await abonar(fiada, 16, { uuidVenta: fiada.idUuid }, v7({ msecs: dia(790).getTime() }))
  lista = registrar('ListaVentas', new ListaVentas(3))
  await lista.carga
  // The first load brings the five recent sales and `cotizada`; `fiada` stays out although money
  // is still owed on it.
  expect(new Set(lista.todos.map(v => v.idUuid))).toEqual(
    new Set([...recientes, cotizada].map(v => v.idUuid)),
  )
  // The sale is not in the list, yet its old payment is counted: 116 − 16 = 100.
  expect((await buscar('ServicioVentas').cargarVentaLocal(fiada.idUuid))?.saldoPendiente).toBe(100)
  const clientes = [vieja, recientes[0]!].map(({ idCliente = 5, idUuid }) => ({ idCliente, idUuid }))
  // `vieja` isn't loaded at this point, so the answer can't come from the list alone.
  expect(await lista.compradores(clientes)).toEqual(new Set([vieja.idUuid]))
  // B-1 is stored here, B-2 came from the cloud, and B-3 exists nowhere, which must not make the
  // call fail.
  await lista.traerFolios(['B-1', 'B-2', 'B-3'])
  expect(folios.map(({ idUuid }) => lista.porUuid(idUuid)?.folio)).toEqual(['B-1', 'B-2'])
  // Two days around the sale of 850 days ago; the one of 900 days stays unloaded, as the check on
  // `vieja` shows.
  await lista.traerPeriodo(dia(851), dia(849))
  expect(lista.porCodigo('NUBE')).toMatchObject({ guardadaAqui: false })
  expect(lista.porUuid(vieja.idUuid)).toBeUndefined()
  await lista.traerDeCliente(77)
  expect(lista.deCliente(77)).toMatchObject([{ idUuid: vieja.idUuid }])
  while (lista.desde) await lista.traerAnteriores()
  // Eight sales saved first, then NUBE, B-1 and B-2: 11, with none doubled by having been fetched
  // earlier by folio, period or customer.
  expect(lista.todos).toHaveLength(11)
})

test('what another till has taken back stays on the sale, struck out, with who did it', async () => {
  const v = venta({ formaPago: 'CREDITO', saldoPendiente: 116 })
  await guardar(v)
  const pagar = (id: string, monto: number, campos = {}, borradoEn: string | null = null) =>
    guardarEnEquipo(tx => {
      const fila = { id, id_venta: v.idUuid, folio_venta: v.folio, tipo: 'abono', monto, ...campos }
      const json = JSON.stringify({ ...fila, borrado_en: borradoEn })
      tx.guardar('sync_hecho', { tabla: 'abonos', id, json, borradoEn, updatedAt: '' })
    })
  const [eliminado, deshecho] = [nuevoUuid(), nuevoUuid()]
  for (const id of [eliminado, deshecho]) await pagar(id, 50)
  // 116 − 50 − 50 = 16.
  expect(lista.porUuid(v.idUuid)!.saldoPendiente).toBe(16)
  const anulacion = '05/03/2025 · Autorizó Juan'
  await pagar(eliminado, 50, { anulacion }, '2025-03-05T18:00:00Z')
  // Both payments are now deleted in the cloud, but this one has no `anulacion` text, so it
  // disappears; the other stays as annulled. Neither counts any more, and the balance is back at
  // 116.
  await pagar(deshecho, 50, {}, '2025-03-05T18:00:00Z')
  await enAmbos(() => {
    expect(lista.porUuid(v.idUuid)!.saldoPendiente).toBe(116)
    const quedan = lista.abonosDe(v).map(({ abono }) => [estaAnulado(abono), abono.anulacion])
    expect(quedan).toEqual([[true, anulacion]])
  })
})
