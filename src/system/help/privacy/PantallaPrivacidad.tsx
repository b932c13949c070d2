/*
 * Draws the privacy page in two columns: the switches for what is sent on one side, the account of
 * what is and isn't sent on the other. The usage switch takes its value from PreferenciasApp and
 * writes it back through cambiarUso, so the page holds no state of its own. Without a login URL a
 * plain sentence stands in the switch's place.
 */
import { observer } from 'mobx-react-lite'
import { hayUrlLogin } from '#data/cloud/urls'
import { InterruptorMetricas } from '#features/settings/backup/InterruptorMetricas'
import { buscar, buscarOpcional } from '#registry'
import { Interruptor } from '#ui/fields/Interruptor'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { LoQueEnviamos } from './LoQueEnviamos'

async function cambiarUso(enviar: boolean) {
  // The switch says "send" and the preference says "disabled", so both this line and valor negate:
  // switching on passes true and stores false.
  await buscar('PreferenciasApp').cambiar({ telemetriaDesactivada: !enviar })
  // Comes after the awaited save, so a save that fails never gets here. Where no queue is
  // registered, nothing more happens.
  buscarOpcional('ColaTelemetria')?.filtrar()
}

/** What leaves this device for the maker, and what the user says about it. */
export default observer(function PantallaPrivacidad() {
  return (
    <PaginaColumnas
      titulo="Privacidad"
      icono="privacy_tip_outlined"
      columna1={
        <Seccion
          titulo="Uso y rendimiento"
          subtitulo="Qué mandamos para detectar fallas y mejorar la app, y qué puedes apagar."
          icono="shield_outlined"
        >
          {hayUrlLogin() ? (
            <Interruptor
              etiqueta="Enviar uso y rendimiento"
              detalle="Los errores técnicos sin datos personales se siguen enviando."
              valor={!buscar('PreferenciasApp').telemetriaDesactivada}
              alCambiar={cambiarUso}
            />
          ) : (
            'Este equipo trabaja sin nube: no se envía nada.'
          )}
          <InterruptorMetricas />
          {hayUrlLogin() && (
            <small>Los eventos se conservan 30 días y se borran al eliminar el negocio o el equipo.</small>
          )}
        </Seccion>
      }
      columna2={
        <Seccion
          titulo="Qué enviamos y qué nunca enviamos"
          subtitulo="Transparencia de diagnóstico en este equipo."
          icono="visibility_outlined"
        >
          <LoQueEnviamos />
        </Seccion>
      }
    />
  )
})
