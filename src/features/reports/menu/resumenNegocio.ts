import { redondear2 } from '#data/database/valores'
import { deudasAOtros, saldosAhorro } from '#features/accounts/totales'
import {
  type DiasVendidos,
  obtenerLineasVendidas,
  type SumaVendida,
  utilidadDe,
} from '#features/sales/LineasVendidas'
import { veTodasLasVentas } from '#nav/access/permisos'
import { buscar } from '#registry'
import { Consulta } from '../Consulta'
import { sumarDe } from '../warehouse/columnas'
import { valorizadas } from '../warehouse/fuentes'

export interface ResumenNegocio {
  /** Only what whoever asks has sold himself. */
  readonly propio: boolean
  readonly total: SumaVendida
  readonly utilidad: number
  readonly masVendidos: readonly SumaVendida[]
}

const MAS_VENDIDOS = 10

/** What was sold in these days, by all or by whoever may see no more than his own. */
export async function leerResumenNegocio(dias: DiasVendidos): Promise<ResumenNegocio> {
  const propio = !veTodasLasVentas()
  const quien = propio ? buscar('EstadoSesion').usuarioActual.nombreCompleto : undefined
  await buscar('ListaArticulos').carga
  const lineas = obtenerLineasVendidas()
  const total = await lineas.total(dias, quien)
  const porArticulo = await lineas.sumar(dias, 'articulo', quien)
  const articulos = buscar('ListaArticulos')
  return {
    propio,
    total,
    utilidad: utilidadDe(total),
    masVendidos: porArticulo
      .filter(({ clave, cantidad }) => cantidad > 0 && !articulos.porUuid(clave)?.excluirMasVendidos)
      .sort((una, otra) => otra.cantidad - una.cantidad)
      .slice(0, MAS_VENDIDOS),
  }
}

const sumar = <T>(todos: readonly T[], cifra: (uno: T) => number) => {
  const suyos = todos.map(cifra).filter(monto => monto > 0.009)
  return { cuantos: suyos.length, monto: redondear2(suyos.reduce((suma, monto) => suma + monto, 0)) }
}

export const porCobrar = () => sumar(buscar('ListaClientes').todos, ({ deudaCliente }) => deudaCliente)
export const porPagar = () => sumar(buscar('ListaProveedores').todos, ({ deuda }) => deuda)
export const porPagarAOtros = () => sumar(deudasAOtros(), deuda => deuda)
export const ahorrado = () => sumar(saldosAhorro(), saldo => saldo)

/** All goods of the business: how many, what they had cost and what they would bring in. */
export async function enExistencia() {
  const filas = await valorizadas()
  return {
    cuantos: filas.length,
    monto: sumarDe(filas, 'valorCosto'),
    piezas: sumarDe(filas, 'stock'),
    venta: sumarDe(filas, 'valorVenta'),
  }
}

/** The same, kept up with the catalogue. */
export const consultarExistencia = () => new Consulta(() => buscar('ListaArticulos').todos, enExistencia)
