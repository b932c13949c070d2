/*
 * Runs a server till against a real local database and LAN server, and asks over HTTP what another
 * till would hear. Each test writes rows through `guardar` under some session, then compares the
 * answer of `loQueOyen` with the exact list expected. What is at stake is which settings travel:
 * those saved with `porConsola` once a PIN exists must stay behind until `avalarLoDeAqui` vouches
 * for them. Platform, database and servers are set up anew for each test, in an order where each
 * step needs the one before.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { avalarLoDeAqui } from '#data/access/avalarAjustes'
import { BaseLocal, exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { ENCABEZADO_CLAVE } from '#data/lan/ClienteLan'
import { ServicioRedLocal } from '#data/lan/ServicioRedLocal'
import { ServidorLocalLan } from '#data/lan/ServidorLocalLan'
import { abrirEnEspejo } from '#data/sync/espejo'
import type { CambioFila } from '#data/sync/filasPendientes'
import { registrarOperacion } from '#data/sync/operaciones'
import { type PlataformaDePrueba, plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma, plataforma } from '#platform/Plataforma'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { conAnfitrion } from './pruebas'

/** The server till of a shop without an account, in front of a host; another till asks it what was done. */
let equipo: PlataformaDePrueba
let cerrar: () => Promise<void>
/**
 * A function, because the platform is installed only in `beforeEach` and is another one for each
 * test.
 */
const acceso = () => plataforma().acceso!

beforeEach(async () => {
  equipo = await plataformaDePrueba()
  const anfitrion = await conAnfitrion(equipo)
  cerrar = anfitrion.cerrar
  instalarPlataforma(anfitrion.pagina)
  await registrar('BaseLocal', new BaseLocal()).abrir()
  const red = registrar('ServicioRedLocal', new ServicioRedLocal())
  await red.guardar({ ...red.config, modo: 'servidorLocal', claveLan: 'abcdefgh' })
  // Any port that is free.
  const atender = async () => ({ estado: 200, cuerpo: {} })
  const llave = { encabezado: 'x', valor: 'x', negada: { estado: 401, cuerpo: {} } }
  // Port 0 lets the system choose; this listener is closed at once, and only its number is kept
  // for the till's own server.
  const libre = await equipo.servidorHttp.escuchar({ puerto: 0, llave, atender })
  await libre.cerrar()
  await registrar('ServidorLocalLan', new ServidorLocalLan()).iniciar({ puerto: libre.puerto })
  await acceso().entrarSinPin('')
})
// Undone from the inside out: the registry is emptied only after the server and the database have
// been looked up in it.
afterEach(async () => {
  await buscar('ServidorLocalLan').detener()
  await buscar('BaseLocal').cerrar()
  vaciarRegistro()
  await cerrar()
  await equipo.cerrar()
})

/**
 * Saves that give no id all fall on this one row, so a later save may leave out `clave`.
 */
const ventas = nuevoUuid()
/** `porConsola`: without asking whether whoever works here may. */
async function guardar(
  campos: CambioFila['campos'],
  { id = ventas, tabla = 'configuracion', porConsola = false } = {},
) {
  const fila = { tabla, id, campos }
  // The same row goes in twice: `enEquipo` writes it to this till's database, `filas` is what the
  // operation carries. Without `porConsola` the key `deAntes` is left out altogether.
  await registrarOperacion({
    tipo: 'configuracion.guardar',
    descripcion: 'x',
    enEquipo: tx => abrirEnEspejo(tx, [fila]),
    filas: [fila],
    ...(porConsola && { deAntes: true }),
  })
}

/** All columns that another till hears of. */
async function loQueOyen(): Promise<Record<string, unknown>[]> {
  const url = `http://127.0.0.1:${buscar('ServidorLocalLan').puertoActivo}/lan/operaciones?desdeSeq=0`
  // The key was saved in lower case and is sent in capitals: both spellings have to open the door.
  const respuesta = await fetch(url, { headers: { [ENCABEZADO_CLAVE]: 'ABCDEFGH' } })
  const { operaciones } = (await respuesta.json()) as {
    operaciones: { payload: { filas: { campos: Record<string, unknown> }[] } }[]
  }
  // An operation may carry several rows; they are laid out in one flat list, in the order of the
  // operations.
  return operaciones.flatMap(({ payload }) => payload.filas.map(({ campos }) => campos))
}

it('other tills sell as the owner of their shop says, and not as a seller with the server till’s console does', async () => {
  await guardar({ clave: 'ventas', stock_negativo: true })
  await acceso().cambiarPin('2468', '')
  await acceso().agregarVendedor('lupita', '1234', '')
  // This is still the owner's session, so his `false` is what must reach the others.
  await guardar({ stock_negativo: false })
  await acceso().cerrar()
  await acceso().entrarConPin('', 'lupita', '1234', {})
  // From here on `lupita` is in session; the two saves by console must not show up in the list
  // below.
  await guardar({ precio_menor: true }, { porConsola: true })
  await guardar({ clave: 'modulos', deudas: true }, { id: nuevoUuid(), porConsola: true })
  await guardar({ nombre: 'Azúcar' }, { id: nuevoUuid(), tabla: 'proveedores' })
  const nota = nuevoUuid()
  await guardar({ clave: `nota.${nota}`, texto: 'a' }, { id: nota })
  await guardar({ texto: 'b' }, { id: nota })
  // `ventas` comes once, with the owner's last value, while the two saves of the note come as two
  // entries. Changes saved without `clave` still arrive with it, so the other till can tell which
  // setting they belong to.
  expect(await loQueOyen()).toEqual([
    { clave: 'ventas', stock_negativo: false },
    { nombre: 'Azúcar' },
    { clave: `nota.${nota}`, texto: 'a' },
    { clave: `nota.${nota}`, texto: 'b' },
  ])
})

it('where nobody has a PIN there is nobody to tell apart', async () => {
  await guardar({ clave: 'ventas', stock_negativo: true }, { porConsola: true })
  expect(await loQueOyen()).toEqual([{ clave: 'ventas', stock_negativo: true }])
})

it('a till that joins a shop of long standing learns how it sells once its owner lets tills join', async () => {
  await guardar({ clave: 'ventas', stock_negativo: true }, { porConsola: true })
  await acceso().cambiarPin('2468', '')
  // The setting was saved by console before the PIN existed; now that there is one, it is no
  // longer told.
  expect(await loQueOyen()).toEqual([])
  await avalarLoDeAqui(exigirBase(), true)
  expect(await loQueOyen()).toEqual([{ clave: 'ventas', stock_negativo: true }])
  // What he has decided meanwhile isn't put back by what a seller writes into the till's data.
  await guardar({ stock_negativo: false }, { porConsola: true })
  await avalarLoDeAqui(exigirBase(), true)
  // The second call must leave `true` standing: the `false` saved by console in between doesn't
  // replace what was already vouched for.
  expect(await loQueOyen()).toEqual([{ clave: 'ventas', stock_negativo: true }])
})
