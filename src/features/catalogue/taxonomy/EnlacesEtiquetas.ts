/*
 * Keeps, for each product, the link rows that tie it to its tags, and works out which rows to
 * write when those tags change. Rows come in through `anotar`, either straight from the columns
 * that `sql` selects or through `seguir`, which unpacks changed rows first; `de` and `idsDe` read
 * the map that it fills. `enlazarEtiquetas` compares a product before and after, and returns the
 * same links twice: as a local write and as rows for the cloud.
 */
import type { Articulo } from '#business/article/Articulo'
import { buscarLocalId, uuidDeNombre } from '#data/database/ids'
import { isoLocal, isoUtc } from '#data/database/tiempo'
import { leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import type { Operacion } from '#data/sync/operaciones'
import type { FilaSql } from '#platform/BaseSqlite'
import { buscarOpcional } from '#registry'
import { TIPO_TAXONOMIA } from './ListaTaxonomia'

const TABLA = 'producto_etiquetas'

interface Enlace {
  readonly id: string
  readonly etiqueta: string
}

/** Which tags each product has, as all stations know it. A product that isn't in here has those of its own record. */
export class EnlacesEtiquetas {
  /**
   * Deleted rows are selected too: `anotar` needs them to leave an entry without that link.
   */
  static readonly sql =
    `SELECT id clave, json ->> '$.id_producto' producto, json ->> '$.id_etiqueta' etiqueta, borradoEn
    FROM sync_hecho WHERE tabla = '${TABLA}' AND id > ? AND json_valid(json) ORDER BY id`

  /**
   * By product UUID. An empty list says that the product has no tags; a missing entry says that no
   * link of it was ever seen.
   */
  private deArticulo = new Map<string, readonly Enlace[]>()

  /**
   * Two rows with different ids may link the same tag, so the set names it once.
   */
  de(idUuid: string): readonly string[] | undefined {
    const enlaces = this.deArticulo.get(idUuid)
    return enlaces && [...new Set(enlaces.map(({ etiqueta }) => etiqueta))]
  }

  /** The rows that put this tag on the product: whoever else writes to the cloud may name them in another way. */
  idsDe(idUuid: string, uuidEtiqueta: string): string[] {
    const enlaces = this.deArticulo.get(idUuid) ?? []
    return enlaces.flatMap(({ id, etiqueta }) => (etiqueta === uuidEtiqueta ? id : []))
  }

  anotar({ clave, producto, etiqueta, borradoEn }: FilaSql): string {
    const [id, articulo] = [leerTexto(clave), leerTexto(producto)]
    // The entry with this id goes first, so noting a row twice doesn't double it and a deleted row
    // simply isn't put back.
    const otros = (this.deArticulo.get(articulo) ?? []).filter(otro => otro.id !== id)
    this.deArticulo.set(articulo, borradoEn ? otros : [...otros, { id, etiqueta: leerTexto(etiqueta) }])
    return articulo
  }

  /** The products whose tags these rows change. */
  seguir(filas: readonly FilaSql[]): string[] {
    return filas.flatMap(({ tabla, id, json, borradoEn }) => {
      if (tabla !== TABLA) return []
      // The product is read from the JSON even of a deleted row, so that JSON has to name it.
      const { id_producto: producto, id_etiqueta: etiqueta } = leerObjeto(leerJson(json))
      return this.anotar({
        clave: id ?? null,
        producto: leerTexto(producto),
        etiqueta: leerTexto(etiqueta),
        borradoEn: borradoEn ?? null,
      })
    })
  }
}

/** What an operation needs to tell all stations which tags a product has from now on. */
export function enlazarEtiquetas(
  antes: Pick<Articulo, 'etiquetas'>,
  { idUuid, etiquetas }: Pick<Articulo, 'etiquetas' | 'idUuid'>,
): Required<Pick<Operacion, 'enEquipo' | 'filas'>> {
  const numeros = (lista: Articulo['etiquetas']) => lista.map(e => e.idEtiqueta)
  const [previas, actuales] = [numeros(antes.etiquetas), numeros(etiquetas)]
  // Order doesn't count: from tags 1, 2 to 2, 1 there is nothing to write.
  if (previas.length === actuales.length && previas.every(id => actuales.includes(id)))
    return { enEquipo: () => {}, filas: [] }
  // Tags that stay are written as well. Once one link is noted, `de` answers from links alone, and
  // a tag without a row would be missing there. From 1, 2 to 2, 3: the links of 1 get a deletion
  // time, those of 2 and 3 get null.
  const enlaces = [...new Set([...previas, ...actuales])].flatMap(numero => {
    const id_etiqueta = buscarLocalId(TIPO_TAXONOMIA, numero)
    if (!id_etiqueta) return []
    const puestos = buscarOpcional('ListaArticulos')?.enlacesDe(idUuid, id_etiqueta) ?? []
    const sigue = actuales.includes(numero)
    // Rows that exist keep their ids, however they were named. Otherwise the id follows from
    // product and tag, so stations that link the same pair write the same row.
    const ids = puestos.length
      ? puestos
      : [uuidDeNombre(`tiendorapv:producto_etiqueta:${idUuid}:${id_etiqueta}`)]
    return ids.map(id => ({ id, id_etiqueta, borrado_en: sigue ? null : isoUtc() }))
  })
  return {
    // The local JSON names product and tag even for a deleted link, because `seguir` reads them
    // there; the cloud only gets `borrado_en` for it.
    enEquipo: tx => {
      for (const { id, id_etiqueta, borrado_en } of enlaces)
        tx.guardar('sync_hecho', {
          tabla: TABLA,
          id,
          json: JSON.stringify({ id, id_producto: idUuid, id_etiqueta }),
          borradoEn: borrado_en,
          updatedAt: isoLocal(),
        })
    },
    filas: enlaces.map(({ id, id_etiqueta, borrado_en }) => ({
      tabla: TABLA,
      id,
      campos: borrado_en ? { borrado_en } : { id_producto: idUuid, id_etiqueta, borrado_en },
    })),
  }
}
