/*
 * Draws the settings menu as one grid of tiles, from the entries that the current profile is
 * allowed, already in order.
 */
import { observer } from 'mobx-react-lite'
import { perfilActual } from '#nav/access/permisos'
import { MenuCuadricula } from '#ui/pages/MenuCuadricula'
import { IconoWhatsApp } from '#ui/text/IconoWhatsApp'
import { entradasPermitidas } from './entradasConfiguracion'

/** Everything that can be set up, one tile for each area. */
export default observer(function PantallaConfiguracion() {
  // Only the icon named 'whatsapp' needs a drawing of its own; the other tiles leave `dibujo`
  // undefined and go by `icono`.
  const opciones = entradasPermitidas(perfilActual()).map(({ titulo, icono, color, ruta }) => ({
    titulo,
    icono,
    color,
    ruta,
    dibujo: icono === 'whatsapp' ? <IconoWhatsApp tamano={30} /> : undefined,
  }))
  return (
    <MenuCuadricula
      titulo="Configuración"
      introduccion="Ajustes del negocio, equipo y cuenta."
      secciones={[{ opciones }]}
    />
  )
})
