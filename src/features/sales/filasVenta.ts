import { type CampoVenta, DETALLE, DOCUMENTO, RESUMEN } from '#business/document/camposVenta'
import { COLUMNAS_PAGO, sumarPartes } from '#business/document/cobros'
import { type DetalleVenta, fiado, vendedorDe } from '#business/document/DocumentoVenta'
import { type CampoLinea, CAMPOS as LINEA, type LineaDocumento } from '#business/document/LineaDocumento'
import { sucursalDeLinea } from '#business/document/sucursalDeLineas'
import { IVA_GENERAL, importesConIva } from '#business/document/totales'
import { columnasMovidas } from '#business/goods/LineaMovida'
import { exigirBase } from '#data/database/BaseLocal'
import { asignarNumero, buscarLocalId, uuidDeNombre } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { leerTexto } from '#data/database/valores'
import { partesDeLibro } from '#data/ledger/cuentasDeArticulo'
import { nombreUsuario } from '#data/session/nombreUsuario'
import type { CambioFila } from '#data/sync/filasPendientes'
import type { FilaSql } from '#platform/BaseSqlite'
import { buscarOpcional } from '#registry'

const escritas = Object.entries({ ...RESUMEN, ...DOCUMENTO, ...DETALLE } as Record<
  string,
  CampoVenta<unknown>
>).flatMap(([campo, { nube }]) =>
  nube !== 'soloAqui' && nube.escribir
    ? [{ ...nube, campo: campo as keyof DetalleVenta, escribir: nube.escribir }]
    : [],
)

const deLinea = Object.entries(LINEA as Record<string, CampoLinea<unknown>>).flatMap(([campo, { nube }]) =>
  nube !== 'soloAqui' && nube.escribir
    ? [{ columna: nube.columna, campo: campo as keyof LineaDocumento, escribir: nube.escribir }]
    : [],
)

const columnasDeLinea = (linea: LineaDocumento) =>
  Object.fromEntries(deLinea.map(({ campo, columna, escribir }) => [columna, escribir(linea[campo])]))

/** What each field of a sale tells by itself. */
function columnasDeVenta(venta: DetalleVenta): Record<string, unknown> {
  const fila: Record<string, unknown> = {}
  for (const { campo, columna, escribir, deVersion } of escritas) {
    const valor = escribir(venta[campo])
    if (valor !== undefined) fila[columna] = valor
    else if (deVersion && venta.edicion) fila[columna] = null
  }
  return fila
}

/**
 * A mixed sale names what came in by each form; of any other its form and total tell it. Another till's version may have been
 * mixed: of this one that would be wrong.
 */
const pagosNube = ({ partes, edicion }: DetalleVenta) =>
  (partes || edicion) &&
  Object.fromEntries(
    COLUMNAS_PAGO.map(([forma, columna]) => [columna, partes ? sumarPartes(partes, forma) : null]),
  )

interface ConRenglones extends Pick<DetalleVenta, 'idUuid' | 'edicion'> {
  readonly items: readonly unknown[]
}

/** Another version of a sale has lines of its own: two tills may have made one each, and only one holds. */
const version = ({ idUuid, edicion }: ConRenglones) => edicion ?? idUuid

/** Always the same for the same line: sent twice it is still one row. */
export const idsDeRenglones = (venta: ConRenglones): string[] =>
  venta.items.map((_, i) => uuidDeNombre(`venta_detalle:${version(venta)}:${i}`))

/** Rows of lines come in any order; their ids tell which was the first. */
export function enSuOrden<R extends Readonly<Record<string, unknown>>>(
  venta: Pick<DetalleVenta, 'idUuid' | 'edicion'>,
  renglones: readonly R[],
): readonly R[] {
  if (renglones.length < 2) return renglones
  const ids = idsDeRenglones({ ...venta, items: renglones })
  return renglones.toSorted((una, otra) => ids.indexOf(leerTexto(una.id)) - ids.indexOf(leerTexto(otra.id)))
}

/** To whom it was sold, when, where and how it was paid: of a quote that two tills sell at once each knows its own. */
const DE_CADA_COBRO = 'id_cliente nombre_cliente fecha_venta id_sucursal forma_pago forma_pago_sat'.split(' ')
const deCobro = (columnas: Record<string, unknown>) =>
  Object.fromEntries(DE_CADA_COBRO.map(columna => [columna, columnas[columna]]))

/** What the cloud learns of a sale: its row and one for each line. */
export function filasDeVenta(venta: DetalleVenta): CambioFila[] {
  const importes = importesConIva(venta.items, venta)
  const ids = idsDeRenglones(venta)
  const edicion = venta.edicion && { edicion: venta.edicion }
  const columnas = columnasDeVenta(venta)
  const { total, descuento, tasa_iva } = columnas
  const deVersion = { total, descuento, tasa_iva, pago_credito: fiado(venta) }
  const cabecera: CambioFila = {
    tabla: 'ventas',
    id: venta.idUuid,
    nueva: true,
    campos: {
      ...columnas,
      ...deVersion,
      ...pagosNube(venta),
      // A message that comes late may bring back what another version said: these tell what belongs to the lines of this one.
      ...(edicion && { importes_edicion: { ...deVersion, ...deCobro(columnas) } }),
    },
  }
  const lineas = venta.items.map((linea, i) => ({
    tabla: 'venta_detalle',
    id: ids[i]!,
    nueva: true as const,
    campos: {
      id_venta: venta.idUuid,
      ...edicion,
      ...columnasDeLinea(linea),
      tasa_iva: venta.ivaPorcentaje > 0 ? (linea.tasaIva ?? venta.ivaPorcentaje) : 0,
      // Its invoice may still put VAT on top.
      ...(venta.ivaPorcentaje <= 0 && { tasa_sin_cobrar: linea.tasaIva ?? IVA_GENERAL }),
      importe: importes[i],
      ...columnasMovidas({
        variante: linea.idVariante,
        lote: linea.idLote,
        sucursal: sucursalDeLinea(linea, venta),
        costo: linea.costoUnitario,
      }),
    },
  }))
  return [cabecera, ...lineas, ...filasDeKits(venta)]
}

/** Always the same for the same part: sent twice it is still one movement. */
const idDeParte = (venta: ConRenglones, linea: number, parte: number) =>
  uuidDeNombre(`kit:${version(venta)}:${linea}:${parte}`)

/** A line of the cloud has one product: what is in a kit goes out as movements. */
const filasDeKits = (venta: DetalleVenta): CambioFila[] =>
  venta.items.flatMap((linea, i) =>
    (linea.componentesKit ?? []).flatMap(
      ({ idArticulo, idVariante, cantidad, costo, idLote, parteDelPrecio }, j) => {
        const id_producto = idArticulo && buscarLocalId('articulo', idArticulo)
        if (!id_producto) return []
        const campos = {
          id_producto,
          cantidad: -cantidad,
          motivo: 'KIT',
          nota: `${venta.folio} · ${(linea.nombreArticuloEsHtml && linea.nombreArticuloCatalogo) || linea.nombreArticulo}`,
          nombre_usuario: vendedorDe(venta),
          // Other lines for an old note go out now.
          fecha_movimiento: isoUtc(venta.edicion ? new Date() : venta.fechaDocumento),
          id_venta: venta.idUuid,
          de_kit: -cantidad,
          // For whoever adds up what its batch has earned.
          ...(parteDelPrecio !== undefined && { linea_kit: i, parte_precio: parteDelPrecio }),
          ...columnasMovidas({
            variante: idVariante,
            lote: idLote,
            costo,
            sucursal: sucursalDeLinea(linea, venta),
          }),
          ...(venta.edicion && { edicion: venta.edicion }),
        }
        return { tabla: 'movimientos_inventario', id: idDeParte(venta, i, j), campos, nueva: true as const }
      },
    ),
  )

/**
 * A part of a kit that comes back is a movement of its own: yesterday's kardex stays as it was printed. `parte` is the row with
 * which it went out; where that counts after all, `vuelve` is nothing.
 */
export const vueltaDeParte = (id: string, parte: CambioFila['campos'], vuelve: number): CambioFila => ({
  tabla: 'movimientos_inventario',
  id: uuidDeNombre(`vuelta:${id}`),
  campos: {
    id_producto: parte.id_producto,
    cantidad: vuelve,
    motivo: 'KIT',
    nota: `Regresa: ${parte.nota}`,
    nombre_usuario: nombreUsuario(),
    fecha_movimiento: isoUtc(),
    id_venta: parte.id_venta,
    edicion: parte.edicion ?? null,
    parte: id,
    id_variante: parte.id_variante,
    id_lote: parte.id_lote,
    costo_unitario: parte.costo_unitario,
    id_sucursal: parte.id_sucursal,
  },
})

/** What the cloud learns of a sale that is taken back now. */
export const filaCancelada = (id: string, campos?: CambioFila['campos']): CambioFila => ({
  tabla: 'ventas',
  id,
  campos: { estado: 'cancelada', cancelada_en: isoUtc(), ...campos },
})

const PARTES = 30

interface ParteEnLibro {
  id: string
  de: string
  cantidad: number
  nota: string
  costo: number | null
  sucursal: string | null
  lote: string | null
  variante: string | null
  parte: number | null
}

/** What went out in the kits of a sale, wherever it was made; `fuera` where it hasn't come back. */
async function partesDeKits(venta: DetalleVenta) {
  const posibles = venta.items.flatMap(({ idArticulo }, linea) =>
    idArticulo ? [] : Array.from({ length: PARTES }, (_, j) => ({ id: idDeParte(venta, linea, j), linea })),
  )
  if (!posibles.length) return []
  const ids = posibles.flatMap(({ id }) => [id, vueltaDeParte(id, {}, 0).id])
  const filas = await exigirBase().consultar<ParteEnLibro & FilaSql>(
    `SELECT id, de, cantidad, nota, costo, sucursal, ${partesDeLibro('libro.id')},
       (SELECT json ->> '$.parte_precio' FROM sync_hecho s WHERE tabla = 'movimientos_inventario' AND s.id = libro.id) parte
     FROM libro WHERE cuenta = 'articulo' AND cantidad <> 0 AND id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(ids)],
  )
  const enLibro = new Map(filas.map(fila => [fila.id, fila]))
  return posibles.flatMap(({ id, linea }) => {
    const fila = enLibro.get(id)
    return fila ? [{ ...fila, linea, fuera: !enLibro.has(vueltaDeParte(id, {}, 0).id) }] : []
  })
}

/** It comes back. */
export const devolverKits = async (venta: DetalleVenta): Promise<CambioFila[]> =>
  (await partesDeKits(venta))
    .filter(({ fuera }) => fuera)
    .map(({ id, de, cantidad, nota, costo, sucursal, lote, variante }) => {
      const deLinea = { id_variante: variante, id_lote: lote }
      const campos = { id_producto: de, nota, costo_unitario: costo, id_sucursal: sucursal, ...deLinea }
      const suya = { id_venta: venta.idUuid, edicion: venta.edicion }
      return vueltaDeParte(id, { ...campos, ...suya }, -cantidad)
    })

/** Lines of the cloud don't tell what is in a kit: whoever changes the sale, or sells the same again, must know. */
export async function conPartesDeKits(venta: DetalleVenta): Promise<DetalleVenta> {
  const partes = await partesDeKits(venta)
  const de = (linea: number) =>
    partes
      .filter(parte => parte.linea === linea)
      .map(({ de, cantidad, costo, lote, variante, parte: precio }) => {
        const { nombre = 'Artículo', sku = '' } = buscarOpcional('ListaArticulos')?.porUuid(de) ?? {}
        return {
          idArticulo: asignarNumero('articulo', de),
          nombre,
          sku,
          cantidad: -cantidad,
          costo: costo ?? undefined,
          idLote: lote ?? undefined,
          idVariante: variante ?? undefined,
          parteDelPrecio: precio ?? undefined,
        }
      })
  const items = venta.items.map((linea, i) =>
    linea.idArticulo ? linea : { ...linea, componentesKit: de(i) },
  )
  return partes.length ? { ...venta, items } : venta
}
