import { claseDeDinero } from '#business/drawer/categoriasGasto'
import { anulados, type MovimientoCaja } from '#business/drawer/MovimientoCaja'
import { clavesDePersonas, type DeQuien, type PersonaCaja } from '#business/drawer/PersonaCaja'
import { redondear2 } from '#data/database/valores'

/** The amounts of a period, as home, breakdown, cut and its paper show them, in all and of each person. */
export const CIFRAS_CAJA = [
  // Cash that already lay in the drawer, reserves included.
  'anterior',
  // Of the sales: what was paid at once, in whatever form, what was not, and what the shop had been paid before.
  'contado',
  'credito',
  'saldoFavor',
  'anticipo',
  // Collected on older sales.
  'abonos',
  // What really came in with both, in all and by form.
  'cobrado',
  'efectivo',
  'tarjeta',
  'transferencia',
  // Of the cards: what terminals and links charged, and what they keep of it.
  'totalTerminalMp',
  'comisionTerminalMp',
  // Cash that came in or was spent without a sale.
  'entradas',
  'gastos',
  // What of it paid suppliers and the shop's debts, went into its savings and came back out of them: no expense and no income.
  'pagosDeuda',
  'ahorroDepositosCaja',
  'ahorroRetirosCaja',
  // Given back for what was counted earlier or taken elsewhere: out of the drawer, and by the bank.
  'devoluciones',
  'devueltoBanco',
  'entregado',
  // What is left of the cash that stays for expenses.
  'reserva',
  // Cash that is still to be handed over. Below zero more was spent or handed over than was taken.
  'pendiente',
] as const
type Cifra = (typeof CIFRAS_CAJA)[number]

export interface ResumenCaja extends Readonly<Record<Cifra, number>> {
  /** How many sales there were. */
  readonly documentos: number
}

export type CajaDePersona = PersonaCaja & ResumenCaja

const SALIDAS = {
  gasto: 'gastos',
  devuelto: 'devoluciones',
  compromiso: 'pagosDeuda',
  ahorro: 'ahorroDepositosCaja',
} as const

/** What somebody had in hand when the period began. */
export type CajaInicial = PersonaCaja & Pick<ResumenCaja, 'reserva' | 'pendiente'>

/** How much of the reserve can be handed over: less where more was given back than there was beside it. */
export const reservaPorEntregar = ({ pendiente, reserva }: Pick<ResumenCaja, 'pendiente' | 'reserva'>) =>
  Math.max(0, redondear2(reserva + Math.min(0, pendiente)))

export interface CuentasCaja {
  readonly total: ResumenCaja
  /** Together they are the total. Who has most to hand over comes first. */
  readonly personas: readonly CajaDePersona[]
  readonly de: (quien: DeQuien) => ResumenCaja
  /** Whether two names mean the same person. */
  readonly mismo: (uno: DeQuien, otro: DeQuien) => boolean
}

type Cuenta = Record<Cifra, number> & { documentos: number; quien: PersonaCaja }

const cifras = (de: (cifra: Cifra) => number) =>
  Object.fromEntries(CIFRAS_CAJA.map(cifra => [cifra, de(cifra)])) as Record<Cifra, number>
const enCeros = () => ({ ...cifras(() => 0), documentos: 0 })

/** One goes by the name that tells most: before he had an account the owner was just that. */
const conNombre = (conocido: PersonaCaja, otro: PersonaCaja): PersonaCaja =>
  (!conocido.idUsuario && otro.idUsuario) || !conocido.nombre
    ? { ...otro, nombre: otro.nombre || conocido.nombre }
    : conocido

/** What each person has taken and given so far. */
class Cuentas {
  readonly #porPersona = new Map<string | number, Cuenta>()

  constructor(readonly claveDe: ReturnType<typeof clavesDePersonas>) {}

  get todas(): readonly Cuenta[] {
    return [...this.#porPersona.values()]
  }

  de(quien: PersonaCaja): Cuenta {
    const clave = this.claveDe(quien)
    const cuenta = this.#porPersona.get(clave) ?? { ...enCeros(), quien }
    cuenta.quien = conNombre(cuenta.quien, quien)
    this.#porPersona.set(clave, cuenta)
    return cuenta
  }

  /**
   * Cash leaves the one drawer, so it is the money of whoever has some: first of him who gives it out, then of who has most.
   * Expenses are paid out of the reserves as long as there are any.
   */
  sacar(suya: Cuenta, monto: number, cifra: Cifra, bolsas: readonly Bolsa[] = ['pendiente']) {
    let falta = monto
    const tomar = (cuenta: Cuenta, bolsa: Bolsa, parte: number) => {
      sumar(cuenta, bolsa, -parte)
      sumar(cuenta, cifra, parte)
      falta = redondear2(falta - parte)
    }
    for (const bolsa of bolsas) {
      const otras = this.todas.filter(cuenta => cuenta !== suya)
      for (const cuenta of [suya, ...otras.sort((a, b) => b[bolsa] - a[bolsa])])
        if (falta > 0 && cuenta[bolsa] > 0) tomar(cuenta, bolsa, Math.min(falta, cuenta[bolsa]))
    }
    if (falta > 0) tomar(suya, 'pendiente', falta)
  }
}

type Bolsa = 'reserva' | 'pendiente'

const sumar = (cuenta: Cuenta, cifra: Cifra, monto: number) => {
  cuenta[cifra] = redondear2(cuenta[cifra] + monto)
}

function cobrar(cuenta: Cuenta, movimiento: MovimientoCaja) {
  const { tipo, efectivo, tarjeta, transferencia } = movimiento
  const monto = efectivo + tarjeta + transferencia
  sumar(cuenta, tipo === 'venta' ? 'contado' : 'abonos', monto)
  sumar(cuenta, 'anticipo', movimiento.anticipo)
  sumar(cuenta, 'cobrado', monto)
  sumar(cuenta, 'efectivo', efectivo)
  sumar(cuenta, 'tarjeta', tarjeta)
  sumar(cuenta, 'transferencia', transferencia)
  sumar(cuenta, 'totalTerminalMp', movimiento.totalTerminalMp)
  sumar(cuenta, 'comisionTerminalMp', movimiento.comisionTerminalMp)
  sumar(cuenta, 'pendiente', efectivo)
}

function entrar(cuenta: Cuenta, { categoria, efectivo, tarjeta, transferencia }: MovimientoCaja) {
  // A payment that was annulled, or goods that went back, bring in what had gone out for them.
  const clase = claseDeDinero(categoria)
  if (clase === 'compromiso') sumar(cuenta, 'pagosDeuda', -efectivo)
  else sumar(cuenta, clase === 'ahorro' ? 'ahorroRetirosCaja' : 'entradas', efectivo)
  // A deposit that the bank has.
  sumar(cuenta, 'abonos', tarjeta + transferencia)
  sumar(cuenta, 'cobrado', tarjeta + transferencia)
  sumar(cuenta, 'tarjeta', tarjeta)
  sumar(cuenta, 'transferencia', transferencia)
  sumar(cuenta, 'pendiente', efectivo)
}

function contar(cuentas: Cuentas, movimiento: MovimientoCaja) {
  const { tipo, efectivo, tarjeta, transferencia, reserva, categoria } = movimiento
  const cuenta = cuentas.de(movimiento.quien)
  cuenta.documentos += movimiento.documentos
  sumar(cuenta, 'credito', movimiento.credito)
  sumar(cuenta, 'saldoFavor', movimiento.saldoFavor)
  if (tipo === 'venta' || tipo === 'abono') cobrar(cuenta, movimiento)
  else if (tipo === 'entrada') entrar(cuenta, movimiento)
  else if (tipo === 'devolucion') {
    cuentas.sacar(cuenta, -efectivo, 'devoluciones')
    sumar(cuenta, 'devueltoBanco', -tarjeta - transferencia)
  } else if (tipo === 'salida')
    cuentas.sacar(cuenta, -efectivo, SALIDAS[claseDeDinero(categoria)], ['reserva', 'pendiente'])
  else {
    const deReserva = Math.max(0, -reserva)
    cuentas.sacar(cuenta, deReserva, 'entregado', ['reserva', 'pendiente'])
    cuentas.sacar(cuenta, redondear2(-efectivo - deReserva), 'entregado')
    cuentas.sacar(cuenta, reserva, 'reserva')
  }
}

/** The figures of a period: what lay in the drawer when it began, and all that moved money since. */
export function resumirCaja(
  movimientos: readonly MovimientoCaja[],
  inicial: readonly CajaInicial[] = [],
): CuentasCaja {
  const claveDe = clavesDePersonas([...inicial, ...movimientos.map(({ quien }) => quien)])
  const cuentas = new Cuentas(claveDe)
  for (const quien of inicial) {
    const cuenta = cuentas.de(quien)
    sumar(cuenta, 'anterior', quien.pendiente + quien.reserva)
    sumar(cuenta, 'pendiente', quien.pendiente)
    sumar(cuenta, 'reserva', quien.reserva)
  }
  const fuera = anulados(movimientos)
  for (const movimiento of movimientos) if (!fuera.has(movimiento.documento)) contar(cuentas, movimiento)

  const personas = cuentas.todas
    .map(({ quien, ...cifras }): CajaDePersona => ({ ...quien, ...cifras }))
    .filter(persona => persona.documentos !== 0 || CIFRAS_CAJA.some(cifra => persona[cifra] !== 0))
    .sort((a, b) => b.pendiente - a.pendiente || b.cobrado - a.cobrado)
  const mismo = (uno: DeQuien, otro: DeQuien) => claveDe(uno) === claveDe(otro)
  return {
    total: {
      ...cifras(cifra => redondear2(personas.reduce((suma, persona) => suma + persona[cifra], 0))),
      documentos: personas.reduce((suma, { documentos }) => suma + documentos, 0),
    },
    personas,
    de: quien => personas.find(persona => mismo(persona, quien)) ?? enCeros(),
    mismo,
  }
}
