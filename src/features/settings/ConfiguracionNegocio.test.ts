/*
 * Checks how the settings that a business shares reach a device and leave it. Rows from elsewhere
 * are written straight into `sync_hecho`; the reactions of `ConfiguracionNegocio` then carry them
 * into `PreferenciasApp` and `ServicioModulos`. The other way, a change to either goes through the
 * hooks that its constructor sets and ends in the `outbox`, where the tests read what would be
 * sent. Some tests close the configuration and build another over the same database, to see what a
 * restart or a new device finds there.
 */
import { observable, runInAction } from 'mobx'
import { beforeEach, expect, it, vi } from 'vitest'
import { esRegistro } from '#data/access/quienDecide'
import { nuevoUuid } from '#data/database/ids'
import { MediaLocalStore } from '#data/media/MediaLocalStore'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { guardarEmpresaEnEquipo } from '#data/settings/guardarEmpresaEnEquipo'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { adoptarAjustes } from '#data/settings/PreferenciasNegocio'
import type { MonitorConexion } from '#data/sync/MonitorConexion'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { descuentosGremio, fijarDescuentoGremio } from '#features/autoparts/tarifasGremio'
import { RolActual } from '#nav/access/RolActual'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { fijarLugares } from '#nav/routes/lugares'
import { buscar, registrar } from '#registry'
import { ConfiguracionNegocio } from './ConfiguracionNegocio'
import { cambiarModulo } from './modules/cambiarModulo'

let prueba: Awaited<ReturnType<typeof abrirBaseDePrueba>>
let configuracion: ConfiguracionNegocio
// The services come before `ConfiguracionNegocio`: its reactions look them up while it is being
// built, and its constructor sets `alGuardar` and `subir` on two of them. Waiting for `carga`
// matters too, as `valorDe` answers undefined until then.
beforeEach(async () => {
  prueba = await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('ServicioModulos', new ServicioModulos())
  configuracion = registrar('ConfiguracionNegocio', new ConfiguracionNegocio())
  await configuracion.carga
})

/** As another device has written it, in either of the two forms that there are. */
const llega = (campos: Record<string, unknown>) => {
  // A new identity at each call, so two calls with the same `clave` leave two rows, between which
  // `vigente` has to choose.
  const id = nuevoUuid()
  return guardarEnEquipo(tx =>
    tx.guardar('sync_hecho', {
      tabla: 'configuracion',
      id,
      json: JSON.stringify({ id, ...campos }),
      updatedAt: '',
    }),
  )
}

it('takes over name and modules that another device has set', async () => {
  await llega({ clave: 'negocio', nombre_comercial: 'La Esquina', telefono: '3312345678' })
  await llega({ clave: 'modulos', valor: '{"deudas":true,"crm":false,"tipo_negocio":"ferreteria"}' })
  const { empresaNombre, empresaTelefono } = buscar('PreferenciasApp')
  expect([empresaNombre, empresaTelefono]).toEqual(['La Esquina', '3312345678'])
  const modulos = buscar('ServicioModulos')
  expect([modulos.activo('deudas'), modulos.activo('crm'), modulos.giro]).toEqual([true, false, 'ferreteria'])
  // A missing type of business says nothing about it, so the one adopted before stays.
  modulos.adoptar({ deudas: true })
  expect(modulos.giro).toBe('ferreteria')
})

it('has the new logo once the line is back that broke while it was on its way', async () => {
  // Ends the reactions of the instance from `beforeEach`, so that only the new one answers. Store
  // and monitor are registered before that one is built, and the monitor is observable, since its
  // reaction has to notice when `enLinea` changes.
  configuracion.alCerrar()
  registrar('MediaLocalStore', new MediaLocalStore())
  const monitor = observable({ enLinea: true })
  registrar('MonitorConexion', monitor as unknown as MonitorConexion)
  const pedir = vi.spyOn(prueba.plataforma.http, 'pedir').mockRejectedValue(new Error('sin red'))
  configuracion = registrar('ConfiguracionNegocio', new ConfiguracionNegocio())
  await configuracion.carga
  await llega({ clave: 'logo', url: 'https://nube.mx/logo.png' })
  await vi.waitFor(() => expect(pedir).toHaveBeenCalled())
  // Off and on again in two actions, not one: inside a single action the flag would be back at
  // true before the reaction looks, and a structurally equal value doesn't run it. The address of
  // the logo never changes here, so the line alone has to set off the second attempt.
  runInAction(() => {
    monitor.enLinea = false
  })
  const encabezados = { 'content-type': 'image/png' }
  pedir.mockResolvedValue({ estado: 200, encabezados, cuerpo: new Uint8Array([1, 2]) })
  runInAction(() => {
    monitor.enLinea = true
  })
  await vi.waitFor(() => expect(buscar('MediaLocalStore').entrada('logo', 'negocio')).toBeDefined())
})

it('takes over that the owner went back to the general type of business', async () => {
  const modulos = buscar('ServicioModulos')
  await modulos.fijarGiro('ferreteria')
  // Null is a statement, unlike a missing key: `aplicarModulos` passes undefined on only where
  // `tipo_negocio` is absent, and here it clears what was chosen one line above.
  await llega({ clave: 'modulos', valor: { deudas: true, tipo_negocio: null } })
  expect([modulos.activo('deudas'), modulos.giro]).toEqual([true, undefined])
})

it('takes the one that changed last where the cloud has the business twice', async () => {
  // The newest is written neither first nor last, so taking simply the first or the last row would
  // fail. ISO dates sort as text in the order of time, which is what `masReciente` relies on.
  for (const dia of [2, 3, 1])
    await llega({ clave: 'negocio', nombre_comercial: `Del ${dia}`, actualizado_en: `2026-01-0${dia}` })
  expect(buscar('PreferenciasApp').empresaNombre).toBe('Del 3')
})

it('keeps the data of the business with the shop, for a backup to bring them to another device', async () => {
  const empresa = (nombreEmpresa: string) =>
    guardarEmpresaEnEquipo({ nombreEmpresa, direccionEmpresa: 'Calle 5' })
  await empresa('La Esquina')
  await empresa('La Nueva Esquina')
  // From here on the database is all that still knows the name. The reactions are ended first, and
  // `subir: false` keeps the emptied values on this device, so they can't replace the stored
  // entry.
  configuracion.alCerrar()
  await buscar('PreferenciasApp').cambiar(
    { empresaNombre: 'Mi negocio', empresaDireccion: '' },
    { subir: false },
  )
  // Loading is enough: once `valorDe` has an answer, the reaction to the company entry writes it
  // over the emptied settings.
  await new ConfiguracionNegocio().carga
  const { empresaNombre, empresaDireccion } = buscar('PreferenciasApp')
  expect([empresaNombre, empresaDireccion]).toEqual(['La Nueva Esquina', 'Calle 5'])
})

it('tells the others what is switched here, and nothing that came from them', async () => {
  const guardar = vi.spyOn(configuracion, 'guardar')
  await llega({ clave: 'modulos', valor: { deudas: true, crm: true } })
  expect(guardar).not.toHaveBeenCalled()
  await buscar('ServicioModulos').guardar({ deudas: false, crm: true })
  expect(guardar).toHaveBeenCalledTimes(1)
  // `fijar` hands a whole entry to `guardar`, yet the queue holds only what differs from the
  // stored row: `crm` was true already and stays out, while `deudas` went from true to false.
  const [fila] = await prueba.base.consultar<{ payloadJson: string }>('SELECT payloadJson FROM outbox')
  // Another till may switch another one meanwhile.
  expect(JSON.parse(fila!.payloadJson).filas[0].campos).toEqual({
    deudas: false,
    apagados_con: {},
    tipo_negocio: null,
  })
})

it('changes two parts of an entry at once, and leaves what it has beside them', async () => {
  await llega({ clave: 'refaccionaria', valor: '{"dias_devolucion_casco":45}' })
  // Both start from the same entry. `fijarParte` takes such calls in turn and merges each into the
  // value as it then is; if both spread the old value, the later one would undo the earlier.
  await Promise.all([
    fijarDescuentoGremio('descuentoTaller', 20),
    fijarDescuentoGremio('descuentoMecanico', 0),
  ])
  // A discount of 0 is a value like any other and must not fall back to a default. Nobody set the
  // 18, so it is what holds without a setting.
  expect(descuentosGremio()).toEqual({ descuentoMecanico: 0, descuentoTaller: 20, descuentoFlotilla: 18 })
  expect(configuracion.valorDe('refaccionaria')).toMatchObject({ dias_devolucion_casco: 45 })
})

it('shares the accounts to pay into, and sends only what changed', async () => {
  const datos = { nombreEmpresa: 'La Esquina', bancoNormal: 'BANCO', clabeNormal: '012345678901234567' }
  await guardarEmpresaEnEquipo(datos)
  // Gives the fields of the one change still waiting and then marks the queue as done, so that the
  // next call sees only what was saved after this one.
  const filas = async () => {
    const [fila] = await prueba.base.consultar<{ payloadJson: string }>(
      "SELECT payloadJson FROM outbox WHERE estado <> 'hecho'",
    )
    await prueba.base.ejecutar("UPDATE outbox SET estado = 'hecho'")
    return JSON.parse(fila!.payloadJson).filas[0].campos
  }
  expect(await filas()).toMatchObject({ banco_normal: 'BANCO', clabe_normal: '012345678901234567' })
  await guardarEmpresaEnEquipo({ ...datos, bancoNormal: 'OTRO' })
  expect(await filas()).toEqual({ clave: 'negocio', banco_normal: 'OTRO' })
  // A second row for the same key. It has a date from the cloud and the one saved here has none,
  // so it comes first in `masReciente`.
  await llega({
    clave: 'negocio',
    nombre_comercial: 'La Esquina',
    sitio_web: 'esquina.mx',
    banco_normal: '',
    actualizado_en: '2026-01-01',
  })
  // An empty text clears the bank, but the CLABE, of which the new row says nothing, stays as it
  // was.
  const { empresaWeb, empresaBancoNormal, empresaClabeNormal } = buscar('PreferenciasApp')
  expect([empresaWeb, empresaBancoNormal, empresaClabeNormal]).toEqual([
    'esquina.mx',
    '',
    '012345678901234567',
  ])
})

it('reads what other writers mean, and leaves alone what nobody can mean', async () => {
  // Has to be there before somebody signs in: with a token and a shop that still has the default
  // name, `nombreDeLaCuenta` looks it up at once.
  registrar('EstadoAcceso', new EstadoAcceso())
  buscar('EstadoSesion').abrirSesionNube('t', { idUsuario: 1, usuario: 'ana@x.mx', rol: 'dueno' })
  const preferencias = buscar('PreferenciasApp')
  await preferencias.cambiar(
    { corteDiaMes: 10, pdfConImagenesProductos: true, modoTema: 'dark' },
    { subir: false },
  )
  await llega({
    clave: 'preferencias:ana@x.mx',
    valor: { compartirAdjuntarImagen: 0, themeMode: 'azul' },
  })
  await llega({ clave: 'ventas', corteDiaMes: '31', pdfConImagenesProductos: 'si' })
  // The 31 arrives as text, is read as a number and ends at 28; 0 counts as false; `azul` is no
  // known theme, so `dark` stays.
  const { corteDiaMes, compartirAdjuntarImagen, pdfConImagenesProductos, modoTema } = preferencias
  expect([corteDiaMes, compartirAdjuntarImagen, pdfConImagenesProductos, modoTema]).toEqual([
    28,
    false,
    true,
    'dark',
  ])
})

it('lets the settings of a user follow him to another device, as far as they are his', async () => {
  registrar('EstadoAcceso', new EstadoAcceso())
  buscar('EstadoSesion').abrirSesionNube('t', { idUsuario: 1, usuario: 'ana@x.mx', rol: 'dueno' })
  const preferencias = buscar('PreferenciasApp')
  // `ultimoCorteIso` belongs to the device, not to the user, so the `x` that arrives for it below
  // must not replace this date.
  await preferencias.cambiar({ firmaNombre: 'De aquí', ultimoCorteIso: '2026-01-02' }, { subir: false })
  await llega({ clave: 'preferencias:otro@x.mx', valor: { firmaCotizacionNombre: 'De otro' } })
  await llega({
    clave: 'preferencias:ana@x.mx',
    valor: { firmaCotizacionNombre: 'Ana', themeMode: 'dark', ultimoCorteIso: 'x' },
  })
  const { firmaNombre, modoTema, ultimoCorteIso, verUrlWeb } = preferencias
  expect([firmaNombre, modoTema, ultimoCorteIso]).toEqual(['Ana', 'dark', '2026-01-02'])
  // What is adopted is not sent back, or devices would keep answering each other with the same
  // settings.
  expect(await prueba.base.consultar('SELECT 1 FROM outbox')).toEqual([])

  await preferencias.cambiar({ firmaNombre: 'Ana Ruiz' })
  await vi.waitFor(async () => {
    const [fila] = await prueba.base.consultar<{ payloadJson: string }>('SELECT payloadJson FROM outbox')
    // `publicarPreferencias` puts all of the user's settings into the entry, not just the
    // signature. Those that the row lacked go along, such as `verUrlWebArticulos`; the theme is
    // `dark` on both sides and stays out. `antes` keeps the value that was replaced.
    const { campos, antes } = JSON.parse(fila!.payloadJson).filas[0]
    // A column for each: another till may change another one meanwhile.
    expect(campos).toMatchObject({ firmaCotizacionNombre: 'Ana Ruiz', verUrlWebArticulos: verUrlWeb })
    expect(Object.keys(campos)).not.toContain('themeMode')
    expect(antes).toMatchObject({ firmaCotizacionNombre: 'Ana' })
  })
  // Of an employee the cloud takes no setting: what she changes goes as a record of her own, and nothing else of the till with it.
  await prueba.base.ejecutar('DELETE FROM outbox')
  buscar('EstadoSesion').abrirSesionNube('t', { idUsuario: 2, usuario: 'cris@x.mx', rol: 'VENDEDOR' })
  buscar('RolActual').fijarPermisos('VENDEDOR', ['mod.empresa'])
  await preferencias.cambiar({ firmaNombre: 'Cris' })
  // The record may be queued after `cambiar` has returned. Until there is a row the callback gives
  // undefined, and `waitUntil` asks again.
  const suya = await vi.waitUntil(async () => {
    const [fila] = await prueba.base.consultar<{ payloadJson: string }>('SELECT payloadJson FROM outbox')
    return fila && JSON.parse(fila.payloadJson).filas[0]
  })
  expect(suya.campos).toMatchObject({ usuario: 'cris@x.mx', valores: { firmaCotizacionNombre: 'Cris' } })
  expect(esRegistro(suya.id, suya.campos.clave)).toBe(true)
  // On another device it is there as soon as she comes in.
  await preferencias.cambiar({ firmaNombre: 'De otra' }, { subir: false })
  // Signing out in between is needed: the reaction runs only when its value changes, and with the
  // same user still signed in nothing would replace `De otra`. Her own record is found through
  // `preferenciasPersona`, as the settings have no entry under her key.
  buscar('EstadoSesion').cerrar()
  buscar('EstadoSesion').abrirSesionNube('t', { idUsuario: 2, usuario: 'cris@x.mx', rol: 'VENDEDOR' })
  expect(preferencias.firmaNombre).toBe('Cris')
})

it('lets the tone of his reminders follow him, but no sound that is a file of one device', async () => {
  registrar('EstadoAcceso', new EstadoAcceso())
  buscar('EstadoSesion').abrirSesionNube('t', { idUsuario: 1, usuario: 'ana@x.mx', rol: 'dueno' })
  const preferencias = buscar('PreferenciasApp')
  const clave = 'preferencias:ana@x.mx'
  await llega({ clave, tonoNotificacionesAgenda: 'alarma' })
  expect(preferencias.agendaTono).toBe('alarma')
  await preferencias.cambiar({ agendaTonoRuta: 'tonos_agenda/propio', agendaTono: 'personalizado' })
  // Another change publishes his settings again and then adopts the entry anew. Neither may touch
  // the tone: the path stays out of the shared entry, which keeps `alarma`, and `alarma` doesn't
  // displace the file chosen here.
  await preferencias.cambiar({ agendaVibrar: false })
  expect(preferencias.agendaTono).toBe('personalizado')
  expect(configuracion.valorDe(clave)).toMatchObject({
    tonoNotificacionesAgenda: 'alarma',
    vibrarNotificacionesAgenda: false,
  })
  await preferencias.cambiar({ agendaTono: 'silencio' })
  expect(configuracion.valorDe(clave)).toMatchObject({ tonoNotificacionesAgenda: 'silencio' })
})

it('brings back on any till what a module took along when it went off', async () => {
  fijarLugares([{ ruta: '/listar-clientes', modulo: 'clientes', pagina: vi.fn() }])
  const modulos = buscar('ServicioModulos')
  // `deudas` is off beforehand, so it must still be off at the end: only what went off together
  // with `clientes` may come back with it.
  await modulos.guardar({ ...modulos.interruptores, agenda_crm: true, hojas_trabajo: true, deudas: false })
  const estan = () => ['clientes', 'agenda_crm', 'hojas_trabajo', 'deudas'].filter(modulos.activo)
  await cambiarModulo('clientes', false)
  expect(estan()).toEqual([])
  // Another till has nothing but the shared row.
  const valor = configuracion.valorDe('modulos')!
  // Forgets everything this till knows. The shared value was read out before, because this call is
  // published as well and changes the entry.
  await modulos.guardar({})
  modulos.adoptar(valor, '')
  await cambiarModulo('clientes', true)
  expect(estan()).toEqual(['clientes', 'agenda_crm', 'hojas_trabajo'])
  // The list of places outlives a single test, so it is emptied again for those that follow.
  fijarLugares([])
})

it('gives the till of the shop back, with all that hangs on it, when the car park goes', async () => {
  fijarLugares([
    { ruta: '/crear-venta', modulo: 'nueva_venta', pagina: vi.fn() },
    { ruta: '/caja-patio', modulo: 'cobro_estacionamiento', pagina: vi.fn() },
    { ruta: '/cambios', modulo: 'cambios', pagina: vi.fn() },
  ])
  const modulos = buscar('ServicioModulos')
  await modulos.guardar({ ...modulos.interruptores, cambios: true, despachador: false })
  const estan = () =>
    ['nueva_venta', 'cambios', 'despachador', 'cobro_estacionamiento'].filter(modulos.activo)
  // Two ways out of the car park: switching it off, or switching the shop's till on. Both have to
  // end alike, and the second round starts from what the first one restored.
  for (const salida of ['cobro_estacionamiento', 'nueva_venta']) {
    await cambiarModulo('cobro_estacionamiento', true)
    expect(estan()).toEqual(['cobro_estacionamiento'])
    await cambiarModulo(salida, salida === 'nueva_venta')
    // `despachador` was off before the car park came and is therefore not brought back.
    expect(estan()).toEqual(['nueva_venta', 'cambios'])
  }
  fijarLugares([])
})

it('changes no rule of selling at this till alone where it can’t be saved for all of them', async () => {
  const preferencias = buscar('PreferenciasApp')
  await preferencias.cambiar({ permitirStockNegativo: true })
  // Fails one transaction only, so the repeated change further down goes through.
  vi.spyOn(prueba.base, 'transaccion').mockRejectedValueOnce(new Error('disco lleno'))
  // A rule for all and a personal setting in one call. Nobody is signed in, so the theme has no
  // shared entry to wait for and holds, while the rule goes back to true when its entry can't be
  // written.
  const cambio = preferencias.cambiar({ permitirStockNegativo: false, modoTema: 'dark' })
  await expect(cambio).rejects.toThrow('disco lleno')
  const rige = () => [preferencias.permitirStockNegativo, preferencias.modoTema]
  expect(rige()).toEqual([true, 'dark'])
  // Reads the stored settings again: the refused rule must not have been left there either, or it
  // would hold after a restart.
  preferencias.recargar()
  expect(rige()).toEqual([true, 'dark'])
  await preferencias.cambiar({ permitirStockNegativo: false })
  expect(configuracion.valorDe('ventas')).toMatchObject({ permitir_stock_negativo: false })
})

it('lets the rules of selling hold for everybody, on all tills, and after a restart', async () => {
  // `otra_regla` is unknown to this program and has to survive each of the changes below.
  await llega({ clave: 'ventas', permitir_stock_negativo: false, otra_regla: 3 })
  const preferencias = buscar('PreferenciasApp')
  expect(preferencias.permitirStockNegativo).toBe(false)
  const reglas = {
    permitirStockNegativo: true,
    permitirPrecioMenorCatalogo: false,
    corteModo: 'diario',
    pieLineasAzules: ['VÁLIDA 8 DÍAS'],
  } as const
  const rigen = () => Object.keys(reglas).map(nombre => preferencias[nombre as keyof typeof reglas])
  // One after the other, as fast as somebody presses them.
  await Promise.all(
    Object.entries(reglas).map(([nombre, valor]) => preferencias.cambiar({ [nombre]: valor })),
  )
  // Each call brings only its own rule, and the turns of `fijarParte` join all four into one
  // entry. Some are called otherwise there: `corteModo` is stored as `modoCorteCaja`.
  await vi.waitFor(() =>
    expect(configuracion.valorDe('ventas')).toMatchObject({
      otra_regla: 3,
      permitir_stock_negativo: true,
      permitir_precio_menor_catalogo: false,
      modoCorteCaja: 'diario',
      pieLineasAzules: ['VÁLIDA 8 DÍAS'],
    }),
  )
  // Closed first, so that the old values below meet no running reaction and stand in the settings
  // when the next instance starts.
  configuracion.alCerrar()
  // A till of somebody else, or an old copy of the settings, has the rules of yesterday.
  await adoptarAjustes({
    'app.ventas.permitir_stock_negativo': false,
    'app.ventas.permitir_precio_menor_catalogo': true,
    'app.caja.modo_corte': 'libre',
    'app.cotizacion.pie.lineas_azules': [],
  })
  // On loading, the shared entry wins over whatever the device had, so all four rules are back.
  await new ConfiguracionNegocio().carga
  expect(rigen()).toEqual(Object.values(reglas))
})
