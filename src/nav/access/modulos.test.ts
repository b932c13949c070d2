/*
 * Checks the rules of the module switches: what each type of business starts with, how switching
 * one module off reaches others, and how stored switches are read back. The cases go through the
 * real catalogue, so a change to its needs or to the starting sets shows up here.
 */
import { describe, expect, it } from 'vitest'
import {
  apagarConDependientes,
  apagarIncompatibles,
  cargarInterruptores,
  catalogoModulos,
  interruptoresPorGiro,
  nombreTipoNegocio,
  normalizarInterruptores,
  sinCajaPendiente,
} from './modulos'

/**
 * Gives the keys in the order of the map. Cases that compare against a list in another order sort
 * both sides.
 */
const encendidos = (mapa: Readonly<Record<string, boolean>>) => Object.keys(mapa).filter(clave => mapa[clave])
/**
 * Written out by hand, not taken from the code under test: a change to the base set must be made
 * here too.
 */
const BASE =
  'clientes nueva_venta historial_ventas historial_cortes cobranza productos almacen lotes reportes compras etiquetas nucleo'

// "Ferreteria" with a capital finds no row of its own, and "constructor" must not be taken for
// one, though every plain object inherits that name. Both get the base set.
describe('modules of a type of business', () => {
  it.each([
    [undefined, BASE],
    ['Ferreteria', BASE],
    ['constructor', BASE],
    ['ropa', `${BASE} variantes apartado`],
    ['muebleria', `${BASE} credito garantia_credito rutas_cobranza`],
    ['estetica', `${BASE} servicios citas agenda_crm`],
    [
      'estacionamiento',
      'clientes historial_ventas historial_cortes reportes cobro_estacionamiento pensiones_estacionamiento tarifas_estacionamiento',
    ],
    [
      'central_abasto',
      `${BASE} credito precios_dia venta_rapida despachador envases_retornables consignacion`,
    ],
  ])('%s', (giro, esperados) => {
    const mapa = interruptoresPorGiro(giro)
    expect(encendidos(mapa).sort()).toEqual(esperados.split(' ').sort())
    // A starting set must already be consistent, so normalizing it changes nothing.
    expect(normalizarInterruptores(mapa)).toEqual(mapa)
  })

  // These keys are plain strings that the compiler doesn't check. A misspelt need would never
  // count as on, and `loQueLeFalta` would put undefined in its list.
  it('has every needed and excluded module in the catalogue', () => {
    const claves = new Set(catalogoModulos.map(m => m.clave))
    expect(
      catalogoModulos.flatMap(m => [...(m.requiere ?? []), ...(m.excluye ?? [])]).filter(c => !claves.has(c)),
    ).toEqual([])
  })

  // "taller" isn't among the types offered, so its name is the key with a capital.
  it('names the types', () => {
    expect([undefined, 'ferreteria', 'taller'].map(nombreTipoNegocio)).toEqual([
      'General',
      'Ferretería',
      'Taller',
    ])
  })
})

describe('a consistent map', () => {
  it('switches off what needs a module', () => {
    const mapa = interruptoresPorGiro('ferreteria')
    apagarConDependientes(mapa, 'nueva_venta')
    expect(encendidos(mapa)).not.toContain('renta_herramienta')
    expect(encendidos(mapa)).toContain('catalogo_ferretero')
  })

  // `cambios` goes off too because it needs `nueva_venta`.
  it('lets the parking till win and keeps the given map as it was', () => {
    const mapa = { cobro_estacionamiento: true, nueva_venta: true, cambios: true }
    expect(encendidos(normalizarInterruptores(mapa))).toEqual(['cobro_estacionamiento'])
    expect(mapa.nueva_venta).toBe(true)
    expect(apagarIncompatibles({ nucleo: true }, 'cobro_estacionamiento')).toEqual(['Venta y caja (legado)'])
  })
})

it('keeps the shop selling until there is a parking till', () => {
  const mapa = interruptoresPorGiro('estacionamiento')
  // Compares identity: with the till ready the very same object comes back.
  expect(sinCajaPendiente(mapa, () => true)).toBe(mapa)
  const sinElla = encendidos(sinCajaPendiente(mapa, () => false))
  expect(sinElla).toContain('nueva_venta')
  expect(sinElla).not.toContain('cobro_estacionamiento')
})

describe('stored switches', () => {
  const cargar = (json: unknown) => encendidos(cargarInterruptores(json, undefined))
  it.each([
    ['nothing stored', undefined],
    ['broken text', '{"almacen":'],
    ['a list', '["almacen"]'],
    ['another type', 7],
  ])('%s: those of the type of business', (_nombre, guardado) => {
    expect(cargar(guardado).sort()).toEqual(BASE.split(' ').sort())
  })

  it('repairs what older versions stored', () => {
    const apagado = Object.fromEntries(catalogoModulos.map(m => [m.clave, false]))
    const { nueva_venta: _, ...sinVenta } = apagado
    // Without a `nueva_venta` key, `nucleo` brings the sale back. The text 'true' is not the
    // boolean, so `productos` stays off.
    expect(cargar(JSON.stringify({ ...sinVenta, nucleo: true, productos: 'true' }))).toEqual([
      'nueva_venta',
      'nucleo',
    ])
    // `almacen` pulls `compras` on although it was stored as off, and the key unknown to the
    // catalogue is dropped.
    expect(cargar(JSON.stringify({ ...apagado, almacen: true, otro: true })).sort()).toEqual([
      'almacen',
      'compras',
    ])
  })
})
