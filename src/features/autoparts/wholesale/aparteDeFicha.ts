/*
 * Lets an import change part sheets and equivalent codes along with its products. For one product,
 * partes works out the changes and a note of how things were; regresar gets that note back and
 * works out the changes that undo it. Both return their changes to the import.
 */
import type { Articulo } from '#business/article/Articulo'
import type { DatosFicha } from '#business/article/FichaRefaccion'
import { leerObjeto, leerTexto } from '#data/database/valores'
import type { FilaProducto, ListaDeProductos } from '#features/catalogue/import/puertas'
import { idDeEquivalente, obtenerRefacciones } from '../IndiceRefacciones'

interface DeLista {
  /** Only what the list tells of the part's sheet … */
  readonly columnas: Partial<DatosFicha>
  /** … and other codes of the same part. */
  readonly codigos?: readonly { readonly tipo: string; readonly marca: string; readonly codigo: string }[]
}

/** How a part's sheet was, what it is since, and which codes are new. */
interface FichaDeAntes {
  /**
   * Has the same columns as despues, with null where the sheet had no value or didn't exist.
   */
  readonly antes: Readonly<Record<string, unknown>>
  readonly despues: Readonly<Record<string, unknown>>
  readonly codigos: readonly string[]
}

const fichaDe = (articulo: Articulo) =>
  obtenerRefacciones().fichaDe(articulo) as Readonly<Record<string, unknown>> | undefined

/**
 * What these columns go back to when they had no value before: an empty text instead of null.
 */
const VACIOS: Partial<DatosFicha> = { numero_parte: '', marca_pieza: '', oem_principal: '' }

/** What a list tells of the sheets of its parts, saved with them and taken back with them. */
export const aparteDeFicha = <F extends FilaProducto>(
  leer: (fila: F) => DeLista,
): NonNullable<ListaDeProductos<F>['aparte']> => ({
  partes(articulo, fila) {
    const refacciones = obtenerRefacciones()
    const { equivalentes } = refacciones
    const { columnas: despues, codigos = [] } = leer(fila)
    const ficha = fichaDe(articulo)
    const cambio = refacciones.cambioFicha(articulo, despues)
    const nuevos = codigos
      .map(({ tipo, marca: marcaReferencia, codigo }) => {
        // The id is made from these four values, so a code that is already kept is recognised by
        // it. The filter below also drops repeats within the row, keeping the first.
        const suyo = { idProducto: articulo.idUuid, tipo, marcaReferencia, codigo }
        return { idUuid: idDeEquivalente(suyo), ...suyo }
      })
      .filter(
        ({ idUuid }, i, todos) =>
          !equivalentes.porUuid(idUuid) && todos.findIndex(otro => otro.idUuid === idUuid) === i,
      )
    const antes: FichaDeAntes = {
      antes: Object.fromEntries(Object.keys(despues).map(columna => [columna, ficha?.[columna] ?? null])),
      despues: { ...despues },
      codigos: nuevos.map(({ idUuid }) => idUuid),
    }
    // If neither sheet nor codes change, antes is undefined and there is nothing to take back.
    return {
      partes: [cambio ?? [], ...nuevos.map(nuevo => equivalentes.cambio(nuevo) ?? [])].flat(),
      antes: cambio || nuevos.length ? antes : undefined,
    }
  },
  regresar(articulo, guardado) {
    const { antes, despues, codigos } = leerObjeto(guardado) as unknown as FichaDeAntes
    const refacciones = obtenerRefacciones()
    const ficha = fichaDe(articulo)
    // Only columns that still hold what the import wrote are put back. If it turned 'A1' into 'B2'
    // and somebody has since written 'C3', 'C3' stays.
    const intactas = Object.entries(antes).filter(([columna]) => ficha?.[columna] === despues[columna])
    const columnas = Object.fromEntries(
      intactas.map(([columna, valor]) => [columna, valor ?? VACIOS[columna as keyof DatosFicha]]),
    )
    // Codes that were removed in the meantime are no longer found and are passed over.
    const sobran = codigos.flatMap(uuid => refacciones.equivalentes.porUuid(leerTexto(uuid)) ?? [])
    return [
      (ficha && refacciones.cambioFicha(articulo, columnas)) ?? [],
      sobran.length ? refacciones.equivalentes.baja(sobran) : [],
    ].flat()
  },
})
