/*
 * Requests for photos wait as rows in the local database until a round downloads them, stores the
 * pictures and points the products to the stored copies. A product still wants its photo as long
 * as its `imagenUrl` is the very address requested. Once that is replaced, an id derived from
 * product and address lets a later import recognise the photo.
 */
import type { Articulo } from '#business/article/Articulo'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { uuidDeNombre } from '#data/database/ids'
import { isoLocal } from '#data/database/tiempo'
import { leerJson, leerTexto } from '#data/database/valores'
import { unirPartes } from '#data/records/Registros'
import type { Cambios } from '#data/sync/Cambios'
import { registrarOperacion } from '#data/sync/operaciones'
import { ErrorRed } from '#platform/Http'
import { plataforma } from '#platform/Plataforma'
import type { ArchivoElegido } from '#platform/Sistema'
import { buscar, buscarOpcional } from '#registry'
import { contar } from '#ui/lists/NombreRegistros'
import { guardarFotos } from '../editor/fotosArticulo'
import { cambioArticulo } from '../partesArticulo'

const tipo = 'foto_por_traer'
/**
 * This is the size of a page and also how many downloads run at once, so up to 10 bodies of 15 MB
 * can be in memory together.
 */
const POR_VEZ = 10
const BYTES_MAXIMOS = 15_000_000

/** How each kind of picture begins, whatever its server calls it. */
const INICIOS: readonly (readonly [extension: string, inicio: RegExp])[] = [
  ['jpg', /^\xff\xd8\xff/],
  ['png', /^\x89PNG/],
  ['gif', /^GIF8/],
  ['webp', /^RIFF.{4}WEBP/s],
  ['avif', /^.{4}ftypavif/s],
]

/** A file has named the photo of a product by its address: it is fetched afterwards. */
export function pedirFoto(tx: Cambios, idUuid: string, url: string) {
  const ahora = isoLocal()
  const json = JSON.stringify(url)
  tx.guardar('registros_locales', { tipo, id: idUuid, json, creadoEn: ahora, updatedAt: ahora })
}

/**
 * The same product and address give the same id again, so nothing needs to be stored to compare
 * them later.
 */
const idDeFoto = (idUuid: string, url: string) => uuidDeNombre(`articulo:foto:${idUuid}:${url}`)

/** Whether the photo of a product is the one that a file has named so: fetched by now, it is known by another address. */
export function esFotoDe({ idUuid, imagenUrl = '' }: Articulo, url: string): boolean {
  const id = idDeFoto(idUuid, url)
  return imagenUrl.includes(id) || buscarOpcional('MediaLocalStore')?.copiaDe(imagenUrl)?.idRecurso === id
}

/**
 * 'no hay' is final and its request is deleted; 'otra vez' leaves the request for another round.
 */
type Descarga = ArchivoElegido | 'no hay' | 'otra vez'

async function descargar(url: string): Promise<Descarga> {
  try {
    const { estado, cuerpo } = await plataforma().http.pedir({
      metodo: 'GET',
      url,
      soloPublicas: true,
      maximo: BYTES_MAXIMOS,
      limites: { conexion: 15_000, recepcion: 30_000 },
    })
    // One character per byte lets the patterns match binary data; 16 are enough, as the longest
    // pattern needs 12.
    const inicio = String.fromCharCode(...cuerpo.subarray(0, 16))
    const [extension] = INICIOS.find(([, de]) => de.test(inicio)) ?? []
    if (estado < 400 && extension)
      return { nombre: `foto.${extension}`, tipo: `image/${extension}`, bytes: cuerpo }
    if (estado >= 500) return 'otra vez'
  } catch (error) {
    // Only an `ErrorRed` whose `falla` is 'otra' counts as final; whatever else is thrown leaves
    // the request waiting.
    if (!(error instanceof ErrorRed) || error.falla !== 'otra') return 'otra vez'
  }
  buscarOpcional('ConsolaSistema')?.logWarn({
    fuente: 'FotosArticulo',
    mensaje: `No hay foto en la dirección que trae el archivo: ${url}`,
  })
  return 'no hay'
}

let enMarcha: Promise<void> | undefined

/**
 * Fetches the photos that imported files name, and keeps them like those taken here: every till sees them then, also
 * without a line. What can't be had now is tried another time.
 */
export function traerFotos(): Promise<void> {
  // Calls during a round share its promise, so no photo is fetched twice at once. A failure is
  // logged here, and the next call begins anew.
  enMarcha ??= traerTodas()
    .catch(traza =>
      buscarOpcional('ConsolaSistema')?.logError({
        fuente: 'FotosArticulo',
        mensaje: 'No se pudieron traer las fotos de la importación',
        traza,
      }),
    )
    .finally(() => {
      enMarcha = undefined
    })
  return enMarcha
}

async function traerTodas() {
  const base = baseLocalAbierta()
  const lista = buscar('ListaArticulos')
  // Paging by the last id passes over rows that stay for another time; without it the same page
  // would come again and again.
  for (let desde = ''; base; ) {
    const filas = await base.consultar<{ id: string; json: string }>(
      'SELECT id, json FROM registros_locales WHERE tipo = ? AND id > ? ORDER BY id LIMIT ?',
      [tipo, desde, POR_VEZ],
    )
    if (!filas.length) return
    desde = filas.at(-1)!.id
    // A product not loaded yet would look like one that no longer wants its photo, and its request
    // would be deleted.
    await lista.carga
    const pedidas = filas.map(({ id, json }) => ({ id, url: leerTexto(leerJson(json)) }))
    // Somebody may have given it another one meanwhile, or taken the import back.
    const vigente = ({ id, url }: (typeof pedidas)[number]) => lista.porUuid(id)?.imagenUrl === url
    const descargas = await Promise.all(
      pedidas.map(pedida => (vigente(pedida) ? descargar(pedida.url) : 'no hay')),
    )
    // A page in which everything must wait ends the round: with 25 requests and no line, 10 are
    // tried and not 25. Results also must not go into another database opened meanwhile.
    if (descargas.every(una => una === 'otra vez') || baseLocalAbierta() !== base) return
    const halladas = pedidas.flatMap((pedida, i) => {
      const archivo = descargas[i]!
      return typeof archivo === 'string' ? [] : { ...pedida, archivo }
    })
    const fotos = await guardarFotos(
      halladas.map(({ id, url, archivo }) => ({ ...archivo, idRecurso: idDeFoto(id, url) })),
    )
    const partes = halladas.flatMap((hallada, i) => {
      const imagenUrl = fotos[i]?.url
      const articulo = lista.porUuid(hallada.id)
      // Checked again, because the product may have changed during the download and the storing.
      return (imagenUrl && articulo && vigente(hallada) && cambioArticulo(articulo, { imagenUrl })) || []
    })
    const { enEquipo, filas: deNube } = unirPartes(partes)
    await registrarOperacion({
      tipo: 'articulo.actualizar',
      descripcion: `Fotos de ${contar(partes.length, ['artículo', 'artículos'])}`,
      // The products change and their requests disappear in the same transaction. Requests that
      // were outdated or led to no picture go too.
      enEquipo: tx => {
        enEquipo(tx)
        for (const [i, { id }] of pedidas.entries())
          if (descargas[i] !== 'otra vez') tx.borrar('registros_locales', { tipo, id })
      },
      filas: deNube,
    })
  }
}
