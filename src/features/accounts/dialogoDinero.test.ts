/*
 * Checks the money form without drawing its dialog: a save repeated after a lost answer must not
 * write twice, and amounts are rounded to cents before they are checked and saved.
 */
import { expect, it } from 'vitest'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { type DineroAnotado, nuevoFormularioDinero } from './dialogoDinero'

it.each([
  ['500', false],
  ['50', true],
])(
  'a payment whose answer was lost is one, and who changes its amount to %s is told what was saved: %s',
  async (monto, avisa) => {
    await abrirCaja()
    const guardados: DineroAnotado[] = []
    const f = nuevoFormularioDinero(
      {
        titulo: 'Abonar',
        subtitulo: '',
        etiqueta: 'Abonar',
        yaGuardado: async () => guardados.length > 0,
        // Keeps the amount and then throws, so the second save finds it through `yaGuardado` and
        // never gets here.
        async guardar(dinero) {
          guardados.push(dinero)
          throw new Error('Se cortó')
        },
      },
      'p',
    )
    f.cambiar('monto', '500')
    // The save waits for its failure notice to be answered, so both must run together.
    const [primera] = await Promise.all([f.guardar(), responder(['aviso'])])
    f.cambiar('monto', monto)
    const segunda = f.guardar()
    if (avisa) await responder(['aviso'])
    expect([primera, await segunda, guardados.map(uno => uno.monto)]).toEqual([undefined, true, [500]])
  },
)

// 0.004 rounds to 0 and is refused before `guardar` runs; 12.345 is saved as 12.35.
it.each([
  ['0.004', undefined],
  ['12.345', 12.35],
])('%s is paid as %s: only whole cents change hands', async (monto, pagado) => {
  await abrirCaja()
  const guardados: number[] = []
  const f = nuevoFormularioDinero(
    {
      titulo: 'Depositar',
      subtitulo: '',
      etiqueta: 'Depositar',
      yaGuardado: async () => false,
      guardar: async dinero => guardados.push(dinero.monto) > 0,
    },
    'p',
  )
  f.cambiar('monto', monto)
  await f.guardar()
  expect([guardados, f.falla?.mensaje]).toEqual(
    pagado ? [[pagado], undefined] : [[], 'Escribe un monto mayor a 0'],
  )
})
