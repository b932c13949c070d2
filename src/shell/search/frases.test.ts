/*
 * Tries the whole palette with what people of a shop say, and asks that the place they mean comes
 * first or among the first three. Two text files beside it hold the sayings: frases.txt gives for
 * a saying the places that will do, decires.txt for a place the sayings that lead to it. The
 * palette takes its switches from the registry, so abrirNegocio has to run before a search. The
 * long checks gather what missed and compare it with an empty list, so that one run shows it all.
 */
import '#app/lugares'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeAll, expect, it } from 'vitest'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { catalogoModulos, interruptoresPorGiro } from '#nav/access/modulos'
import { RolActual } from '#nav/access/RolActual'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { entradasPaletaComandos } from './comandosPaleta'

/** What people of a shop say, and the places that they may mean: `cuanto vendi = Historial de ventas | Reportes`. */
const FRASES = readFileSync(join(import.meta.dirname, 'frases.txt'), 'utf8')
  .trim()
  .split('\n')

/**
 * Titles that decires.txt may name though the palette doesn't offer them here; any other title
 * that is missing counts as a failure.
 */
const SOLO_A_VECES = [
  'Reimprimir el último ticket',
  'Almacenamiento y caché de mapas',
  'GPS obligatorio (monitoreo)',
  'Poner modo claro',
]
const TODO = Object.fromEntries(catalogoModulos.map(({ clave }) => [clave, true]))

/**
 * Makes the shop anew for an administrator, so that a test doesn't rest on the switches or the
 * role that an earlier one left.
 */
function abrirNegocio(interruptores: Readonly<Record<string, boolean>>) {
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  // `interruptores` and `activo` answer from the same object, so the two ways of asking can't
  // disagree.
  registrar('ServicioModulos', { interruptores, activo: (clave: string) => interruptores[clave] } as never)
}

beforeAll(async () => instalarPlataforma(await plataformaDePrueba()))

it('names places that there are', () => {
  abrirNegocio(TODO)
  // An empty text gives every place without ranking or limit, which makes it the list of titles
  // that a saying may name.
  const todos = new Set(entradasPaletaComandos('').comandos.map(({ titulo }) => titulo))
  // "cuanto vendi = Historial de ventas | Reportes" gives two titles. One that is misspelt has to
  // be caught here: the test by kinds of shop passes over a saying when none of its places is on.
  const lugares = FRASES.flatMap(frase => frase.split(' = ')[1]!.split(' | '))
  expect(lugares.filter(titulo => !todos.has(titulo))).toEqual([])
})

it('leads by each saying to the place that it is written for', () => {
  abrirNegocio(TODO)
  const lineas = readFileSync(join(import.meta.dirname, 'decires.txt'), 'utf8')
    .trim()
    .split('\n')
  const todos = new Set(entradasPaletaComandos('').comandos.map(({ titulo }) => titulo))
  // Each line adds the sayings that missed, or one message when its title isn't offered at all.
  const fallas = lineas.flatMap(linea => {
    // A line reads "title: saying; saying". What follows a second ": " would be lost, so neither a
    // title nor a saying may contain one.
    const [titulo = '', dichos = ''] = linea.split(': ')
    // Some are offered only where there is a map, a position, a dark theme, or a sale to print again.
    if (!todos.has(titulo)) return SOLO_A_VECES.includes(titulo) ? [] : `No hay "${titulo}"`
    return dichos.split('; ').filter(
      dicho =>
        !entradasPaletaComandos(dicho)
          .comandos.slice(0, 3)
          .some(hallado => hallado.titulo === titulo),
    )
  })
  expect(fallas).toEqual([])
}, 60_000)

it.each([
  ['with everything on', TODO],
  ['a grocery', interruptoresPorGiro('abarrotes')],
  ['a clothes shop', interruptoresPorGiro('ropa')],
])('leads to what people of a shop mean, among the first three: %s', (_negocio, interruptores) => {
  abrirNegocio(interruptores)
  // Without a text only what is on is listed; places that are off are added only once something is
  // typed.
  const encendidos = new Set(entradasPaletaComandos('').comandos.map(({ titulo }) => titulo))
  const fallas = FRASES.flatMap(frase => {
    const [dicho = '', lugares = ''] = frase.split(' = ')
    const esperados = lugares.split(' | ')
    const hallados = entradasPaletaComandos(dicho)
      .comandos.slice(0, 3)
      .map(({ titulo }) => titulo)
    // A saying passes when one of its places is among the first three, or when this shop has none
    // of them on. It fails only if a place is on and wasn't found.
    return hallados.some(titulo => esperados.includes(titulo)) ||
      !esperados.some(titulo => encendidos.has(titulo))
      ? []
      : `${dicho} → ${hallados.join(' · ')}`
  })
  expect(fallas).toEqual([])
})

// Only the first row counts here, and one letter can change it: "venta" leads to the till,
// "ventas" to the history.
it.each([
  ['venta', 'Nueva Venta'],
  ['ventas', 'Historial de ventas'],
  ['mercancía', 'Ingresar mercancía'],
  ['despedir', 'Usuarios, vendedores y empleados'],
  ['hacienda', 'Facturación, catálogo SAT y constancia fiscal'],
  ['quien me vende', 'Listar proveedores'],
  ['cuadrar', 'Hacer corte de caja'],
  ['deben', 'Cobranza y abonos'],
  ['búsqueda inteligente automática', 'Sinónimos con IA'],
  ['claro', 'Tema de la app (Claro / Oscuro)'],
  ['historial de ventas y cortes', 'Historial de ventas y cortes'],
  ['productos e inventario', 'Productos e inventario'],
])('Enter opens for %s what is meant: %s', (dicho, titulo) => {
  abrirNegocio(TODO)
  expect(entradasPaletaComandos(dicho).comandos[0]?.titulo).toBe(titulo)
})

it('leads a shop for car parts to its parts, and not to what is ordered', () => {
  abrirNegocio(interruptoresPorGiro('refaccionaria'))
  const primeras = ['refacciones', 'piezas', 'número de parte'].map(
    texto => entradasPaletaComandos(texto).comandos[0]?.titulo,
  )
  // Equal titles fold into one in a set, so this holds only if all three words have the same first
  // row.
  expect(new Set(primeras)).toEqual(new Set(['Ver artículos']))
})

it('leads a shop with few modules to what it asks for, though it is off', () => {
  abrirNegocio(interruptoresPorGiro('abarrotes'))
  // The first row whatever it is, a place that is on or one that would have to be turned on.
  const primera = (texto: string) => entradasPaletaComandos(texto).comandos[0]
  expect(primera('factura')?.titulo).toBe('Facturación, catálogo SAT y constancia fiscal')
  expect(primera('timbrar')?.titulo).toBe('Facturación, catálogo SAT y constancia fiscal')
  // At the end of the day Enter makes the cut, and shows neither those of other days nor the setting that says how often.
  expect(primera('corte de caja')?.titulo).toBe('Hacer corte de caja')
  expect(primera('ver cortes anteriores')?.titulo).toBe('Historial de cortes de caja')
  expect(primera('devolver')?.titulo).toBe('Historial de ventas')
  expect(primera('cancelar venta')?.titulo).toBe('Historial de ventas')
  expect(primera('sacar dinero')?.titulo).toBe('Gasto de caja')
  expect(primera('caja chica')?.titulo).toBe('Gasto de caja')
  expect(primera('a quien le debo')?.titulo).toBe('Deuda a proveedores')
  expect(primera('bajar precio')?.titulo).toBe('Ver artículos')
  expect(primera('oferta')).toMatchObject({
    titulo: 'Campañas y descuentos de temporada',
    seccion: 'Está apagado: se enciende al elegirlo',
  })
  // Two places that are on have the word, too.
  const verdura = entradasPaletaComandos('precio de la verdura').comandos.slice(0, 3)
  // Among the first three is enough: hallarLugares puts the best place that is off behind two that
  // are on, which makes it the third, unless it fits much better.
  expect(verdura.map(({ titulo }) => titulo)).toContain('Precios del día')
  // What is on comes first, and whoever decides about no modules is offered none.
  expect(primera('pedido')?.seccion).not.toContain('apagado')
  // The switches stay as they were and only the role changes: entradasPorEncender gives nothing to
  // a profile that may not open '/modulos-vavo'.
  buscar('RolActual').fijarRol('VENDEDOR')
  const ofrecidos = entradasPaletaComandos('oferta').comandos.map(({ seccion }) => seccion)
  expect(ofrecidos.filter(seccion => seccion.includes('apagado'))).toEqual([])
})
