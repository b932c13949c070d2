/*
 * Tests how the sales shell's tabs, the navigator and the service for unfinished screens play
 * together, with the real services on a test platform. Many of the tests leave a page with
 * `empezar` and `dejar`, look at the service's list and at the entries the navigator set aside,
 * and then resume or drop a row. While the program runs, a row leads back to the live entry. A
 * restart is played by building another `ServicioPendientes` over the same preferences, which then
 * has just the stored rows and drafts to go by.
 */
import '#app/lugares'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { responder } from '#features/pos/pruebas'
import { dejarPrecargaPendiente, quitarPrecargaPendiente } from '#features/suppliers/review/borradorPrecarga'
import { retomarPrecarga } from '#features/suppliers/review/puertas'
import { RolActual } from '#nav/access/RolActual'
import { abrirEmergente, abrirRuta, limpiarYAbrirRuta, navegador } from '#nav/routes/navegador'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma, plataforma } from '#platform/Plataforma'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { claveBorrador, formulariosGuardados } from '#ui/forms/borradores'
import { EstadoPestanasVentas, pestanaDeTexto } from './EstadoPestanasVentas'
import { clavePantallaPendiente } from './PantallaPendiente'
import { antiguedadPendiente, iconoDePendiente } from './pendientes'
import { ServicioPendientes } from './ServicioPendientes'

const pila = () => navegador.pila.map(({ nombre }) => nombre)
const titulos = () => buscar('ServicioPendientes').lista.map(({ titulo }) => titulo)
/**
 * Where the list of the local user from `beforeEach` is stored; one test reads it raw, another
 * fills it with bad rows.
 */
const CLAVE = 'app.tareas_pendientes.0.0'

// The platform and the session come before `ServicioPendientes`, which has its stored list for the
// current user as soon as it is built. The navigator is shared by all tests, so its stack is
// cleared last.
beforeEach(async () => {
  vaciarRegistro()
  instalarPlataforma(await plataformaDePrueba())
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('ServicioPendientes', new ServicioPendientes())
  registrar('EstadoPestanasVentas', new EstadoPestanasVentas())
  void limpiarYAbrirRuta('/')
})
afterEach(() => {
  vi.useRealTimers()
  vaciarRegistro()
})

describe('tabs of the sales shell', () => {
  it('are reached from any page, and named in the address', () => {
    const shell = buscar('EstadoPestanasVentas')
    void abrirRuta('/ayuda')
    // Help is taken off the stack, because the tabs live on `/`. A tab's id and its name in the
    // address may differ: `crearVenta` is written as `crear`.
    shell.irAPestanaShell('crearVenta')
    expect([pila(), shell.pestanaActual, navegador.rutaActual]).toEqual([['/'], 'crearVenta', '/?tab=crear'])
    void abrirRuta('/menu-principal-ventas?tab=productos')
    expect([shell.pestanaActual, [...shell.visitadas]]).toEqual([
      'productos',
      ['inicio', 'crearVenta', 'productos'],
    ])
    // Clearing the stack also starts `visitadas` over: `crearVenta` and `productos` are forgotten,
    // while `inicio` counts as visited from the start.
    void limpiarYAbrirRuta('/', { consulta: { tab: 'venta' } })
    expect([shell.pestanaActual, [...shell.visitadas]]).toEqual(['venta', ['inicio', 'venta']])
    void limpiarYAbrirRuta('/ayuda')
    // Here the stack holds help alone, with no shell below it, so `/` has to be put back first.
    shell.irAPestanaShell('productos')
    expect([pila(), shell.pestanaActual]).toEqual([['/'], 'productos'])
  })

  it('hold the only till: its address leads there, and puts no second one on top', () => {
    void abrirRuta('/ayuda')
    void abrirRuta('/crear-venta')
    expect([pila(), buscar('EstadoPestanasVentas').pestanaActual]).toEqual([['/'], 'crearVenta'])
  })

  it('that the user may not see lead to the first one; without a session to the sign-in', () => {
    const shell = buscar('EstadoPestanasVentas')
    buscar('RolActual').fijarRol('COBRADOR')
    shell.irAPestanaShell('crearVenta')
    expect(shell.pestanaActual).toBe('inicio')
    buscar('EstadoSesion').cerrar()
    shell.irAPestanaShell('venta')
    expect(pila()).toEqual(['/auth-usuarios'])
  })

  // Blanks, capitals and the plural don't matter, a hyphenated name is understood, and a text that
  // names no tab falls back to `inicio`.
  it.each([
    [' Ventas ', 'venta'],
    ['crear-venta', 'crearVenta'],
    ['reportes', 'inicio'],
  ])('%s names %s', (texto, tab) => expect(pestanaDeTexto(texto)).toBe(tab))

  it.each([4, -1])('index %i reads as the first', indice => {
    const shell = buscar('EstadoPestanasVentas')
    shell.indice = indice
    expect(shell.pestanaActual).toBe('inicio')
  })
})

describe('screens in the background', () => {
  // Going to the first section takes the pages off `/`, and that is when the navigator asks their
  // `alDejarPendiente`.
  const dejar = () => buscar('EstadoPestanasVentas').cambiarSeccionShell(0)
  /** A page with something half done on it. */
  const empezar = (...destino: Parameters<typeof abrirRuta>) => {
    // Don't await this: the page is on top at once, but the promise settles only when the page is
    // closed, with its result. An empty object from the hook is enough to count as half done.
    const resultado = abrirRuta(...destino)
    navegador.tope!.alDejarPendiente = () => ({})
    return resultado
  }

  it('are only those with something half done; the record they work on stays in their address', () => {
    void abrirRuta('/listar-clientes')
    dejar()
    expect(titulos()).toEqual([])
    void empezar('/actualizar-cliente', { consulta: { id: '7' } })
    dejar()
    // The new service has no live page to bring back, so the 7 can reach the form only through the
    // stored address.
    const servicio = registrar('ServicioPendientes', new ServicioPendientes())
    servicio.retomar(servicio.lista[0]!)
    expect(navegador.rutaActual).toBe('/actualizar-cliente?id=7')
  })

  it('hold a form that was open when the power went out, until it is saved', async () => {
    const direccion = '/actualizar-cliente?id=7'
    // Nobody left this page, so no hook ran: the draft alone makes the next service list it, with
    // a title that follows from the route.
    await plataforma().preferencias.guardar(claveBorrador(direccion), '{"alias":"ANA"}')
    const servicio = registrar('ServicioPendientes', new ServicioPendientes())
    expect(titulos()).toEqual(['Actualizar cliente'])
    servicio.retomar(servicio.lista[0]!)
    expect(navegador.rutaActual).toBe(direccion)
    // The row is found by the form's address here, not by its own id.
    servicio.terminarFormulario(direccion)
    expect(titulos()).toEqual([])
  })

  it('tell a product that is changed from one that is added', async () => {
    // The route is the same twice, and only the `id` in the query turns "Agregar" into "Editar".
    // The titles are sorted, so the order of the rows is no part of this test.
    for (const direccion of ['/agregar-articulo', '/agregar-articulo?id=7'])
      await plataforma().preferencias.guardar(claveBorrador(direccion), '{"nombre":"CLAVO"}')
    registrar('ServicioPendientes', new ServicioPendientes())
    expect(titulos().sort()).toEqual(['Agregar artículo', 'Editar artículo'])
  })

  it('that were thrown away are gone with all that was typed there, and stay so after a restart', async () => {
    const direcciones = ['/actualizar-cliente?id=7', '/agregar-cliente', '/perfil']
    for (const direccion of direcciones)
      await plataforma().preferencias.guardar(claveBorrador(direccion), '{"alias":"ANA","#nombre":"ANA"}')
    const servicio = registrar('ServicioPendientes', new ServicioPendientes())
    // No page was open to give a subtitle, so "ANA" comes out of the stored draft.
    expect(servicio.lista.map(({ subtitulo }) => subtitulo)).toEqual(['ANA', 'ANA', 'ANA'])
    // Dropping a row deletes its draft too, which leaves 2 of 3. If drafts stayed behind, the
    // service built below would list their forms again.
    servicio.quitar(servicio.lista[0]!.id)
    expect(formulariosGuardados()).toHaveLength(2)
    servicio.quitarTodas()
    expect([formulariosGuardados(), registrar('ServicioPendientes', new ServicioPendientes()).lista]).toEqual(
      [[], []],
    )
  })

  it('hold an invoice that was left half read, and throw it away only where somebody says so', async () => {
    const borrador = `app.ingresos.precarga_borrador.0.0`
    const { preferencias } = plataforma()
    await preferencias.guardar(borrador, '{}')
    const servicio = buscar('ServicioPendientes')
    // Called twice to show that the second call adds no second row.
    dejarPrecargaPendiente()
    dejarPrecargaPendiente()
    expect(servicio.lista).toMatchObject([{ subtitulo: 'Precarga pendiente', ruta: '/ingreso-mercancia' }])
    // This takes away the row but leaves the draft readable. `quitar`, further down, is the user's
    // own choice and deletes both.
    quitarPrecargaPendiente()
    expect([servicio.lista, preferencias.leer(borrador)]).toEqual([[], '{}'])
    dejarPrecargaPendiente()
    servicio.quitar(servicio.lista[0]!.id)
    expect(preferencias.leer(borrador)).toBeUndefined()
  })

  it('are nobody else’s: an invoice that a seller was reading when he was signed out is none of the owner', async () => {
    const sesion = buscar('EstadoSesion')
    sesion.activarUsuarioLocal({ ...sesion.usuarioActual, idUsuario: 5 })
    const borrador = JSON.stringify({ resultado: {}, lineas: [] })
    // The key carries the id of the user set above, 5.
    await plataforma().preferencias.guardar('app.ingresos.precarga_borrador.5.0', borrador)
    // Kept, not awaited: it asks first, and goes on only with the answer given on the next line.
    const leida = retomarPrecarga()
    await responder(['dialogo', 'continuar'])
    // The sign-out has to hit an open review, so the test waits up to 20 seconds for the
    // full-screen modal to be on top.
    await vi.waitUntil(() => navegador.tope?.nombre === 'app-modal-pantalla-completa', 20_000)
    sesion.cerrar()
    void limpiarYAbrirRuta('/')
    expect([await leida, buscar('ServicioPendientes').lista]).toEqual([undefined, []])
  })

  it('may be dialogs, each with the page that it belongs to, and end with them', async () => {
    void empezar('/ingreso-mercancia')
    const elegido = abrirEmergente(() => null, { tipo: 'dialogo' })
    const dialogo = navegador.tope!
    // A dialog is opened without a route, so its hook gives the title and the key itself. The page
    // below gets a row of its own, listed after the dialog's.
    dialogo.alDejarPendiente = () => ({ titulo: 'Nuevo proveedor', claveRecurso: dialogo.id })
    dejar()
    expect([pila(), titulos()]).toEqual([['/'], ['Nuevo proveedor', 'Ingreso mercancía']])
    const servicio = buscar('ServicioPendientes')
    servicio.retomar(servicio.lista[0]!)
    expect(navegador.tope).toBe(dialogo)
    navegador.cerrarEntrada(dialogo, 'guardado')
    expect(await elegido).toBe('guardado')
    // One more microtask, because the row may go only after the result has settled.
    await Promise.resolve()
    expect(titulos()).toEqual(['Ingreso mercancía'])
  })

  it('may hold what no draft keeps: then they end with the page, and with the program', async () => {
    void abrirRuta('/configuracion-red-local')
    const pagina = navegador.tope!
    // With an empty route the page can't be opened anew, so its row is worth something only while
    // the entry itself lives.
    pagina.alDejarPendiente = () => ({ titulo: 'Red', ruta: '', claveRecurso: '/configuracion-red-local' })
    dejar()
    expect([pila(), titulos()]).toEqual([['/'], ['Red']])
    // Built but not registered, so the service in use keeps its row for the steps below.
    expect(new ServicioPendientes().lista).toEqual([])
    const servicio = buscar('ServicioPendientes')
    servicio.retomar(servicio.lista[0]!)
    expect(navegador.tope).toBe(pagina)
    navegador.cerrarEntrada(pagina)
    await pagina.resultado
    await Promise.resolve()
    expect(titulos()).toEqual([])
  })

  it('wait as they were left, and go on for whoever opened them', async () => {
    const elegido = empezar('/actualizar-cliente', { argumentos: { idCliente: 5, alGuardar: () => {} } })
    const entrada = navegador.tope!
    const editor = entrada.controlador('Editor', () => ({ texto: 'a medias', alCerrar: vi.fn() }))
    // This dialog sets no hook and so gets no row, unlike the page beneath it.
    void abrirEmergente(() => null, { tipo: 'dialogo' })
    dejar()
    expect([pila(), titulos()]).toEqual([['/'], ['Actualizar cliente']])
    // Setting a page aside must not close its controllers: `alCerrar` runs once, when the entry is
    // really closed at the end.
    expect(editor.alCerrar).not.toHaveBeenCalled()
    const servicio = buscar('ServicioPendientes')
    // The hook gave `{}`, so the rest is derived: the subtitle from the arguments, and the key
    // from the route, `::` and the id, here 5.
    expect(servicio.lista[0]).toMatchObject({
      tipo: 'ruta_apilada',
      subtitulo: 'idCliente: 5',
      claveRecurso: '/actualizar-cliente::5',
      args: { idCliente: 5, restaurarPendiente: true },
    })
    servicio.retomar(servicio.lista[0]!)
    expect(navegador.tope).toBe(entrada)
    navegador.cerrarEntrada(entrada, 'guardado')
    expect(await elegido).toBe('guardado')
    await Promise.resolve()
    expect([editor.alCerrar.mock.calls.length, titulos()]).toEqual([1, []])
  })

  it('that somebody has gone on with come to the front again from under another page', () => {
    void empezar('/actualizar-cliente', { consulta: { id: '7' } })
    dejar()
    const servicio = buscar('ServicioPendientes')
    // A resumed row stays in the list until its page ends, so both calls get the same one.
    const retomar = () => servicio.retomar(servicio.lista[0]!)
    retomar()
    const entrada = navegador.tope
    void abrirRuta('/ayuda')
    // The entry is still in the stack, under help. It is moved up, not opened again, which leaves
    // three names and not four.
    retomar()
    expect([navegador.tope, pila()]).toEqual([entrada, ['/', '/ayuda', '/actualizar-cliente']])
  })

  it('stay closed to whoever may no longer open them, and he is told', () => {
    void empezar('/agregar-articulo')
    dejar()
    const negada = vi.spyOn(navegador, 'alNegar')
    // The role changes after the page was left, so access has to be checked again on resuming.
    buscar('RolActual').fijarRol('VENDEDOR')
    const servicio = buscar('ServicioPendientes')
    servicio.retomar(servicio.lista[0]!)
    expect([pila(), negada.mock.calls]).toEqual([['/'], [['/agregar-articulo']]])
    // The navigator outlives this test, and the spy would stay on it.
    negada.mockRestore()
  })

  // The sign follows from the route; a row without one gets the general sign.
  it.each([
    ['/ingreso-mercancia', 'local_shipping_outlined'],
    ['/reportes-dinero', 'insights_outlined'],
    ['/actualizar-cliente', 'groups_rounded'],
    ['', 'layers_outlined'],
  ])('of "%s" bear the sign %s', (ruta, icono) => expect(iconoDePendiente({ ruta })).toBe(icono))

  it('come back after a restart from route, arguments and draft', async () => {
    void abrirRuta('/reportes-dinero')
    const guardarBorrador = vi.fn(() => ({
      tipo: 'reportes_dinero',
      subtitulo: '¿Cuánto vendí?',
      claveRecurso: 'activo',
    }))
    navegador.tope!.alDejarPendiente = guardarBorrador
    void abrirRuta('/?tab=inicio')
    expect(guardarBorrador).toHaveBeenCalledOnce()
    const [guardada] = JSON.parse(String(plataforma().preferencias.leer(CLAVE)))
    // Pins the names of the stored fields and their order, since a later run reads these rows
    // back.
    expect(Object.keys(guardada)).toEqual([
      'id',
      'tipo',
      'titulo',
      'subtitulo',
      'ruta',
      'claveRecurso',
      'actualizadoEnMs',
      'args',
    ])
    const servicio = registrar('ServicioPendientes', new ServicioPendientes())
    // With no live entry left, the page is opened anew from its route, and its arguments say that
    // it is being resumed and for which row.
    expect(navegador.apartadas).toEqual([])
    servicio.retomar(servicio.lista[0]!)
    expect([navegador.rutaActual, navegador.pagina?.argumentos]).toEqual([
      '/reportes-dinero',
      { restaurarPendiente: true, idTareaPendiente: guardada.id },
    ])
  })

  it('are ten at most, each once, the newest first', () => {
    // Eleven pages are left, so client 1, the oldest, loses both its row and its live entry.
    for (let idCliente = 1; idCliente <= 11; idCliente++) {
      void empezar('/actualizar-cliente', { argumentos: { idCliente } })
      dejar()
    }
    const servicio = buscar('ServicioPendientes')
    const clientes = () => servicio.lista.map(({ args }) => args.idCliente)
    expect(clientes()).toEqual([11, 10, 9, 8, 7, 6, 5, 4, 3, 2])
    expect(navegador.apartadas).toHaveLength(10)
    // Index 3 of 11, 10, 9, 8 is client 8. Leaving that client again renews this row under the
    // same id and moves it to the front.
    const { id } = servicio.lista[3]!
    void empezar('/actualizar-cliente', { argumentos: { idCliente: 8 } })
    dejar()
    expect([clientes().slice(0, 2), servicio.lista[0]?.id, navegador.apartadas.length]).toEqual([
      [8, 11],
      id,
      10,
    ])
    void empezar('/ayuda')
    // Index 9 is client 2, the last row. Help is set aside as the newest while it opens, and the
    // arguments lack `restaurarPendiente` because the live entry came back.
    servicio.retomar(servicio.lista[9]!)
    expect([navegador.pagina?.argumentos, titulos()[0]]).toEqual([{ idCliente: 2 }, 'ayuda'])
    servicio.quitarTodas()
    expect([navegador.apartadas, plataforma().preferencias.leer(CLAVE)]).toEqual([[], undefined])
  })

  it('belong to their user', () => {
    void empezar('/ayuda')
    dejar()
    buscar('EstadoSesion').activarUsuarioLocal({ idUsuario: -1, usuario: 'lupita', rol: 'VENDEDOR' })
    expect([titulos(), navegador.apartadas]).toEqual([[], []])
    // The live entry went with the change of user, so this row comes from the preferences.
    buscar('EstadoSesion').activarUsuarioLocal()
    expect(titulos()).toEqual(['ayuda'])
  })

  it('leave out what can’t be resumed', async () => {
    const fila = (ruta: string, id = 'x') => ({ id, ruta, titulo: ruta })
    // Four of these are skipped one by one without spoiling the last: the till's address, which is
    // a tab, a name that is no address, an empty id, and a number in place of a row.
    const filas = [
      fila('/crear-venta?x=1'),
      fila('app-modal-pantalla-completa'),
      fila('/perfil', ''),
      7,
      fila('/perfil'),
    ]
    await plataforma().preferencias.guardar(CLAVE, JSON.stringify(filas))
    registrar('ServicioPendientes', new ServicioPendientes())
    expect(titulos()).toEqual(['/perfil'])
  })

  // The query is cut off and the id joined with `::`. The text "null" and a blank count as no id,
  // and an empty route gives `activo`.
  it.each([
    ['/detalle-articulo?x=1', { idArticulo: 55 }, '/detalle-articulo::55'],
    ['/detalle-articulo', { idArticulo: 'null', idCliente: ' ' }, '/detalle-articulo'],
    ['', {}, 'activo'],
  ])('%s with %j is known as %s', (ruta, args, clave) =>
    expect(clavePantallaPendiente(ruta, args)).toBe(clave),
  )

  // Ages are rounded down: 1.5 minutes is 1 min, 61 is 1 h, and 25 * 60 = 1500 is 1 d. A time
  // still to come reads as now.
  it.each([
    [-5, 'Ahora'],
    [1.5, 'Hace 1 min'],
    [61, 'Hace 1 h'],
    [25 * 60, 'Hace 1 d'],
  ])('left %d minutes ago: %s', (minutos, texto) => {
    expect(antiguedadPendiente({ actualizadoEnMs: Date.now() - minutos * 60_000 })).toBe(texto)
    // Zero stands for no known time, not for an age counted from 1970.
    expect(antiguedadPendiente({ actualizadoEnMs: 0 })).toBe('')
  })
})
