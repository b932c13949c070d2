import { tomarPerdidas } from '#data/sync/cuidarCola'
import { abrirRuta } from '#nav/routes/navegador'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { textoDisputas, tituloEntrada } from './textosCola'
import { trasSincronizar } from './trasSincronizar'

/** Somebody else changed the same after the user did, and that holds: he is told once, wherever he is. */
export const avisarPerdidas = (): void => trasSincronizar(contar)

async function contar() {
  const perdidas = await tomarPerdidas()
  const [primera] = perdidas
  if (!primera) return
  const detalle = `${tituloEntrada(primera)} · ${textoDisputas(primera)}`
  mostrarBannerAviso({
    titulo: 'Otro equipo lo cambió después',
    mensaje: perdidas.length > 1 ? `${detalle}, y ${perdidas.length - 1} más` : detalle,
    tono: 'aviso',
    segundos: 15,
    accion: { etiqueta: 'Ver', alPresionar: () => abrirRuta('/sincronizacion') },
  })
}
