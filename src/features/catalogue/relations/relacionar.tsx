import type { Articulo } from '#business/article/Articulo'
import { obtenerGruposCompatibilidad, type RelacionArticulo } from '#features/autoparts/ListaRelaciones'
import { avisarHecho, avisoError } from '#ui/dialogs/avisos'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { elegirVariosArticulos } from '../picker/elegirVariosArticulos'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { SIN_RELACION } from './compatibles'
import { nombrarGrupo } from './gruposCompatibilidad'
import { partesCopia } from './relaciones'

const NUEVO = 'nuevo'

/** Under which heading another product stands on the page of this one; '' is none, and nothing that he left. */
export async function elegirPestana(otro: Articulo, actual?: string): Promise<string | undefined> {
  const elegida = await elegirOpcion(
    `Cómo aparece ${otro.nombre} en este producto`,
    [
      { valor: '', etiqueta: SIN_RELACION, icono: 'link' },
      ...obtenerGruposCompatibilidad().activos.map(({ idUuid, nombre }) => ({
        valor: idUuid,
        etiqueta: nombre,
        icono: 'hub_outlined',
      })),
      { valor: NUEVO, etiqueta: 'Nuevo grupo…', icono: 'add' },
    ],
    actual,
  )
  return elegida === NUEVO ? (await nombrarGrupo())?.idUuid : elegida
}

/** Gives other products these links, too; what they are linked to already stays as it is. */
export async function copiarRelaciones(
  relaciones: readonly RelacionArticulo[],
  destinos: readonly Articulo[],
): Promise<void> {
  const servicio = obtenerServicioArticulos()
  let fallas = 0
  let ultima: unknown
  for (const destino of destinos) {
    try {
      const ademas = () => partesCopia(destino, relaciones)
      await servicio.actualizarArticuloSinConexion(destino, {}, { ademas })
    } catch (error) {
      fallas++
      ultima = error
    }
  }
  const copiados = destinos.length - fallas
  if (fallas)
    await avisoError(`Copiados: ${copiados}. No se pudieron copiar: ${fallas}`, {
      titulo: 'Relacionados',
      error: ultima,
    })
  else avisarHecho(`Relaciones copiadas a ${copiados} producto(s)`, 'Relacionados')
}

export async function copiarAProductos(
  relaciones: readonly RelacionArticulo[],
  articulo?: Articulo,
): Promise<void> {
  // Those that go with it may go with one another, too; nothing goes with itself.
  const destinos = await elegirVariosArticulos({
    titulo: 'Copiar relaciones a productos',
    pista: 'Buscar producto destino por nombre o SKU',
    accion: { icono: 'content_copy', etiqueta: 'Copiar' },
    entra: ({ idUuid }) =>
      idUuid !== articulo?.idUuid && relaciones.some(({ idProducto }) => idProducto !== idUuid),
  })
  if (destinos?.length) await copiarRelaciones(relaciones, destinos)
}
