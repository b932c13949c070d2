/*
 * Answers about the state of the money: cash in the till, profit, VAT, debts both ways and
 * expenses. Profit and VAT take one of two paths: a question that names something is added up from
 * the lines sold, any other from the income statement for those days. Both kinds of debt are
 * brought to one shape and go through `saldos`, which picks, sorts and words them. An empty `de`
 * means that nothing was named, and it is put straight into texts, so it has to be a string.
 */
import { seVeCosto } from '#business/article/visibilidad'
import { nombreVisible } from '#business/customer/textosCliente'
import { redondear2 } from '#data/database/valores'
import { obtenerAcreedores } from '#features/accounts/puertas'
import { leerEstadoResultados, porCobrar, porPagar, porPagarAOtros } from '#features/reports/puertas'
import { utilidadDe } from '#features/sales/LineasVendidas'
import { comprasDe } from '#features/warehouse/receipts/puertas'
import { seLeOfrece } from '#nav/routes/lugares'
import { buscar } from '#registry'
import { contar } from '#ui/lists/NombreRegistros'
import { formatearDinero } from '#ui/text/formato'
import type { PreguntaEntendida } from './entenderPregunta'
import { enumerar, sinNombre, textoDias, tieneTodas } from './redactar'
import { total, vendidos } from './respuestasVentas'

export function enCaja(): string {
  const servicio = buscar('ServicioCaja')
  // Before the till is read there is no figure to give, so this throws instead of answering with a
  // wrong amount.
  if (!servicio.cargada) throw new Error('La caja aún no se ha leído. Inténtalo en un momento.')
  // One moment serves both figures, so they can't fall on different sides of a change.
  const ahora = new Date()
  return `En esta caja debe haber ${formatearDinero(servicio.enCaja(ahora))} en efectivo; a entregar ${formatearDinero(servicio.resumen(ahora).pendiente)}. Si cuentas menos, eso falta.`
}

export async function utilidad(pregunta: PreguntaEntendida): Promise<string> {
  const { de, dias } = pregunta
  if (de) {
    const sumas = await vendidos(pregunta)
    // No sums means that the words matched no product, which is not the same as a profit of zero.
    if (!sumas) return sinNombre(de)
    return `Ganancia de «${de}» ${textoDias(dias)}: ${formatearDinero(total(sumas, utilidadDe))}, antes de merma y gastos.`
  }
  const { bruta, cambios, cintas, retenido, perdonado, merma, gastos, neta, sinCosto } =
    await leerEstadoResultados(dias)
  const suman: readonly [number, string][] = [
    [cintas, 'en cintas'],
    [retenido, 'de anticipos que se quedaron'],
  ]
  // Extra income is named only when there is some. The inner `de` is the label of each amount, not
  // the words asked for.
  const mas = suman.map(([monto, de]) => (monto > 0 ? `, más ${formatearDinero(monto)} ${de}` : ''))
  // Forgiven debt disappears when it is zero; shrinkage is named even then.
  const menos = [
    perdonado && `descuentos a lo fiado ${formatearDinero(perdonado)} sin IVA`,
    `merma ${formatearDinero(merma)}`,
  ].filter(Boolean)
  // On a day without sales nobody would know where it comes from.
  const deCambios = cambios ? ` (incluye ${formatearDinero(cambios)} de cambios)` : ''
  // The sign goes into the words: a net of -250 reads as "perdiste" with 250, never as a negative
  // amount.
  const lineas = [
    `Utilidad ${textoDias(dias)}: ${neta < 0 ? 'perdiste' : 'te quedan'} ${formatearDinero(Math.abs(neta))}.`,
    `Ganancia bruta ${formatearDinero(bruta)}${deCambios}${mas.join('')}, menos ${menos.join(', ')} y gastos ${formatearDinero(gastos)}.`,
    sinCosto > 0 &&
      `De ${formatearDinero(sinCosto)} vendidos (sin IVA) nadie anotó el costo: cuentan como pura ganancia.`,
  ]
  return lineas.filter(Boolean).join('\n')
}

/** What was sold holds it; what the shop owes the tax authority depends on its purchases, too. */
export async function iva(pregunta: PreguntaEntendida): Promise<string> {
  const { de, dias } = pregunta
  const sumas = de ? await vendidos(pregunta) : undefined
  if (de && !sumas) return sinNombre(de)
  // Both sources are brought to the same two names; for named products, what was sold is the sum
  // of `pagado`.
  const { iva: cobrado, vendido } = sumas
    ? { iva: total(sumas, una => una.iva), vendido: total(sumas, una => una.pagado) }
    : await leerEstadoResultados(dias)
  const enVentas = `IVA en tus ventas ${de && `de «${de}» `}${textoDias(dias)}: ${formatearDinero(cobrado)}, de ${formatearDinero(vendido)} vendidos.`
  // Purchases aren't split by the words asked for, so a question that names something leaves them
  // out, as does a user who may not see costs. Zero then drops the second sentence.
  const pagado = de || !seVeCosto() ? 0 : total(await comprasDe(dias), una => una.iva)
  return pagado
    ? `${enVentas}\nEn la mercancía que recibiste: ${formatearDinero(pagado)}. Cuánto le debes al SAT lo dicen tus facturas.`
    : enVentas
}

/**
 * The common shape of customers, suppliers and other creditors, so that one function can list them
 * all.
 */
interface Cuenta {
  readonly nombre: string
  /** By which he is found as well. */
  readonly otroNombre?: string
  /**
   * What is owed, to the shop or by it. Up to 0.009 counts as nothing, so that a rounding
   * remainder isn't shown as a debt.
   */
  readonly saldo: number
}

/** All of them together, and the largest by name; or those that the question names. */
function saldos(
  cuentas: readonly Cuenta[],
  de: string,
  { total: textoTotal, ninguno, linea }: { total: string; ninguno: string; linea: (una: Cuenta) => string },
): string {
  // Somebody named is kept even with a zero balance, so the answer can say that nothing is owed;
  // without a name only real debts stay. Filtering makes a new array, so sorting it leaves the
  // caller's list as it was.
  const deMayor = cuentas
    .filter(({ nombre, otroNombre = '', saldo }) =>
      de ? tieneTodas(`${nombre} ${otroNombre}`, de) : saldo > 0.009,
    )
    .sort((una, otra) => otra.saldo - una.saldo)
  if (!deMayor.length) return ninguno
  const lista = enumerar(deMayor, linea)
  // The total covers everybody, so it is left out when only those named are listed.
  return de ? lista : `${textoTotal}\n${lista}`
}

export function cobrar({ de }: PreguntaEntendida): string {
  // The heading takes its total from the reports, while the names below come from the customers'
  // own balances.
  const { monto, cuantos } = porCobrar()
  return saldos(
    buscar('ListaClientes').todos.map(uno => ({
      nombre: nombreVisible(uno),
      otroNombre: uno.nombreCliente,
      saldo: uno.deudaCliente,
    })),
    de,
    {
      total: `Por cobrar: ${formatearDinero(monto)} de ${contar(cuantos, ['cliente', 'clientes'])}.`,
      ninguno: de ? `No encontré «${de}» entre tus clientes.` : 'Nadie te debe nada.',
      linea: ({ nombre, saldo }) =>
        `${nombre}: ${saldo > 0.009 ? `debe ${formatearDinero(saldo)}` : 'no debe nada'}`,
    },
  )
}

export async function pagar({ de }: PreguntaEntendida): Promise<string> {
  const { monto, cuantos } = porPagar()
  // The landlord and a lender have a page of their own.
  const acreedores = seLeOfrece('/deudas') ? obtenerAcreedores() : undefined
  await acreedores?.carga
  // Other creditors join the list only when a name is asked for. Otherwise they stay out, since
  // the heading speaks of suppliers alone, and their sum follows at the end.
  const otros = (de && acreedores?.todos) || []
  const aProveedores = saldos(
    [...buscar('ListaProveedores').todos, ...otros].map(({ nombre, deuda }) => ({ nombre, saldo: deuda })),
    de,
    {
      total: `Debes ${formatearDinero(monto)} a ${contar(cuantos, ['proveedor', 'proveedores'])}.`,
      ninguno: de ? `No encontré «${de}» entre tus proveedores.` : 'No debes nada a proveedores.',
      linea: ({ nombre, saldo }) =>
        saldo > 0.009 ? `A ${nombre} le debes ${formatearDinero(saldo)}` : `A ${nombre} no le debes nada`,
    },
  )
  // Zero or undefined both leave out the last sentence.
  const aOtros = de || !acreedores ? 0 : porPagarAOtros()?.monto
  return aOtros
    ? `${aProveedores}\nA otros les debes ${formatearDinero(aOtros)}: están en «Deudas».`
    : aProveedores
}

/**
 * True for the bare word "proveedor" or "proveedores", or when one supplier's name holds all the
 * words.
 */
const esProveedor = (de: string) =>
  /^proveedor(es)?$/.test(de) || buscar('ListaProveedores').todos.some(({ nombre }) => tieneTodas(nombre, de))

export async function gastos({ dias, de }: PreguntaEntendida): Promise<string> {
  // A category that matches counts whole, and its concepts are then not looked at, so nothing is
  // added twice. Otherwise only the matching concepts count: "gasolina" with 300 inside a
  // "Transporte" of 900 gives 300, under the concept's name.
  const { porCategoria } = await leerEstadoResultados(dias)
  // Petrol may be a category of its own, or what somebody wrote beside "Transporte".
  const suyos = porCategoria.flatMap(({ categoria, monto, conceptos }) =>
    !de || tieneTodas(categoria, de)
      ? { categoria, monto }
      : conceptos
          .filter(({ concepto }) => tieneTodas(`${categoria} ${concepto}`, de))
          .map(({ concepto, monto }) => ({ categoria: concepto, monto })),
  )
  // Asked only after no expense matched, so an expense that shares a supplier's name is still
  // answered as an expense.
  if (!suyos.length && de && esProveedor(de))
    return 'Lo que pagas a un proveedor no es un gasto: está en «Deuda a proveedores».'
  if (!suyos.length) return `Sin gastos ${de && `de «${de}» `}${textoDias(dias)}.`
  // The sum takes in every match, though `enumerar` names just the first five.
  const suma = redondear2(suyos.reduce((hasta, { monto }) => hasta + monto, 0))
  return `Gastos ${textoDias(dias)}: ${formatearDinero(suma)}.\n${enumerar(
    suyos,
    ({ categoria, monto }) => `${categoria}: ${formatearDinero(monto)}`,
  )}`
}
