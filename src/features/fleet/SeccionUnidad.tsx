/*
 * Draws a section headed by a vehicle's name and icon, and passes everything else on to `Seccion`.
 */
import type { ComponentProps } from 'react'
import { Seccion } from '#ui/pages/Seccion'
import type { Unidad } from './ListaUnidades'

/**
 * Title and icon are left out, as the vehicle decides them.
 */
interface PropsSeccionUnidad extends Omit<ComponentProps<typeof Seccion>, 'titulo' | 'icono'> {
  unidad: Unidad
}

/** What stands under a vehicle's name. */
export const SeccionUnidad = ({ unidad, ...resto }: PropsSeccionUnidad) => (
  <Seccion {...resto} titulo={unidad.nombre} icono="directions_car_outlined" />
)
