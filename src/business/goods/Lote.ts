import { isoUtc } from '#data/database/tiempo'
import { leerFechaFlexible, redondear6 } from '#data/database/valores'
import { columna, type RegistroDe } from '#data/records/columna'

/** Scales differ by less than a gram. */
export const TOLERANCIA = 0.0005

export const COLUMNAS = {
  /** UUID of the product. */
  articulo: columna.referencia('id_producto'),
  /** UUID of its size or colour; of an older batch nobody wrote it down. */
  variante: columna.referencia('id_variante'),
  /** Of one piece, without VAT. */
  costoUnitario: columna.numero('costo_unitario'),
  cantidadEntrada: columna.numero('cantidad_entrada'),
  fechaEntrada: {
    nombre: 'fecha_entrada',
    leer: (valor: unknown) => leerFechaFlexible(valor) ?? new Date(),
    escribir: (fecha: Date) => isoUtc(fecha),
  },
  /** The last day on which it may be sold, as its boxes say. */
  caducaEn: columna.fecha('caduca_en'),
  calidad: columna.texto(),
  /** UUID of the receipt that brought it, and of the consignment to which it belongs. */
  idIngreso: columna.referencia('id_compra'),
  idConsignacion: columna.referencia('id_consignacion'),
  /** What there was of it before anything counted what came and went. */
  existenciaInicial: columna.numeroOpcional('existencia_inicial'),
  /** What is left of it in this branch: what its movements come to. Below zero: more was sold out of it than it held. */
  existencia: columna.saldo('lote'),
}

/** Goods that came together: they cost the same, and keep as long. */
export type Lote = RegistroDe<typeof COLUMNAS>

const esAjeno = ({ idConsignacion }: Lote) => (idConsignacion ? 1 : 0)

/** Those with something left, oldest first; the shop's own goods go before those that a producer left to be sold. */
export const lotesDisponiblesFifo = (lotes: readonly Lote[]): Lote[] =>
  lotes
    .filter(({ existencia }) => existencia > TOLERANCIA)
    .sort(
      (a, b) =>
        esAjeno(a) - esAjeno(b) ||
        a.fechaEntrada.getTime() - b.fechaEntrada.getTime() ||
        (a.idUuid < b.idUuid ? -1 : 1),
    )

/**
 * What is really left of a product's batches. They may tell of more than there is: what was stolen, counted short or sold before it
 * was received named none. It went out of the oldest.
 */
export function saldarLotes(lotes: readonly Lote[], stock: number): Lote[] {
  const llenos = lotesDisponiblesFifo(lotes)
  const enLotes = llenos.reduce((suma, { existencia }) => suma + existencia, 0)
  let faltan = redondear6(Math.max(0, enLotes - Math.max(0, stock)))
  return llenos.flatMap(lote => {
    const sale = Math.min(lote.existencia, faltan)
    if (!sale) return lote
    faltan = redondear6(faltan - sale)
    const existencia = redondear6(lote.existencia - sale)
    return existencia > TOLERANCIA ? { ...lote, existencia } : []
  })
}

export interface Parte {
  readonly lote?: string
  readonly cantidad: number
  /** What a piece of it cost. */
  readonly costo?: number
}

/**
 * What is left of these batches, as something that can be taken, in that order. With the stock of their product, its own pieces
 * without a batch go before what belongs to a producer.
 */
export function enPartes(lotes: readonly Lote[], stock = 0): Parte[] {
  const enLotes = lotes.reduce((suma, { existencia }) => suma + existencia, 0)
  const sueltas = redondear6(stock - enLotes)
  const primerAjeno = lotes.findIndex(esAjeno)
  const partes: readonly Parte[] = lotes.map(({ idUuid, existencia, costoUnitario }) => ({
    lote: idUuid,
    cantidad: existencia,
    costo: costoUnitario || undefined,
  }))
  return primerAjeno >= 0 && sueltas > TOLERANCIA
    ? partes.toSpliced(primerAjeno, 0, { cantidad: sueltas })
    : [...partes]
}

/** Gives out what there is, in this order: nobody gets what was taken before. What these lack is of no batch. */
export function repartirEnLotes(partes: readonly Parte[]): (cantidad: number) => Parte[] {
  let quedan = partes
  return cantidad => {
    const tomadas: Parte[] = []
    let falta = cantidad
    quedan = quedan.flatMap(parte => {
      const tomada = redondear6(Math.min(falta, parte.cantidad))
      if (tomada <= 0) return parte
      tomadas.push({ ...parte, cantidad: tomada })
      falta = redondear6(falta - tomada)
      const resto = redondear6(parte.cantidad - tomada)
      return resto > 0 ? { ...parte, cantidad: resto } : []
    })
    return falta > 0 ? [...tomadas, { cantidad: falta }] : tomadas
  }
}
