import { esEstacionConfigurada } from '#data/lan/ClienteLan'
import { negocioDeAqui } from '#data/lan/negocioRed'
import { buscarOpcional } from '#registry'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'

/** In a shop without an account its server decides for all tills: another one takes its settings, and none takes another's. */
export function avisarSiSoloAqui(): void {
  const red = buscarOpcional('ServicioRedLocal')
  if (!red || !esEstacionConfigurada(red.config) || negocioDeAqui()) return
  mostrarBannerAviso({
    titulo: 'Solo en este equipo',
    mensaje: 'Para que valga en las demás cajas, cámbialo en el Servidor Local.',
    segundos: 8,
    // Right after it comes what the setting does.
    insiste: true,
  })
}
