/*
 * Shows the privacy notice once and leads to the privacy page if the user asks for it.
 */
import { hayUrlLogin } from '#data/cloud/urls'
import { guardarPrivacidadAvisada, privacidadAvisada } from '#data/settings/avisoPrivacidad'
import { abrirRuta } from '#nav/routes/navegador'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { LoQueEnviamos, POR_QUE_ENVIAMOS } from './LoQueEnviamos'

/** Whoever went through the wizard has read it there. Without a cloud nothing is sent. */
export async function avisarTelemetria(): Promise<void> {
  if (privacidadAvisada() || !hayUrlLogin()) return
  // Saved before the dialog opens: a notice cut short by closing the app doesn't come back, and if
  // saving fails the dialog isn't opened.
  await guardarPrivacidadAvisada()
  const verMas = await abrirDialogo<true>(
    cerrar => (
      <MarcoDialogo
        titulo="Cuidamos tu privacidad"
        icono="privacy_tip_outlined"
        cerrar={() => cerrar()}
        sinSalida
        principal={{ etiqueta: 'Entendido', alPresionar: () => cerrar() }}
        otras={[{ etiqueta: 'Ver privacidad', alPresionar: () => cerrar(true) }]}
      >
        <p style={{ margin: '0 0 12px' }}>{POR_QUE_ENVIAMOS}</p>
        <LoQueEnviamos />
      </MarcoDialogo>
    ),
    'aviso-telemetria',
  )
  // Only "Ver privacidad" closes with true. The navigation isn't awaited, so the caller goes on at
  // once.
  if (verMas) void abrirRuta('/configuracion-privacidad')
}
