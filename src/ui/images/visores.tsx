/*
 * Opens the two picture viewers as modal pop-ups from anywhere in the program. Each function hands
 * `abrirEmergente` a way to draw the viewer, passes on the `cerrar` it receives, and returns a
 * promise.
 */
import { abrirEmergente } from '#nav/routes/navegador'
import { vistaPerezosa } from '../vistaPerezosa'
import type { OpcionesVisorFotos } from './viewer/VisorFotosPantallaCompleta'
import type { PropsVisorImagen } from './viewer/VisorImagen'

/**
 * Only types are imported from the viewers above, and those vanish when compiled; a plain import
 * of either would undo the loading on demand.
 */
const VisorImagen = vistaPerezosa(async () => (await import('./viewer/VisorImagen')).VisorImagen)
const VisorFotos = vistaPerezosa(
  async () => (await import('./viewer/VisorFotosPantallaCompleta')).VisorFotosPantallaCompleta,
)

/** One picture, to zoom, share and save. Ends when it is closed. */
export const abrirVisorImagen = (imagen: Omit<PropsVisorImagen, 'cerrar'>): Promise<void> =>
  abrirEmergente<void>(cerrar => <VisorImagen {...imagen} cerrar={cerrar} />, {
    tipo: 'modal',
    nombre: 'visor-imagen',
  })

/** All pictures of a thing, beginning with the one that was tapped. */
export async function abrirVisorPantallaCompleta(
  indice: number,
  titulo: string,
  imagenes: readonly string[],
  opciones: OpcionesVisorFotos = {},
): Promise<void> {
  // Comes before the clamping, which would turn an empty list into index 0, where there is no
  // picture.
  if (imagenes.length === 0) return
  // With three pictures, 7 becomes 2 and -1, as from a failed `indexOf`, becomes 0.
  const indiceInicial = Math.max(0, Math.min(indice, imagenes.length - 1))
  await abrirEmergente<void>(
    cerrar => (
      <VisorFotos
        {...opciones}
        imagenes={imagenes}
        indiceInicial={indiceInicial}
        titulo={titulo}
        cerrar={cerrar}
      />
    ),
    { tipo: 'modal', nombre: 'visor-fotos' },
  )
}
