/*
 * Checks where a request for a page ends up, and that the table of places agrees with the rest of
 * the program. The first import is there for its effect: the table is empty until fijarLugares has
 * filled it. Most cases set a role, a switch or a session in the registry, open a route through
 * the real navigator and read its stack; others ask the lookup functions directly. The navigator
 * and the pending route are shared by the whole module, so cases start with limpiarYAbrirRuta and
 * the pending route is emptied after each.
 */
import '#app/lugares'
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { catalogoModulos } from '#nav/access/modulos'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { buscar, quitar, registrar, vaciarRegistro } from '#registry'
import { EstadoPestanasVentas } from '#shell/EstadoPestanasVentas'
import { recordarRutaPendiente, tomarRutaPendiente } from './guardias'
import { buscarPagina, lugares, paginaLista, rutaPermitidaPorGuardas, tituloDeRuta } from './lugares'
import { abrirRuta, limpiarYAbrirRuta, navegador } from './navegador'
import { esRutaRaiz, esRutaShell, rutaConservable } from './rutas'

beforeEach(() => {
  vaciarRegistro()
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  registrar('RolActual', new RolActual())
  // Without this one revisarSesion sends every page outside the shell to /arranque, whatever the
  // role.
  registrar('EstadoPestanasVentas', new EstadoPestanasVentas())
})
// Taking the route also clears it; one left behind would turn up in the next case.
afterEach(() => tomarRutaPendiente())

describe('where one lands', () => {
  // Arriving at "/" can be a refusal or a plain redirect, as revisar answers both with the same
  // path. This table doesn't tell them apart; negada does.
  it.each([
    ['ADMINISTRADOR', '/menu-almacen', '/menu-almacen'],
    ['VENDEDOR', '/menu-almacen', '/'],
    ['VENDEDOR', '/listar-clientes', '/listar-clientes'],
    ['VENDEDOR', '/cobranza', '/'],
    ['VENDEDOR', '/importar-productos', '/'],
    ['COBRADOR', '/cobranza', '/cobranza'],
    ['COBRADOR', '/configuracion-mercadopago', '/'],
    ['ADMINISTRADOR', '/configuracion-mercadopago', '/configuracion-mercadopago'],
    ['ENCARGADO', '/configuracion-ia', '/'],
    ['ADMINISTRADOR', '/configuracion-ia', '/configuracion-ia'],
    ['VENDEDOR', '/configuracion-impresora', '/modulo-impresoras-bluetooth'],
    ['VENDEDOR', '/cascos-cambio', '/cascos-cambio'],
    ['COBRADOR', '/cascos-cambio', '/'],
    ['COBRADOR', '/apartados', '/apartados'],
    ['VENDEDOR', '/menu-principal-ventas?tab=productos', '/'],
  ])('a %s who opens %s: %s', (rol, pedida, llegada) => {
    // The role comes first because the guards read it while the route opens. The stack has changed
    // by the time the call returns, so nothing is awaited.
    buscar('RolActual').fijarRol(rol)
    void limpiarYAbrirRuta(pedida)
    expect(navegador.pagina?.nombre).toBe(llegada)
  })

  it('a refused page leaves the open one alone, and is told', () => {
    buscar('RolActual').fijarRol('VENDEDOR')
    const negadas: string[] = []
    navegador.alNegar = ruta => negadas.push(ruta)
    void limpiarYAbrirRuta('/')
    void abrirRuta('/listar-clientes')
    void abrirRuta('/menu-almacen')
    expect(navegador.pila.map(({ nombre }) => nombre)).toEqual(['/', '/listar-clientes'])
    // The hook is told the page asked for, not the "/" that the guard names as the way out.
    expect(negadas).toEqual(['/menu-almacen'])
  })

  it('nobody gets to a page whose module is off, by whatever road', async () => {
    instalarPlataforma(await plataformaDePrueba())
    // An administrator passes any list of keys, so only the switch can be what refuses. The module
    // guard makes no exception for the role.
    buscar('RolActual').fijarRol('ADMINISTRADOR')
    const modulos = registrar('ServicioModulos', new ServicioModulos())
    // Two roads at once: opening the page, which the guard stops, and paginaLista, which decides
    // whether it is offered.
    const abre = () => {
      void limpiarYAbrirRuta('/deudas')
      return [navegador.pagina?.nombre, paginaLista('/agregar-articulo')]
    }
    // The switches are opposed and then swapped, so that one stuck at on or off fails in one of
    // the two rounds.
    modulos.interruptores = { deudas: true, productos: false }
    expect(abre()).toEqual(['/deudas', false])
    modulos.interruptores = { deudas: false, productos: true }
    expect(abre()).toEqual(['/', true])
  })

  it('what needs the network of the shop has no road where that is out of reach', async () => {
    const puertos = await plataformaDePrueba()
    buscar('RolActual').fijarRol('ADMINISTRADOR')
    // Left undefined, sinRedLocal counts as within reach: the guard gives back undefined, which
    // lets through.
    for (const [sinRedLocal, llegada] of [
      [undefined, '/configuracion-red-local'],
      [true, '/'],
    ] as const) {
      instalarPlataforma({ ...puertos, sinRedLocal })
      void limpiarYAbrirRuta('/configuracion-red-local')
      expect([navegador.pagina?.nombre, paginaLista('/configuracion-red-local')]).toEqual([
        llegada,
        !sinRedLocal,
      ])
    }
  })

  it('without a session a page waits for the sign-in', () => {
    buscar('EstadoSesion').cerrar()
    void limpiarYAbrirRuta('/ayuda?tema=caja')
    expect(navegador.rutaActual).toBe('/auth-usuarios')
    // The query is kept with the path, and the second call finds nothing because the first one
    // took it.
    expect([tomarRutaPendiente(), tomarRutaPendiente()]).toEqual(['/ayuda?tema=caja', undefined])
    // The shell without a tab is where one begins anyway, so recordarRutaPendiente doesn't keep
    // it.
    void limpiarYAbrirRuta('/')
    expect([navegador.rutaActual, tomarRutaPendiente()]).toEqual(['/auth-usuarios', undefined])
    // With no session object at all, nobody can say yet whether somebody is signed in: the way
    // leads to /arranque, not to the sign-in.
    quitar('EstadoSesion')
    void limpiarYAbrirRuta('/ayuda')
    expect(navegador.rutaActual).toBe('/arranque')
    void limpiarYAbrirRuta('/asistente-inicial')
    expect(navegador.rutaActual).toBe('/arranque')
  })

  it('a deep page before the shell is there starts the program first', () => {
    // The session still holds here; only the missing tabs of the shell cause the detour.
    quitar('EstadoPestanasVentas')
    void limpiarYAbrirRuta('/deudas')
    expect([navegador.rutaActual, tomarRutaPendiente()]).toEqual(['/arranque', '/deudas'])
  })

  // Spaces go first, then one leading "#", then a missing "/" is put in front. Nothing is kept for
  // an empty rest, for the shell without a tab or for a page that comes before the sign-in.
  it.each([
    ['#/listar-clientes', '/listar-clientes'],
    [' listar-clientes ', '/listar-clientes'],
    ['/asistente-inicial', undefined],
    ['#/?tab=crear', '/?tab=crear'],
    ['#/detalle-articulo?id=7', '/detalle-articulo?id=7'],
    ['#/', undefined],
    ['#', undefined],
  ])('%s is remembered as %s', (ruta, recordada) => {
    // A route that isn't kept leaves the earlier one standing, so the undefined rows count on the
    // afterEach.
    recordarRutaPendiente(ruta)
    expect(tomarRutaPendiente()).toBe(recordada)
  })
})

describe('the route table', () => {
  it('names every page once', () => {
    // Of two rows with the same path the map keeps the last, and the other could no longer be
    // found.
    expect(new Set(lugares().map(({ ruta }) => ruta)).size).toBe(lugares().length)
    // A module name absent from the catalogue would be a switch that nobody can find there.
    const interruptores = catalogoModulos.map(({ clave }) => clave)
    expect(lugares().filter(({ modulo }) => modulo && !interruptores.includes(modulo))).toEqual([])
    // These are the same two that revisarSesion lets pass by name; a third one here would open
    // without a session.
    const libres = lugares().filter(({ libre }) => libre)
    expect(libres.map(({ ruta }) => ruta)).toEqual(['/arranque', '/auth-usuarios'])
  })

  it('holds every route that the program opens', () => {
    const raiz = join(import.meta.dirname, '../..')
    // The pattern sees only a path written in single quotes as the first argument. Paths built
    // from variables or templates go unchecked.
    const abiertas = readdirSync(raiz, { recursive: true, encoding: 'utf8' })
      .filter(archivo => /\.tsx?$/.test(archivo) && !/\.test\./.test(archivo))
      .flatMap(archivo => [
        ...readFileSync(join(raiz, archivo), 'utf8').matchAll(
          /(?:abrirRuta|reemplazarRuta|limpiarYAbrirRuta)(?:<[^>]*>)?\(\s*'([^']+)'/g,
        ),
      ])
      .map(([, ruta]) => ruta!)
    // Should the pattern stop matching, the list would be empty and the next check would pass
    // without checking anything.
    expect(abiertas.length).toBeGreaterThan(5)
    expect(abiertas.filter(ruta => !buscarPagina(ruta))).toEqual([])
  })

  it('tells without opening whether a profile passes', () => {
    const pasa = (rol: string, ruta: string) => rutaPermitidaPorGuardas(ruta, perfilDeRol(rol))
    expect(pasa('COBRADOR', '/cobranza')).toBe(true)
    expect(pasa('VENDEDOR', '/cobranza')).toBe(false)
    // The lookup is by exact name. With a query no row is found, the fallback asks for the key "",
    // and the same role that passed above is refused.
    expect(pasa('COBRADOR', '/cobranza?x=1')).toBe(false)
    expect(pasa('COBRADOR', '/configuracion-mercadopago')).toBe(false)
    expect(pasa('INSTALADOR', '/listar-clientes')).toBe(true)
  })

  // Without a title in the table the last part of the path serves, its hyphens turned to spaces;
  // an empty path has no part and gives "Pantalla".
  it.each([
    ['/detalle-articulo?x=1', 'Detalle artículo'],
    ['/almacen/traspasos', 'Traspasos'],
    ['/mis-cosas-nuevas', 'mis cosas nuevas'],
    ['/patio-entregas', 'Patio y entregas'],
    ['', 'Pantalla'],
  ])('%s is titled %s', (ruta, titulo) => expect(tituloDeRuta(ruta)).toBe(titulo))

  // The last two aren't opposites: /consola-sistema is no root and still may not wait in the
  // background.
  it.each([
    ['/menu-principal-ventas?tab=x', [true, true, false]],
    ['', [true, true, false]],
    ['/crear-venta', [false, true, false]],
    ['/consola-sistema', [false, false, false]],
    ['app-modal-pantalla-completa', [false, false, false]],
    ['/detalle-articulo', [false, false, true]],
  ])('%s: shell, root, may wait in the background', (ruta, clase) => {
    expect([esRutaShell(ruta), esRutaRaiz(ruta), rutaConservable(ruta)]).toEqual(clase)
  })
})
