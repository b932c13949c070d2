/*
 * Plays a whole till: page, host and cloud run together, and the tests change settings, branches
 * and sales as owner, seller or cashier, then look at what the cloud holds. Changes wait in the
 * local outbox until enNube sends them up and reads the cloud's rows back. conCajero puts an owner
 * and a cashier on one device. The person at work is swapped by bloquear and then entrarConPin,
 * which needs a PIN set beforehand. Between fallar and sinFallas the cloud can't be reached, so
 * changes pile up in the queue.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { anotar, vivas } from '#cloud/filas'
import { agregarPersona, crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { ajusteDe } from '#cloud/temple'
import { acceso } from '#data/access/acceso'
import { quienDecide } from '#data/access/quienDecide'
import { BaseLocal } from '#data/database/BaseLocal'
import { comoEnNube } from '#data/database/comoEnNube'
import { nuevoUuid, uuidComun } from '#data/database/ids'
import { RepositorioLocal } from '#data/database/RepositorioLocal'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { EstadoBloqueo } from '#data/session/EstadoBloqueo'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { ServicioSesion } from '#data/session/ServicioSesion'
import { agregarVendedorLocal } from '#data/session/UsuariosLocales'
import { guardarEmpresaEnEquipo } from '#data/settings/guardarEmpresaEnEquipo'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { ColaOutbox } from '#data/sync/ColaOutbox'
import { reabrirSinPermiso } from '#data/sync/cuidarCola'
import { guardarEnEquipo, registrarOperacion } from '#data/sync/operaciones'
import { pedirSubirTodo } from '#data/sync/pedirSubirTodo'
import { ServicioSincronizacion } from '#data/sync/ServicioSincronizacion'
import {
  activarSucursal,
  crearSucursal,
  eliminarSucursal,
  renombrarSucursal,
} from '#features/settings/branches/cambiarSucursales'
import { ConfiguracionNegocio } from '#features/settings/ConfiguracionNegocio'
import { leerPorConfirmar, pedirAlDueno } from '#features/sync-status/ajustesPorConfirmar'
import { conAnfitrion } from '#host/pruebas'
import { decideAjuste } from '#nav/access/permisos'
import { RolActual } from '#nav/access/RolActual'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { type PlataformaDePrueba, plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { buscar, registrar, vaciarRegistro } from '#registry'

/** The program in front of a host that keeps the door, and a cloud. */
let nube: ServidorNube
/**
 * The machine behind the host. It is closed apart from the host, whose own closing function is
 * kept in cerrar.
 */
let equipo: PlataformaDePrueba
let cerrar: () => Promise<void>

beforeEach(async () => {
  nube = new ServidorNube()
  await nube.escuchar()
  equipo = await plataformaDePrueba(undefined, nube.url)
  const anfitrion = await conAnfitrion(equipo)
  cerrar = anfitrion.cerrar
  // The page's side of the host is installed, not equipo itself, so what the services write passes
  // the host's rules as well as the page's. This has to come before the services are built.
  instalarPlataforma(anfitrion.pagina)
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('BaseLocal', new BaseLocal())
  registrar('RepositorioLocal', new RepositorioLocal())
  registrar('ColaOutbox', new ColaOutbox())
  registrar('EstadoAcceso', new EstadoAcceso())
  registrar('EstadoBloqueo', new EstadoBloqueo())
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual())
  registrar('ServicioModulos', new ServicioModulos())
  const si = async () => true
  const sesion = registrar('ServicioSesion', new ServicioSesion())
  // Each question the session may ask is answered with yes, and the answers are in place before
  // arranqueSesion, so no test stops at a dialog.
  sesion.preguntas = { pasarTrabajo: si, guardarTrabajoAparte: si, otroNegocio: si, pinDelEquipo: si }
  await sesion.arranqueSesion()
  registrar('ConfiguracionNegocio', new ConfiguracionNegocio())
})
afterEach(async () => {
  // Goes down in the reverse of the way up: what is found through the registry is closed before
  // the registry is emptied, and the cloud goes last because host and machine were built on its
  // address.
  buscar('ConfiguracionNegocio').alCerrar()
  await buscar('BaseLocal').cerrar()
  vaciarRegistro()
  await cerrar()
  await equipo.cerrar()
  await nube.cerrar()
})

/** All that waits goes up; what the cloud has then of a setting. */
async function enNube(clave: string) {
  const servicio = new ServicioSincronizacion({})
  // Two passes, so that what the first one leaves behind or brings about still gets its turn.
  // Clearing siguienteIntentoEn before each lets operations that failed earlier go at once instead
  // of waiting for their next attempt.
  for (let vez = 0; vez < 2; vez++) {
    await buscar('BaseLocal').base!.ejecutar('UPDATE outbox SET siguienteIntentoEn = NULL')
    await servicio.sincronizar({ forzar: true })
  }
  servicio.alCerrar()
  // Read straight from the server's store for the business this device is bound to, so the result
  // is what the cloud has, not what the till believes. Several rows with the same key would all
  // show up here.
  return vivas(nube.nube.almacen, buscar('EstadoAcceso').cuentaLigada, 'configuracion')
    .filter(fila => fila.clave === clave)
    .map(ajusteDe)
}

it('what its owner wants of the shop reaches the cloud, also from before the account, and what a seller wants doesn’t', async () => {
  const preferencias = buscar('PreferenciasApp')
  await guardarEmpresaEnEquipo({ nombreEmpresa: 'La de Eva', clabeNormal: '012180001234567890' })
  await preferencias.cambiar({ permitirPrecioMenorCatalogo: false })
  await buscar('ServicioModulos').guardar({ deudas: true })
  const proveedor = {
    tabla: 'proveedores',
    id: nuevoUuid(),
    campos: { nombre: 'Azúcar' },
    nueva: true as const,
  }
  // An operation of another kind waits in the same queue, so the settings have to get up beside
  // ordinary work from before the account.
  await registrarOperacion({ tipo: 'proveedor.crear', descripcion: 'Azúcar', filas: [proveedor] })
  const sesion = buscar('ServicioSesion')
  await sesion.cambiarPin('2468')
  const alta = { negocio: 'La de Eva', correo: 'eva@x.mx', contrasena: 'secreta1234', documentos: [] }
  await sesion.registrarNegocio(alta)
  expect(await enNube('ventas')).toMatchObject([{ permitir_precio_menor_catalogo: false }])
  expect(await enNube('negocio')).toMatchObject([{ clabe_normal: '012180001234567890' }])
  expect(await enNube('modulos')).toMatchObject([{ deudas: true }])
  await preferencias.cambiar({ permitirStockNegativo: false })
  // People have one identity here and another one in the cloud.
  const persona = uuidComun('lupita')
  // The key holds the person's local id. The cloud is asked for comoEnNube of that key, so the
  // check fails if the row goes up under the local id.
  const seguimiento = { clave: `monitoreo_persona.${persona}`, persona, intervalo: 60 }
  const filas = [{ tabla: 'configuracion', id: nuevoUuid(), campos: seguimiento, nueva: true as const }]
  await registrarOperacion({ tipo: 'monitoreo_persona.guardar', descripcion: 'x', filas })
  expect(await enNube(comoEnNube(seguimiento.clave))).toMatchObject([{ intervalo: 60 }])

  await agregarVendedorLocal('lupita', '1234')
  sesion.bloquear()
  await sesion.entrarConPin('lupita', '1234')
  // Her till may look as she likes; how everybody sells isn't hers to say, by whatever road.
  await preferencias.cambiar({ modoTema: 'dark', permitirPrecioMenorCatalogo: true })
  // The id of the row that the cloud has already, so that the seller's operation aims at the
  // owner's own setting and not at a second row beside it.
  const [{ id }] = (await enNube('ventas')) as [{ id: string }]
  const suya = { tabla: 'configuracion', id, campos: { permitir_precio_menor_catalogo: true } }
  // Two roads for the same change: without deAntes it is turned down on the spot, with deAntes it
  // gets into the queue but must not reach the cloud.
  const ajustar = registrarOperacion({ tipo: 'configuracion.guardar', descripcion: 'x', filas: [suya] })
  await expect(ajustar).rejects.toThrow('Solo quien administra')
  await registrarOperacion({ tipo: 'configuracion.guardar', descripcion: 'x', filas: [suya], deAntes: true })
  // The stock setting was saved by the owner after the last look at it, and must survive the
  // seller's attempts on the other field of the same row.
  expect(await enNube('ventas')).toMatchObject([
    { permitir_precio_menor_catalogo: false, permitir_stock_negativo: false },
  ])
  sesion.bloquear()
  await sesion.entrarConPin('administrador', '2468')
  // Nor does it hold up what the owner changes there.
  await preferencias.cambiar({ permitirStockNegativo: true })
  expect(await enNube('ventas')).toMatchObject([
    { permitir_precio_menor_catalogo: false, permitir_stock_negativo: true },
  ])
})

it('the branches that its owner opens are there on all devices, also those from before the account', async () => {
  const lista = registrar('ListaSucursales', new ListaSucursales())
  // Syncs first; what enNube returns doesn't matter here, since branches have a table of their
  // own. The names are sorted, so the order of rows plays no part.
  const enCloud = async () => {
    await enNube('sucursales')
    const { almacen } = nube.nube
    const filas = vivas(almacen, buscar('EstadoAcceso').cuentaLigada, 'sucursales')
    return filas.map(({ nombre, activa }) => `${nombre} ${activa}`).sort()
  }
  // Made while there is no account yet. After the business is registered it has to appear beside
  // Matriz, which this test doesn't create itself.
  await crearSucursal('Norte')
  const sesion = buscar('ServicioSesion')
  await sesion.cambiarPin('2468')
  const alta = { negocio: 'La de Eva', correo: 'eva@x.mx', contrasena: 'secreta1234', documentos: [] }
  await sesion.registrarNegocio(alta)
  expect(await enCloud()).toEqual(['Matriz true', 'Norte true'])
  // Opening, closing and renaming stay in the queue: nothing is synced until the seller is in, so
  // the owner's three changes go up during the seller's session.
  const sur = await crearSucursal('Sur')
  await activarSucursal(sur, false)
  const norte = lista.todos.find(({ nombre }) => nombre === 'Norte')!
  await renombrarSucursal(norte, 'La del norte')
  await agregarVendedorLocal('lupita', '1234')
  sesion.bloquear()
  await sesion.entrarConPin('lupita', '1234')
  // What the owner decided goes up while others work there; what they put into the queue themselves doesn't.
  const suya = { tabla: 'sucursales', id: norte.idUuid, campos: { activa: false } }
  await registrarOperacion({ tipo: 'sucursal.guardar', descripcion: 'x', filas: [suya], deAntes: true })
  // Norte is still true, so the seller's activa: false was left out, while the new name and the
  // closed Sur, both the owner's, arrived.
  expect(await enCloud()).toEqual(['La del norte true', 'Matriz true', 'Sur false'])
  sesion.bloquear()
  await sesion.entrarConPin('administrador', '2468')
  await eliminarSucursal(lista.porUuid(sur.idUuid)!)
  expect(await enCloud()).toEqual(['La del norte true', 'Matriz true'])
  lista.alCerrar()
})

/** Ana runs the shop; Cris sells there with an account of his own, and is in. Gives what lets him do more. */
async function conCajero() {
  const contrasena = 'secreta1234'
  const { negocio } = crearCuenta(nube.nube, { correo: 'ana@x.mx', contrasena, negocio: 'La de Ana' })
  const { cuenta } = crearCuenta(nube.nube, { correo: 'cris@x.mx', contrasena, negocio: 'Otra' })
  agregarPersona(nube.nube, negocio, cuenta, 'cajero')
  // One id for all grants: conceder writes the same row again, so new rights replace the former
  // ones instead of adding to them.
  const idDerechos = nuevoUuid()
  const conceder = (permisos: string[]) => {
    const campos = { clave: `permisos_empleado.${cuenta}`, id_empleado: cuenta, permisos }
    anotar(nube.nube.almacen, negocio, { tabla: 'configuracion', id: idDerechos, campos })
  }
  conceder(['pag.ventas.crear', 'mod.empresa'])
  const sesion = buscar('ServicioSesion')
  // The order counts: whoever enters last stays in, so the cashier is at work when this returns.
  // The owner has been in on this device too and has a PIN here, which lets the tests switch to
  // her later, even with the cloud cut off.
  for (const [correo, pin] of [
    ['ana@x.mx', '2468'],
    ['cris@x.mx', '1357'],
  ] as const) {
    await sesion.entrarANegocio(await sesion.identificar({ correo, contrasena }), negocio)
    await sesion.cambiarPin(pin)
  }
  // A stand-alone list for the page's side. Whoever changes the rights has to change both this and
  // the row in the cloud, and then call renovarPermisos, or page and host would judge by different
  // rights.
  registrar('ListaPermisosEmpleado', { propios: ['pag.ventas.crear', 'mod.empresa'] } as never)
  await sesion.renovarPermisos()
  return { negocio, cuenta, conceder, sesion }
}

/**
 * Keys that end in a person's id get a fresh one, so they speak of somebody else and not of
 * whoever is asking.
 */
const AJUSTES = [
  ...['negocio', 'ventas', 'modulos', 'logo', 'refaccionaria', 'autorizaciones', 'avisos', 'servidor_local'],
  ...[
    'metricas_catalogo',
    `permisos_empleado.${nuevoUuid()}`,
    `monitoreo_persona.${nuevoUuid()}`,
    'uno_nuevo',
  ],
]

/** Each setting that the page lets him decide, and each that the host does. */
async function loQueDecide() {
  // The host is asked by trying: a saved operation counts as yes, a rejected one as no, whatever
  // the reason. One at a time, so the list keeps the order of AJUSTES and can be compared with the
  // page's.
  const enAnfitrion: string[] = []
  for (const clave of AJUSTES) {
    const filas = [{ tabla: 'configuracion', id: nuevoUuid(), campos: { clave, x: 1 } }]
    const guardar = registrarOperacion({ tipo: 'configuracion.guardar', descripcion: 'x', filas })
    await guardar.then(
      () => enAnfitrion.push(clave),
      () => {},
    )
  }
  return [AJUSTES.filter(clave => decideAjuste(clave)), enAnfitrion]
}

it('page and host let the same people decide each setting, with an account or without', async () => {
  // Nobody has set a PIN or made an account yet, and whoever is there decides everything. The
  // local seller further down decides nothing.
  expect(await loQueDecide()).toEqual([AJUSTES, AJUSTES])
  await buscar('ServicioSesion').cambiarPin('2468')
  await agregarVendedorLocal('lupita', '1234')
  buscar('ServicioSesion').bloquear()
  await buscar('ServicioSesion').entrarConPin('lupita', '1234')
  expect(await loQueDecide()).toEqual([[], []])
  buscar('ServicioSesion').bloquear()
  await buscar('ServicioSesion').entrarConPin('administrador', '2468')

  const { conceder, sesion } = await conCajero()
  // Takes the rights singly, so that none can hide behind another. The set holds all that
  // quienDecide names for these settings, without doubles, and two named outright; for a right
  // that opens no setting, both lists have to be empty.
  for (const derecho of new Set(['pag.ventas.crear', 'mod.usuarios', ...AJUSTES.flatMap(quienDecide)])) {
    conceder([derecho])
    registrar('ListaPermisosEmpleado', { propios: [derecho] } as never)
    await sesion.renovarPermisos()
    const suyos = AJUSTES.filter(clave => quienDecide(clave).includes(derecho))
    expect(await loQueDecide(), derecho).toEqual([suyos, suyos])
  }
})

it('whom the owner lets decide has it hold on all tills, though the cloud takes it from the owner alone', async () => {
  // The owner entered on this device before the cashier and hasn't signed out, and the cashier's
  // changes go up. In the test where she signs out first, the same change stays out of the cloud
  // until she agrees.
  const { sesion } = await conCajero()
  await buscar('PreferenciasApp').cambiar({ permitirStockNegativo: false })
  expect(await enNube('ventas')).toMatchObject([{ permitir_stock_negativo: false }])
  await buscar('PreferenciasApp').cambiar({ permitirStockNegativo: true })
  expect(await enNube('ventas')).toMatchObject([{ permitir_stock_negativo: true }])
  // What the owner decides while there is no internet doesn't wait for him either.
  sesion.bloquear()
  await sesion.entrarConPin('administrador', '2468')
  // The change is made with the connection cut, so it must still be in the queue when the cashier
  // comes in; only then is the cloud back.
  nube.fallar({ respuesta: 'cortada' })
  await buscar('PreferenciasApp').cambiar({ permitirPrecioMenorCatalogo: false })
  sesion.bloquear()
  await sesion.entrarConPin('cris@x.mx', '1357')
  nube.sinFallas()
  expect(await enNube('ventas')).toMatchObject([{ permitir_precio_menor_catalogo: false }])
  // A right value in the cloud isn't enough: an operation left in the outbox would show up here
  // with its error.
  const sql = "SELECT error FROM outbox WHERE estado <> 'hecho'"
  expect(await buscar('BaseLocal').base!.consultar(sql)).toEqual([])
})

it('what an older program queued goes up once its owner has read and confirmed it', async () => {
  const { sesion } = await conCajero()
  sesion.bloquear()
  await sesion.entrarConPin('administrador', '2468')
  await buscar('PreferenciasApp').cambiar({ permitirStockNegativo: false })
  // The queued change has to name the row that exists, so that it competes with the owner's newer
  // false.
  const [{ id }] = (await enNube('ventas')) as [{ id: string }]
  const deAntes = { tabla: 'configuracion', id, campos: { permitir_stock_negativo: true } }
  await registrarOperacion({
    tipo: 'configuracion.guardar',
    descripcion: 'x',
    filas: [deAntes],
    deAntes: true,
  })
  // Even with the owner herself at the till, a change marked deAntes doesn't go up by syncing. It
  // shows up in leerPorConfirmar, and confirmar is what sends it on its way.
  expect(await enNube('ventas')).toMatchObject([{ permitir_stock_negativo: false }])
  const [ajuste, ...otros] = await leerPorConfirmar()
  expect([ajuste!.dice, otros]).toEqual(['Permitir vender sin existencia (stock negativo): sí', []])
  await ajuste!.confirmar()
  expect(await enNube('ventas')).toMatchObject([{ permitir_stock_negativo: true }])
  expect(await leerPorConfirmar()).toEqual([])
})

it.each([true, false])(
  'what an employee decides on a device of his own holds in the whole shop as soon as the owner agrees: %s',
  async acepta => {
    const { sesion } = await conCajero()
    const preferencias = buscar('PreferenciasApp')
    // This first change reaches the cloud because the owner is still signed in here. It gives both
    // outcomes a known start: false, which becomes true only if she agrees.
    await preferencias.cambiar({ permitirStockNegativo: false })
    expect(await enNube('ventas')).toMatchObject([{ permitir_stock_negativo: false }])
    sesion.bloquear()
    await sesion.entrarConPin('administrador', '2468')
    // From here on the device has no session of the owner to lean on, which makes it the
    // employee's own.
    await acceso().salir()
    sesion.bloquear()
    await sesion.entrarConPin('cris@x.mx', '1357')
    await preferencias.cambiar({ permitirStockNegativo: true })
    expect(await enNube('ventas')).toMatchObject([{ permitir_stock_negativo: false }])
    expect(await pedirAlDueno()).toEqual([expect.stringContaining('(stock negativo): sí')])
    // Until then all devices sell alike.
    await enNube('ventas')
    // The sync has put the cloud's value back on the device: the wish lives on as a request, not
    // as a setting in force.
    expect(preferencias.permitirStockNegativo).toBe(false)
    // Asking again without a new change sends nothing, so the owner isn't asked twice. The
    // employee has nothing to confirm either.
    expect(await pedirAlDueno()).toEqual([])
    expect(await leerPorConfirmar()).toEqual([])
    // Whatever else he would like is asked for beside it.
    await preferencias.cambiar({ corteModo: 'semanal' })
    await enNube('ventas')
    expect(await pedirAlDueno()).toEqual(['Modo de corte: semanal'])
    // Carries the second request up before the owner comes in.
    await enNube('ventas')

    // She signed out above, so she enters with her password and chooses the business again.
    await sesion.entrarANegocio(
      await sesion.identificar({ correo: 'ana@x.mx', contrasena: 'secreta1234' }),
      buscar('EstadoAcceso').cuentaLigada,
    )
    // Both requests come as one entry, so a single answer settles them together.
    const [ajuste] = await leerPorConfirmar()
    expect(ajuste!.dice).toContain('(stock negativo): sí')
    expect(ajuste!.dice).toContain('Modo de corte: semanal')
    await (acepta ? ajuste!.confirmar() : ajuste!.descartar())
    expect(await enNube('ventas')).toMatchObject([{ permitir_stock_negativo: acepta }])
    expect([preferencias.permitirStockNegativo, await leerPorConfirmar()]).toEqual([acepta, []])
    expect(
      await buscar('BaseLocal').base!.consultar("SELECT error FROM outbox WHERE estado <> 'hecho'"),
    ).toEqual([])
  },
)

// The number moves the phone's change in time: an hour before the till's (-3,600,000 ms) the
// till's Caja holds, an hour after it the phone's Teléfono does. The later decision counts, not
// the one that arrives later.
it.each([
  ['before', -3_600_000, 'Caja'],
  ['after', 3_600_000, 'Teléfono'],
])(
  'what the owner says at a till without internet holds on all, unless he has said otherwise on his phone: %s it',
  async (_, ms, vale) => {
    const { negocio, sesion } = await conCajero()
    sesion.bloquear()
    await sesion.entrarConPin('administrador', '2468')
    const preferencias = buscar('PreferenciasApp')
    // Both settings go up once with the same value, so that their rows exist and till and phone
    // then change the same ones.
    await preferencias.cambiar({ pieValidez: 'Uno' })
    const empresa = (clabeNormal: string) => guardarEmpresaEnEquipo({ nombreEmpresa: 'De Ana', clabeNormal })
    await empresa('Uno')
    const [{ id }] = (await enNube('ventas')) as [{ id: string }]
    const [{ id: deEmpresa }] = (await enNube('negocio')) as [{ id: string }]
    nube.fallar({ respuesta: 'cortada' })
    const { almacen } = nube.nube
    const suyos = { [id]: { pieValidezCotizacion: 'Teléfono' }, [deEmpresa]: { clabe_normal: 'Teléfono' } }
    for (const fila of vivas(almacen, negocio, 'configuracion')) {
      const suyo = suyos[String(fila.id)]
      // The phone's field is laid over the row's present value, so the other fields of the setting
      // stay as they were.
      const valor = suyo && { ...(fila.valor as object), ...suyo }
      if (valor) anotar(almacen, negocio, { tabla: 'configuracion', id: String(fila.id), campos: { valor } })
    }
    // The time of the phone's change is written into the rows by hand; it is what the till's
    // change is measured against.
    const cuando = new Date(Date.now() + ms).toISOString()
    for (const fila of [id, deEmpresa])
      almacen.hacer(
        "UPDATE filas SET json = json_set(json, '$.actualizado_en', ?) WHERE id = ?",
        cuando,
        fila,
      )
    await preferencias.cambiar({ pieValidez: 'Caja' })
    await empresa('Caja')
    sesion.bloquear()
    await sesion.entrarConPin('cris@x.mx', '1357')
    nube.sinFallas()
    expect(await enNube('ventas')).toMatchObject([{ pieValidezCotizacion: vale }])
    expect(await enNube('negocio')).toMatchObject([{ clabe_normal: vale }])
    // The till has to end with the same value as the cloud, also where its own change lost.
    expect([preferencias.pieValidez, preferencias.empresaClabeNormal]).toEqual([vale, vale])
    const sql = "SELECT error FROM outbox WHERE estado <> 'hecho'"
    expect(await buscar('BaseLocal').base!.consultar(sql)).toEqual([])
  },
)

it.each(['loses the right', 'is sent away'])(
  'whoever %s while his till is off has sold what he sold, and decides nothing any more',
  async caso => {
    const { negocio, cuenta, conceder, sesion } = await conCajero()
    nube.fallar({ respuesta: 'cortada' })
    await buscar('PreferenciasApp').cambiar({
      permitirPrecioMenorCatalogo: true,
      permitirStockNegativo: false,
    })
    // Sale and settings wait in the same queue, and only the settings depend on the right that is
    // about to go.
    const venta = { tabla: 'ventas', id: nuevoUuid(), campos: { total: 20 }, nueva: true as const }
    await registrarOperacion({ tipo: 'venta.crear', descripcion: 'Venta', filas: [venta] })
    if (caso === 'loses the right') conceder(['pag.ventas.crear'])
    else {
      // Sent away means gone from the staff and with no session left, so the cashier's own session
      // can't carry even the sale up.
      nube.nube.almacen.hacer('DELETE FROM personal WHERE id_cuenta = ? AND id_negocio = ?', cuenta, negocio)
      nube.nube.almacen.hacer('DELETE FROM sesiones WHERE id_cuenta = ?', cuenta)
    }
    nube.sinFallas()

    await enNube('ventas')
    sesion.bloquear()
    await sesion.entrarConPin('administrador', '2468')
    await reabrirSinPermiso()
    // Here ventas is the key of a setting, in the next check the table of sales. The settings
    // never arrive, not even after the owner has reopened what was refused; the sale does.
    expect(await enNube('ventas')).toEqual([])
    expect(vivas(nube.nube.almacen, negocio, 'ventas')).toMatchObject([{ total: 20 }])
  },
)

it('a cloud that had been deleted learns again how the shop sells, also from a device that never told it', async () => {
  const contrasena = 'secreta1234'
  const { negocio, cuenta } = crearCuenta(nube.nube, {
    correo: 'ana@x.mx',
    contrasena,
    negocio: 'La de Ana',
  })
  const sesion = buscar('ServicioSesion')
  const eleccion = () => sesion.identificar({ correo: 'ana@x.mx', contrasena })
  await sesion.entrarANegocio(await eleccion(), negocio)
  const ajustes = [
    // She was an employee there once: her own rights she can't decide.
    { clave: `permisos_empleado.${cuenta}`, id_empleado: cuenta, permisos: ['mod.empresa'] },
    { clave: 'ventas', permitir_precio_menor_catalogo: false },
  ].map(campos => ({ id: nuevoUuid(), ...campos }))
  // Written as rows already synced, with nothing in the outbox. An ordinary sync would have
  // nothing to send, so pedirSubirTodo has to bring them up.
  await guardarEnEquipo(tx => {
    for (const { id, ...campos } of ajustes)
      tx.guardar('sync_hecho', {
        tabla: 'configuracion',
        id,
        json: JSON.stringify({ id, ...campos }),
        updatedAt: '',
      })
  })
  // Marks the business as one without a cloud, which is why entering it again takes reactivar.
  nube.nube.almacen.hacer('UPDATE negocios SET sin_nube = 1 WHERE id = ?', negocio)
  await sesion.entrarANegocio(await eleccion(), negocio, { reactivar: true })
  await pedirSubirTodo(buscar('BaseLocal').base!)
  // The row with her own rights goes along and must not keep this one from arriving.
  expect(await enNube('ventas')).toMatchObject([{ permitir_precio_menor_catalogo: false }])
})
