import { sumarDias } from '#data/database/tiempo'
import { redondear2 } from '#data/database/valores'
import { deudasAOtros, saldosAhorro } from '#features/accounts/totales'
import {
  type DiasVendidos,
  obtenerLineasVendidas,
  type SumaVendida,
  utilidadDe,
} from '#features/sales/LineasVendidas'
import { buscar } from '#registry'
import { Consulta } from '#ui/lists/Consulta'
import { fechaIso } from '#ui/text/formato'
import { articulosMasVendidos, deQuien } from '../top-sellers/articulosMasVendidos'
import { sumarDe } from '../warehouse/columnas'
import { valorizadas } from '../warehouse/fuentes'

export interface ResumenNegocio extends DiasVendidos {
  /** Only what whoever asks has sold himself. */
  readonly propio: boolean
  readonly total: SumaVendida
  /** Less what came back. */
  readonly utilidad: number
  /** The part of it that exchanges and returns made, which are no sales. */
  readonly cambios: number
  /** What was sold on each day, by its date … */
  readonly porDia: ReadonlyMap<string, number>
  /** … and on those that the chart shows. */
  readonly enGrafica: DiasVendidos & { readonly porDia: ReadonlyMap<string, number> }
  readonly masVendidos: readonly SumaVendida[]
}

const MAS_VENDIDOS = 10
const DIAS_ANTES = 6

/** One bar alone says nothing: a single day comes with the six before it. */
function conLosDeAntes({ desde, hasta }: DiasVendidos): DiasVendidos {
  if (fechaIso(desde) !== fechaIso(hasta)) return { desde, hasta }
  return { desde: sumarDias(desde, -DIAS_ANTES), hasta }
}

/** What was sold in these days, by all or by whoever may see no more than his own. */
export async function leerResumenNegocio(dias: DiasVendidos): Promise<ResumenNegocio> {
  const lineas = obtenerLineasVendidas()
  const total = await lineas.total(dias, deQuien())
  const diasGrafica = conLosDeAntes(dias)
  const vendidos = await lineas.sumar(diasGrafica, 'dia', { vendedor: deQuien() })
  const montos = vendidos.map(({ clave, pagado }) => [clave, pagado] as const)
  const primero = fechaIso(dias.desde)
  const [neto = total] = await lineas.sumarNeto(dias, 'todo', { vendedor: deQuien() })
  return {
    ...dias,
    propio: deQuien() !== undefined,
    total,
    utilidad: utilidadDe(neto),
    cambios: redondear2(utilidadDe(neto) - utilidadDe(total)),
    porDia: new Map(montos.filter(([dia]) => dia >= primero)),
    enGrafica: { ...diasGrafica, porDia: new Map(montos) },
    masVendidos: await articulosMasVendidos(dias, MAS_VENDIDOS),
  }
}

const sumar = <T>(todos: readonly T[], cifra: (uno: T) => number) => {
  const suyos = todos.map(cifra).filter(monto => monto > 0.009)
  return { cuantos: suyos.length, monto: redondear2(suyos.reduce((suma, monto) => suma + monto, 0)) }
}

export const porCobrar = () => sumar(buscar('ListaClientes').todos, ({ deudaCliente }) => deudaCliente)
export const porPagar = () => sumar(buscar('ListaProveedores').todos, ({ deuda }) => deuda)
/** What suppliers owe: goods that went back after they were paid. */
export const aFavor = () => sumar(buscar('ListaProveedores').todos, ({ deuda }) => -deuda)

const sumarLeidos = (montos: readonly number[] | undefined) => montos && sumar(montos, monto => monto)
export const porPagarAOtros = () => sumarLeidos(deudasAOtros())
export const ahorrado = () => sumarLeidos(saldosAhorro())

/** The goods that the business owns: how many, what they had cost and what they would bring in. */
export async function enExistencia() {
  const filas = await valorizadas()
  return {
    cuantos: filas.filter(({ propias }) => propias > 0).length,
    monto: sumarDe(filas, 'valorCosto'),
    piezas: sumarDe(filas, 'propias'),
    venta: sumarDe(filas, 'valorVenta'),
    /** What producers left here, at what they would get for it. */
    consignado: sumarDe(filas, 'valorConsignado'),
  }
}

/** The same, kept up with the catalogue. */
export const consultarExistencia = () => new Consulta(enExistencia, () => buscar('ListaArticulos').todos)
