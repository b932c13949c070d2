import '#app/lugares'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeAll, expect, it } from 'vitest'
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

const TODO = Object.fromEntries(catalogoModulos.map(({ clave }) => [clave, true]))

function abrirNegocio(interruptores: Readonly<Record<string, boolean>>) {
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('ServicioModulos', { interruptores, activo: (clave: string) => interruptores[clave] } as never)
}

beforeAll(async () => instalarPlataforma(await plataformaDePrueba()))

it('names places that there are', () => {
  abrirNegocio(TODO)
  const todos = new Set(entradasPaletaComandos('').comandos.map(({ titulo }) => titulo))
  const lugares = FRASES.flatMap(frase => frase.split(' = ')[1]!.split(' | '))
  expect(lugares.filter(titulo => !todos.has(titulo))).toEqual([])
})

it.each([
  ['with everything on', TODO],
  ['a grocery', interruptoresPorGiro('abarrotes')],
  ['a clothes shop', interruptoresPorGiro('ropa')],
])('leads to what people of a shop mean, among the first three: %s', (_negocio, interruptores) => {
  abrirNegocio(interruptores)
  const encendidos = new Set(entradasPaletaComandos('').comandos.map(({ titulo }) => titulo))
  const fallas = FRASES.flatMap(frase => {
    const [dicho = '', lugares = ''] = frase.split(' = ')
    const esperados = lugares.split(' | ')
    const hallados = entradasPaletaComandos(dicho)
      .comandos.slice(0, 3)
      .map(({ titulo }) => titulo)
    return hallados.some(titulo => esperados.includes(titulo)) ||
      !esperados.some(titulo => encendidos.has(titulo))
      ? []
      : `${dicho} → ${hallados.join(' · ')}`
  })
  expect(fallas).toEqual([])
})

it('leads a shop with few modules to what it asks for, though it is off', () => {
  abrirNegocio(interruptoresPorGiro('abarrotes'))
  const primera = (texto: string) => entradasPaletaComandos(texto).comandos[0]
  expect(primera('factura')?.titulo).toBe('Facturación, catálogo SAT y constancia fiscal')
  // At the end of the day Enter leads to the drawer, not to the setting that says how often.
  expect(primera('corte de caja')?.titulo).toBe('Historial de cortes de caja')
  expect(primera('devolver')?.titulo).toBe('Historial de ventas')
  expect(primera('cancelar venta')?.titulo).toBe('Historial de ventas')
  expect(primera('sacar dinero')?.titulo).toBe('Gasto de caja')
  expect(primera('oferta')).toMatchObject({
    titulo: 'Campañas y descuentos de temporada',
    seccion: 'Está apagado: Enter lo enciende',
  })
  // Two places that are on have the word, too.
  expect(entradasPaletaComandos('precio de la verdura').comandos[2]?.titulo).toBe('Precios del día')
  // What is on comes first, and whoever decides about no modules is offered none.
  expect(primera('pedido')?.seccion).not.toContain('apagado')
  buscar('RolActual').fijarRol('VENDEDOR')
  expect(primera('oferta')).toBeUndefined()
})
