import { redondear6 } from '#data/database/valores'
import type { DocumentoVenta } from './DocumentoVenta'
import type { ComponenteKit, LineaDocumento } from './LineaDocumento'
import { sucursalDeLinea } from './sucursalDeLineas'
import { IVA_GENERAL } from './totales'

interface AlVender {
  /** What a piece of an article costs the shop now; nothing where nobody knows. */
  readonly costoDe: (idArticulo: number) => number | undefined
  /** What a piece of it is sold for by itself. */
  readonly precioDe: (idArticulo: number) => number
  readonly vendedor: string
  readonly equipo: string
}

/**
 * A kit has one price, and a producer is owed for what was his in it: so that price is shared among its parts in proportion to what
 * each of them is sold for by itself. Without any such price each part counts alike.
 */
function conPartes(partes: readonly ComponenteKit[], precioDe: AlVender['precioDe']): ComponenteKit[] {
  if (!partes.some(({ idLote }) => idLote)) return [...partes]
  const precios = partes.map(({ idArticulo, cantidad }) =>
    idArticulo === undefined ? 0 : precioDe(idArticulo) * cantidad,
  )
  const suma = precios.reduce((una, otra) => una + otra, 0)
  return partes.map((parte, i) => ({
    ...parte,
    parteDelPrecio: parte.parteDelPrecio ?? redondear6(suma > 0 ? precios[i]! / suma : 1 / partes.length),
  }))
}

/**
 * A line as its sale keeps it, with what it will be asked for later: what the goods cost, who sold them and where. One that was
 * sold before, and now stands on another note, keeps what it has.
 */
export function lineaVendida(
  linea: LineaDocumento,
  { costoDe, precioDe, vendedor, equipo }: AlVender,
): LineaDocumento {
  const costear = ({ idArticulo, ...parte }: ComponenteKit): ComponenteKit => ({
    ...parte,
    idArticulo,
    costo: parte.costo ?? (idArticulo === undefined ? undefined : costoDe(idArticulo)),
  })
  const { idArticulo, idVariante, cantidad } = linea
  const componentesKit = linea.componentesKit && conPartes(linea.componentesKit.map(costear), precioDe)
  const deKit = componentesKit?.reduce((suma, parte) => suma + parte.cantidad * (parte.costo ?? 0), 0)
  const deArticulo =
    (idVariante && linea.costoVariante) || (idArticulo === undefined ? undefined : costoDe(idArticulo))
  // Whoever brings his old part gets it back: the shop earns nothing by it.
  const deDeposito = linea.cascoDe === undefined ? undefined : linea.precioUnitario
  return {
    ...linea,
    componentesKit,
    costoUnitario:
      linea.costoLote ?? linea.costoUnitario ?? (deKit ? deKit / cantidad : (deDeposito ?? deArticulo)),
    vendedor: linea.vendedor ?? (vendedor || undefined),
    equipo: linea.equipo ?? (equipo || undefined),
  }
}

/** What is sold anew is sold by somebody else, out of other batches, and for what it costs now. */
export const sinVender = (linea: LineaDocumento): LineaDocumento => ({
  ...linea,
  componentesKit: linea.componentesKit?.map(parte => ({
    ...parte,
    idLote: undefined,
    costo: undefined,
    parteDelPrecio: undefined,
  })),
  parteRebajada: undefined,
  idLote: undefined,
  costoLote: undefined,
  costoUnitario: undefined,
  vendedor: undefined,
  equipo: undefined,
  sucursal: undefined,
})

/** The lines of a sale, each with who sold it: others may come to them. */
export const lineasConVendedor = ({
  items,
  nombreUsuarioCreador,
  origenNombre,
}: DocumentoVenta): LineaDocumento[] =>
  items.map(linea => ({
    ...linea,
    vendedor: linea.vendedor ?? (nombreUsuarioCreador || undefined),
    equipo: linea.equipo ?? (origenNombre || undefined),
  }))

/** The same for a note that holds the lines of several: each also keeps the rate that it had in its own, and where it left from. */
export const lineasParaUnir = (documento: DocumentoVenta): LineaDocumento[] =>
  lineasConVendedor(documento).map(linea => {
    const cobroIva = documento.ivaPorcentaje > 0
    const tasaIva = cobroIva ? (linea.tasaIva ?? documento.ivaPorcentaje) : 0
    return {
      ...linea,
      tasaIva: tasaIva === IVA_GENERAL ? undefined : tasaIva,
      sucursal: sucursalDeLinea(linea, documento),
    }
  })
