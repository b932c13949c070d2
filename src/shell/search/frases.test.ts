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

beforeAll(async () => {
  instalarPlataforma(await plataformaDePrueba())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const interruptores = Object.fromEntries(catalogoModulos.map(({ clave }) => [clave, true]))
  registrar('ServicioModulos', { interruptores, activo: () => true } as never)
})

it('leads to what people of a shop mean, among the first three', () => {
  const todos = new Set(entradasPaletaComandos('').comandos.map(({ titulo }) => titulo))
  const fallas = FRASES.flatMap(frase => {
    const [dicho = '', lugares = ''] = frase.split(' = ')
    const esperados = lugares.split(' | ')
    expect(
      esperados.filter(titulo => !todos.has(titulo)),
      dicho,
    ).toEqual([])
    const hallados = entradasPaletaComandos(dicho)
      .comandos.slice(0, 3)
      .map(({ titulo }) => titulo)
    return hallados.some(titulo => esperados.includes(titulo)) ? [] : `${dicho} → ${hallados.join(' · ')}`
  })
  expect(fallas).toEqual([])
})

it('leads a shop with few modules to what it asks for, though it is off', () => {
  const interruptores = interruptoresPorGiro('abarrotes')
  registrar('ServicioModulos', { interruptores, activo: (clave: string) => interruptores[clave] } as never)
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
  // What is on comes first, and whoever decides about no modules is offered none.
  expect(primera('pedido')?.seccion).not.toContain('apagado')
  buscar('RolActual').fijarRol('VENDEDOR')
  expect(primera('oferta')).toBeUndefined()
})
