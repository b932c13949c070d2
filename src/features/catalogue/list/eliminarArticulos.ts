/*
 * Deletes products from the catalogue and brings them back, with the questions and notices that go
 * with it. Before asking, eliminarArticulos gathers what the user should know: stock still on hand
 * and kits that contain the products. The service hides them rather than erasing them, which is
 * why the notice afterwards can offer to undo through recuperarArticulos. Both operations may stop
 * halfway, so after an error each counts what was really done.
 */
import type { Articulo } from '#business/article/Articulo'
import { normalizarCodigo } from '#business/article/normalizarCodigo'
import { apartadasDe, cargarApartadas, conApartadas, existenciaDe } from '#business/goods/apartadas'
import { existenciasPorSucursal } from '#data/ledger/existencias'
import { tienePermiso } from '#nav/access/permisos'
import { buscar, buscarOpcional } from '#registry'
import { avisoAdvertencia, avisoError, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { contar } from '#ui/lists/NombreRegistros'
import { obtenerListaKits } from '../ListaKits'
import { obtenerServicioArticulos, recuperado } from '../ServicioArticulos'

/**
 * A function, so the permission is asked anew each time and a change of user counts at once.
 */
export const puedeEliminarArticulos = () => tienePermiso('acc.articulos.eliminar')

const cuantos = (articulos: readonly Articulo[]) => contar(articulos.length, ['artículo', 'artículos'])

/** So many are named in a question. */
const A_LA_VISTA = 10

/** What is lost from sight with them: goods that are still on a shelf, in whatever branch. */
async function conExistencia(articulos: readonly Articulo[]): Promise<string[]> {
  // Must be finished before the texts are built, because apartadasDe and conApartadas are called
  // there without waiting.
  await cargarApartadas()
  // Branches matter only when there is more than one. Otherwise `sucursales` is empty, `hayEn`
  // stays undefined, and the product's own `stock` is used below.
  const lista = buscarOpcional('ListaSucursales')
  const sucursales = lista && lista.todos.length > 1 ? lista.sucursales : []
  const hayEn = sucursales.length
    ? await existenciasPorSucursal(articulos.map(({ idUuid }) => idUuid))
    : undefined
  // Services are never named. The test is for other than zero, so a negative stock is mentioned
  // too.
  const tiene = ({ idUuid, stock, esServicio }: Articulo) =>
    !esServicio && (hayEn ? sucursales.some(sucursal => hayEn(idUuid, sucursal.idUuid)) : stock !== 0)
  // One text for each branch that has some, or a single one from the product's own stock.
  const lugares = ({ idUuid, stock }: Articulo) =>
    hayEn
      ? sucursales.flatMap(sucursal => {
          // A branch without any gives an empty array, which flatMap drops.
          const suyas = hayEn(idUuid, sucursal.idUuid)
          if (!suyas) return []
          const apartadas = apartadasDe(idUuid, { sucursal: sucursal.idUuid })
          return `${conApartadas(suyas, apartadas)} en ${sucursal.nombre}`
        })
      : [existenciaDe({ idUuid, stock })]
  const hay = articulos.filter(tiene)
  // Whose pieces are spoken for is looked up for these alone: somebody may delete a whole catalogue.
  const textos = hay.slice(0, A_LA_VISTA).map(uno => `${uno.nombre}: hay ${lugares(uno).join(', ')}`)
  // With 13 products in stock the question names ten and ends with "y 3 más con existencia"; with
  // exactly ten there is no such line.
  return hay.length > A_LA_VISTA ? [...textos, `y ${hay.length - A_LA_VISTA} más con existencia`] : textos
}

/** What can't be sold whole any more. */
async function enKits(articulos: readonly Articulo[]): Promise<string[]> {
  const kits = obtenerListaKits()
  // Without this wait, kits still loading would be missing from the warning.
  await kits.carga
  return kits.todos.flatMap(({ nombreKit, items }) => {
    // Kits refer to products by `idArticulo`, while stock and branches go by `idUuid`. A kit
    // holding none of them adds no line.
    const suyos = articulos.filter(({ idArticulo }) => items.some(item => item.idArticulo === idArticulo))
    return suyos.length ? `El kit «${nombreKit}» lleva ${suyos.map(({ nombre }) => nombre).join(', ')}` : []
  })
}

/** Takes products out of the catalogue, once the user has said yes and may do so; true when they are gone. */
export async function eliminarArticulos(articulos: readonly Articulo[]): Promise<boolean> {
  // `otro` exists from the second product on, and it chooses between singular and plural in the
  // texts below.
  const [primero, otro] = articulos
  if (!primero) return false
  // Checked here as well as where the button is drawn, so no other caller gets round it.
  if (!puedeEliminarArticulos()) {
    await avisoAdvertencia('No tienes permiso para eliminar artículos.', { titulo: 'Sin permiso' })
    return false
  }
  // The details are awaited before the question appears. They come to at most 21 lines: ten
  // products, the line for the rest, and ten kits.
  const acepta = await confirmar(
    otro ? 'Eliminar artículos' : 'Eliminar artículo',
    'Lo que se elimina ya no se vende, y su código queda libre. Las ventas, ingresos y reportes anteriores lo siguen mostrando.',
    {
      confirmar: 'Eliminar',
      destructiva: true,
      tituloDetalle: `¿Eliminar ${otro ? cuantos(articulos) : primero.nombre}?`,
      detalles: [...(await conExistencia(articulos)), ...(await enKits(articulos)).slice(0, A_LA_VISTA)],
    },
  )
  if (!acepta) return false
  try {
    await obtenerServicioArticulos().ocultarArticulos(articulos)
  } catch (error) {
    // Many go in portions: those before it are gone.
    const quedan = articulos.filter(({ idUuid }) => buscar('ListaArticulos').porUuid(idUuid)).length
    // Of 30 products with 12 still found in the catalogue, the message says 18 were deleted and 12
    // weren't. If all 30 are still there, this plain sentence is shown instead.
    const falla = `No se ${otro ? 'pudieron eliminar los artículos' : 'pudo eliminar el artículo'}`
    const aMedias = `Eliminados: ${articulos.length - quedan}. No se pudieron eliminar: ${quedan}.`
    await avisoError(quedan < articulos.length ? aMedias : falla, { error })
    return false
  }
  // Undo passes the same products on, and recuperarArticulos gives its own notices.
  mostrarAviso('Catálogo', otro ? `${cuantos(articulos)} eliminados` : `${primero.nombre} eliminado`, {
    segundos: 10,
    accion: { etiqueta: 'Deshacer', alPresionar: () => recuperarArticulos(articulos) },
  })
  return true
}

/** Back into the catalogue. Meanwhile another product may have got the code of one: then a scan would find both. */
export async function recuperarArticulos(articulos: readonly Articulo[]): Promise<boolean> {
  // Wrapped in an object, so that even a thrown undefined counts as a failure.
  let falla: { error: unknown } | undefined
  try {
    await obtenerServicioArticulos().recuperarArticulos(articulos)
  } catch (error) {
    // Kept for later instead of returning: those that did come back still have to be checked for
    // repeated codes.
    falla = { error }
  }
  // Many come in portions, too.
  const vuelven = falla ? articulos.filter(recuperado) : articulos
  // Zero when nothing failed. With 20 asked for and 15 back, the message reads 15 and 5.
  const faltan = articulos.length - vuelven.length
  const aMedias = `Recuperados: ${vuelven.length}. No se pudieron recuperar: ${faltan}.`
  if (falla) await avisoError(vuelven.length ? aMedias : 'No se pudieron recuperar los artículos', falla)
  const lista = buscar('ListaArticulos')
  // Looks at the recovered version where there is one, else at the product passed in. Codes that
  // normalise to nothing are skipped, or products without a code would count as repeated; the
  // product itself is left out by its `idUuid`.
  const repetidos = vuelven.flatMap(articulo => {
    const { idUuid, nombre, codigoBarras, sku } = recuperado(articulo) ?? articulo
    const otro = [codigoBarras, sku]
      .filter(normalizarCodigo)
      .flatMap(codigo => lista.conCodigo(codigo))
      .find(uno => uno.idUuid !== idUuid)
    return otro ? `${nombre} tiene el mismo código que ${otro.nombre}` : []
  })
  // The warning replaces the notice of success. After a failure without repeated codes nothing
  // more is said, as the error was already shown.
  if (repetidos.length)
    await avisoAdvertencia(
      `${repetidos.slice(0, A_LA_VISTA).join('.\n')}.\n\nCambia el código de uno de los dos.`,
      { titulo: 'Códigos repetidos' },
    )
  else if (!falla) mostrarAviso('Catálogo', `${cuantos(articulos)} de vuelta`)
  // Repeated codes don't make it false: those products are back all the same.
  return !falla
}
