import { ajusteRegistrado } from '#business/goods/ajusteRegistrado'
import { type Parte, repartirEnLotes } from '#business/goods/Lote'
import { moverMercancia, uuidMovimiento } from '#business/goods/moverMercancia'
import { exigirBase } from '#data/database/BaseLocal'
import { uuidDeNombre } from '#data/database/ids'
import {
  leerFechaFlexible,
  leerRealFlexible,
  leerTexto,
  redondear3,
  textoONulo,
} from '#data/database/valores'
import { partesDeLibro } from '#data/ledger/cuentasDeArticulo'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { registrarOperacion } from '#data/sync/operaciones'
import type { FilaSql } from '#platform/BaseSqlite'
import { buscar } from '#registry'
import type { PermisoAjuste } from '../permisoAjuste'
import { moverEntreSucursales } from './moverEntreSucursales'

const ULTIMOS = 100
const SALIDAS = "cuenta = 'articulo' AND motivo = 'TRASPASO' AND cantidad < 0 AND vale = 1"

export interface LineaTraspaso {
  /** UUID of the movement that took them out. */
  readonly id: string
  readonly articulo: string
  readonly variante?: string
  readonly cantidad: number
  /** How many of them were of which batch, and what one of those had cost. */
  readonly lotes: readonly Parte[]
}

export interface TraspasoHecho {
  /** "#1230-3201 a Norte" */
  readonly nota: string
  readonly idSucursal: string
  /** Where it went. */
  readonly destino: string
  readonly fecha?: Date
  readonly usuario: string
  readonly lineas: readonly LineaTraspaso[]
}

/** What went from one branch to another, wherever that was done; the newest first, each with all that was in it. */
export async function leerTraspasos(): Promise<TraspasoHecho[]> {
  const filas = await exigirBase().consultar(
    `WITH ultimos AS (
       SELECT nota FROM libro WHERE ${SALIDAS} GROUP BY nota ORDER BY MAX(fecha) DESC LIMIT ${ULTIMOS}
     )
     SELECT id, nota, sucursal, fecha, usuario, de, -cantidad cantidad, costo,
       ${partesDeLibro('libro.id')},
       (SELECT e.sucursal FROM libro e WHERE e.de = libro.de AND e.motivo = 'TRASPASO' AND e.cantidad > 0
         AND e.sucursal <> libro.sucursal AND e.nota LIKE substr(libro.nota, 1, instr(libro.nota, ' ')) || 'de %') destino
     FROM libro WHERE ${SALIDAS} AND nota IN (SELECT nota FROM ultimos) ORDER BY fecha DESC`,
  )
  const porNota = new Map<string, FilaSql[]>()
  for (const fila of filas) {
    const nota = leerTexto(fila.nota)
    porNota.set(nota, [...(porNota.get(nota) ?? []), fila])
  }
  return Array.from(porNota, ([nota, suyas]) => ({
    nota,
    idSucursal: leerTexto(suyas[0]!.sucursal),
    destino: leerTexto(suyas[0]!.destino),
    fecha: leerFechaFlexible(suyas[0]!.fecha),
    usuario: leerTexto(suyas[0]!.usuario),
    lineas: juntarLotes(suyas),
  }))
}

/** Whoever counts them doesn't care out of how many batches they came. */
function juntarLotes(filas: readonly FilaSql[]): LineaTraspaso[] {
  const lineas = new Map<string, LineaTraspaso>()
  for (const { id, de, variante, lote, cantidad, costo } of filas) {
    const clave = `${de} ${variante}`
    const suya = {
      lote: textoONulo(lote),
      cantidad: Number(cantidad),
      costo: leerRealFlexible(costo) || undefined,
    }
    const { lotes = [], ...antes } = lineas.get(clave) ?? {
      id: leerTexto(id),
      articulo: leerTexto(de),
      variante: textoONulo(variante),
      cantidad: 0,
    }
    lineas.set(clave, {
      ...antes,
      cantidad: redondear3(antes.cantidad + suya.cantidad),
      lotes: [...lotes, suya],
    })
  }
  return [...lineas.values()]
}

/** How many of a line arrived, as far as anybody has said: all of them, until somebody counts fewer. */
export async function llegaronDe(
  { nota, destino }: TraspasoHecho,
  { articulo, variante, cantidad }: LineaTraspaso,
): Promise<number> {
  const [folio] = nota.split(' ')
  const [dicho] = await exigirBase().consultar<{ faltan: number }>(
    `SELECT total(-cantidad) faltan FROM (
       SELECT cantidad, ${partesDeLibro('libro.id')} FROM libro
       WHERE cuenta = 'articulo' AND de = ? AND sucursal = ? AND cantidad < 0 AND vale = 1
         AND (nota = ? OR (motivo = 'TRASPASO' AND nota LIKE ?))
     ) WHERE variante IS ?`,
    [articulo, destino, `${folio} no llegó`, `${folio} a %`, variante ?? null],
  )
  return redondear3(cantidad - dicho!.faltan)
}

/**
 * Fewer arrived than were sent, or than somebody has said before: the others are still where they came from or, as somebody has
 * agreed, lost. `series` are the numbers of those.
 */
export const corregirLlegada = deUnoEnUno(
  async (
    traspaso: TraspasoHecho,
    linea: LineaTraspaso,
    llegaron: number,
    { perdidas, series }: { perdidas?: PermisoAjuste; series?: readonly string[] } = {},
  ): Promise<void> => {
    const { nota, idSucursal, destino } = traspaso
    const { articulo: uuid, variante, cantidad: enviadas, lotes } = linea
    const articulo = buscar('ListaArticulos').porUuid(uuid)
    if (!articulo || !(llegaron >= 0)) throw new Error('No llegaron menos')
    const dichas = await llegaronDe(traspaso, linea)
    const faltan = redondear3(dichas - llegaron)
    // Two tills that say the same of one line, even without internet, say it once.
    const documento = uuidDeNombre(`traspaso:falta:${linea.id}:${perdidas ? 'merma' : 'regresa'}:${llegaron}`)
    if (!(faltan > 0) || (await ajusteRegistrado(documento)))
      throw new ErrorExplicado('Eso ya se había anotado.')
    const [folio = ''] = nota.split(' ')
    const tomar = repartirEnLotes(lotes)
    // Those that were missing before were of the first ones.
    tomar(redondear3(enviadas - dichas))
    const lineas = tomar(faltan).map((parte, i) => ({
      articulo: uuid,
      variante,
      ...parte,
      // All numbers go with the first part.
      series: i ? undefined : series,
    }))
    await registrarOperacion({
      uuid: documento,
      tipo: 'inventario.traspaso',
      descripcion: `No llegaron todas: ${articulo.nombre}`,
      ...(perdidas
        ? await moverMercancia(
            lineas.map(({ cantidad, ...suya }, lugar) => ({
              ...suya,
              cantidad: -cantidad,
              sucursal: destino,
              uuid: uuidMovimiento(documento, lugar),
            })),
            { documento, motivo: 'MERMA', nota: `${folio} no llegó` },
          )
        : await moverEntreSucursales(lineas, { documento, folio, origen: destino, destino: idSucursal })),
    })
  },
)
