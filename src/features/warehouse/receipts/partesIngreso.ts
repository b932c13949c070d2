import type { Articulo } from '#business/article/Articulo'
import { nombreConVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import { otraCajaDe } from '#business/drawer/cajaDeCobro'
import { type CobroSinVenta, leerMovimientoDeCaja } from '#business/drawer/cobroSinVenta'
import { idDeCompraDevuelta } from '#business/drawer/dineroQuitado'
import { moverCaja } from '#business/drawer/moverCaja'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { ivaDeCompra, precioSinIva } from '#business/price/precioConIva'
import type { Proveedor } from '#business/supplier/Proveedor'
import { folioDeUuid, nuevoUuid, uuidDeNombre } from '#data/database/ids'
import { redondear4 } from '#data/database/valores'
import type { Parte } from '#data/records/Registros'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import { codigoDeArticulo } from '#features/autoparts/nombreConClave'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { cambioArticulo } from '#features/catalogue/partesArticulo'
import type { Ingreso, LineaIngreso } from './Ingreso'

export interface LineaNueva {
  readonly articulo: Articulo
  readonly cantidad: number
  readonly costo: number
  /** Where missing, that of the product. */
  readonly iva?: number
  readonly nota: string
  /** Numbers of its units, where they are known by them. */
  readonly series?: readonly string[]
  /** The last day of goods that don't keep. */
  readonly caducaEn?: Date
  /** The size or colour that came. */
  readonly variante?: VarianteProducto
  /** What customers pay for one from now on, VAT included. */
  readonly venta?: number
}

/** A line with what follows from its product and from its receipt. */
interface LineaLlegada extends LineaNueva {
  readonly iva: number
  /** Without VAT, as products and batches keep it. */
  readonly neto: number
  /** UUID of the batch that it makes: each line of goods that don't keep is one. */
  readonly lote?: string
}

export function comoLlego(linea: LineaNueva, conIva: boolean | undefined): LineaLlegada {
  const { articulo, costo, iva = ivaDeCompra(articulo) } = linea
  return {
    ...linea,
    iva,
    neto: redondear4(costo / (conIva ? 1 + iva : 1)),
    lote: articulo.perecedero ? nuevoUuid() : undefined,
  }
}

export const idDePago = ({ idUuid }: Pick<Ingreso, 'idUuid'>): string => uuidDeNombre(`compra:caja:${idUuid}`)

export const pagoDeCaja = (
  { deCaja, idUuid, totalCosto, nombreProveedor }: Ingreso,
  deOtraCaja: CobroSinVenta | undefined,
): Parte =>
  deCaja &&
  moverCaja(
    idDePago({ idUuid }),
    {
      tipo: 'salida',
      monto: totalCosto,
      concepto: `${nombreProveedor || 'Ingreso'} #${folioDeUuid(idUuid)}`,
      categoria: 'Compra de mercancía',
    },
    deOtraCaja,
  )

/** The till that has the money of a cancelled receipt again, where it is another one. */
export async function otraCajaConSuDinero({ idUuid }: Pick<Ingreso, 'idUuid'>) {
  const regreso = await leerMovimientoDeCaja(idDeCompraDevuelta(idUuid))
  // Cancelled on another device, its money may come here after it: until then it is at the till that had paid.
  const suyo =
    regreso.guardadaAqui || regreso.origenEquipoId
      ? regreso
      : await leerMovimientoDeCaja(idDePago({ idUuid }))
  return otraCajaDe(suyo) ? suyo : undefined
}

export function loteNuevo(linea: LineaLlegada, idIngreso: string): Parte {
  if (!linea.lote) return undefined
  const lote = obtenerLotes().nuevo({
    idUuid: linea.lote,
    articulo: linea.articulo.idUuid,
    variante: linea.variante?.idUuid ?? '',
    costoUnitario: linea.neto,
    cantidadEntrada: linea.cantidad,
    caducaEn: linea.caducaEn,
    idIngreso,
  })
  return obtenerLotes().cambio(lote)
}

export const lineaGuardada = (linea: LineaLlegada, idIngreso: string): LineaIngreso => ({
  idUuid: nuevoUuid(),
  idIngreso,
  idArticulo: linea.articulo.idUuid,
  idVariante: linea.variante?.idUuid,
  idLote: linea.lote,
  esServicio: linea.articulo.esServicio,
  nombre: nombreConVariante(linea.articulo.nombre, linea.variante),
  sku: codigoDeArticulo(linea.articulo),
  cantidad: linea.cantidad,
  costo: linea.costo,
  iva: linea.iva,
  costoNeto: linea.neto,
  costoAnterior: obtenerListaVariantes().costoPropio(linea.variante?.idUuid),
  nota: linea.nota,
})

export const seriesNuevas = ({ articulo, series = [] }: LineaNueva, idIngreso: string): Parte[] =>
  obtenerSeries().mover(articulo.idUuid, series, {
    documento: idIngreso,
    sucursal: idSucursalActual(),
    estado: 'EN_STOCK',
    datos: { idIngreso },
  })

/** What a size costs now that doesn't go by its product. */
function costosDeTallas(lineas: readonly LineaLlegada[]): Parte[] {
  const lista = obtenerListaVariantes()
  const costos = new Map(
    lineas.flatMap(({ variante, neto }) => (variante && neto > 0 ? [[variante.idUuid, neto]] : [])),
  )
  return Array.from(costos, ([uuid, costo]) => {
    const talla = lista.porUuid(uuid)
    return talla && talla.costo !== costo ? lista.cambio({ ...talla, costo }, talla) : undefined
  })
}

/**
 * The last line of a product that wasn't free tells what it costs now, or what its size does, and who first brings it is asked for more
 * of it.
 */
export function costosYPrecios(lineas: readonly LineaLlegada[], proveedor: Proveedor | undefined): Parte[] {
  const articulos = new Map(lineas.map(({ articulo }) => [articulo.idUuid, articulo]))
  const deTalla = new Set(
    lineas.filter(({ variante }) => obtenerListaVariantes().costoPropio(variante?.idUuid) !== undefined),
  )
  const deArticulos = [...articulos.values()].map(articulo => {
    const suyas = lineas.filter(linea => linea.articulo.idUuid === articulo.idUuid)
    // Any cost is better than none.
    const suCosto = suyas.filter(linea => !deTalla.has(linea) || !articulo.precioCompra)
    const costo = suCosto.findLast(({ neto }) => neto > 0)?.neto
    const venta = suyas.findLast(linea => linea.venta)?.venta
    return cambioArticulo(articulo, {
      ...(venta && { precioVenta: precioSinIva(venta) }),
      ...(costo && costo !== redondear4(articulo.precioCompra) && { precioCompra: costo }),
      ...(proveedor && !articulo.idProveedorPreferido && { idProveedorPreferido: proveedor.idProveedor }),
    })
  })
  return [...deArticulos, ...costosDeTallas([...deTalla])]
}
