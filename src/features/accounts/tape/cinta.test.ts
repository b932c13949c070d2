/*
 * Checks the rules of the tape by calling them with fixed texts, amounts and dates: how a typed
 * line splits into an amount and a concept, when it gets its day, which lines count as paid, and
 * on which days repeated charges fall. No case leaves state for another, so their order doesn't
 * matter. In the tables of captures the typed text is also the name of the test, so a failure
 * shows at once which capture is read differently.
 */
import { describe, expect, it } from 'vitest'
import { cargosEntre, primerCargo, siguienteCargo } from '../charges/fechasCargo'
import { cantidadDeCaptura, conceptoVisible, fecharCaptura, leerCargo, sinSuDia } from './leerCargo'
import { renglonesSaldados } from './renglonesSaldados'

describe('what is typed on a tape', () => {
  // A row is the typed text, its amount and its concept. A lone product is told again as quantity
  // and price: 6*300 gives 1800 and "X 6 $300.00 C/U". That prefix is left out for a quantity of
  // 1, and where the sum is more than one product, as in 2*3+4. A comma before three digits groups
  // thousands (1,500), before one digit it is a decimal (12,5). An asterisk multiplies in "30 *2
  // Refresco", but belongs to the name in "30 *2x1* Refresco".
  it.each<[string, number, string]>([
    ['200 recarga', 200, 'recarga'],
    ['300', 300, ''],
    ['-50 abono', -50, 'abono'],
    ['1,500 renta', 1500, 'renta'],
    ['1,234,567.50 casa', 1234567.5, 'casa'],
    ['12,5 luz', 12.5, 'luz'],
    ['12. renta', 12, 'renta'],
    ['1.250,50 renta', 1250.5, 'renta'],
    ['2*1.250.000 casa', 2500000, 'X 2 $1,250,000.00 C/U casa'],
    ['6*300 archivos', 1800, 'X 6 $300.00 C/U archivos'],
    ['6 * 1,300', 7800, 'X 6 $1,300.00 C/U'],
    ['1*50 renta', 50, 'renta'],
    ['2.5*40 cable', 100, 'X 2.5 $40.00 C/U cable'],
    ['2*3+4 luz', 10, 'luz'],
    ['3*12.5 1/2 codo', 37.5, 'X 3 $12.50 C/U 1/2 codo'],
    ['2*15 (chico) vaso', 30, 'X 2 $15.00 C/U (chico) vaso'],
    ['(100+50)/3 luz', 50, 'luz'],
    ['3*-150 renta', -450, 'X 3 $150.00 C/U renta'],
    ['2x15', 30, 'X 2 $15.00 C/U'],
    ['2 X $15.50', 31, 'X 2 $15.50 C/U'],
    ['2×15', 30, 'X 2 $15.00 C/U'],
    ['6×300 archivos', 1800, 'X 6 $300.00 C/U archivos'],
    ['2.5 × $40 cable', 100, 'X 2.5 $40.00 C/U cable'],
    ['12.5×11.5 tela', 143.75, 'X 12.5 $11.50 C/U tela'],
    ['(100+50)×2 luz', 300, 'luz'],
    ['100 × renta', 100, '× renta'],
    ['30 2×1 Refresco', 30, '2×1 Refresco'],
    ['300÷2 luz', 150, 'luz'],
    ['200 – 50 luz', 150, 'luz'],
    ['200 – renta', 200, '– renta'],
    ['−50 abono', -50, 'abono'],
    ['100\u00a0+\u00a050 luz × 2', 150, 'luz × 2'],
    ['12.5*3', 37.5, 'X 12.5 $3.00 C/U'],
    ['30*2 Refresco', 60, 'X 30 $2.00 C/U Refresco'],
    ['30 *2 Refresco', 60, 'X 30 $2.00 C/U Refresco'],
    ['30 * 2 Refresco *frío*', 60, 'X 30 $2.00 C/U Refresco *frío*'],
    ['6*300 archivos*', 1800, 'X 6 $300.00 C/U archivos*'],
    ['2 *3 *4', 24, ''],
    ['2 *3* 4 vasos', 24, 'vasos'],
    ['30 *2x1* Refresco', 30, '*2x1* Refresco'],
    ['30*2x1* Refresco', 30, '*2x1* Refresco'],
    ['30 *2x1 Refresco', 30, '*2x1 Refresco'],
    ['30 *oferta* Tanque', 30, '*oferta* Tanque'],
    ['30*oferta* Tanque', 30, '*oferta* Tanque'],
    ['30 *Ñandú', 30, '*Ñandú'],
    ['30 **Oferta** Tanque', 30, '**Oferta** Tanque'],
    ['30 *3 piezas* Jabón', 30, '*3 piezas* Jabón'],
    ['30 *20%* Cera', 30, '*20%* Cera'],
    ['3*12.5 *2x1* Refresco', 37.5, 'X 3 $12.50 C/U *2x1* Refresco'],
    ['30 2x1 Refresco', 30, '2x1 Refresco'],
    ['$12.5 X 4 Clavos', 12.5, 'X 4 Clavos'],
    ['3*12.5 X 4 Clavos', 37.5, 'X 3 $12.50 C/U X 4 Clavos'],
    ['100 x renta', 100, 'x renta'],
    ['15 600ml agua', 15, '600ml agua'],
    ['90 1/2 codo', 90, '1/2 codo'],
    ['300/2 luz', 150, 'luz'],
    ['1/2', 0.5, ''],
    ['100renta', 100, 'renta'],
    ['200 grasa', 200, 'grasa'],
    ['50 l', 50, 'l'],
    ['10/3', 3.33, ''],
    ['100 7up', 100, '7up'],
    ['$200 recarga', 200, 'recarga'],
    ['- $1,050.00  abono', -1050, 'abono'],
    ['6*$300 archivos', 1800, 'X 6 $300.00 C/U archivos'],
  ])('%s', (captura, monto, concepto) => {
    // Compares just these two fields, so the result may carry others without breaking a row.
    expect(leerCargo(captura)).toMatchObject({ monto, concepto })
  })

  // Captures that must be refused, with a piece of the message that the user gets. "2x1 Refresco"
  // could be a product or a promotion, so a price has to stand before it, while a bare "2x15" is
  // accepted above. "200 -10%" would otherwise take off 10 pesos instead of 20.
  it.each([
    ['recarga 200', 'monto o cuenta al inicio'],
    ['', 'monto o cuenta al inicio'],
    ['$ agua', 'monto o cuenta al inicio'],
    ['1,250,00 renta', 'Escribe «1,250,00» como 1,250.50'],
    ['100 + renta', 'después de "100 +"'],
    ['(10+5 x', 'paréntesis'],
    ['10/0 x', 'entre 0'],
    ['30*renta', 'después de "30*"'],
    ['6 *300* archivos', 'después de "6 *300*"'],
    ['2x1 Refresco', 'antes de «2x1».'],
    ['2 x 15 vasos', 'antes de «2 x 15», o usa 2*15'],
    ['2×1 Refresco', 'antes de «2x1».'],
    ['3*2x1 Refresco', 'antes de «2x1»'],
    ['1/2 codo', 'antes de «1/2»'],
    ['3/4" codo', 'antes de «3/4»'],
    ['600ml agua', 'antes de «600ml»'],
    ['200 -10% descuento', 'con el 10% ya calculado'],
    ['200 - 10 % descuento', 'con el 10% ya calculado'],
    ['20% descuento', 'con el 20% ya calculado'],
  ])('%s: says what is wrong', (captura, dicho) => {
    // The call sits in a function so that expect can catch the error; a string given to toThrow
    // needs to be just part of the message.
    expect(() => leerCargo(captura)).toThrow(dicho)
  })

  it('gets the day, unless it has one', () => {
    // Months count from 0 here, so this is 2 March, the "2 mar" expected below.
    const hoy = new Date(2026, 2, 2)
    // A mere sum, a text without an amount and a line that names a day, even as 3/12, come back
    // unchanged. So does "200 x": with the day behind it, the 2 would stand there like a second
    // factor.
    expect(
      ['-50 abono', '200', '200 renta 5 mar', '200 renta 5 de Marzo', '200 a 3/12', 'renta', '200 x'].map(
        texto => fecharCaptura(texto, hoy),
      ),
    ).toEqual([
      '-50 abono 2 mar',
      '200',
      '200 renta 5 mar',
      '200 renta 5 de Marzo',
      '200 a 3/12',
      'renta',
      '200 x',
    ])
  })

  it('leaves its own day out where that stands beside it, and no other', () => {
    const textos = ['renta 2 mar', 'renta 5 mar', 'renta']
    // Just the day equal to the given date is dropped; "5 mar" differs from it and has to stay
    // readable.
    expect(textos.map(texto => sinSuDia(texto, new Date(2026, 2, 2)))).toEqual([
      'renta',
      'renta 5 mar',
      'renta',
    ])
  })

  it('tells later what it was about, and how many', () => {
    // The second argument is the text as typed; with it the prefix made from 3*150 can be told
    // from words of the user.
    expect(conceptoVisible('X 3 $150.00 C/U renta', '3*150 renta')).toBe('renta')
    expect(conceptoVisible('X 3 $150.00 C/U', '3*150')).toBe('')
    expect(conceptoVisible('alquiler', '')).toBe('alquiler')
    // Of a mere sum there is nothing to tell, whatever keys it was typed with.
    for (const cuenta of ['300÷2', '−50', '2×15']) expect(conceptoVisible('', cuenta)).toBe('')
    // 3*150 comes to 450, so the quantity is 3. With +1 the amount is no longer quantity times
    // price, and it counts as one piece.
    expect([cantidadDeCaptura('3*150 renta', 450), cantidadDeCaptura('3*150+1 renta', 451)]).toEqual([3, 1])
  })
})

describe('paid lines', () => {
  // The index keeps equal amounts of one subgroup apart. It starts at 0 in each subgroup, so the
  // same amount at the same place in two of them would share an id and be counted once in the
  // size.
  const en = (...montos: number[]) => montos.map((monto, i) => ({ id: `${monto}:${i}`, monto }))
  // Lines are paid up to where the running sum is zero: 100, 0, 50 settles the first two. The sum
  // runs on across subgroups. 0.1 + 0.2 - 0.3 isn't exactly 0 in floating point, hence the case to
  // the cent. With 50, 150, 50 it never gets to zero, though two of the lines cancel out.
  it.each<[string, ReturnType<typeof en>[], number]>([
    ['of one subgroup, from its first one on', [en(100, -100, 50)], 2],
    ['over several subgroups', [en(100, 50), en(-150)], 3],
    ['to the cent', [en(0.1, 0.2, -0.3)], 3],
    ['none in between', [en(50, 100, -100)], 0],
  ])('%s', (_caso, subgrupos, cuantos) => {
    expect(renglonesSaldados(subgrupos).size).toBe(cuantos)
  })
})

describe('charges that come by themselves', () => {
  // With a time but no zone the text is read as local time; a date alone would be read as UTC and
  // could land on the day before.
  const fecha = (texto: string) => new Date(`${texto}T00:00`)
  const mensual = (diaMes: number) => ({ frecuencia: 'MENSUAL' as const, diaMes, diaSemana: 1 })
  const textos = (fechas: Date[]) => fechas.map(una => `${una.getMonth() + 1}-${una.getDate()}`)

  it('fall on the last day of a short month, and on their own day again after it', () => {
    // February falls back to the 28th, yet March is on the 31st again, so the next date comes from
    // the agreed day and not from the last charge. The 30th of April shows that the end of the
    // range is included.
    expect(textos(cargosEntre(mensual(31), fecha('2027-01-15'), fecha('2027-04-30')))).toEqual([
      '1-31',
      '2-28',
      '3-31',
      '4-30',
    ])
    expect(siguienteCargo(mensual(15), fecha('2026-12-15'))).toEqual(fecha('2027-01-15'))
  })

  it('begin with the next day that fits', () => {
    expect(primerCargo(mensual(10), fecha('2026-03-15'))).toEqual(fecha('2026-04-10'))
    // Weekdays count from 0 for Sunday, as in getDay, so 3 is Wednesday; diaMes is a filler here.
    const semanal = (diaSemana: number) => ({ frecuencia: 'SEMANAL' as const, diaMes: 1, diaSemana })
    // A Wednesday.
    expect(primerCargo(semanal(3), fecha('2026-12-30'))).toEqual(fecha('2026-12-30'))
    // The start day itself counts if it fits, as above; Tuesday has just gone by, so it is six
    // days later, in the next year.
    expect(primerCargo(semanal(2), fecha('2026-12-30'))).toEqual(fecha('2027-01-05'))
    // After ten years he still pays every week.
    expect(cargosEntre(semanal(3), fecha('2026-12-30'), fecha('2037-01-01')).at(-1)).toEqual(
      fecha('2036-12-31'),
    )
  })
})
