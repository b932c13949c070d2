import type { ConceptoFactura, ImportesFactura, RenglonFactura, TasaFactura } from './SolicitudTimbrado'

/** Amounts are whole millionths of a peso here: floating point is half a cent off now and then. */
type Millonesimas = bigint
const UNO = 1_000_000n

const aMillonesimas = (monto: number): Millonesimas => BigInt(Math.round(monto * 1e6))
const aPesos = (monto: Millonesimas): number => Number(monto) / 1e6

/** Halves away from zero. */
function dividir(dividendo: bigint, divisor: bigint): bigint {
  const positivo = dividendo < 0n ? -dividendo : dividendo
  const cociente = (2n * positivo + divisor) / (2n * divisor)
  return dividendo < 0n ? -cociente : cociente
}
const multiplicar = (a: Millonesimas, b: Millonesimas) => dividir(a * b, UNO)
const UN_CENTAVO = 10_000n
const redondearCentavos = (monto: Millonesimas) => dividir(monto, UN_CENTAVO) * UN_CENTAVO
const sumar = (montos: readonly Millonesimas[]) => montos.reduce((suma, monto) => suma + monto, 0n)

const tasaEnNumero = (tasa: TasaFactura) => (tasa === 'exento' ? 0 : tasa)
/** 1.16 for 16 %. */
const factorDe = ({ tasa }: Pick<RenglonFactura, 'tasa'>) => UNO + aMillonesimas(tasaEnNumero(tasa) / 100)

/** What is no matter of VAT can't have any. */
const objetoDe = ({ objetoImp, tasa }: RenglonFactura) =>
  tasaEnNumero(tasa) > 0 || !objetoImp.trim() ? '02' : objetoImp.trim()

interface CondicionesFactura {
  /** What the customer pays less for all of it. */
  readonly descuento?: number
  /** Whether that discount was taken off prices with VAT, as the till does. */
  readonly descuentoConIva?: boolean
  /** What was charged: the invoice has to come to the same. */
  readonly total?: number
}

/** Each line bears its share of the discount by what the customer would have paid for it. */
function repartirDescuento(
  importes: readonly Millonesimas[],
  factores: readonly Millonesimas[],
  descuento: Millonesimas,
): Millonesimas[] {
  const pagados = importes.map((importe, i) => multiplicar(importe, factores[i]!))
  const total = sumar(pagados)
  if (descuento <= 0n || total <= 0n) return importes.map(() => 0n)
  return pagados.map((pagado, i) => {
    const parte = dividir(descuento * pagado * UNO, total * factores[i]!)
    const todo = parte > importes[i]!
    return todo ? importes[i]! : parte
  })
}

interface Linea {
  readonly renglon: RenglonFactura
  readonly cantidad: Millonesimas
  readonly precio: Millonesimas
}

/** Rates are added up first and rounded then, as the tax authority does. */
function sumarTraslados(conceptos: readonly ConceptoFactura[]) {
  const porTasa = new Map<TasaFactura, { base: Millonesimas; importe: Millonesimas }>()
  for (const { objetoImp, tasa, base, iva = 0 } of conceptos) {
    if (objetoImp !== '02') continue
    const suma = porTasa.get(tasa) ?? { base: 0n, importe: 0n }
    suma.base += aMillonesimas(base)
    suma.importe += aMillonesimas(iva)
    porTasa.set(tasa, suma)
  }
  const orden = ([a]: [TasaFactura, unknown], [b]: [TasaFactura, unknown]) =>
    (b === 'exento' ? -1 : b) - (a === 'exento' ? -1 : a)
  return [...porTasa].sort(orden).map(([tasa, { base, importe }]) => ({
    tasa,
    base: aPesos(redondearCentavos(base)),
    importe: aPesos(redondearCentavos(importe)),
  }))
}

function sumarLineas(lineas: readonly Linea[], condiciones: CondicionesFactura): ImportesFactura {
  const { descuento = 0, descuentoConIva = true } = condiciones
  const importes = lineas.map(({ cantidad, precio }) => multiplicar(cantidad, precio))
  const factores = lineas.map(({ renglon }) => (descuentoConIva ? factorDe(renglon) : UNO))
  const descuentos = repartirDescuento(importes, factores, aMillonesimas(descuento))

  const conceptos = lineas.map(({ renglon, precio }, i): ConceptoFactura => {
    const base = importes[i]! - descuentos[i]!
    const objetoImp = objetoDe(renglon)
    const conIva = objetoImp === '02' && renglon.tasa !== 'exento'
    return {
      ...renglon,
      objetoImp,
      precioUnitario: aPesos(precio),
      importe: aPesos(importes[i]!),
      descuento: aPesos(descuentos[i]!),
      base: aPesos(base),
      iva: conIva ? aPesos(multiplicar(base, factorDe(renglon) - UNO)) : undefined,
    }
  })

  const traslados = sumarTraslados(conceptos)
  const subTotal = redondearCentavos(sumar(importes))
  const rebaja = redondearCentavos(sumar(descuentos))
  const iva = sumar(traslados.map(({ importe }) => aMillonesimas(importe)))
  return {
    conceptos,
    subTotal: aPesos(subTotal),
    descuento: aPesos(rebaja),
    traslados,
    total: aPesos(subTotal - rebaja + iva),
  }
}

/**
 * How much of the missing cents is put on the price, in percent. Subtotal, discount and VAT are rounded each, so that
 * all of it may be a cent too much, and 95 % of it right.
 */
const PASOS = Array.from({ length: 40 }, (_, i) => BigInt(100 + (i % 2 ? -5 : 5) * Math.ceil(i / 2)))

/** Half a thousandth of a peso each, to and fro, up to a cent. */
const DE_AMBOS = Array.from({ length: 40 }, (_, i) => BigInt((i % 2 ? -500 : 500) * Math.ceil((i + 1) / 2)))

/** Beyond these no line can take what the others couldn't. */
const LINEAS_QUE_CUADRAN = 8

/** The dearest first, and before all others the dearest of each rate: within a rate one line changes no more than another. */
function ordenParaCuadrar({ conceptos }: ImportesFactura): number[] {
  const porImporte = conceptos.map((_, i) => i).sort((a, b) => conceptos[b]!.base - conceptos[a]!.base)
  const deCadaTasa = new Map(porImporte.toReversed().map(i => [conceptos[i]!.tasa, i]))
  const primeras = new Set(deCadaTasa.values())
  return [...porImporte.filter(i => primeras.has(i)), ...porImporte.filter(i => !primeras.has(i))]
}

/**
 * Price and discount changed by the same leave the VAT as it is, and as the ticket says it. Nor does price or discount alone find
 * the cent where it and the VAT jump at the very same place.
 */
function cuadrarAmbos(
  lineas: readonly Linea[],
  condiciones: CondicionesFactura & { readonly total: number; readonly descuento: number },
  cuantas = LINEAS_QUE_CUADRAN,
): ImportesFactura | undefined {
  const { total, descuento, descuentoConIva = true } = condiciones
  for (const [i, linea] of lineas.slice(0, cuantas).entries()) {
    const factor = descuentoConIva ? factorDe(linea.renglon) : UNO
    for (const cambio of DE_AMBOS) {
      const precio = linea.precio + dividir(cambio * UNO, linea.cantidad)
      const nuevos = sumarLineas(lineas.with(i, { ...linea, precio }), {
        ...condiciones,
        descuento: descuento + aPesos(multiplicar(cambio, factor)),
      })
      if (nuevos.total === total) return nuevos
    }
  }
  return undefined
}

/**
 * The cents that rounding each rate left over go into the price of one line, or into the discount where no price can take
 * them.
 */
function cuadrar(lineas: readonly Linea[], condiciones: CondicionesFactura): ImportesFactura {
  const importes = sumarLineas(lineas, condiciones)
  const { total = importes.total, descuento = 0 } = condiciones
  const falta = aMillonesimas(total) - aMillonesimas(importes.total)
  if (falta === 0n) return importes
  const conDescuento = descuento > 0 && { ...condiciones, total, descuento }
  const mismoIva = conDescuento && falta * falta === UN_CENTAVO ** 2n && cuadrarAmbos(lineas, conDescuento, 1)
  if (mismoIva) return mismoIva
  for (const i of ordenParaCuadrar(importes).slice(0, LINEAS_QUE_CUADRAN)) {
    const linea = lineas[i]!
    for (const paso of PASOS) {
      const porPieza = dividir((falta * paso * UNO * UNO) / 100n, linea.cantidad * factorDe(linea.renglon))
      const cambiadas = lineas.with(i, { ...linea, precio: linea.precio + porPieza })
      const nuevos = sumarLineas(cambiadas, condiciones)
      if (nuevos.total === total) return nuevos
    }
  }
  if (!conDescuento) return importes
  for (const paso of PASOS) {
    const otro = descuento - aPesos((falta * paso) / 100n)
    const nuevos = sumarLineas(lineas, { ...condiciones, descuento: otro })
    if (nuevos.total === total) return nuevos
  }
  return cuadrarAmbos(lineas, conDescuento) ?? importes
}

/** The amounts of an invoice over these lines. What cost nothing stays out of it. */
export function calcularFactura(
  renglones: readonly RenglonFactura[],
  condiciones: CondicionesFactura = {},
): ImportesFactura {
  const lineas = renglones
    .map(renglon => ({
      renglon,
      cantidad: aMillonesimas(renglon.cantidad),
      precio: aMillonesimas(renglon.precioUnitario),
    }))
    .filter(({ cantidad, precio }) => cantidad > 0n && precio > 0n)
  return cuadrar(lineas, condiciones)
}
