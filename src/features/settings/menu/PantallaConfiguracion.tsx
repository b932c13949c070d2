import { observer } from 'mobx-react-lite'
import { perfilActual } from '#nav/access/permisos'
import { paginaLista } from '#nav/routes/lugares'
import { abrirLugar } from '#ui/paginas/abrirLugar'
import { MenuCuadricula } from '#ui/paginas/MenuCuadricula'
import { IconoWhatsApp } from '#ui/textos/IconoWhatsApp'
import { entradasPermitidas } from './entradasConfiguracion'

/** Everything that can be set up, one tile for each area. */
export default observer(function PantallaConfiguracion() {
  const opciones = entradasPermitidas(perfilActual())
    .filter(({ ruta }) => paginaLista(ruta))
    .map(({ titulo, icono, color, ruta }) => ({
      titulo,
      icono,
      color,
      dibujo: icono === 'whatsapp' ? <IconoWhatsApp tamano={30} /> : undefined,
      accion: () => abrirLugar(ruta),
    }))
  return (
    <MenuCuadricula
      titulo="Configuración"
      introduccion="Ajustes del negocio, equipo y cuenta."
      secciones={[{ opciones }]}
    />
  )
})
