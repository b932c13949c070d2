import { hayUrlLogin } from '#data/cloud/urls'
import { abrirRuta } from '#nav/routes/navegador'
import { plataforma } from '#platform/Plataforma'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { LoQueEnviamos } from './LoQueEnviamos'

const CLAVE = 'app.telemetria.aviso_visto'

/** Whoever went through the wizard has read it there. Without a cloud nothing is sent. */
export async function avisarTelemetria(): Promise<void> {
  const { preferencias } = plataforma()
  if (preferencias.leer(CLAVE) === true || !hayUrlLogin()) return
  await preferencias.guardar(CLAVE, true)
  const verMas = await abrirDialogo<true>(
    cerrar => (
      <MarcoDialogo
        titulo="Cuidamos tu privacidad"
        icono="privacy_tip_outlined"
        cancelar="Entendido"
        cerrar={() => cerrar()}
        otras={[{ etiqueta: 'Ver privacidad', alPresionar: () => cerrar(true) }]}
      >
        <p style={{ margin: '0 0 12px' }}>
          Para detectar fallas y mejorar la app, mandamos datos técnicos de este equipo. Nunca incluyen el
          contenido de tu negocio.
        </p>
        <LoQueEnviamos />
      </MarcoDialogo>
    ),
    'aviso-telemetria',
  )
  if (verMas) void abrirRuta('/configuracion-privacidad')
}
