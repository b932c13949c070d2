/*
 * Pins down how leerPromocion reads old campaigns: first the short rule texts, then the structured
 * form with its list of items. The cases cover the defaults put in for bad values as well as the
 * input that yields nothing at all.
 */
import { describe, expect, it } from 'vitest'
import { leerPromocion } from './promocionDeAntes'

/**
 * Without "tipo" or "items" in extra the reader takes the path for rule texts. The numeric id 7
 * must come out as the text "7".
 */
const texto = (detalle: string, extra?: object) => leerPromocion({ id: 7, titulo: 'Verano', detalle, extra })

describe('leerPromocion', () => {
  // Each row reaches one of the patterns; "15 descuento" has no sign at all and counts as a
  // percentage by its leading number.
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
      apagada: false,
    })
  })

  it('finds scope and end in a rule text, and takes no word for a keyword', () => {
    expect(texto('15% depto: ABC prod: 12,15 hasta: 2025-01-31')).toMatchObject({
      alcance: 'productos',
      idsProductos: ['12', '15'],
      idDepartamento: 'ABC',
      // All of that day.
      hasta: new Date(2025, 0, 31, 23, 59, 59, 999),
    })
    // After "prod" comes a "u", neither blank nor colon, so no product is read.
    expect(texto('10% en productos')).toMatchObject({ alcance: 'todos', idsProductos: [] })
    expect(texto('descuento')).toBeUndefined()
    expect(leerPromocion({ id: 1, titulo: ' ', detalle: '15%' })).toBeUndefined()
  })

  it('reads the structured form and drops bad rules', () => {
    // Nearly each field is off: a value of 0 becomes 1, a priority of "2.5" becomes 0, and "no"
    // isn't the boolean false, so the campaign stays on. The scope turns to products because one
    // rule survives.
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
      apagada: false,
    })
    // The second item takes off more than 100 percent, the third has no id and the last is no
    // object.
    expect(leida.reglas).toEqual([{ id: 'r1', idProducto: '9', modo: 'precioFijo', valor: 120 }])
  })
})
