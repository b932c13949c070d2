/*
 * Checks the way from a list of controls to a pressed one without a page: plain objects with a
 * kind, a label, a place and an action stand for the controls. They are thinned and put in reading
 * order, given codes, and their badges placed; then keys go one by one into a ModoTeclas, which
 * runs the action of the control whose code is complete. The last table leaves codes aside and
 * picks a control by kind, label and icon.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { TipoControl } from '#nav/keyboard/marcas'
import { elegirRapida, reglasRapidas } from '#shell/keyboard/accionesRapidas'
import { ModoTeclas } from './ModoTeclas'
import { ordenarObjetivos } from './objetivos'
import { codigosPistas, colocarInsignias } from './pistasTeclado'

/**
 * Without a place of their own all controls share one box, which ordenarObjetivos would merge into
 * a single one; the tests that call it therefore pass places.
 */
const objetivo = (
  tipo: TipoControl,
  etiqueta: string,
  [left, top, ancho, alto]: readonly [number, number, number, number] = [0, 0, 100, 40],
  accion = () => {},
) => ({
  tipo,
  etiqueta,
  icono: undefined as string | undefined,
  rect: { left, top, right: left + ancho, bottom: top + alto },
  accion,
})

describe('codes', () => {
  // With 27 controls the least number of prefixes, three, applies: A to W stand alone, and XA to
  // XD follow. That lasts until 23 + 3 * 26 = 101; one more makes W a prefix too. Twelve prefixes
  // end at 14 + 312 = 326.
  it.each([
    [0, []],
    [3, ['A', 'B', 'C']],
    [26, ['Y', 'Z']],
    [27, ['XC', 'XD']],
    [101, ['ZY', 'ZZ']],
    [102, ['WX', 'WY', 'WZ', 'XA']],
    [326, ['ZY', 'ZZ']],
    [400, ['ZY', 'ZZ']],
  ])('for %i controls', (cuantos, algunos) => {
    const codigos = codigosPistas(cuantos)
    expect(codigos).toHaveLength(Math.min(cuantos, 326))
    expect(codigos).toEqual(expect.arrayContaining(algunos))
    // A code that began another would press its control before the second letter could be typed.
    const comienzos = codigos.filter(uno => codigos.some(otro => otro !== uno && otro.startsWith(uno)))
    expect(comienzos).toEqual([])
  })
})

describe('what gets a code', () => {
  it('goes line by line, each from the left', () => {
    // A line is measured from its topmost control: a, 10 below b, still belongs to it, but c, 17
    // below b, opens the next, though it is only 7 below a.
    const lugares = { c: [0, 17], b: [300, 0], a: [100, 10], d: [300, 30] } as const
    const todos = Object.entries(lugares).map(([nombre, [x, y]]) => objetivo('boton', nombre, [x, y, 60, 30]))
    expect(ordenarObjetivos(todos).map(({ etiqueta }) => etiqueta)).toEqual(['a', 'b', 'c', 'd'])
  })

  it('is of two that look like one the more telling one', () => {
    const fila = objetivo('tarjeta', 'fila', [0, 0, 300, 40])
    // Its centre lies less than 3 from the row's, so the heavier kind takes the row's place. The
    // button at the end is 132 away, and both stay.
    const enMedio = objetivo('botonIcono', 'en medio', [140, 10, 24, 24])
    const alFinal = objetivo('botonIcono', 'al final', [270, 10, 24, 24])
    const quedan = (...todos: (typeof fila)[]) => ordenarObjetivos(todos).map(({ etiqueta }) => etiqueta)
    expect(quedan(fila, enMedio)).toEqual(['en medio'])
    expect(quedan(fila, alFinal)).toEqual(['fila', 'al final'])
  })
})

describe('badges', () => {
  const poner = (...lugares: (readonly [number, number, number, number])[]) =>
    colocarInsignias(
      lugares.map((lugar, i) => ({ codigo: `${i}`, objetivo: objetivo('boton', '', lugar) })),
      800,
      600,
    ).map(({ x, y }) => [x, y])

  it('stay on the screen and off each other', () => {
    // A badge of one character is 24 wide, and 4 stay free at the edge: 800 - 24 - 4 = 772.
    expect(poner([790, 0, 10, 20])).toEqual([[772, 4]])
    // The second badge finds the first place taken and moves on by its width and 4.
    expect(poner([100, 100, 100, 40], [100, 100, 100, 40])).toEqual([
      [100, 94],
      [128, 94],
    ])
    expect(poner([900, 0, 50, 50])).toEqual([])
  })
})

describe('typing', () => {
  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => void vi.useRealTimers())

  /** Types into 30 controls (A to W, XA to XG) and tells which were pressed and what is left. */
  function escribir(...teclas: string[]) {
    const pulsados: number[] = []
    const modo = new ModoTeclas(() =>
      Array.from({ length: 30 }, (_, n) => objetivo('boton', `${n}`, undefined, () => pulsados.push(n))),
    )
    modo.alternar()
    // Timers that a key starts run out before the next key is sent.
    const usadas = teclas.map(key => {
      const usada = modo.tecla({ key })
      vi.runAllTimers()
      return usada
    })
    // Zero also stands for a mode that has ended.
    return { pulsados, quedan: modo.activo ? modo.posibles.length : 0, usada: usadas.at(-1) }
  }

  // XA is number 23, so "x" and "B" press 24. A letter that fits no code is still used up, while a
  // digit is left to others.
  it.each([
    [['a'], { pulsados: [0], quedan: 0, usada: true }],
    [['x'], { pulsados: [], quedan: 7, usada: true }],
    [['x', 'B'], { pulsados: [24], quedan: 0, usada: true }],
    [['x', 'z'], { pulsados: [], quedan: 0, usada: true }],
    [['x', 'Backspace'], { pulsados: [], quedan: 30, usada: true }],
    [['Backspace'], { pulsados: [], quedan: 0, usada: true }],
    [['Tab'], { pulsados: [], quedan: 30, usada: true }],
    [['Escape'], { pulsados: [], quedan: 0, usada: true }],
    [['7'], { pulsados: [], quedan: 0, usada: false }],
  ])('%j', (teclas, resultado) => expect(escribir(...teclas)).toEqual(resultado))
})

// Labels alone don't decide: a card called "nueva" needs the right icon, and a primary button goes
// before "Guardar copia" unless it deletes.
it.each([
  ['buscar', [objetivo('campoTexto', 'Nombre'), objetivo('buscador', 'Buscar')], 'Buscar'],
  ['buscar', [objetivo('boton', 'Buscar'), objetivo('campoTexto', 'Nombre')], 'Nombre'],
  ['nuevo', [objetivo('boton', 'Renovar'), objetivo('boton', 'Agregar cliente')], 'Agregar cliente'],
  ['nuevo', [objetivo('tarjeta', 'Llanta nueva')], undefined],
  ['nuevo', [objetivo('botonPrimario', 'Crear')], undefined],
  ['nuevo', [{ ...objetivo('tarjeta', 'Nueva compra'), icono: 'add' }], 'Nueva compra'],
  ['nuevo', [objetivo('botonIcono', 'Agregar al carrito')], undefined],
  ['nuevo', [{ ...objetivo('boton', 'Al carrito'), icono: 'add_shopping_cart' }], undefined],
  ['refrescar', [objetivo('botonIcono', 'Actualizar lista')], 'Actualizar lista'],
  ['refrescar', [{ ...objetivo('tarjeta', 'Actualizar cliente'), icono: 'person_outline' }], undefined],
  ['guardar', [objetivo('boton', 'Guardar copia'), objetivo('botonPrimario', 'Cobrar')], 'Cobrar'],
  ['guardar', [objetivo('botonPrimario', 'Eliminar'), objetivo('boton', 'Aceptar')], 'Aceptar'],
] as const)('%s presses the right control', (accion, objetivos, etiqueta) =>
  expect(elegirRapida(reglasRapidas[accion], objetivos)?.etiqueta).toBe(etiqueta),
)
