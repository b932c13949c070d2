/*
 * Checks that resumirCaja shares the movements of one drawer out among persons so that all still
 * adds up, and that the lines renglonesCaja makes of them agree. Movements and opening balances
 * built here go through resumirCaja; a table compares chosen totals and persons, then holds
 * ventasPorForma against the same totals. A long random run checks the balance that must hold
 * whatever comes, and the last tests look at quienesEntregan and sumasDeAbonos.
 */
import { describe, expect, it } from 'vitest'
import { leerAbonoVenta } from '#business/document/AbonoVenta'
import type { MovimientoCaja, TipoMovimiento } from '#business/drawer/MovimientoCaja'
import { quienesEntregan, sumasDeAbonos, ventasPorForma } from './renglonesCaja'
import { type CajaInicial, CIFRAS_CAJA, resumirCaja } from './resumirCaja'

const ANA = { idUsuario: 4, usuario: 'ana', nombre: 'Ana' }
const BETO = { idUsuario: 5, usuario: 'beto', nombre: 'Beto' }
/** Before and after he registered his shop. */
const DUENO = { idUsuario: 0, usuario: 'administrador', nombre: 'Dueño' }
/**
 * To be one person with DUENO, who has no number yet: 5 at the start, 100 sold as DUENO and 20
 * collected as JUAN must give a single line, Juan Pérez with 125.
 */
const JUAN = { idUsuario: 9, usuario: 'juan@x.mx', nombre: 'Juan Pérez', dueno: true as const }

/**
 * Cash that leaves must be given below zero, because resumirCaja turns the sign when it books a
 * salida, devolucion or entrega. campos is spread last, so it wins over the defaults, even over
 * documentos.
 */
const mov = (
  quien: CajaInicial | typeof ANA,
  tipo: TipoMovimiento,
  efectivo: number,
  campos: Partial<MovimientoCaja> = {},
): MovimientoCaja => ({
  idUuid: '',
  documento: '',
  concepto: '',
  categoria: '',
  tarjeta: 0,
  transferencia: 0,
  credito: 0,
  saldoFavor: 0,
  anticipo: 0,
  totalTerminalMp: 0,
  comisionTerminalMp: 0,
  documentos: tipo === 'venta' ? 1 : 0,
  reserva: 0,
  quien,
  tipo,
  efectivo,
  ...campos,
})
const quedo = (quien: typeof ANA, pendiente: number, reserva = 0) => ({ ...quien, pendiente, reserva })

// The order of movements matters, as money is taken from whoever has some at that moment. In the
// first case Ana sets 200 of her 400 aside; Beto has no reserve when he spends 50, so hers falls
// to 150 and his 80 stay whole. What nobody can cover goes against the spender: Ana is at -80,
// Beto's 100 cover part of her next 130, and she ends at -110.
it.each<[string, MovimientoCaja[], CajaInicial[], total: object, personas: [string, number, number][]]>([
  [
    'a reserve pays for whoever spends',
    [
      mov(ANA, 'venta', 400),
      mov(BETO, 'venta', 80),
      mov(ANA, 'entrega', 0, { reserva: 200 }),
      mov(BETO, 'salida', -50),
    ],
    [],
    { gastos: 50, reserva: 150, pendiente: 280 },
    [
      ['Ana', 200, 150],
      ['Beto', 80, 0],
    ],
  ],
  [
    'the owner empties the drawer: nobody else has that money any more',
    [mov(ANA, 'venta', 300), mov(JUAN, 'entrega', -250), mov(ANA, 'venta', 10)],
    [quedo(BETO, 40)],
    { anterior: 40, efectivo: 310, entregado: 250, pendiente: 100 },
    [
      ['Ana', 60, 0],
      ['Beto', 40, 0],
    ],
  ],
  [
    'more is spent than was taken',
    [mov(ANA, 'salida', -80), mov(BETO, 'venta', 100), mov(ANA, 'salida', -130)],
    [],
    { gastos: 210, pendiente: -110 },
    [
      ['Beto', 0, 0],
      ['Ana', -110, 0],
    ],
  ],
  [
    'the owner got an account in between',
    [mov(DUENO, 'venta', 100), mov(JUAN, 'abono', 20)],
    [quedo(DUENO, 5)],
    { contado: 100, abonos: 20, pendiente: 125 },
    [['Juan Pérez', 125, 0]],
  ],
  [
    'one who only collected, known by his number alone',
    [
      mov({ idUsuario: 4, usuario: '', nombre: '' }, 'abono', 20),
      mov(ANA, 'venta', 1),
      mov({ ...ANA, idUsuario: 0 }, 'venta', 2),
    ],
    [],
    { documentos: 2, pendiente: 23 },
    [['Ana', 23, 0]],
  ],
  [
    'debts and savings are no expenses, and what is annulled comes back as what it was',
    [
      mov(ANA, 'venta', 500),
      mov(ANA, 'salida', -30, { categoria: 'Hielo' }),
      mov(ANA, 'salida', -200, { categoria: 'Pago de deuda' }),
      mov(ANA, 'entrada', 50, { categoria: 'Pago de deuda' }),
      mov(ANA, 'salida', -100, { categoria: 'Ahorro' }),
      mov(ANA, 'entrada', 40, { categoria: 'Ahorro' }),
    ],
    [],
    {
      gastos: 30,
      pagosDeuda: 150,
      ahorroDepositosCaja: 100,
      ahorroRetirosCaja: 40,
      entradas: 0,
      pendiente: 260,
    },
    [['Ana', 260, 0]],
  ],
  [
    'another till gave a note of this one other lines, and this one a note of that one',
    [
      mov(ANA, 'venta', 0, { credito: 100 }),
      mov(ANA, 'venta', 0, { credito: 50, documentos: 0 }),
      mov(ANA, 'venta', 30, { tarjeta: 20 }),
    ],
    [],
    { documentos: 2, contado: 50, credito: 150 },
    [['Ana', 30, 0]],
  ],
  [
    'given back for what an earlier cut had counted',
    [mov(ANA, 'venta', 0, { tarjeta: 30 }), mov(ANA, 'devolucion', -20, { tarjeta: -50, credito: -7 })],
    [quedo(ANA, 100)],
    { contado: 30, credito: -7, tarjeta: 30, devoluciones: 20, devueltoBanco: 50, pendiente: 80 },
    [['Ana', 80, 0]],
  ],
])('%s', (_, movimientos, inicial, total, personas) => {
  const cuentas = resumirCaja(movimientos, inicial)
  expect(cuentas.total).toMatchObject(total)
  // The order counts too, most pendiente first. Whoever has nothing but zeros is left out, as Juan
  // is when the 250 he hands over are booked on Ana.
  expect(cuentas.personas.map(p => [p.nombre, p.pendiente, p.reserva])).toEqual(personas)
  const { contado, credito } = cuentas.total
  const formas = ventasPorForma(movimientos)
  // These two are enough only while no case has saldoFavor or anticipo, which would add lines of
  // their own. Credit below zero counts as well: 30 by card and -7 of credit make 23 on both
  // sides.
  expect(formas.reduce((suma, { monto }) => suma + monto, 0)).toBeCloseTo(contado + credito, 6)
  expect(formas.find(({ etiqueta }) => etiqueta === 'Crédito')?.monto ?? 0).toBe(credito)
})

describe('however it comes', () => {
  it('all persons together are the total, and each line adds up', () => {
    let semilla = 7
    const n = (hasta: number) => {
      semilla = (Math.imul(semilla, 1664525) + 1013904223) >>> 0
      // The quotient stays below 1, so the result runs from 0 to hasta - 1 and fits as an index.
      // With the fixed seed each run draws the same movements.
      return Math.floor((semilla / 2 ** 32) * hasta)
    }
    const tipos = ['venta', 'venta', 'abono', 'entrada', 'salida', 'devolucion', 'entrega'] as const
    const gente = [ANA, BETO, DUENO, JUAN]
    const movimientos = Array.from({ length: 2000 }, () => {
      const tipo = tipos[n(tipos.length)]!
      const monto = n(99_999) / 100
      const sale = ['salida', 'devolucion', 'entrega'].includes(tipo)
      return mov(gente[n(4)]!, tipo, sale ? -monto : monto, {
        reserva: tipo === 'entrega' ? n(5000) / 100 : 0,
        categoria: ['', 'Pago de deuda', 'Ahorro'][n(3)],
      })
    })
    const { total, personas } = resumirCaja(movimientos, [quedo(ANA, 12.34, 5), quedo(BETO, -3)])
    for (const cifra of CIFRAS_CAJA)
      expect(
        personas.reduce((suma, persona) => suma + persona[cifra], 0),
        cifra,
      ).toBeCloseTo(total[cifra], 6)
    for (const { nombre, ...caja } of [...personas, { ...total, nombre: 'total' }]) {
      const entro =
        caja.anterior + caja.efectivo + caja.entradas + caja.ahorroRetirosCaja - caja.ahorroDepositosCaja
      // True of each person alone because sacar books what goes out on the account it takes the
      // money from. The reserve is subtracted since anterior includes it: Ana starts with 12.34 +
      // 5 = 17.34, and less 5 that is her pendiente of 12.34.
      const salio = caja.gastos + caja.pagosDeuda + caja.devoluciones + caja.entregado + caja.reserva
      expect(entro - salio, nombre).toBeCloseTo(caja.pendiente, 6)
    }
  })
})

it('names those who have cash to hand over, unless it is all one’s', () => {
  // The card sale leaves DUENO without cash, so Ana alone has some and no names are listed.
  const deAna = [mov(ANA, 'venta', 80), mov(DUENO, 'venta', 0, { tarjeta: 50 })]
  const quienes = (movimientos: MovimientoCaja[]) =>
    quienesEntregan(resumirCaja(movimientos).personas).map(({ etiqueta, monto }) => [etiqueta, monto])
  expect(quienes(deAna)).toEqual([])
  expect(quienes([...deAna, mov(BETO, 'venta', 300)])).toEqual([
    ['Beto', 300],
    ['Ana', 80],
  ])
})

it('adds up what payments brought, and apart from it what only changed a balance', () => {
  const abonos = [
    { montoAbono: 100 },
    // Deleted at another till: its money still lies here.
    { montoAbono: 40, tipoMovimiento: 'LIQUIDACION', eliminado: 'S' },
    { montoDescuento: 20, tipoMovimiento: 'DESCUENTO' },
    { montoAbono: 50, tipoMovimiento: 'AJUSTE' },
    { montoAbono: 30, metodoPago: 'SALDO_FAVOR' },
  ].map(leerAbonoVenta)
  // 140 is 100 + 40 and 70 is 20 + 50; the 30 paid from a balance belong to neither.
  expect(sumasDeAbonos(abonos).map(({ monto }) => monto)).toEqual([140, 70])
})
