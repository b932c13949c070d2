import type { Articulo } from '#business/article/Articulo'
import { buscarLocalId, uuidDeNombre } from '#data/database/ids'
import { isoLocal, isoUtc } from '#data/database/tiempo'
import { leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import type { Operacion } from '#data/sync/operaciones'
import type { FilaSql } from '#platform/BaseSqlite'
import { TIPO_TAXONOMIA } from './ListaTaxonomia'

const TABLA = 'producto_etiquetas'

/** Which tags each product has, as all stations know it. A product that isn't in here has those of its own record. */
export class EnlacesEtiquetas {
  static readonly sql =
    `SELECT id clave, json ->> '$.id_producto' producto, json ->> '$.id_etiqueta' etiqueta, borradoEn
    FROM sync_hecho WHERE tabla = '${TABLA}' AND id > ? AND json_valid(json) ORDER BY id`

  private deArticulo = new Map<string, readonly string[]>()

  de(idUuid: string): readonly string[] | undefined {
    return this.deArticulo.get(idUuid)
  }

  anotar({ producto, etiqueta, borradoEn }: FilaSql): string {
    const [articulo, uuid] = [leerTexto(producto), leerTexto(etiqueta)]
    const otras = (this.deArticulo.get(articulo) ?? []).filter(otra => otra !== uuid)
    this.deArticulo.set(articulo, borradoEn ? otras : [...otras, uuid])
    return articulo
  }

  /** The products whose tags these rows change. */
  seguir(filas: readonly FilaSql[]): string[] {
    return filas.flatMap(({ tabla, json, borradoEn }) => {
      if (tabla !== TABLA) return []
      const { id_producto: producto, id_etiqueta: etiqueta } = leerObjeto(leerJson(json))
      return this.anotar({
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
  if (previas.length === actuales.length && previas.every(id => actuales.includes(id)))
    return { enEquipo: () => {}, filas: [] }
  const enlaces = [...new Set([...previas, ...actuales])].flatMap(numero => {
    const id_etiqueta = buscarLocalId(TIPO_TAXONOMIA, numero)
    if (!id_etiqueta) return []
    const id = uuidDeNombre(`tiendorapv:producto_etiqueta:${idUuid}:${id_etiqueta}`)
    return { id, id_etiqueta, borrado_en: actuales.includes(numero) ? null : isoUtc() }
  })
  return {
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
