/*
 * Fills a shop with examples for the end-to-end tests: a campaign, dispatch notes, licences,
 * printed labels and pending cores. The records are saved one after the other through the lists of
 * the program itself. The campaign and the notes borrow articles from the registered
 * `ListaArticulos`, which must be filled before, or they come out without rules and lines. The
 * caller gets back the ids of one licence and of the campaign, keyed by a route.
 */
import { obtenerCampanas } from '#business/price/ListaCampanas'
import { nuevoUuid } from '#data/database/ids'
import { registrarCascoPendiente } from '#features/autoparts/cores/recibirCasco'
import { obtenerRotulos } from '#features/modules/cable-labels/ListaRotulos'
import { obtenerNotas } from '#features/modules/dispatch/ListaNotas'
import { obtenerLicencias } from '#features/modules/licences/ListaLicencias'
import { buscar } from '#registry'

const DIA = 24 * 3_600_000

async function surtirCampanas() {
  const campanas = obtenerCampanas()
  // Index 0 is falsy, so the first article gets a fixed price of 99 and the other two get 15
  // percent.
  const reglas = buscar('ListaArticulos')
    .todos.slice(0, 3)
    .map(({ idUuid }, i) => ({
      id: nuevoUuid(),
      idProducto: idUuid,
      modo: i ? ('porcentaje' as const) : ('precioFijo' as const),
      valor: i ? 15 : 99,
    }))
  // It began yesterday and changes no price of the other tests: it is over.
  const hasta = new Date(Date.now() - DIA)
  // `+hasta` turns the date into milliseconds: the campaign ran from eight days ago until
  // yesterday.
  const campana = await campanas.guardar(
    campanas.nuevo({ titulo: 'Regreso a clases', reglas, desde: new Date(+hasta - 7 * DIA), hasta }),
  )
  return campana.idUuid
}

async function surtirNotas() {
  const notas = obtenerNotas()
  // The second note has no customer, so a list shows the empty case, too.
  for (const [folio, cliente] of [
    ['3F9A2C1B', 'Fonda Lupita'],
    ['77B0D4EE', ''],
  ] as const)
    await notas.guardar(
      notas.nuevo({
        folio,
        cliente,
        despachador: 'Rosa',
        fecha: new Date(),
        renglones: buscar('ListaArticulos')
          .todos.slice(0, 2)
          .map(({ idUuid, nombre }) => ({ articulo: idUuid, variante: '', nombre, cantidad: 2, precio: 35 })),
      }),
    )
}

async function surtirLicencias() {
  const licencias = obtenerLicencias()
  const licencia = await licencias.guardar(
    licencias.nuevo({
      tipo: 'WINDOWS_365',
      clave: 'M365-8841-NEGOCIO',
      compartida: true,
      maxAsientos: 5,
      usuarioCuenta: 'oficina@ejemplo.mx',
      cliente: 'Taller Ruiz',
      vencimiento: new Date(Date.now() + 12 * DIA),
      asientos: [{ persona: 'Rosa', equipo: 'PC-CAJA', usuario: 'rosa' }],
    }),
  )
  // With the 12 days of the licence above, these give one end that is near, one far off (200 days)
  // and one already past (-3).
  for (const [tipo, clave, dias] of [
    ['OFFICE', 'XKCD-2291-QWER-0007', 200],
    ['WINDOWS', 'NJ29-FF81-KKLM-3310', -3],
  ] as const)
    await licencias.guardar(
      licencias.nuevo({ tipo, clave, maxAsientos: 1, vencimiento: new Date(Date.now() + dias * DIA) }),
    )
  return licencia.idUuid
}

async function surtirRotulos() {
  const rollo = { nombreRollo: '12 x 40 mm', anchoMm: 12, banderaMm: 40, colaMm: 0, codigoRollo: '' }
  for (const [linea1, linea2] of [
    ['RACK A', 'SW P12'],
    ['CAMARA PATIO', ''],
  ] as const)
    await obtenerRotulos().anotarImpresion(
      { linea1, linea2, dobleCara: true, densidad: 2, ...rollo },
      { copias: 2, impresora: 'D110-1234 (aa:bb)' },
    )
}

async function surtirCascos() {
  const casco = { nombreCliente: 'Taller Ruiz', idCliente: '', folioVenta: 'A-1042', notas: '' }
  for (const nombrePieza of ['ALTERNADOR VERSA 1.6', 'MARCHA TSURU'])
    await registrarCascoPendiente({ ...casco, nombrePieza, cantidad: 1, importeDeposito: 400 }, {
      via: 'derecho',
    } as never)
}

/** A campaign, dispatch notes, licences, cable labels and cores. */
export async function surtirOficios(): Promise<Record<string, string>> {
  await surtirNotas()
  await surtirRotulos()
  await surtirCascos()
  // The values are awaited in the order written, so the licences are saved before the campaign.
  return { '/agregar-licencia': await surtirLicencias(), '/promociones/detalle': await surtirCampanas() }
}
