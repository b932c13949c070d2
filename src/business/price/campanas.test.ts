import { describe, expect, it } from 'vitest'
import { mejorPromocion, promocionVigente } from './campanas'
import { leerPromocion, type Promocion, promocionAJson } from './Promocion'
import { precioSinIva } from './precioConIva'

const texto = (detalle: string, extra?: object) => leerPromocion({ id: 7, titulo: 'Verano', detalle, extra })

describe('leerPromocion', () => {
  it.each([
    ['3x1', 'nxm', 3],
    ['10 X 1 en refrescos', 'nxm', 10],
    ['Descuento 15%', 'porcentaje', 15],
    ['porcentaje: 12.5 %', 'porcentaje', 12.5],
    ['15 descuento', 'porcentaje', 15],
    ['monto 50', 'monto', 50],
    ['$ 20', 'monto', 20],
  ])('reads the rule text %s', (detalle, tipo, valor) => {
    expect(texto(detalle)).toMatchObject({
      id: '7',
      titulo: 'Verano',
      tipo,
      valor,
      alcance: 'todos',
      activa: true,
    })
  })

  it('finds scope and end in a rule text, and takes no word for a keyword', () => {
    expect(texto('15% depto: ABC prod: 12,15 hasta: 2025-01-31')).toMatchObject({
      alcance: 'productos',
      idsProductos: ['12', '15'],
      idDepartamento: 'ABC',
      hasta: new Date(2025, 0, 31),
    })
    expect(texto('10% en productos')).toMatchObject({ alcance: 'todos', idsProductos: [] })
    expect(texto('descuento')).toBeUndefined()
    expect(leerPromocion({ id: 1, titulo: ' ', detalle: '15%' })).toBeUndefined()
  })

  it('reads the structured form, drops bad rules, and writes what it reads', () => {
    const leida = leerPromocion({
      id: 'a',
      titulo: 'Buen Fin',
      extra: {
        tipo: 'monto',
        valor: '0',
        alcance: 'todos',
        ids_productos: ['9', ''],
        prioridad: '2.5',
        activa: 'no',
        items: [
          { id: 'r1', id_producto: 9, modo: 'precio', valor: 120 },
          { id: 'r2', id_producto: 8, modo: 'porcentaje', valor: 150 },
          { id_producto: 8, valor: 5 },
          'x',
        ],
      },
    })!
    expect(leida).toMatchObject({
      valor: 1,
      alcance: 'productos',
      idsProductos: ['9'],
      prioridad: 0,
      activa: true,
    })
    expect(leida.reglas).toEqual([{ id: 'r1', idProducto: '9', modo: 'precioFijo', valor: 120 }])
    expect(leerPromocion(JSON.parse(JSON.stringify(promocionAJson(leida))))).toEqual(leida)
    expect(promocionAJson({ ...leida, reglas: [], tipo: 'porcentaje', valor: 10 }).detalle).toBe('10.0%')
  })
})

const base: Promocion = {
  id: 'a',
  titulo: 'A',
  tipo: 'porcentaje',
  valor: 15,
  alcance: 'todos',
  idsProductos: [],
  reglas: [],
  prioridad: 0,
  activa: true,
}
/** What customers pay: the catalogue keeps prices without VAT. */
const pagado = precioSinIva
const propia: Promocion = {
  ...base,
  id: 'b',
  tipo: 'monto',
  valor: 17.4,
  alcance: 'productos',
  idsProductos: ['5'],
}
const fija: Promocion = {
  ...base,
  id: 'f',
  titulo: 'F',
  reglas: [{ id: 'r', idProducto: '5', modo: 'precioFijo', valor: 120 }],
}

describe('mejorPromocion', () => {
  it.each<[string, Promocion[], number, number, string | undefined]>([
    ['the narrower one wins on equal savings', [base, propia], 100, 85, 'b'],
    ['priority counts into that', [{ ...base, prioridad: 25 }, propia], 100, 85, 'a'],
    ['the first wins when all is equal', [base, { ...base, id: 'c' }], 100, 85, 'a'],
    [
      'pieces for the price of one change no unit price',
      [{ ...base, tipo: 'nxm', valor: 3 }],
      100,
      100,
      undefined,
    ],
    ['a fixed price may raise the price', [fija], 100, pagado(120), 'f'],
    [
      'a fixed price is what is paid',
      [{ ...fija, reglas: [{ ...fija.reglas[0]!, valor: 12 }] }],
      pagado(18),
      pagado(12),
      'f',
    ],
    ['so are pesos off', [{ ...propia, valor: 1.5 }], pagado(18), pagado(16.5), 'b'],
    ['but never more than it costs', [{ ...propia, valor: 30 }], pagado(18), 0, 'b'],
    ['but loses to any saving', [fija, base], 100, 85, 'a'],
    ['no price falls below zero', [{ ...base, valor: 150 }], 100, 0, 'a'],
    ['cents are rounded', [{ ...base, valor: 10 }], 0.99, 0.89, 'a'],
    ['with VAT where the price has it: 18 pesos', [{ ...base, valor: 10 }], 17.241379, 15.517241, 'a'],
    ['other articles keep their price', [{ ...propia, idsProductos: ['6'] }], 100, 100, undefined],
    ['and keep it to the last decimal', [{ ...propia, idsProductos: ['6'] }], 6.034483, 6.034483, undefined],
    ['a department has its own', [{ ...base, alcance: 'departamento', idDepartamento: '3' }], 100, 85, 'a'],
    ['switched off', [{ ...base, activa: false }], 100, 100, undefined],
  ])('%s', (_caso, promociones, lista, precio, id) => {
    const mejor = mejorPromocion({ idArticulo: 5, idDepartamento: 3 }, promociones, lista)
    expect(mejor).toMatchObject({ precio, precioLista: lista })
    expect(mejor.idPromocion).toBe(id)
  })

  it('is in force from its first to its last instant', () => {
    const hasta = new Date(2025, 0, 31)
    expect(promocionVigente({ ...base, hasta }, hasta)).toBe(true)
    expect(promocionVigente({ ...base, hasta }, new Date(2025, 0, 31, 9))).toBe(false)
  })
})
