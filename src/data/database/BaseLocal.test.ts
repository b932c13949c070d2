/*
 * Exercises the local database of a business on real files: how the file is named, opened,
 * switched and repaired, and what becomes of work, pictures, settings and sellers when an account
 * signs in. Each test starts with a fresh platform, an emptied registry and a new BaseLocal. The
 * helpers go through exigirBase and so speak to whichever file is open at that moment; the order
 * of the calls to abrir and vincularBaseLocalCuenta decides whose data they see. The account tests
 * also register the session, access, lock and settings stores, and begin in the database that
 * opens without a key.
 */
import path from 'node:path'
import { reaction } from 'mobx'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { acceso as puerta } from '#data/access/acceso'
import { abrirRespaldoLocal, aplicarRespaldoLocal, cifrarRespaldoLocal } from '#data/backup/respaldoLocal'
import { archivosNegocio, renombrarArchivosNegocio } from '#data/media/archivosNegocio'
import { MediaLocalStore } from '#data/media/MediaLocalStore'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { EstadoBloqueo } from '#data/session/EstadoBloqueo'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { agregarVendedorLocal } from '#data/session/UsuariosLocales'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { adoptarPreferencias, PreferenciasNegocio } from '#data/settings/PreferenciasNegocio'
import { requiereAsistenteInicial } from '#data/settings/requiereAsistenteInicial'
import { faltaSubirTodo } from '#data/sync/subirTodo'
import { type PlataformaDePrueba, plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { estropear } from '#platform/node/sqlite/pruebas'
import { instalarPlataforma, plataforma } from '#platform/Plataforma'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { esArchivoBase, nombreArchivoBase, sanearClaveEmpresa } from './archivosBase'
import { BaseLocal, BaseLocalNoDisponible, baseLocalAbierta, exigirBase } from './BaseLocal'
import { type PreguntasCuenta, vincularBaseLocalCuenta } from './cuenta'
import { esquema } from './esquema'
import { regresarTrabajoEnCamino } from './trabajoEnCamino'
import { tomarTurnoSync } from './turnoSync'

/**
 * The name becomes the localId, which is what clientes reads back.
 */
const guardarCliente = (nombre: string) =>
  exigirBase().ejecutar("INSERT INTO cliente_cache (localId, json, updatedAt) VALUES (?, '{}', '')", [nombre])
const clientes = async () =>
  (await exigirBase().consultar<{ localId: string }>('SELECT localId FROM cliente_cache')).map(f => f.localId)
/**
 * Lists files whether they are open or not, which shows what was renamed, left behind or deleted.
 */
const archivos = async () => (await plataforma().bases.listar()).map(({ archivo }) => archivo)

let prueba: PlataformaDePrueba
let base: BaseLocal
// The registry is emptied before the new BaseLocal goes in, so that no store of the test before
// can be found.
beforeEach(async () => {
  prueba = await plataformaDePrueba()
  instalarPlataforma(prueba)
  vaciarRegistro()
  base = registrar('BaseLocal', new BaseLocal())
})

describe('the name of a business’s file', () => {
  // Each character that can't stay becomes one underscore: the space and the # before the 2 give
  // two. A key of nothing but such characters falls back to 'local', as a blank one does, and 100
  // characters are cut to 80.
  it.each([
    [undefined, 'local'],
    ['  ', 'local'],
    ['...', 'local'],
    ['///', 'local'],
    [' Ferretería López #2 ', 'Ferreter_a_L_pez__2'],
    ['../otra', '___otra'],
    ['x'.repeat(100), 'x'.repeat(80)],
  ])('of the key %j is %s', (clave, saneada) => {
    expect(sanearClaveEmpresa(clave)).toBe(saneada)
    // Cleaning a clean name must change nothing, so that a key which passes through twice still
    // leads to the same file.
    expect(sanearClaveEmpresa(saneada)).toBe(saneada)
  })

  it('tells our files from others', () => {
    // The bare name is the single file of early versions and counts as ours; an underscore with no
    // key behind it doesn't.
    const nombres = ['orvan_offline.db', 'orvan_offline_a.db', 'orvan_offline_.db', 'otra.db']
    expect(nombres.map(esArchivoBase)).toEqual([true, true, false, false])
  })
})

describe('the open database', () => {
  it('keeps two businesses apart', async () => {
    await base.abrir('A')
    await guardarCliente('de A')
    await base.abrir('B')
    expect(await clientes()).toEqual([])
    await guardarCliente('de B')
    // Going back shows that the switch neither mixed the two files nor emptied the first.
    await base.abrir('A')
    expect(await clientes()).toEqual(['de A'])
  })

  it('is missing until one opens, and the user reads so', async () => {
    expect(baseLocalAbierta()).toBeUndefined()
    // Asking for the open database gives undefined, while demanding it throws an error of its own
    // kind.
    expect(exigirBase).toThrow(BaseLocalNoDisponible)
    await base.abrir()
    expect(exigirBase().archivo).toBe('orvan_offline_local.db')
    await base.cerrar()
    expect(baseLocalAbierta()).toBeUndefined()
  })

  it('stays open when another can’t be, and a file of a newer program is left alone', async () => {
    // Leaves a file for B whose schema is one version ahead of this program's.
    const nueva = await plataforma().bases.abrir(nombreArchivoBase('B'), {
      ...esquema,
      version: esquema.version + 1,
    })
    await nueva.cerrar()
    await base.abrir('A')
    await guardarCliente('de A')
    await expect(base.abrir('B')).rejects.toThrow('versión más nueva')
    // A refused opening must not cost the user the database in use: clientes would throw here if A
    // had been closed.
    expect(await clientes()).toEqual(['de A'])
  })

  it('that turns out damaged while it opens is repaired, and no other', async () => {
    await base.abrir('ana')
    await guardarCliente('de Ana')
    await base.cerrar()
    // The damage goes to an index of the outbox and not to the customers, so their row has to
    // survive the repair.
    estropear(path.join(prueba.carpeta, 'bases', nombreArchivoBase('ana')), 'idx_outbox_estado')
    await expect(base.abrir('ana')).rejects.toThrow('dañada')
    // The key is given because the opening failed and no business is open; without a key, as in
    // the next test, the open one is meant.
    await base.recuperar('ana')
    expect([base.claveEmpresa, await clientes()]).toEqual(['ana', ['de Ana']])
  })

  it('stays open when it can’t be repaired', async () => {
    await base.abrir('ana')
    await guardarCliente('de Ana')
    vi.spyOn(plataforma().bases, 'recuperar').mockRejectedValueOnce(new Error('disco lleno'))
    await expect(base.recuperar()).rejects.toThrow('disco lleno')
    // A failed repair has to end with the old file open again, or this read would throw.
    expect(await clientes()).toEqual(['de Ana'])
  })

  it('keeps both of two products with one code when its marks were in the damaged part', async () => {
    await base.abrir('ana')
    // Two records with the same code X, told apart by their localId alone, as far as identity
    // goes.
    await exigirBase().ejecutar(
      `INSERT INTO articulo_cache (localId, json, updatedAt) VALUES ('a', '{"sku":"X"}', '1'), ('b', '{"sku":"X"}', '2')`,
    )
    await base.cerrar()
    // sync_estado holds marks about the database as keys and values. When they are lost, the two
    // rows must not be taken for one product and merged.
    estropear(path.join(prueba.carpeta, 'bases', nombreArchivoBase('ana')), 'sync_estado')
    // Whether this opening fails already doesn't matter here; what counts is the state after
    // recuperar.
    await base.abrir('ana').catch(() => {})
    await base.recuperar('ana')
    expect(await exigirBase().consultar('SELECT localId FROM articulo_cache')).toHaveLength(2)
  })

  it('sends again what was being sent when the program closed, and at once', async () => {
    await base.abrir()
    // The turn is taken and not given back, as by a program that died while sending. If it
    // outlived the reopening, 'quien llega' would be refused below.
    await tomarTurnoSync(exigirBase(), 'quien se fue')
    await exigirBase().ejecutar(
      `INSERT INTO outbox (entityType, localId, op, payloadJson, estado, createdAt, updatedAt)
       VALUES ('a', '1', 'x', '{}', 'procesando', '', ''), ('a', '2', 'x', '{}', 'hecho', '', '')`,
    )
    // Opening another business and coming back stands for a restart. Only the row left in
    // 'procesando' returns to 'pendiente'; the one that is 'hecho' must not be sent twice.
    await base.abrir('A')
    await base.abrir()
    expect(await exigirBase().consultar('SELECT estado FROM outbox ORDER BY id')).toEqual([
      { estado: 'pendiente' },
      { estado: 'hecho' },
    ])
    expect(await tomarTurnoSync(exigirBase(), 'quien llega')).toBe(true)
  })

  it('of the first business takes over the single file of early versions', async () => {
    const heredada = await plataforma().bases.abrir('orvan_offline.db', esquema)
    await heredada.ejecutar("INSERT INTO cliente_cache (localId, json, updatedAt) VALUES ('viejo', '{}', '')")
    await heredada.cerrar()
    await base.abrir('7')
    expect(await clientes()).toEqual(['viejo'])
    await base.abrir('8')
    expect(await clientes()).toEqual([])
    // The early file is gone under its old name because 7 took it over, and 8, coming later,
    // starts empty.
    expect(await archivos()).toEqual(['orvan_offline_7.db', 'orvan_offline_8.db'])
  })
})

describe('an account that signs in', () => {
  // Says yes to all questions, so that a test replaces just the answer it is about.
  const si: PreguntasCuenta = {
    pasarTrabajo: async () => true,
    guardarTrabajoAparte: async () => true,
    otroNegocio: async () => true,
    pinDelEquipo: async () => true,
  }
  let acceso: EstadoAcceso
  // Runs after the outer beforeEach, which has emptied the registry, so the stores must be
  // registered anew for each test.
  beforeEach(async () => {
    registrar('EstadoSesion', new EstadoSesion())
    acceso = registrar('EstadoAcceso', new EstadoAcceso())
    registrar('PreferenciasApp', new PreferenciasApp())
    registrar('EstadoBloqueo', new EstadoBloqueo())
    registrar('PreferenciasNegocio', new PreferenciasNegocio())
    await base.abrir()
  })

  it('on a fresh device is asked nothing', async () => {
    // These mocks answer undefined, so a question asked by mistake wouldn't get a yes either.
    const preguntas = {
      pasarTrabajo: vi.fn(),
      guardarTrabajoAparte: vi.fn(),
      otroNegocio: vi.fn(),
      pinDelEquipo: vi.fn(),
    }
    // The spaces around the key must not reach the file name or the tie: both say 'A' below.
    expect(await vincularBaseLocalCuenta(' A ', preguntas)).toBe(true)
    expect([base.claveEmpresa, acceso.cuentaLigada, acceso.trabajoAparte]).toEqual(['A', 'A', false])
    for (const pregunta of Object.values(preguntas)) expect(pregunta).not.toHaveBeenCalled()
  })

  it('takes the work done without one along, to the last write', async () => {
    await guardarCliente('local')
    expect(await vincularBaseLocalCuenta('A', si, { traerTrabajoLocal: true })).toBe(true)
    expect(await clientes()).toEqual(['local'])
    expect(acceso.trabajoAparte).toBe(false)
    // One file is left, so the work was moved and not copied.
    expect(await archivos()).toEqual(['orvan_offline_A.db'])
  })

  it('finds that work where it was, should the program die while it goes over', async () => {
    await guardarCliente('local')
    await buscar('PreferenciasApp').cambiar({ empresaNombre: 'Mi puesto' })
    await archivosNegocio().guardar('media/logo/negocio.png', 'logo')
    // All that is done before the account is tied to this device.
    await plataforma().preferencias.guardar('negocio.en_camino', ['local', 'A'])
    await renombrarArchivosNegocio('local', 'A')
    await adoptarPreferencias('A')
    // The last step before the tie: cuentaLigada is never set here, so at the next start the move
    // counts as unfinished.
    expect(await base.pasarA('A')).toBe(true)
    // A second platform over the same folder plays the restart: only what reached the disk is
    // still there.
    await prueba.cerrar()
    instalarPlataforma(await plataformaDePrueba(prueba.carpeta))
    vaciarRegistro()
    base = registrar('BaseLocal', new BaseLocal())
    await registrar('EstadoAcceso', new EstadoAcceso()).cargar()
    // Done twice because putting things back may be interrupted or repeated as well; the second
    // pass must not spoil what the first restored.
    for (const _ of [1, 2]) await regresarTrabajoEnCamino()
    // Made only after the work has gone back, so that it reads the settings that were returned.
    const ajustes = registrar('PreferenciasApp', new PreferenciasApp())
    registrar('PreferenciasNegocio', new PreferenciasNegocio())
    await base.abrir()
    expect([await clientes(), ajustes.empresaNombre]).toEqual([['local'], 'Mi puesto'])
    expect(await archivosNegocio().existe('media/logo/negocio.png')).toBe(true)
  })

  it('leaves that work apart when it has data of its own, also from behind the lock screen', async () => {
    await base.abrir('A')
    await guardarCliente('de A')
    await base.abrir()
    await guardarCliente('local')
    // With nothing open, as behind the lock screen, the local work has to be found by its file.
    await base.cerrar()
    expect(await vincularBaseLocalCuenta('A', si, { traerTrabajoLocal: true })).toBe(true)
    // A has rows of its own, so the local ones aren't mixed in although traerTrabajoLocal asks for
    // it; they stay in their file, and trabajoAparte remembers that.
    expect([await clientes(), acceso.trabajoAparte]).toEqual([['de A'], true])
    await base.abrir()
    expect(await clientes()).toEqual(['local'])
  })

  // The last value tells whether everything must be uploaded again: the cloud of A knows these
  // records already, that of B has none of them.
  it.each([
    ['of the same business, and is asked nothing', 'A', { traerTrabajoLocal: false }, false],
    ['of another one, and tells its new cloud all of it', 'B', { traerTrabajoLocal: true }, true],
  ])('goes on with a backup that was restored before: one %s', async (_, negocio, opciones, todo) => {
    await base.abrir('A')
    await guardarCliente('de A')
    const respaldo = await cifrarRespaldoLocal('mi tienda 1')
    await base.abrir()
    // From here on the row 'de A' exists only in the backup, and the account finds no file of its
    // own on the device.
    await plataforma().bases.borrar(nombreArchivoBase('A'))
    await aplicarRespaldoLocal(await abrirRespaldoLocal(respaldo, 'mi tienda 1'))
    // A backup of what was restored knows whose it is, too.
    const segundo = await cifrarRespaldoLocal('mi tienda 1')
    await aplicarRespaldoLocal(await abrirRespaldoLocal(segundo, 'mi tienda 1'))
    await guardarCliente('después')
    // No row may lead to guardarTrabajoAparte being needed, and for the same business pasarTrabajo
    // isn't either: their mocks give no yes, so the linking couldn't succeed by relying on one.
    const preguntas = { ...si, guardarTrabajoAparte: vi.fn(), ...(!todo && { pasarTrabajo: vi.fn() }) }
    expect(await vincularBaseLocalCuenta(negocio, preguntas, opciones)).toBe(true)
    expect([await clientes(), await archivos()]).toEqual([['de A', 'después'], [nombreArchivoBase(negocio)]])
    expect([acceso.trabajoAparte, await faltaSubirTodo(exigirBase())]).toEqual([false, todo])
  })

  it('of another business takes the place of the former, whose data go', async () => {
    await vincularBaseLocalCuenta('A', si)
    await guardarCliente('de A')
    // The two empresa values belong to the business and must go with it; the theme belongs to the
    // device and stays.
    await buscar('PreferenciasApp').cambiar({
      empresaClabeNormal: '012',
      empresaTelefono: '33',
      modoTema: 'dark',
    })
    await buscar('EstadoBloqueo').recordar({ idUsuario: 1, usuario: 'ana', nombre: 'Ana', detalle: '' })
    expect(await vincularBaseLocalCuenta('B', si)).toBe(true)
    // The file of A is deleted, while the local one, opened before the test, isn't part of the
    // former account and remains.
    expect(await archivos()).toEqual(['orvan_offline_B.db', 'orvan_offline_local.db'])
    const { empresaClabeNormal, empresaTelefono, modoTema } = buscar('PreferenciasApp')
    expect([empresaClabeNormal, empresaTelefono, modoTema]).toEqual(['', '', 'dark'])
    expect(buscar('EstadoBloqueo').identidad).toBeUndefined()
  })

  it('has pictures of its own: those of the work without one wait for it, those of the former business go', async () => {
    const medios = registrar('MediaLocalStore', new MediaLocalStore())
    // The single byte tells whose logo is on the disk: 1 for the work without an account, 2 for
    // business A.
    const ponerLogo = (n: number) => medios.guardarMedioLocal('logo', 'negocio', 'png', Uint8Array.of(n))
    const logo = async () => (await archivosNegocio().leer('media/logo/negocio.png'))?.[0]
    await guardarCliente('local')
    await ponerLogo(1)
    await vincularBaseLocalCuenta('A', si)
    // Entry and file are checked together: either one left over would show the new business a logo
    // that isn't its own.
    expect([medios.entrada('logo', 'negocio'), await logo()]).toEqual([undefined, undefined])
    await ponerLogo(2)
    await vincularBaseLocalCuenta('B', si)
    expect([medios.entrada('logo', 'negocio'), await logo()]).toEqual([undefined, undefined])
    await base.abrir()
    // The picture returns with its upload still pending, since no cloud has received it.
    expect([medios.entrada('logo', 'negocio')?.estado, await logo()]).toEqual(['pendiente_nube', 1])
    const quedan = await plataforma().archivos.listar('negocios')
    // The folder of A went with its data, and B never saved a picture.
    expect(quedan.map(({ nombre }) => nombre)).toEqual(['local'])
  })

  it('is set up already, from the moment that its data open', async () => {
    const pidio: boolean[] = []
    // The reaction looks at the moment the key changes, and so catches a wizard that would be
    // asked for only briefly, before the linking ends.
    const soltar = reaction(
      () => base.claveEmpresa,
      () => pidio.push(requiereAsistenteInicial()),
    )
    for (const negocio of ['A', 'B', 'A']) await vincularBaseLocalCuenta(negocio, si)
    soltar()
    // If no change had been seen, the left side would give 0 and not a list, so the test can't
    // pass without having looked.
    expect(pidio.length && pidio.filter(Boolean)).toEqual([])
  })

  it('of another business sends the sellers of the former away, and keeps those of the work without one', async () => {
    await vincularBaseLocalCuenta('A', si)
    await agregarVendedorLocal('pepe', '1357')
    await base.abrir()
    // With no account tied, maria counts as a seller of the work without one and not of A.
    await acceso.fijar({ cuentaLigada: '' })
    await agregarVendedorLocal('maria', '2468')
    await guardarCliente('local')
    await vincularBaseLocalCuenta('B', si, { traerTrabajoLocal: true })
    const quienes = async (negocio: string) =>
      (await puerta().vendedores(negocio)).map(({ usuario }) => usuario)
    expect([await quienes('A'), await quienes('')]).toEqual([[], ['maria']])
    // The sellers of A are gone, yet maria remains, so the device still has users.
    expect(acceso.tieneUsuarios).toBe(true)
  })

  it('has settings of its own; those of the work without an account come back with it', async () => {
    const { preferencias } = plataforma()
    const ajustes = buscar('PreferenciasApp')
    await ajustes.cambiar({ empresaNombre: 'Mi puesto' })
    // Saved directly and not through PreferenciasApp, to show that loose keys change with the
    // business too.
    await preferencias.guardar('vavo.modulos', '{"deudas":false}')
    await vincularBaseLocalCuenta('A', si)
    // Without traerTrabajoLocal the account begins with the defaults, not with what was chosen
    // locally.
    expect([ajustes.empresaNombre, preferencias.leer('vavo.modulos')]).toEqual(['Mi negocio', undefined])
    await ajustes.cambiar({ empresaNombre: 'Abarrotes A' })
    await base.abrir()
    expect([ajustes.empresaNombre, preferencias.leer('vavo.modulos')]).toEqual([
      'Mi puesto',
      '{"deudas":false}',
    ])
    await base.abrir('A')
    expect(ajustes.empresaNombre).toBe('Abarrotes A')
  })

  it('that is new goes on with the settings chosen before it', async () => {
    await buscar('PreferenciasApp').cambiar({ empresaNombre: 'Mi puesto' })
    // No customer was written, so this shows that settings come along even when there are no
    // records to take.
    await vincularBaseLocalCuenta('A', si, { traerTrabajoLocal: true })
    expect(buscar('PreferenciasApp').empresaNombre).toBe('Mi puesto')
  })

  it.each(['pasarTrabajo', 'otroNegocio'] as const)('changes nothing after a no to %s', async pregunta => {
    // A tie to Z makes A another business, and the local row makes for work to take along, so
    // there is reason to ask both questions.
    await acceso.fijar({ cuentaLigada: 'Z' })
    await guardarCliente('local')
    const preguntas = { ...si, [pregunta]: async () => false }
    expect(await vincularBaseLocalCuenta('A', preguntas, { traerTrabajoLocal: true })).toBe(false)
    expect([await clientes(), base.claveEmpresa, acceso.cuentaLigada]).toEqual([['local'], 'local', 'Z'])
  })

  it('that can’t be tied to the device leaves the former database open, with its work', async () => {
    await guardarCliente('local')
    // Fails each saving of a preference from here on, so undoing the half-done linking can't
    // depend on one that succeeds.
    vi.spyOn(plataforma().preferencias, 'guardar').mockRejectedValue(new Error('disco lleno'))
    await expect(vincularBaseLocalCuenta('A', si, { traerTrabajoLocal: true })).rejects.toThrow('disco lleno')
    // Rows, open key and tie must all be as before; one of them left on A would separate the user
    // from the work.
    expect([await clientes(), base.claveEmpresa, acceso.cuentaLigada]).toEqual([['local'], 'local', ''])
  })
})
