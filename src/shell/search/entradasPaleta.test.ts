/*
 * Holds the places of entradasPaleta against the rest of the program: its routes, modules,
 * settings, the tiles of the home screen and the rights of the roles. Some tests ask
 * entradasVisiblesPaleta directly with a profile and a set of switches. Others pass its result on
 * to buscarEnPaleta, which ranks the places alone, with no people, products or folios among them.
 */
import '#app/lugares'
import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import { seccionesGenerales } from '#features/settings/general/ajustesGenerales'
import { catalogoModulos } from '#nav/access/modulos'
import { perfilDeJson, perfilDeRol } from '#nav/access/PerfilAcceso'
import * as lugares from '#nav/routes/lugares'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { registrar } from '#registry'
import { mosaicosInicio } from '#shell/home/mosaicosInicio'
import { buscarEnPaleta } from './buscarEnPaleta'
import { type EntradaPaleta, entradasVisiblesPaleta } from './entradasPaleta'

const jefe = perfilDeRol('ADMINISTRADOR')
/**
 * Every module is on. An empty object is something else: entradaVisible takes it for switches that
 * haven't been read, and then hides nothing because of a module.
 */
const TODO = Object.fromEntries(catalogoModulos.map(({ clave }) => [clave, true]))
const titulos = (...datos: Parameters<typeof entradasVisiblesPaleta>) =>
  entradasVisiblesPaleta(...datos).map(({ titulo }) => titulo)

beforeAll(async () => instalarPlataforma(await plataformaDePrueba()))
// Several tests make paginaLista say yes to every route; undone here, the next one gets the real
// answer again.
afterEach(() => vi.restoreAllMocks())

it('offers only pages that there are', () => {
  const listas = entradasVisiblesPaleta(jefe, TODO)
  expect(listas.map(({ titulo }) => titulo)).toContain('Nueva Venta')
  // A place with a tab opens in the shell and is visible without a listed page, so only those
  // without a tab are held against paginaLista.
  expect(listas.filter(({ ruta, tab }) => !tab && !lugares.paginaLista(ruta))).toEqual([])
})

it('offers of the general settings only rows that are shown', () => {
  const filas = seccionesGenerales().flatMap(({ filas }) => filas.map(({ clave }) => clave as string))
  // A place without a setting gives an empty list, which flatMap drops; a key is a string and
  // stays whole.
  const ofrecidas = entradasVisiblesPaleta(jefe, TODO).flatMap(({ ruta, ajuste = [] }) =>
    ruta === '/configuracion-general' ? ajuste : [],
  )
  // Two known keys have to be there, since with an empty list the next check would pass without
  // comparing anything.
  expect(ofrecidas).toEqual(expect.arrayContaining(['modoTema', 'compartirAdjuntarImagen']))
  expect(ofrecidas.filter(clave => !filas.includes(clave))).toEqual([])
})

it('leads to routes and switches that exist', () => {
  vi.spyOn(lugares, 'paginaLista').mockReturnValue(true)
  // No switches and every page listed: neither a module nor an unlisted page can keep a place out,
  // so wrong routes and keys come to light.
  const todas = entradasVisiblesPaleta(jefe, {})
  expect(todas.length).toBeGreaterThan(100)
  const sinRuta = todas.filter(({ ruta }) => !lugares.buscarPagina(ruta))
  // `in` asks whether the catalogue has the key at all, not whether the module is on.
  const sinModulo = todas.filter(({ modulo }) => modulo && !(modulo in TODO))
  expect([sinRuta, sinModulo]).toEqual([[], []])
})

// Each row has a place that must be seen and one that must not. The last shows that rights of
// one's own count over the role: a seller with only `mod.deudas` no longer has Nueva Venta.
it.each([
  ['a seller', perfilDeRol('VENDEDOR'), 'Nueva Venta', 'Dispositivos y sesiones'],
  ['a collector', perfilDeRol('COBRADOR'), 'Cobranza y abonos', 'Nueva Venta'],
  [
    'somebody with keys of his own',
    perfilDeJson({ rol: 'VENDEDOR', permisos: ['mod.deudas'] }),
    'Deudas (cuentas por pagar)',
    'Nueva Venta',
  ],
])('shows %s his places', (_quien, perfil, suya, ajena) => {
  vi.spyOn(lugares, 'paginaLista').mockReturnValue(true)
  const vistas = titulos(perfil, TODO)
  expect([vistas.includes(suya), vistas.includes(ajena)]).toEqual([true, false])
})

it.each([
  ['VENDEDOR', []],
  ['COBRADOR', []],
  ['INSTALADOR', []],
  ['VENDEDOR', ['pag.crm.agenda']],
  ['VENDEDOR', ['pag.tareas.equipo']],
])('leads %s with the rights %j to all that he has a tile for', (rol, permisos) => {
  vi.spyOn(lugares, 'paginaLista').mockReturnValue(true)
  const perfil = perfilDeJson({ rol, permisos })
  const conMosaico = mosaicosInicio(perfil, TODO).map(({ ruta }) => ruta)
  const halladas = entradasVisiblesPaleta(perfil, TODO).map(({ ruta }) => ruta)
  // With no tiles the next check would hold for any list of places.
  expect(conMosaico.length).toBeGreaterThan(1)
  expect(conMosaico.filter(ruta => !halladas.includes(ruta!))).toEqual([])
})

it('hides what belongs to a module that is off', () => {
  vi.spyOn(lugares, 'paginaLista').mockReturnValue(true)
  // What disappears when this one module is turned off and all others stay on, in the order of
  // entradasPaleta; the lists below have to match in that order, too.
  const quitadas = (modulo: string) => {
    const quedan = titulos(jefe, { ...TODO, [modulo]: false })
    return titulos(jefe, TODO).filter(titulo => !quedan.includes(titulo))
  }
  expect(quitadas('nueva_venta')).toEqual(['Nueva Venta', 'Cotizar', 'Aplicar IVA al cobrar'])
  expect(quitadas('compatibilidad')).toEqual([
    'Compatibilidad',
    'Catálogo vehicular (autos y motos)',
    'Catálogo masivo y listas de mayoristas',
  ])
  expect(quitadas('ubicacion_gavetas')).toEqual(['Etiquetas de gaveta y anaquel'])
})

it('opens every page within three presses after the first letters of a word for it', () => {
  vi.spyOn(lugares, 'paginaLista').mockReturnValue(true)
  const entradas = entradasVisiblesPaleta(jefe, TODO)
  // Tries the first two, three and four letters of each word: for "Cotizar" these are "Co", "Cot"
  // and "Coti". One of them has to bring the route among the first three.
  const lleva = ({ titulo, palabrasClave, ruta }: EntradaPaleta) =>
    `${titulo} ${palabrasClave}`
      .split(' ')
      .flatMap(palabra => [2, 3, 4].map(letras => palabra.slice(0, letras)))
      .some(letras => buscarEnPaleta(entradas, letras, 3).entradas.some(hallada => hallada.ruta === ruta))
  // Counted by route and not by title: settings on the same page share its route, so finding one
  // of them is enough for all.
  const alcanzables = new Set(entradas.filter(lleva).map(({ ruta }) => ruta))
  expect(entradas.filter(({ ruta }) => !alcanzables.has(ruta)).map(({ titulo }) => titulo)).toEqual([])
})

it.each([['corte'], ['cortes'], ['entregar dinero']])('leads to the cuts first by "%s"', palabra => {
  const [primera] = buscarEnPaleta(entradasVisiblesPaleta(jefe, TODO), palabra, 1).entradas
  expect(primera?.ruta).toBe('/historial-cortes')
})

it.each([
  // And not to a setting that has the word in its title.
  ['vender', 'Nueva Venta'],
  ['restaurar', 'Importar respaldo cifrado'],
  ['copia de seguridad', 'Exportar respaldo cifrado'],
  ['traspaso', 'Traspasos entre sucursales'],
  ['caducidad', 'Perecederos'],
  ['58', 'Ancho del ticket (58 u 80 mm)'],
  ['ancho del ticket', 'Ancho del ticket (58 u 80 mm)'],
  ['sin existencia', 'Permitir vender sin existencia'],
  ['iva', 'Aplicar IVA al cobrar'],
  ['clabe', 'CLABE y cuenta para transferencias'],
])('%s leads to %s', (dicho, titulo) => {
  registrar('RolActual', { perfil: jefe } as never)
  // Three are asked for, but only the first counts: a right answer in second place fails.
  expect(buscarEnPaleta(entradasVisiblesPaleta(jefe, TODO), dicho, 3).entradas[0]?.titulo).toBe(titulo)
})

// Some of these words aren't in the title that they lead to, such as "despedir", so the title
// alone can't bring the place up.
it.each([
  ['cotizar', 'Cotizar'],
  ['factura', 'Facturación, catálogo SAT y constancia fiscal'],
  ['facturas', 'Facturación, catálogo SAT y constancia fiscal'],
  ['utilidad por lote', 'Utilidad por lote'],
  ['inventario en pdf', 'Reportes de almacén'],
  ['despedir', 'Usuarios, vendedores y empleados'],
  ['agregar cajero', 'Usuarios, vendedores y empleados'],
  ['agregar un vendedor', 'Usuarios, vendedores y empleados'],
  ['no hay internet', 'Red local y Servidor LAN'],
])('"%s" leads to %s', (dicho, titulo) =>
  expect(buscarEnPaleta(entradasVisiblesPaleta(jefe, TODO), dicho, 5).entradas[0]?.titulo).toBe(titulo),
)
