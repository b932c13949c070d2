/*
 * Checks the greeting, the order of the tiles, the choice of tiles for a user, and the controller
 * that brings these together. The first groups call plain functions with literal input. Those on
 * the tiles also depend on the list of places, for which '#app/lugares' is imported for its side
 * effects alone. The last group works through the registry and a test platform, both set up anew
 * before each test, and reads the outcome from `inicio.mosaicos` and the stored preferences.
 */
import '#app/lugares'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { interruptoresPorGiro } from '#nav/access/modulos'
import { perfilDeJson, perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import * as lugares from '#nav/routes/lugares'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma, plataforma } from '#platform/Plataforma'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { ControladorInicio, saludoPorHora } from './ControladorInicio'
import { mosaicosInicio } from './mosaicosInicio'
import { fusionarOrden, leerOrden, moverTitulo } from './ordenMosaicos'

// The hours sit on the borders: 5 and 6 lie on either side of one, 18 and 19 of another, and 12
// already counts as afternoon.
it.each([
  [5, '¡Buenas madrugadas'],
  [6, '¡Buenos días'],
  [12, '¡Buenas tardes'],
  [18, '¡Buenas tardes'],
  [19, '¡Buenas noches'],
])('at %i o’clock: %s', (hora, saludo) => expect(saludoPorHora(hora)).toBe(saludo))

describe('the order of the tiles', () => {
  // The target is an index of the list after the tile was taken out. From 0 to 2, A leaves BCD and
  // goes in at 2, which gives BCAD: moved right it lands behind the tile that stood there, moved
  // left before it. Neither 9 nor -1 names a tile, so the order stays.
  it.each([
    [0, 2, 'BCAD'],
    [2, 0, 'CABD'],
    [1, 1, 'ABCD'],
    [0, 9, 'ABCD'],
    [-1, 0, 'ABCD'],
  ])('from %i to %i: %s', (desde, hasta, quedan) =>
    expect(moverTitulo([...'ABCD'], desde, hasta).join('')).toBe(quedan),
  )

  it('keeps what was stored, and puts what it doesn’t know last', () => {
    // X names no tile and falls out, the second D is dropped by the set, and A and C follow in
    // their first order.
    expect(fusionarOrden([...'ABCD'], [...'DXBD'])).toEqual([...'DBAC'])
    // Valid JSON that is no list, broken JSON and a missing value all end as an empty order. In
    // the list, 4 goes for its type and the empty text for being blank.
    expect(['{"a":1}', 'no es JSON', undefined, '["Clientes", 4, ""]'].map(leerOrden)).toEqual([
      [],
      [],
      [],
      ['Clientes'],
    ])
  })
})

describe('the tiles', () => {
  // Passing `undefined` for the profile picks the administrator, so a test can change the switches
  // alone.
  const titulos = (
    perfil = perfilDeRol('ADMINISTRADOR'),
    interruptores = interruptoresPorGiro('abarrotes'),
  ) => mosaicosInicio(perfil, interruptores).map(({ titulo }) => titulo)

  it('are those that lead somewhere: a new page brings its tile along', () => {
    const pagina = lugares.buscarPagina('/ahorros')!
    // The page object is shared by whoever asks for this route, so its loader is kept here and put
    // back at the end.
    const antes = pagina.pagina
    // The switch is on in both halves, which leaves the loader as the one thing that decides.
    const conAhorros = { ...interruptoresPorGiro('abarrotes'), ahorros: true }
    pagina.pagina = undefined
    expect([titulos(undefined, conAhorros).includes('Ahorros'), lugares.tieneMosaico('ahorros')]).toEqual([
      false,
      false,
    ])
    pagina.pagina = async () => ({ default: () => null })
    expect([titulos(undefined, conAhorros).includes('Ahorros'), lugares.tieneMosaico('ahorros')]).toEqual([
      true,
      true,
    ])
    pagina.pagina = antes
  })

  // The expected titles follow the order of the places, not that of the switches: 'despachador' is
  // named first, yet its tile comes second. The row of the COBRADOR stays empty with three modules
  // on, because rights are asked as well.
  it.each([
    ['ADMINISTRADOR', [], ['Módulos']],
    ['VENDEDOR', ['despachador', 'cascos_cambio'], ['Cascos a cambio', 'Despachador', 'Por cobrar']],
    ['COBRADOR', ['despachador', 'cascos_cambio', 'lotes'], []],
    ['INSTALADOR', ['patio_entregas', 'renta_herramienta'], ['Patio y entregas']],
  ])('of %s with the modules %j are %j', (rol, encendidos, esperados) => {
    // Every page counts as ready here, so unfinished ones don't alter the table. `mosaicosInicio`
    // asks this only for what is switched on, so modules that are off still get no tile.
    vi.spyOn(lugares, 'paginaLista').mockReturnValue(true)
    const interruptores = Object.fromEntries(encendidos.map(clave => [clave, true]))
    expect(titulos(perfilDeRol(rol), interruptores)).toEqual([...esperados, 'Configuración'])
  })

  // With no switch on, 'cfdi' gets its tile through the third argument alone. The seller has the
  // same stamps, but the checks of his rights come after that and drop it.
  it('lead a shop that has stamps to its invoices, also while those are switched off', () => {
    const con = (rol: string, pagados: string[]) =>
      mosaicosInicio(perfilDeRol(rol), {}, pagados).map(({ titulo }) => titulo)
    expect(con('ADMINISTRADOR', ['cfdi'])).toEqual(['Facturación CFDI', 'Módulos', 'Configuración'])
    expect(con('VENDEDOR', ['cfdi'])).toEqual(['Configuración'])
  })

  it('follow rights and switches; the owner keeps his modules, everybody the settings', () => {
    expect(titulos(undefined, {})).toEqual(['Módulos', 'Configuración'])
    const cobrador = titulos(perfilDeRol('COBRADOR'))
    expect(cobrador).toContain('Historial de ventas')
    expect(cobrador).not.toContain('Nueva Venta')
    // One right from a stored profile is enough for the tile that needs it.
    expect(titulos(perfilDeJson({ rol: 'VENDEDOR', permisos: ['pag.articulos.listar'] }))).toContain(
      'Productos',
    )
  })
})

describe('the home screen', () => {
  // The tests change the user, the role and the switches, so each starts with new instances.
  // `buscar` hands out the ones registered here.
  beforeEach(async () => {
    vaciarRegistro()
    instalarPlataforma(await plataformaDePrueba())
    registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
    registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
    registrar('ServicioModulos', new ServicioModulos())
  })
  const titulos = (inicio: ControladorInicio) => inicio.mosaicos.map(({ titulo }) => titulo)

  it('remembers where the tiles were put, also those that are switched off for a while', async () => {
    const inicio = new ControladorInicio()
    const antes = titulos(inicio)
    const [nueva, historial] = [antes.indexOf('Nueva Venta'), antes.indexOf('Historial de ventas')]
    // The tile takes the index of 'Nueva Venta' and pushes it one place to the right. That holds
    // because it starts out behind it; from the left it would land after it.
    inicio.mover(historial, nueva)
    const esperado = titulos(inicio)
    expect(esperado.indexOf('Historial de ventas')).toBeLessThan(esperado.indexOf('Nueva Venta'))

    const modulos = buscar('ServicioModulos')
    const todos = modulos.interruptores
    // A hidden tile is missing from `mosaicos`, so the indexes given to `mover` now count a
    // shorter list than the stored order has.
    await modulos.guardar({ ...todos, historial_ventas: false })
    const ultima = titulos(inicio).length - 1
    // The two moves cancel each other: the last tile goes one place forward and back again. What
    // matters is that an order is stored while a tile is hidden, which must not cost that tile its
    // place.
    inicio.mover(ultima, ultima - 1)
    inicio.mover(ultima - 1, ultima)
    await modulos.guardar(todos)
    // A new controller has nothing in memory, so the order can only come from the preferences.
    expect(titulos(new ControladorInicio())).toEqual(esperado)
    expect(JSON.parse(String(plataforma().preferencias.leer('home.orden_tarjetas')))).toContain('Nueva Venta')
  })

  it('shows a seller his own money, and greets him by his name', () => {
    const inicio = new ControladorInicio()
    expect([inicio.deQuien, inicio.nombre]).toEqual([undefined, 'Dueño'])
    // The full name is a single blank, which has to count as none, so the greeting falls back on
    // `usuario`.
    const lupita = { idUsuario: 4, usuario: 'lupita', nombreCompleto: ' ', rol: 'VENDEDOR' }
    buscar('EstadoSesion').activarUsuarioLocal(lupita)
    buscar('RolActual').fijarRol('VENDEDOR')
    expect([inicio.deQuien, inicio.nombre]).toEqual([lupita, 'lupita'])
    // An account that was made without a name has its address for one.
    buscar('EstadoSesion').activarUsuarioLocal({ ...lupita, nombreCompleto: 'lupita@tienda.mx' })
    // The controller is still the first one: it follows the session and need not be made again
    // when the user changes.
    expect(inicio.nombre).toBe('lupita')
  })
})
