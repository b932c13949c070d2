import { buscarLocalId } from '#data/database/ids'
import { acotar, redondear2 } from '#data/database/valores'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import type { ModoRegla, Promocion, ReglaProductoPromocion } from './Promocion'
import { precioConIva, precioSinIva } from './precioConIva'

interface ResultadoPromocion {
  readonly precio: number
  /** The unit price that the choice started from. */
  readonly precioLista: number
  readonly idPromocion?: string
  readonly modo?: ModoRegla
  readonly valorPromo?: number
  readonly etiqueta: string
}

/** What a promotion asks about an article. */
interface ArticuloEnPromocion {
  readonly idUuid: string
  readonly idDepartamento?: number
}

export const promocionVigente = ({ apagada, desde, hasta }: Promocion, ahora: Date) =>
  !apagada && (!desde || desde <= ahora) && (!hasta || hasta >= ahora)

const reglaDeProducto = (promocion: Promocion, idProducto: string) =>
  promocion.reglas.find(regla => regla.idProducto === idProducto)

function promocionAplicaA(promocion: Promocion, { idUuid, idDepartamento }: ArticuloEnPromocion): boolean {
  if (promocion.reglas.length > 0) return reglaDeProducto(promocion, idUuid) !== undefined
  if (promocion.alcance === 'departamento')
    return (
      idDepartamento !== undefined && promocion.idDepartamento === buscarLocalId('taxonomia', idDepartamento)
    )
  return promocion.alcance === 'todos' || promocion.idsProductos.includes(idUuid)
}

function etiquetaPromocion({ tipo, valor, titulo }: Promocion): string {
  const cifra = formatearCantidad(valor)
  if (tipo === 'nxm') return `${cifra}x1 ${titulo}`
  return tipo === 'monto' ? `-$${cifra} ${titulo}` : `-${cifra}% ${titulo}`
}

const etiquetaRegla = ({ modo, valor }: ReglaProductoPromocion, titulo: string) =>
  modo === 'precioFijo' ? `${formatearDinero(valor)} ${titulo}` : `-${formatearCantidad(valor)}% ${titulo}`

/** In whole cents of what the customer pays: a hundred of them cost a hundred times as much as one. */
const conDescuento = (lista: number, porcentaje: number) =>
  precioSinIva(precioConIva(lista * (1 - acotar(porcentaje, 0, 100) / 100)))

/** The price that one promotion gives; nothing where it changes no unit price, as "3x1". Pesos are what the customer pays. */
function aplicar(promocion: Promocion, regla: ReglaProductoPromocion | undefined, lista: number) {
  const { tipo, valor, titulo } = promocion
  if (regla) {
    const precio =
      regla.modo === 'precioFijo' ? precioSinIva(Math.max(0, regla.valor)) : conDescuento(lista, regla.valor)
    return { precio, modo: regla.modo, valorPromo: regla.valor, etiqueta: etiquetaRegla(regla, titulo) }
  }
  if (tipo === 'nxm') return undefined
  const comun = { modo: 'porcentaje' as const, etiqueta: etiquetaPromocion(promocion) }
  if (tipo === 'porcentaje') return { ...comun, precio: conDescuento(lista, valor), valorPromo: valor }
  const pagado = precioConIva(lista)
  return {
    ...comun,
    precio: precioSinIva(redondear2(acotar(pagado - valor, 0, pagado))),
    valorPromo: pagado === 0 ? 0 : (valor / pagado) * 100,
  }
}

const PUNTOS_ALCANCE: Record<string, number> = { productos: 30, departamento: 20 }

/**
 * The promotion that saves most; on equal savings the one made for fewer articles, then the first. A fixed price
 * counts even when it saves nothing, and may then raise the price. Without a promotion the price stays to its last
 * decimal: in whole cents ten pieces of 7 pesos would come to 69.95.
 */
export function mejorPromocion(
  articulo: ArticuloEnPromocion,
  promociones: readonly Promocion[],
  lista: number,
  ahora = new Date(),
): ResultadoPromocion {
  let mejor: ResultadoPromocion = { precio: lista, precioLista: lista, etiqueta: '' }
  let mejorAhorro = -1
  let mejorPuntos = -1
  for (const promocion of promociones) {
    if (!promocionVigente(promocion, ahora) || !promocionAplicaA(promocion, articulo)) continue
    const regla = reglaDeProducto(promocion, articulo.idUuid)
    const oferta = aplicar(promocion, regla, lista)
    if (!oferta) continue
    const ahorro = redondear2(acotar(lista - oferta.precio, 0, lista))
    if (ahorro === 0 && oferta.modo !== 'precioFijo') continue
    const puntos =
      (promocion.reglas.length > 0 ? 40 : (PUNTOS_ALCANCE[promocion.alcance] ?? 10)) + promocion.prioridad
    if (ahorro > mejorAhorro || (ahorro === mejorAhorro && puntos > mejorPuntos)) {
      mejor = { ...oferta, precioLista: lista, idPromocion: promocion.idUuid }
      mejorAhorro = ahorro
      mejorPuntos = puntos
    }
  }
  return mejor
}
